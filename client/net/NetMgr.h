#pragma once

#include <deque>
#include <memory>
#include <mutex>

#include "client/core/GameEvent.h"
#include "client/net/NetClientThread.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"
#include "engine/lua/Script.h"

namespace Orvex {

class EventParameter;

/// The game's way to the network: connects, sends and receives records, and watches the link by its heartbeat.
class NetMgr final : public engine::Component {
public:
    enum Page : int { login = 0, actor = 1, game = 2 };
    /// What GE_CONNECTINFO carries.
    enum ConnectInfo : int {
        connectlogin = 0,
        loginok = 1,
        loginfailed = 2,
        cannotlogin = 3,
        connectactor = 4,
        actorok = 5,
        connectgame = 6,
        gameok = 7,
        connectedlogin_Successfull = 8,
        connecttimeout = 9
    };

    NetMgr();
    ~NetMgr() override;

    /// The first attempt starts at the next tick. Looks the host up before it returns.
    void connect(int page, const std::string& serverip, int port);
    void disconnect();
    void forceClose();
    bool IsNetConnectted() const { return m_net && m_net->IsConnectted(); }
    bool IsLogin() const { return m_page == game; }
    void ResetLoginStaus() { m_page = login; }
    std::string getSettedHost() const { return m_net ? m_net->m_serverIP : ""; }
    int getSettedPort() const { return m_net ? m_net->m_serverPort : 0; }
    void setActorId(int actorId) { m_actorId = actorId; }
    int getActorId() const { return m_actorId; }
    void setAccountId(int accountId);
    int getAccountId() const { return m_net ? m_net->m_accountId : 0; }

    // Those who want to hear of the link. A connect that ends an older link forgets them, but those of errors.
    /// Once, however often it is bound.
    void bindConnect(delegateNetConnected cb);
    void bindConnectClose(delegateNetClose cb);
    void bindConnectError(delegateNetError cb);
    void addConnectCB(delegateNetConnected cb);
    void addConnectCloseCB(delegateNetClose cb);
    void addConnectErrorCB(delegateNetError cb);
    void removeConnectCB(const delegateNetConnected& cb);
    void removeConnectCloseCB(const delegateNetClose& cb);
    void removeConnectErrorCB(const delegateNetError& cb);

    bool registerMsgType(int16_t cmd, const engine::TypeInfo& tp);
    bool bindMsgHandler(int16_t cmd, MsgHandler handler);
    void unbindMsgHandler(int16_t cmd);
    bool bindMsgExHandler(int16_t cmd, MsgExHandler handler);
    void unbindMsgExHandler(int16_t cmd);
    /// Binds a subsystem's handlers: at the next connect, or now if that was before, and after each connect that
    /// follows the end of a link which forgot them.
    void AddBinder(std::function<void()> binder);
    /// Binds one handler in this way.
    void AddHandler(int16_t cmd, MsgHandler handler) {
        AddBinder([this, cmd, handler = std::move(handler)] {
            if (!handler.IsGone()) bindMsgHandler(cmd, handler);
        });
    }

    /// Without a record the message has an empty body.
    void send(int16_t cmd, const MsgData* data = nullptr);
    void send(int16_t cmd, const MsgData& data) { send(cmd, &data); }
    /// The table's own function Pack(table, NetWriteBuffer) writes the body.
    void send(int16_t cmd, const engine::lua::Table& table);

    /// That of the next message: another one after each that was sent.
    int PackHeaderIndex() const { return m_net ? m_net->PackHeaderIndex() : 0; }

    /// Runs in the next frame that has a connection object.
    void AddToMainThreadFun(std::function<void()> fun) { MainThreadFun.push_back(std::move(fun)); }

    // Recording of traffic; nothing counts yet.
    void StartRecordingNet();
    void StopRecordingNet() { m_isRecording = false; }
    void SaveNetFlow(int, int) {}

    /// None until the game has set its own.
    LinkKeeper* Reconnect() const { return m_reconnect.get(); }
    void SetReconnect(std::unique_ptr<LinkKeeper> keeper);
    /// The last round trips in milliseconds, oldest first.
    std::vector<int32_t> HearBeatDelay() const;
    /// On the receiver's thread.
    void OnReceiveHearBeat(int64_t tick, const MsgData_sHeartBeat& info);

    // The heartbeat runs on the game page while HeartTick is set.
    inline static engine::WorldValue<bool> HeartTick = false;
    inline static engine::WorldValue<bool> HEART_BEAT_CHECK = false;  // whether a silent link counts as lost
    inline static engine::WorldValue<float> HEAR_BEAT_GAP = 5;        // seconds from a reply to the next request
    inline static engine::WorldValue<float> HEAR_BEAT_TIME_OUT = 10;  // seconds
    inline static engine::WorldValue<float> HEART_BEAT_LOST_MAX = 3;  // time-outs in a row
    static void LoadSettings();

    void OnStart() override;
    void FrameStep() override;

    static void Describe(engine::TypeBuilder<NetMgr>& type);

private:
    /// Shared with the receiver's thread.
    struct HeartBeatReplies {
        mutable std::mutex lock;
        int64_t sentAt = 0;          // ticks of the last request
        bool arrived = false;        // since the last look
        std::vector<int32_t> delay;  // milliseconds
    };
    enum class HearBeatState { Gap, Waiting, Lost };

    void onConnected(bool isSuccessfull, const EndPoint& remote);
    void ShowTips(const std::string& text) const;
    void OnSettingsChange(GameEvent, EventParameter*) { LoadSettings(); }
    void ResetHeartBeat();
    void StepHeartBeat();
    void SendHeartBeat();
    void OnHeartBeatTimeOut();
    /// Under the replies' lock.
    void AddHearBeatDelay(int32_t delay);

    std::deque<std::function<void()>> MainThreadFun;
    std::vector<std::function<void()>> m_binders;
    int m_page = login;
    int m_actorId = 0;
    bool m_isRecording = false;
    double m_StartRecordTime = 0;

    HearBeatState m_HearBeatState = HearBeatState::Gap;
    int m_HearBeatTimeOutCount = 0;
    float m_HearBeatGapCount = 0;        // seconds until the next request
    double m_HearBeatSendTimeStamp = 0;  // real time of the last request
    HeartBeatReplies m_replies;

    std::unique_ptr<LinkKeeper> m_reconnect;
    std::unique_ptr<NetClientThread> m_net;  // from the first connect on; its threads use the above
};

}  // namespace Orvex
