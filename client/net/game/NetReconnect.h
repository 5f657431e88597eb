#pragma once

#include <optional>
#include <string>

#include "client/core/GameEvent.h"
#include "client/net/LinkKeeper.h"
#include "client/net/NetClientThread.h"
#include "engine/core/Ref.h"

namespace Orvex {

class EventParameter;

/// What a lost link leads to: tells interface and scripts, which bring the link up again; then asks the server to go on
/// where it ended, or takes the player back to the login.
class NetReconnect final : public LinkKeeper {
public:
    /// The network's own; none before the start has set it.
    static NetReconnect* Current();

    /// Listens to the end and the errors of the link. Again after each connect, which may have forgotten it.
    void BindConnect();
    /// For the verdict on the reconnect. Again after each connection.
    void RegisterNetMsg();

    bool IsStartReconnect() const { return bReconnect; }
    void StartReconnect();
    void Update() override;
    void OnLinkMissing() override;
    void ShowTips(const std::string& text) override;
    void ReqReconnect();
    void RespReconnect(const MsgDataPtr& msg);
    void onConnectedClose() override;
    /// Counts only when the network is unreachable.
    void onConnectedError(int errorCode);
    void BeginLoadScene(GameEvent, EventParameter*) { isLoadScene = true; }
    void EndLoadScene(GameEvent, EventParameter*);
    /// The server was asked to put the player into the loaded map. After a reconnect it is asked again, unless it had
    /// answered.
    void OnEnterSceneAsked(int32_t enterType) { m_enterAsked = enterType; }

    static bool IsTipsDialogShow();
    void onBtnReconnect();
    /// Back to the login, as soon as no scene loads.
    void RequestToLogin();
    /// The same at once; ignored while a scene loads.
    void onBtnGotoLogin();
    void ForceToReconnect() { onBtnGotoLogin(); }
    void ClearData();

    static void Describe(engine::TypeBuilder<NetReconnect>& type);

private:
    void OnEnterSceneAnswered(GameEvent, EventParameter*) { m_enterAsked.reset(); }
    void Refuse(int textId, const std::string& addition = "");
    /// The server's verdict, once a map that loads is there.
    void TellRefusal();

    bool bReconnect = false;
    bool isLoadScene = false;
    bool disconnectInLoad = false;        // noticed while a scene was loading
    bool m_lostInDialog = false;          // noticed while the common dialog was open
    std::string m_refusal;                // that the player hasn't been told yet
    std::optional<int32_t> m_enterAsked;  // for which no answer has come
    std::optional<int32_t> m_enterLost;   // the same when the link was lost
};

}  // namespace Orvex
