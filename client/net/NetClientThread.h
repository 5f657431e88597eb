#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

#include "client/net/GetNetType.h"
#include "client/net/NetReadBuffer.h"
#include "client/net/NetThreads.h"
#include "client/net/records/Login.h"
#include "engine/core/Listeners.h"

namespace Orvex {

class LinkKeeper;
class NetWriteBuffer;

struct EndPoint {
    std::string Address;
    int Port = 0;
    std::string Text() const { return Address + ":" + std::to_string(Port); }
};

// Callbacks, all on the main thread.
using MsgDataPtr = std::shared_ptr<MsgData>;
using delegateNetConnected = engine::Delegate<void(bool isSuccessfull, const EndPoint& remote)>;
using delegateNetClose = engine::Delegate<void()>;
using delegateNetError = engine::Delegate<void(int errorCode)>;
using MsgHandler = engine::Delegate<void(const MsgDataPtr& msg)>;
using MsgExHandler = engine::Delegate<void(NetReadBuffer& buffer)>;

/// The one link to a game server: connects, sends, and delivers what arrives. The main thread owns its state; its
/// threads reach it only through the queues.
class NetClientThread {
public:
    static constexpr int TcpClientReceiveBufferSize = 32768, TcpClientSendBufferSize = 32768;  // bytes
    /// Takes the answer to a heartbeat at once, on the receiver's thread.
    using HeartBeatCall = std::function<void(int64_t tick, const MsgData_sHeartBeat& info)>;

    explicit NetClientThread(HeartBeatCall onHeartBeat);
    ~NetClientThread();

    std::string m_serverIP;
    int m_serverPort = 0;
    int m_accountId = 0;
    LinkKeeper* m_reconnect = nullptr;  // on the pages behind the login
    /// From the start and from each Disconnect on, until the subsystems have bound their handlers.
    bool m_needsHandlers = true;

    engine::Listeners<void(bool, const EndPoint&)> onConnect;
    engine::Listeners<void()> onClose;
    engine::Listeners<void(int)> onError;
    /// An attempt has failed, for the player to read.
    std::function<void(const std::string& tip)> onTip;

    /// The first attempt starts at the next tick, after a link that is up was given up.
    void ConnectAsyncWithIp();
    /// True when it began to connect: the link is dead, and nobody tries yet. The handlers stay.
    bool ConnectIfNeeded();
    /// Ends the link and forgets all handlers and those who wait for a connection or its end.
    void Disconnect();
    /// Ends the link; the handlers stay for the next server.
    void ForceClose();
    /// Ends the threads of the link, but forgets nothing.
    void SetTerminateFlag();

    bool IsConnectted() const { return m_isConnectted; }
    bool IsConnecting() const { return m_prepareConnect || m_connector; }
    void SetConnectted(bool value) { m_isConnectted = value; }
    /// So much waits to be delivered that nothing is read for now: the answer to a heartbeat may be stuck behind it.
    bool IsHeld() const { return m_held; }
    int16_t PackHeaderIndex() const { return m_PackHeaderIndex; }
    bool IsTcpClientConnected() const { return m_tcpClient && m_tcpClient->IsConnected(); }

    /// Dropped while the link is down, unless there was no game server yet: then it goes out after the next connection.
    /// Throws when the body is too long for a frame.
    void send(int16_t cmd, const NetWriteBuffer& buffer);
    void send(int16_t cmd, engine::ByteView data);

    /// False, with a line in the log, when the id has one.
    bool bindMsgHandler(int16_t cmd, MsgHandler handler);
    /// For those who read the body themselves.
    bool bindMsgExHandler(int16_t cmd, MsgExHandler handler);
    void unbindMsgHandler(int16_t cmd) { msgHandlers.erase(cmd); }
    void unbindMsgExHandler(int16_t cmd) { msgExHandlers.erase(cmd); }
    /// False when the id has one, or when it is no record.
    bool registerMsgType(int16_t cmd, const engine::TypeInfo& tp);

    /// Each frame; acts every 0.1 s.
    void update();

private:
    /// A budget of attempts.
    struct ConnectTry {
        int tryCount = 3;
    };
    /// A frame with many messages, partly delivered.
    struct Batch {
        std::shared_ptr<RecvBuffer> message;
        int index = 0, size = 0;
        size_t offset = 0;
    };

    void PrepareToConnect();
    void StartAttempt();
    void BeginConnet(const std::string& address);
    void CheckAttempt();
    void AttemptFailed(const std::string& tip);
    void ConnectFailed();
    void connectOK();
    void StartThreads();
    void CloseLink();
    EndPoint Remote() const { return {m_serverIP, m_serverPort}; }
    void DropSendMsgs();

    /// On the receiver's thread, as the next two.
    void Receive(std::shared_ptr<RecvBuffer> message);
    bool HasRoom();
    void TakeHeartBeat(const RecvBuffer& message);
    void dispatchMsg();
    void BeginBatch(std::shared_ptr<RecvBuffer> message);
    int UnpackFrameMessages(int max);
    void OnCloseLink(const RecvBuffer& message);
    void SendMessage(int16_t cmd, engine::ByteView body);
    void Deliver(int16_t cmd, NetReadBuffer& buffer);

    const HeartBeatCall m_onHeartBeat;
    SharedPool<SendBuffer> cacheSendMsgs{10};
    SharedPool<RecvBuffer> cacheRecvMsgs{30};
    MessageQueue<RecvBuffer> recvMsgs;
    std::atomic<int64_t> m_waiting = 0;  // bytes in it
    std::atomic<bool> m_held = false;
    MessageQueue<SendBuffer> sendMsgs;
    std::unordered_map<int16_t, const engine::TypeInfo*> msgTypes;
    std::unordered_map<int16_t, MsgHandler> msgHandlers;
    std::unordered_map<int16_t, MsgExHandler> msgExHandlers;

    std::optional<ConnectTry> m_currentTry;
    bool m_prepareConnect = false;
    bool m_isConnectted = false;
    bool m_linkClose = false;   // the server ends the link; handled at the next tick
    bool m_hasOldLink = false;  // from a connection on until Disconnect or ForceClose
    int m_link = 0;             // number of the connection
    float updatetime = 0;       // seconds towards the next tick
    int16_t m_PackHeaderIndex = 1;
    Batch m_batch;
    std::shared_ptr<engine::TcpSocket> m_tcpClient;
    // They end first.
    std::unique_ptr<ConnectThread> m_connector;
    std::unique_ptr<SenderThread> m_sender;
    std::unique_ptr<ReceiverThread> m_receiver;
};

}  // namespace Orvex
