/*
 * Turns events of the application's life into reconnects, dialogs, log-out and quitting. OnStart
 * subscribes to the events, FrameStep watches the back key, and the engine calls OnPause and
 * OnQuit. Leaving the game takes one of two ways: the game's own dialog when there is no platform
 * service, or else the service's question, whose result arrives in OnThirdPartyExit. The netMgr
 * field is filled in from outside by CoreEntry::Init.
 */
#include "client/start/GameFunction.h"

#include "client/assets/settings/CommonSetting.h"
#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/ABHttpMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/CoreEntry.h"
#include "client/net/NetMgr.h"
#include "client/net/game/NetReconnect.h"
#include "client/platform/SDKMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UITips.h"
#include "client/world/MapMgr.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/io/Settings.h"

namespace Orvex {

void GameFunction::OnStart() {
    reconnectedTimeForPause = CommonSetting::Instance().GetFloatValue("reconnectedTimeForPause");
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    events->AddListener(GE_MSG_BEGIN_PAUSE_GAME, EventFunction::Of<&GameFunction::OnBeginPauseEvent>(this), true);
    events->AddListener(GE_MSG_END_PAUSE_GAME, EventFunction::Of<&GameFunction::OnEndPauseEvent>(this), true);
    events->AddListener(GE_MSG_CLIENTSETTINGS_CHANGE, EventFunction::Of<&GameFunction::OnSettingsChange>(this), true);
    events->AddListener(GE_THIRDPARTY_LOGOUT, EventFunction::Of<&GameFunction::ConfirmLogout>(this), true);
    events->AddListener(GE_THIRDPARTY_EXIT, EventFunction::Of<&GameFunction::OnThirdPartyExit>(this), true);
    events->AddListener(GE_SC_LEAVE_GAME, EventFunction::Of<&GameFunction::OnLeaveGame>(this), true);
    // Read just once here, whereas reconnectedTimeForPause is read again whenever the settings
    // change.
    needLoginFromThirdParty = UpSetting::Instance().GetBoolValue("useThirdPartyLogin");
}

void GameFunction::FrameStep() {
    if (!needLoginFromThirdParty || !engine::Application::IsAndroid() || !engine::Input::KeyDown(engine::Key::Back))
        return;
    // ShowExitConfirm holds only without a service, so the dialog opened here also quits the
    // program on consent.
    if (SDKMgr::Instance().ShowExitConfirm())
        ShowExitDialog(!SDKMgr::Instance().HasService());
    else
        SDKMgr::Instance().Exit();
}

void GameFunction::ShowExitDialog(bool quits) {
    auto text = [](int id) { return LocalizeDocument::GetDoc(id, ""); };
    // The dialog calls this after the method has returned, so quits is captured by value.
    auto leave = [quits] {
        SDKMgr::Instance().Exit();
        if (quits) engine::Application::Quit();
    };
    auto stay = [] { MainPanelMgr::Instance()->HideDialog("UICommonTk", true); };
    UITips::ShowTipsDialog(text(1), text(1104), text(2), {this, leave}, text(3), {this, stay});
}

// 1 means that the player has already agreed, so the game quits at once; 0 leaves the question to
// the game's own dialog. Other numbers and a missing parameter do nothing.
void GameFunction::OnThirdPartyExit(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    if (parameter->intParameter == 1) {
        SDKMgr::Instance().Exit();
        engine::Application::Quit();
    } else if (parameter->intParameter == 0) {
        ShowExitDialog(true);
    }
}

void GameFunction::OnSettingsChange(GameEvent, EventParameter*) {
    reconnectedTimeForPause = CommonSetting::Instance().GetFloatValue("reconnectedTimeForPause");
}

void GameFunction::ConfirmLogout(GameEvent, EventParameter*) {
    if (NetReconnect* reconnect = NetReconnect::Current()) reconnect->RequestToLogin();
}

void GameFunction::OnLeaveGame(GameEvent, EventParameter*) {
    // Raised before the scene changes, so that listeners can drop the old role's data before role
    // selection is entered.
    RaiseGuarded(GE_CLEANUP_USER_DATA);
    MapMgr::Instance().IsLoading = false;  // the role is gone, and with it the map that it was on the way to
    MapMgr::Instance().EnterRoleSelectScene();
}

void GameFunction::OnBeginPause() { beginDateTime = std::chrono::system_clock::now(); }

// Acts only when the player is logged in and the connection is gone. Someone still at the login
// panel is left alone, and a netMgr that isn't set is tolerated.
void GameFunction::OnEndPause() {
    NetReconnect* reconnect = NetReconnect::Current();
    if (reconnect && netMgr && netMgr->IsLogin() && !netMgr->IsNetConnectted()) reconnect->ForceToReconnect();
}

// Listeners of GE_GAME_PAUSE get 1 for pause and 0 for return, after this class has done its own
// part. The GE_MSG pause events reach the same two handlers but neither raise GE_GAME_PAUSE nor
// save the settings.
void GameFunction::OnPause(bool paused) {
    if (paused)
        OnBeginPause();
    else
        OnEndPause();
    Raise(GE_GAME_PAUSE, EventParameter::Get(paused ? 1 : 0));
    if (paused) engine::Settings::Current().Save();  // a phone may end the program now, without a word
}

void GameFunction::OnQuit() { ABHttpMgr::Instance().SetExit(); }

}  // namespace Orvex
