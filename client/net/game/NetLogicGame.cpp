/*
 * Opens, watches and switches the link to the game server, and describes the hub to the scripts.
 * connectGame makes the ordinary link and binds the three callbacks, which turn success, close and
 * error into events for the rest of the game. ConnectCross drops these callbacks before it moves
 * to another server, and after ConnectBackByCrossEnd they have to be added again. The three ways
 * of connecting share Connect, which sees to it that a NetMgr gets the message handlers once. The
 * static heartbeat switch is turned on by a successful connect and off by both moves between
 * servers.
 */
#include "client/net/game/NetLogicGame.h"

#include <algorithm>

#include "client/actors/spawn/MoveMsgHub.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetReconnect.h"
#include "client/ui/panels/UITips.h"
#include "engine/core/Describe.h"

/// The life of the link.
namespace Orvex {

namespace {

using Hub = NetLogicGame;

/// For scripts, which have no address to give.
void ConnectedGame(Hub& hub, bool success) { hub.onConnectedGame(success, {}); }

// Each handler under its name.
bool PushHandler(lua_State* state, void*, std::string_view name) {
    // The pointer may be kept in the Lua function, since the rows are static. An unknown name
    // returns false and pushes nothing.
    const MessageHandler* handler = FindHandler(name);
    if (!handler) return false;
    engine::lua::PushFunction(state, [handler](lua_State* lua) {
        handler->Handle(engine::lua::Take<MsgDataPtr>(lua, 2));  // after the hub
        return 0;
    });
    return true;
}

}  // namespace

void NetLogicGame::Connect(const std::string& host, int port) {
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    // The exchange stores the present NetMgr and compares it with the one before. Connecting again
    // through the same one adds no second binder; a new NetMgr gets its own, before it connects.
    if (std::exchange(m_boundTo, net) != net) net->AddBinder(BindHandlers);
    MoveMsgHub::bFly = false;  // a teleport's answer won't come any more
    net->connect(NetMgr::game, host, port);
}

void NetLogicGame::connectGame(const std::string& host, int port) {
    // Raised before the attempt, so listeners learn of the start ahead of its outcome.
    Raise(GE_CONNECTINFO, EventParameter::Get(int32_t{NetMgr::connectgame}));
    LogMgr::Log("connectGame...");
    Connect(host, port);
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    net->bindConnect(delegateNetConnected::Of<&Hub::onConnectedGame>(this));
    // There may be no NetReconnect; then the hub alone hears of the connection.
    if (auto* reconnect = NetReconnect::Current()) reconnect->BindConnect();
    net->bindConnectClose(delegateNetClose::Of<&Hub::onConnectedCloseGame>(this));
    net->bindConnectError(delegateNetError::Of<&Hub::onConnectedError>(this));
}

void NetLogicGame::AddConnectCB() {
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    net->addConnectCB(delegateNetConnected::Of<&Hub::onConnectedGame>(this));
    net->addConnectCloseCB(delegateNetClose::Of<&Hub::onConnectedCloseGame>(this));
    net->addConnectErrorCB(delegateNetError::Of<&Hub::onConnectedError>(this));
}

void NetLogicGame::RemoveConnectCB() {
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    // Method and object have to be the same here as in AddConnectCB, as the delegates are made
    // anew for the removal. A callback added there needs its counterpart here.
    net->removeConnectCB(delegateNetConnected::Of<&Hub::onConnectedGame>(this));
    net->removeConnectCloseCB(delegateNetClose::Of<&Hub::onConnectedCloseGame>(this));
    net->removeConnectErrorCB(delegateNetError::Of<&Hub::onConnectedError>(this));
}

void NetLogicGame::onConnectedGame(bool success, const EndPoint&) {
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    // With this setting on, GE_ConnectedGame is raised for success and failure alike, with the
    // outcome as a bool in objParameter. GE_CONNECTINFO below follows success only.
    if (CommonSetting::Instance().GetBoolValue("OPEN_NEW_RECONNECT")) {
        EventParameterPtr parameter = EventParameter::Get();
        parameter->objParameter = success;
        events->TriggerEvent(GE_ConnectedGame, parameter);
    }
    if (!success) return LogMgr::ErrorLog("connect game server failed!");
    // The heartbeat starts nowhere else in the hub, so a link made without this callback runs
    // without it.
    NetMgr::HeartTick = true;
    events->TriggerEvent(GE_CONNECTINFO, EventParameter::Get(int32_t{NetMgr::connectedlogin_Successfull}));
}

void NetLogicGame::onConnectedCloseGame() {
    LogMgr::WarningLog("connection close! please reconnect!");
    Raise(GE_CONNECT_CLOSE);
}

void NetLogicGame::onConnectedError(int errorCode) {
    UITips::ShowTips("onConnectedError:" + std::to_string(errorCode));
    // The same event as for a plain close, but with the code: error 5 shows the tip
    // "onConnectedError:5" and sends 5 along.
    Raise(GE_CONNECT_CLOSE, EventParameter::Get(int32_t{errorCode}));
}

std::string NetLogicGame::GetNowConnectHost() const { return CoreEntry::netMgr()->getSettedHost(); }
int NetLogicGame::GetNowConnectPort() const { return CoreEntry::netMgr()->getSettedPort(); }

void NetLogicGame::ConnectCross(const std::string& host, int port) {
    LogMgr::Log("//跨服连接...");
    // Set before the old link is closed, so that whoever hears of the close already finds it true.
    IsCrossLinking = true;
    NetMgr::HeartTick = false;
    // Has to come before forceClose: otherwise the close meant here could reach
    // onConnectedCloseGame and be raised as a lost connection.
    RemoveConnectCB();
    CoreEntry::netMgr()->forceClose();
    Connect(host, port);
}

void NetLogicGame::ConnectBackByCrossEnd(const std::string& host, int port) {
    LogMgr::Log("//跨服战结束后, 本服重新连接");
    // Stays off until onConnectedGame hears of a success, which takes the callbacks that
    // ConnectCross removed. IsCrossLinking is left as it is.
    NetMgr::HeartTick = false;
    CoreEntry::netMgr()->forceClose();
    Connect(host, port);
}

void NetLogicGame::str2Bytes(const std::string& text, std::span<uint8_t> output) {
    // A text as long as the field is accepted and leaves no room for a closing zero. A shorter one
    // leaves the rest as it was: 5 bytes into a field of 8 don't touch the last 3. A refused text
    // changes nothing.
    if (text.size() > output.size()) return LogMgr::ErrorLog("协议参数超过长度");
    std::copy(text.begin(), text.end(), output.begin());
}

void NetLogicGame::BindObjEnterScene() {
    CoreEntry::netMgr()->bindMsgExHandler(NetMsgDef::S_OBJENTERSCENE,
                                          MsgExHandler::Of<&NetLogicGame::OnObjEnterScene>(&Instance()));
}

void NetLogicGame::OnObjEnterScene(NetReadBuffer& buffer) {
    EventParameterPtr parameter = EventParameter::Get();
    // The empty owner makes a pointer that neither frees the buffer nor keeps it alive. Listeners
    // have to read it during the event and must not store it.
    parameter->objParameter = std::shared_ptr<NetReadBuffer>(std::shared_ptr<void>(), &buffer);  // lent
    Raise(GE_OBJ_ENTER_SCENE, parameter);
}

void NetLogicGame::Describe(engine::TypeBuilder<NetLogicGame>& type) {
    type.Property<&NetLogicGame::Instance>()
        .Property<&NetLogicGame::IsCrossLinking>()
        .Method<&NetLogicGame::connectGame>()
        .Method<&NetLogicGame::AddConnectCB>()
        .Method<&NetLogicGame::RemoveConnectCB>()
        .Method<&ConnectedGame>("onConnectedGame")
        .Method<&NetLogicGame::onConnectedCloseGame>()
        .Method<&NetLogicGame::onConnectedError>()
        .Method<&NetLogicGame::GetNowConnectHost>()
        .Method<&NetLogicGame::GetNowConnectPort>()
        .Method<&NetLogicGame::ConnectCross>()
        .Method<&NetLogicGame::ConnectBackByCrossEnd>()
        .Method<&NetLogicGame::OnObjEnterScene>();
    // Gives scripts the handlers of Handlers.def by name, so these need no line of their own
    // above.
    type.Info().getByName = PushHandler;
    DescribeLogin(type);
    DescribeScene(type);
    DescribeSkills(type);
    DescribeGrowth(type);
    DescribeActivities(type);
    DescribeDungeons(type);
    DescribeTeam(type);
    DescribeEquipment(type);
    DescribeQuests(type);
}

}  // namespace Orvex
