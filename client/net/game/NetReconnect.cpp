/*
 * Carries a lost link from the first notice to a resumed game or back to the login.
 * onConnectedClose, onConnectedError and OnLinkMissing lead to StartReconnect, which sets
 * bReconnect and raises an event; bringing the link up is left to others. Update polls: once the
 * link is up it clears bReconnect and calls ReqReconnect, whose answer comes to RespReconnect. A
 * refusal waits in m_refusal until its dialog would stay visible, and its button leads over
 * RequestToLogin to onBtnGotoLogin. BindConnect and RegisterNetMsg must have run for the link's
 * end and the server's answer to arrive here.
 */
#include "client/net/game/NetReconnect.h"

#include <algorithm>

#include "client/assets/settings/CommonSetting.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UITips.h"
#include "client/world/GameActionMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// WSAENETUNREACH of Windows sockets; onConnectedError lets other numbers pass without effect.
constexpr int networkUnreachable = 10051;  // as the errors of the link are numbered
constexpr const char* commonDialog = "UICommonTk";
constexpr const char* waitDialog = "UIWaitDialog";
// Localised texts.
constexpr int titleText = 1, okText = 2, accountInUseText = 1101, linkLostText = 1102, refusedText = 1103;

bool InGame() {
    MapMgr::MapType map = MapMgr::Instance().CurMapType;
    return map != MapMgr::Map_Login && map != MapMgr::Map_None;
}

// The scripts then show dialogs of their own.
bool ScriptsReconnect() { return CommonSetting::Instance().GetBoolValue("OPEN_NEW_RECONNECT"); }

// Then only the role's data may still be missing, which never come without a link.
bool IsSceneLoaded() {
    engine::Ref<SceneMgr> scenes = CoreEntry::gSceneMgr();
    return scenes && scenes->IsSceneLoaded();
}
// False as soon as the scene itself is there, even if IsLoading still waits for the role's data.
// Over a dead link that wait wouldn't end, and the way to the login would stay shut.
bool IsSceneLoading() { return MapMgr::Instance().IsLoading && !IsSceneLoaded(); }
// The panel that comes with the map hides every dialog before it, also where the same scene is entered anew.
bool IsFirstPanelToCome() {
    // With the scene loaded but the role's data not inited this is false, so a refusal is told at
    // once.
    return MapMgr::Instance().IsLoading && (!IsSceneLoaded() || PlayerData::Instance().DataIsInited());
}

void RaiseReconnectEvent() { Raise(GE_ReconnectEvent, EventParameter::Get(NetReconnect::CloseReason)); }

engine::Routine LeaveScene() {
    while (IsSceneLoading()) co_await engine::NextFrame();
    // Looked up anew, as the object may have gone during the frames of waiting.
    if (NetReconnect* reconnect = NetReconnect::Current()) reconnect->onBtnGotoLogin();
}

void Hide(const char* dialog) {
    auto panels = MainPanelMgr::Instance();
    if (panels && panels->GetDialog(dialog)) panels->HideDialog(dialog, true);
}

}  // namespace

NetReconnect* NetReconnect::Current() {
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    // Null too when the network's keeper is of another type.
    return net ? dynamic_cast<NetReconnect*>(net->Reconnect()) : nullptr;
}

void NetReconnect::BindConnect() {
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    net->bindConnectClose(delegateNetClose::Of<&NetReconnect::onConnectedClose>(this));
    net->bindConnectError(delegateNetError::Of<&NetReconnect::onConnectedError>(this));
}

void NetReconnect::RegisterNetMsg() {
    CoreEntry::netMgr()->bindMsgHandler(NetMsgDef::S_RECONNECT, MsgHandler::Of<&NetReconnect::RespReconnect>(this));
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    events->AddListener(GE_BEGIN_LOADSCENE, EventFunction::Of<&NetReconnect::BeginLoadScene>(this), true);
    events->AddListener(GE_LOADSCENE_FINISH, EventFunction::Of<&NetReconnect::EndLoadScene>(this), true);
    // Either event counts as the answer and empties m_enterAsked, so that a later reconnect
    // doesn't ask again.
    for (GameEvent event : {GE_SC_ENTER_SCENE, GE_SC_MAINPLAYER_ENTER_SCENE})
        events->AddListener(event, EventFunction::Of<&NetReconnect::OnEnterSceneAnswered>(this), true);
}

