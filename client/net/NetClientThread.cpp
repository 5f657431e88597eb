/*
 * Drives one TCP link as a state machine on the main thread. A connect request only sets a flag
 * and a budget of tries; update() then starts an attempt, polls it in later ticks and, once it
 * succeeds, gives the socket to a sender and a receiver thread. The main thread meets these two at
 * queues, and both must have ended before the state they use goes away. A link can be ended in
 * three strengths: stop the threads, also drop the link's state, or also forget the handlers.
 */
#include "client/net/NetClientThread.h"

#include <cerrno>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/net/LinkKeeper.h"
#include "client/net/NetWriteBuffer.h"

namespace Orvex {

namespace {

constexpr float tickTime = 0.1f;  // seconds
constexpr int16_t lastIndex = 9999;

/// As those who hear of errors know them.
int CodeOf(int error) {
    // Winsock's WSAENETUNREACH. The value of ENETUNREACH differs between platforms, so it is
    // mapped to one number.
    constexpr int networkUnreachable = 10051;
    return error == ENETUNREACH ? networkUnreachable : error;
}

}  // namespace

NetClientThread::NetClientThread(HeartBeatCall onHeartBeat) : m_onHeartBeat(std::move(onHeartBeat)) {
    LogMgr::Log("Start");
}

// The receiver's callbacks point to this object, so its thread has to end before the members go.
NetClientThread::~NetClientThread() { SetTerminateFlag(); }

void NetClientThread::ConnectAsyncWithIp() {
    // Still set after CloseLink, so a connect after the server ended the link forgets the handlers
    // too. ForceClose clears it, and then they stay.
    if (m_hasOldLink) {
        Disconnect();
        LogMgr::Log("Start");
    }
    m_currentTry = ConnectTry{};
    LogMgr::Log("ConnectAsyncWithIp m_prepareConnect = true ip:{0} port:{1}", m_serverIP, m_serverPort);
    PrepareToConnect();
}

void NetClientThread::PrepareToConnect() {
    m_connector.reset();
    m_prepareConnect = true;
    m_linkClose = false;
}

bool NetClientThread::ConnectIfNeeded() {
    if (!m_isConnectted && m_reconnect) m_reconnect->OnLinkMissing();
    if (IsTcpClientConnected() || m_currentTry) return false;
    // Clears m_hasOldLink, so that the call below doesn't go through Disconnect and lose the
    // handlers.
    if (m_hasOldLink) ForceClose();
    ConnectAsyncWithIp();
    return true;
}

void NetClientThread::Disconnect() {
    LogMgr::Log("Disconnect SetTerminateFlag");
    ForceClose();
    onClose.RemoveAll();
    onConnect.RemoveAll();
    msgTypes.clear();
    msgHandlers.clear();
    msgExHandlers.clear();
    m_needsHandlers = true;
}

// onClose isn't called here. What was already received stays queued and is still delivered.
void NetClientThread::ForceClose() {
    m_connector.reset();
    m_currentTry.reset();
    m_prepareConnect = false;
    SetTerminateFlag();
    m_isConnectted = m_hasOldLink = false;
    DropSendMsgs();
}

void NetClientThread::SetTerminateFlag() {
    if (m_sender) m_sender->SetTerminateFlag();
    if (m_receiver) m_receiver->SetTerminateFlag();
    // Each closes the socket before it is waited for.
    m_sender.reset();
    m_receiver.reset();
    if (m_tcpClient) m_tcpClient->Close();
}

void NetClientThread::DropSendMsgs() {
    sendMsgs.Clear();
    m_PackHeaderIndex = 1;
}

void NetClientThread::send(int16_t cmd, const NetWriteBuffer& buffer) { send(cmd, buffer.Written()); }

void NetClientThread::send(int16_t cmd, engine::ByteView data) {
    if (!m_isConnectted && m_reconnect) return;
    std::shared_ptr<SendBuffer> frame = cacheSendMsgs.Get();
    // The index moves on only after Init, so a body that makes it throw uses up no number. Indices
    // run from 1 to 9999 and then start at 1 again.
    frame->Init(cmd, m_PackHeaderIndex, data);
    m_PackHeaderIndex = m_PackHeaderIndex == lastIndex ? int16_t{1} : static_cast<int16_t>(m_PackHeaderIndex + 1);
    sendMsgs.Add(std::move(frame));
}

void NetClientThread::update() {
    updatetime += engine::World::Current().time.unscaledDelta;
    if (updatetime < tickTime) return;
    // The rest isn't carried over: with frames of 0.04 s a tick comes at every third frame, after
    // 0.12 s.
    updatetime = 0;
    if (m_reconnect) m_reconnect->Update();
    if (m_prepareConnect && !m_connector) StartAttempt();
    // Nothing is dispatched while an attempt runs. The tick that sees it succeed returns here as
    // well, so the threads start one tick later; m_currentTry, still set, is the sign for that.
    if (m_connector) return CheckAttempt();
    if (m_isConnectted && m_linkClose)
        CloseLink();
    else if (m_isConnectted && m_currentTry)
        StartThreads();
    dispatchMsg();
}

void NetClientThread::StartAttempt() {
    m_prepareConnect = false;
    LogMgr::Log("_ConnectAsyncWithIp m_currentTry.tryCount:{0}", m_currentTry->tryCount);
    // Counts down before it tries, so a budget of 3 gives two attempts: 3 to 2 and 2 to 1 connect,
    // 1 to 0 gives up.
    if (--m_currentTry->tryCount < 1) return ConnectFailed();
    LogMgr::Log("beginconnect");
    GetNetType::GetNetTypeByIOS(m_serverIP, std::to_string(m_serverPort),
                                [this](const std::string& address, AddressFamily) { BeginConnet(address); });
}

void NetClientThread::BeginConnet(const std::string& address) {
    try {
        m_tcpClient = std::make_shared<engine::TcpSocket>();
        m_connector = std::make_unique<ConnectThread>(m_tcpClient, address, m_serverPort, engine::RealNow());
        m_connector->Run();
    } catch (const engine::SocketError& e) {
        // Run may throw when m_connector is already set. Without the reset the next tick would
        // poll it instead of trying again.
        PrepareToConnect();
        LogMgr::WarningLog(std::string("_ConnectAsyncWithIp: exception ") + e.what());
        onError(CodeOf(e.code));
    }
}

void NetClientThread::CheckAttempt() {
    if (m_connector->CheckTimeOut(engine::RealNow())) return AttemptFailed(" Time out:");
    if (m_connector->IsError()) {
        // Copied first, because AttemptFailed destroys m_connector.
        std::string message = m_connector->ErrorMsg();
        const int code = m_connector->ErrorCode();
        LogMgr::ErrorLog("Connect error:" + message);
        AttemptFailed("Connect error:" + message);
        if (code == ENETUNREACH) onError(CodeOf(code));
        return;
    }
    if (!m_connector->IsConnected()) return;
    if (!IsTcpClientConnected()) return AttemptFailed(" connect fail");
    m_connector.reset();
    connectOK();
}

void NetClientThread::AttemptFailed(const std::string& tip) {
    PrepareToConnect();
    if (onTip) onTip(tip);
}

void NetClientThread::ConnectFailed() {
    // Cleared before the listeners are called: one of them may start a new connect, which a later
    // reset would undo.
    m_currentTry.reset();
    onConnect(false, Remote());
}

void NetClientThread::connectOK() {
    m_tcpClient->SetNoDelay(true);
    m_tcpClient->SetBuffers(TcpClientReceiveBufferSize, TcpClientSendBufferSize);
    m_isConnectted = m_hasOldLink = true;
    // Messages that were queued before the connection already hold their indices: with 1 and 2
    // waiting, the next one must get 3.
    if (sendMsgs.IsEmpty()) m_PackHeaderIndex = 1;
    // m_isConnectted is set by now, so what a listener sends is queued and leaves once the threads
    // run.
    onConnect(true, Remote());
    Raise(GE_CC_CrossConnect, EventParameter::Get());
}

void NetClientThread::StartThreads() {
    m_currentTry.reset();
    m_sender = std::make_unique<SenderThread>(m_tcpClient, sendMsgs, cacheSendMsgs);
    // Each message carries the number of its connection, by which OnCloseLink tells an older
    // server's request from the current one's.
    auto receive = [this, link = ++m_link](std::shared_ptr<RecvBuffer> message) {
        message->link = link;
        Receive(std::move(message));
    };
    m_held = false;
    m_receiver = std::make_unique<ReceiverThread>(m_tcpClient, cacheRecvMsgs, receive, [this] { return HasRoom(); });
    m_sender->Run();
    m_receiver->Run();
}

void NetClientThread::CloseLink() {
    m_isConnectted = m_linkClose = false;
    LogMgr::Log("SetTerminateFlag!");
    SetTerminateFlag();
    DropSendMsgs();
    LogMgr::Log("onClose!");
    // The listeners come last, so that the cleanup can't undo what they send or start.
    onClose();
}

}  // namespace Orvex
