/*
 * Gives the rest of the game and its scripts one access to the network, with a single
 * NetClientThread behind it that the first connect creates and later ones reuse. Until then calls
 * that need it do nothing or return false, so subsystems hand in their handlers through AddBinder,
 * which replays them after a link's end has forgotten them. Each frame advances the connection
 * first, then runs the actions queued for the main thread, then the heartbeat. Records and script
 * tables are packed into the same shared write buffer before they are sent.
 */
#include "client/net/NetMgr.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/Keys.h"
#include "client/core/LogMgr.h"
#include "client/net/LinkKeeper.h"
#include "client/net/MsgTypes.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/PacketUtil.h"
#include "engine/core/Describe.h"
#include "engine/resource/Resources.h"

namespace Orvex {

// Defined here because the headers only declare LinkKeeper, and its unique_ptr needs the complete
// type to destroy it.
NetMgr::NetMgr() = default;
NetMgr::~NetMgr() = default;

void NetMgr::SetReconnect(std::unique_ptr<LinkKeeper> keeper) {
    // The connection holds a plain pointer, so it gets the new keeper before the assignment below
    // destroys the old one. A connection that has none yet gets it at the next connect to a page
    // other than login.
    if (m_net && m_net->m_reconnect) m_net->m_reconnect = keeper.get();
    m_reconnect = std::move(keeper);
}

void NetMgr::ShowTips(const std::string& text) const {
    if (m_reconnect) m_reconnect->ShowTips(text);
}

void NetMgr::OnStart() {
    LogMgr::Log("===== NetMgr start !!! ");
    LoadSettings();
    CoreEntry::gEventMgr()->AddListener(GE_MSG_CLIENTSETTINGS_CHANGE,
                                        EventFunction::Of<&NetMgr::OnSettingsChange>(this), true);
}

void NetMgr::FrameStep() {
    if (!m_net) return;
    m_net->update();
    while (!MainThreadFun.empty()) {
        // Taken out before it runs, so an action may add others; those still run in this frame.
        auto fun = std::move(MainThreadFun.front());
        MainThreadFun.pop_front();
        engine::World::Guarded("Main thread action", fun);
    }
    if (m_page == game && HeartTick) StepHeartBeat();
}

void NetMgr::connect(int page, const std::string& serverip, int port) {
    if (!m_net) {
        // Set before the connection object exists, and so before its threads can handle a frame.
        PacketUtil::SetEncryptKey(Keys::Read(engine::Resources::Current().Folder() + "/keys").EncryptKey);
        m_net = std::make_unique<NetClientThread>([this](int64_t tick, auto& info) { OnReceiveHearBeat(tick, info); });
        m_net->onTip = [this](const std::string& tip) { ShowTips(tip); };
        addConnectCB(delegateNetConnected::Of<&NetMgr::onConnected>(this));
        StartRecordingNet();
    }
    m_page = page;
    std::vector<std::string> addresses = engine::ResolveHost(serverip);
    // A name is no address: its attempts fail.
    m_net->m_serverIP = addresses.empty() ? serverip : addresses.front();
    m_net->m_serverPort = port;
    // Has to come before the types are registered: if there is an older link this goes through
    // Disconnect, which clears the types and sets m_needsHandlers.
    m_net->ConnectAsyncWithIp();
    // Types come before the binders, because bindMsgHandler logs an error for an id without a
    // record once some types are known.
    if (page == game) {
        registerMsgType_game::init();
        ResetHeartBeat();
    } else if (page == actor) {
        registerMsgType_actor::init();
    } else {
        registerMsgType_login::init();
    }
    // With a keeper set, NetClientThread::send drops messages while the link is down; without one
    // it queues them.
    if (page != login) m_net->m_reconnect = m_reconnect.get();
    // After forceClose the handlers are still bound and the flag is false, so the binders are
    // skipped. A second run would only have its handlers refused as duplicates.
    if (std::exchange(m_net->m_needsHandlers, false))
        for (auto& binder : m_binders) engine::World::Guarded("Binder of message handlers", binder);
}

void NetMgr::AddBinder(std::function<void()> binder) {
    // Runs before it is stored, as the move below gives the function away.
    if (m_net && !m_net->m_needsHandlers) engine::World::Guarded("Binder of message handlers", binder);
    m_binders.push_back(std::move(binder));
}

// Hears of a failure only when the whole budget of tries is used up. Single failed attempts reach
// the player through onTip.
void NetMgr::onConnected(bool isSuccessfull, const EndPoint& remote) {
    std::string where = std::to_string(m_page) + " address:" + remote.Text();
    if (isSuccessfull) return LogMgr::Log("===== connect server success !!! {0}", where);
    LogMgr::ErrorLog("===== connect server failed !!! " + where);
    ShowTips("===== connect server failed !!! " + where);
}

void NetMgr::disconnect() {
    if (m_net) m_net->Disconnect();
}
void NetMgr::forceClose() {
    if (m_net) m_net->ForceClose();
}
void NetMgr::setAccountId(int accountId) {
    if (m_net) m_net->m_accountId = accountId;
}

// An equal callback is taken out first, so that binding it again doesn't lead to a second call.
// Before the first connect both steps do nothing, and cb is lost.
void NetMgr::bindConnect(delegateNetConnected cb) {
    removeConnectCB(cb);
    addConnectCB(std::move(cb));
}
void NetMgr::bindConnectClose(delegateNetClose cb) {
    removeConnectCloseCB(cb);
    addConnectCloseCB(std::move(cb));
}
void NetMgr::bindConnectError(delegateNetError cb) {
    removeConnectErrorCB(cb);
    addConnectErrorCB(std::move(cb));
}
// Unlike bindConnect, this doesn't take out an equal callback first.
void NetMgr::addConnectCB(delegateNetConnected cb) {
    if (m_net) m_net->onConnect.Add(std::move(cb));
}
void NetMgr::addConnectCloseCB(delegateNetClose cb) {
    if (m_net) m_net->onClose.Add(std::move(cb));
}
void NetMgr::addConnectErrorCB(delegateNetError cb) {
    if (m_net) m_net->onError.Add(std::move(cb));
}
void NetMgr::removeConnectCB(const delegateNetConnected& cb) {
    if (m_net) m_net->onConnect.RemoveLast(cb);
}
void NetMgr::removeConnectCloseCB(const delegateNetClose& cb) {
    if (m_net) m_net->onClose.RemoveLast(cb);
}
void NetMgr::removeConnectErrorCB(const delegateNetError& cb) {
    if (m_net) m_net->onError.RemoveLast(cb);
}

bool NetMgr::registerMsgType(int16_t cmd, const engine::TypeInfo& tp) {
    return m_net && m_net->registerMsgType(cmd, tp);
}
// Also false before the first connect, and then the handler isn't kept. AddHandler can be used
// earlier, since its binder waits for the connect.
bool NetMgr::bindMsgHandler(int16_t cmd, MsgHandler handler) {
    return m_net && m_net->bindMsgHandler(cmd, std::move(handler));
}
void NetMgr::unbindMsgHandler(int16_t cmd) {
    if (m_net) m_net->unbindMsgHandler(cmd);
}
bool NetMgr::bindMsgExHandler(int16_t cmd, MsgExHandler handler) {
    return m_net && m_net->bindMsgExHandler(cmd, std::move(handler));
}
void NetMgr::unbindMsgExHandler(int16_t cmd) {
    if (m_net) m_net->unbindMsgExHandler(cmd);
}

// Before the first connect the message is dropped without being packed. After that
// NetClientThread::send decides whether it is queued.
void NetMgr::send(int16_t cmd, const MsgData* data) {
    if (!m_net) return;
    NetWriteBuffer& buffer = NetWriteBuffer::CacheBuff();
    if (data) data->pack(buffer);
    m_net->send(cmd, buffer);
}

void NetMgr::send(int16_t cmd, const engine::lua::Table& table) {
    if (!m_net) return;
    using PackCall = engine::lua::Function<void(engine::lua::Table, NetWriteBuffer*)>;
    NetWriteBuffer& buffer = NetWriteBuffer::CacheBuff();
    if (table) {
        auto pack = table.Get<PackCall>("Pack");
        // Thrown before the message is queued, so it uses up no index.
        if (!pack) throw std::runtime_error("message " + std::to_string(cmd) + " has no function Pack");
        // The table itself is the first argument, as in a Lua call with a colon.
        pack.Raw(table, &buffer);
    }
    m_net->send(cmd, buffer);
}

void NetMgr::StartRecordingNet() {
    // A call during a recording keeps the start time it already has.
    if (!m_net || m_isRecording) return;
    m_isRecording = true;
    m_StartRecordTime = engine::RealNow();
}

void NetMgr::Describe(engine::TypeBuilder<NetMgr>& type) {
    using engine::lua::Table;
    // The name send is overloaded, so each listed form has to spell out its signature. The form
    // that takes a reference isn't listed; it only forwards to the one with the pointer.
    type.Property<&NetMgr::HeartTick>()
        .Method<&NetMgr::connect>()
        .Method<&NetMgr::disconnect>()
        .Method<&NetMgr::forceClose>()
        .Method<&NetMgr::IsNetConnectted>()
        .Method<&NetMgr::IsLogin>()
        .Method<&NetMgr::ResetLoginStaus>()
        .Method<&NetMgr::getSettedHost>()
        .Method<&NetMgr::getSettedPort>()
        .Method<&NetMgr::setActorId>()
        .Method<&NetMgr::getActorId>()
        .Method<&NetMgr::setAccountId>()
        .Method<&NetMgr::getAccountId>()
        .Method<&NetMgr::bindConnect>()
        .Method<&NetMgr::bindConnectClose>()
        .Method<&NetMgr::bindConnectError>()
        .Method<&NetMgr::bindMsgHandler>()
        .Method<&NetMgr::unbindMsgHandler>()
        .Method<engine::Overload<int16_t, const MsgData*>(&NetMgr::send)>()
        .Method<engine::Overload<int16_t, const Table&>(&NetMgr::send)>()
        .Property<&NetMgr::PackHeaderIndex>()
        .Property<&NetMgr::Reconnect>()
        .Property<&NetMgr::HearBeatDelay>()
        .Constants<Page>()
        .Constants<ConnectInfo>();
}

}  // namespace Orvex