void NetReconnect::onConnectedClose() {
    // A close during a running reconnect, or outside a map, starts nothing.
    if (bReconnect || !InGame()) return;
    LogMgr::ErrorLog("onConnectedError : StartReconnect");
    StartReconnect();
}

void NetReconnect::OnLinkMissing() {
    if (!InGame()) return;
    LogMgr::ErrorLog("ConnectIfNeeded : StartReconnect");
    StartReconnect();
}

void NetReconnect::ShowTips(const std::string& text) {
    const bool isTold = bReconnect && ScriptsReconnect();  // in their own words, until the link is back
    if (!isTold) UITips::ShowTips(text);
}

void NetReconnect::onConnectedError(int errorCode) {
    if (errorCode == networkUnreachable) onConnectedClose();
}

void NetReconnect::StartReconnect() {
    if (bReconnect) return;
    // An open common dialog is left alone: the loss is only noted, and Update comes back through
    // onConnectedClose once the dialog is closed.
    m_lostInDialog = IsTipsDialogShow();
    if (m_lostInDialog) return;
    Hide(commonDialog);
    // Set before the event goes out, so that a listener who calls StartReconnect again finds it
    // running.
    bReconnect = true;
    if (ScriptsReconnect())
        RaiseReconnectEvent();
    else
        Raise(GE_EVENT_NET_RECONNECT_START, EventParameter::Get());
}

void NetReconnect::Update() {
    TellRefusal();
    const bool isUp = CoreEntry::netMgr()->IsNetConnectted();
    // A link that is back makes both notes void; otherwise closing an old dialog would start a
    // reconnect over a working link.
    if (isUp) m_lostInDialog = disconnectInLoad = false;
    if (m_lostInDialog && !IsTipsDialogShow()) onConnectedClose();
    if (!bReconnect) return;
    if (isUp) {
        // Cleared here, so that a return of the link sends one request rather than one per Update.
        bReconnect = false;
        ReqReconnect();
    } else if (isLoadScene && !IsSceneLoaded()) {
        // During the load the loss is only noted. EndLoadScene tells it, unless the link returns
        // before then.
        disconnectInLoad = true;
    } else if (!IsTipsDialogShow() && !ScriptsReconnect() && !NetLogicGame::Instance().IsCrossLinking) {
        UITips::ShowTipSinginDlg(LocalizeDocument::GetDoc(titleText),
                                 LocalizeDocument::GetDoc(linkLostText) + std::to_string(CloseReason),
                                 {this, [this] { RequestToLogin(); }});
    }
}

void NetReconnect::ReqReconnect() {
    auto map = static_cast<uint8_t>(MapMgr::Instance().CurMapType);
    if (map > MapMgr::Map_CrossServer) return LogMgr::ErrorLog("filtered map state:" + std::to_string(map));
    m_refusal.clear();
    RaiseGuarded(GE_OBJ_CLEAR);
    RoleMgr& role = RoleMgr::Instance();
    MsgData_cReconnect request;
    // Both fields have a fixed size: longer bytes are cut, shorter ones leave the rest as the new
    // record has it. Of 40 bytes for a field of 32, the first 32 are copied.
    std::copy_n(role.AccountIDBytes.begin(), std::min(role.AccountIDBytes.size(), request.Account.size()),
                request.Account.begin());
    std::copy_n(role.Cookie.begin(), std::min(role.Cookie.size(), request.Cookie.size()), request.Cookie.begin());
    request.Status = static_cast<int8_t>(map);
    request.ServerID = role.ServerId;
    CoreEntry::netMgr()->send(NetMsgDef::C_RECONNECT, request);
    // Kept apart until the verdict. An enter type of 2 that is still unanswered is asked again as
    // 2; an empty one means that nothing is open, and nothing is repeated.
    m_enterLost = m_enterAsked;
}

void NetReconnect::RespReconnect(const MsgDataPtr& msg) {
    // Comes first, since any verdict ends the wait that onBtnReconnect shows.
    Hide(waitDialog);
    auto* verdict = dynamic_cast<MsgData_sReconnect*>(msg.get());
    if (!verdict) return;
    switch (verdict->Result) {
        case 0:
            // The exchange empties m_enterLost, so that a second success doesn't ask again.
            if (m_enterLost) NetLogicGame::Instance().SendReqMainPlayerEnterScene(*std::exchange(m_enterLost, {}));
            return UITips::ReconnectSwitchLine();
        case 1:
            return Refuse(accountInUseText);
        case 2:
            // The text then ends in -2, and later dialogs show the same number until CloseReason
            // is set anew.
            CloseReason = -2;
            return Refuse(linkLostText, std::to_string(CloseReason));
        case 3:
            return Refuse(refusedText);
    }
}

void NetReconnect::Refuse(int textId, const std::string& addition) {
    // Stored before it is shown: if TellRefusal has to hold it back, each Update tries again.
    m_refusal = LocalizeDocument::GetDoc(textId) + addition;
    TellRefusal();
}

void NetReconnect::TellRefusal() {
    if (m_refusal.empty() || IsFirstPanelToCome()) return;
    // The exchange empties m_refusal, so the dialog comes up once although Update calls this
    // repeatedly.
    UITips::ShowTipsDialog(LocalizeDocument::GetDoc(titleText), std::exchange(m_refusal, {}),
                           LocalizeDocument::GetDoc(okText), {this, [this] { RequestToLogin(); }}, "", nullptr);
}

void NetReconnect::EndLoadScene(GameEvent, EventParameter*) {
    isLoadScene = false;
    if (!std::exchange(disconnectInLoad, false)) return;
    // Raised anew, since the panel of the new map hides dialogs opened before it.
    if (ScriptsReconnect()) return RaiseReconnectEvent();
    const UITips::Action leave(this, [this] { RequestToLogin(); });
    UITips::ShowTipsDialog(LocalizeDocument::GetDoc(titleText),
                           LocalizeDocument::GetDoc(linkLostText) + std::to_string(CloseReason),
                           LocalizeDocument::GetDoc(okText), leave, "", leave);
}

bool NetReconnect::IsTipsDialogShow() {
    auto panels = MainPanelMgr::Instance();
    // A dialog that exists but is hidden doesn't count as open.
    const PanelBase* dialog = panels ? panels->GetDialog(commonDialog) : nullptr;
    return dialog && dialog->IsShown();
}

void NetReconnect::onBtnReconnect() {
    // Set directly, past StartReconnect and its event; the next Update that finds the link up
    // sends the request.
    bReconnect = true;
    Hide(commonDialog);
    MainPanelMgr::Instance()->ShowDialog(waitDialog, true, 0);
}

// A routine can wait over several frames for the scene, where onBtnGotoLogin would just return.
void NetReconnect::RequestToLogin() { CoreEntry::gGameMgr()->StartRoutine(LeaveScene()); }

void NetReconnect::onBtnGotoLogin() {
    if (IsSceneLoading() || MapMgr::Instance().CurMapType == MapMgr::Map_Login) return;
    RoleMgr::Instance().IsLogin = false;
    auto panels = MainPanelMgr::Instance();
    panels->DestroyPanel("UIVip");
    panels->HideAllDialog();
    panels->HideAllPanel(true);
    ClearData();
    RaiseGuarded(GE_CLEANUP_USER_DATA);
    engine::Ref<GameActionMgr> actions = CoreEntry::gGameMgr();
    actions->StartRoutine(actions->DelayExit());
    // Otherwise Update would go on with the reconnect, or show an old refusal over the login.
    bReconnect = m_lostInDialog = false;
    m_refusal.clear();
}

void NetReconnect::ClearData() {
    MainPanelMgr::Instance()->Release();
    CoreEntry::netMgr()->ResetLoginStaus();
}

void NetReconnect::Describe(engine::TypeBuilder<NetReconnect>& type) {
    // Handlers such as Update, RespReconnect and EndLoadScene aren't listed, so the type
    // description doesn't offer them.
    type.Property<&NetReconnect::CloseReason>()
        .Method<&NetReconnect::BindConnect>()
        .Method<&NetReconnect::RegisterNetMsg>()
        .Method<&NetReconnect::IsStartReconnect>()
        .Method<&NetReconnect::StartReconnect>()
        .Method<&NetReconnect::ReqReconnect>()
        .Method<&NetReconnect::IsTipsDialogShow>()
        .Method<&NetReconnect::onBtnReconnect>()
        .Method<&NetReconnect::onBtnGotoLogin>()
        .Method<&NetReconnect::RequestToLogin>()
        .Method<&NetReconnect::ForceToReconnect>();
}

}  // namespace Orvex
