/*
 * Boots the game: it prepares languages, managers and the platform service, then moves on to the
 * first level. OnCreated builds the managers and ThirdPartyObj, the object that carries the
 * service's component; OnStart then sets up the device and the service. Without a service the way
 * to EnterDownload begins at once. Otherwise it is left to the service, and GE_THIRDPARTY_INIT or
 * OnInitCallback can lead there too.
 */
#include "client/start/GameInitEntry.h"

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/UpdateSteps.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/RoleMgr.h"
#include "client/platform/GPSDK.h"
#include "client/platform/SDKMgr.h"
#include "client/start/Program.h"
#include "client/world/MapMgr.h"
#include "engine/device/Application.h"
#include "engine/io/Settings.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

namespace {

// Components of subsystems that a build may lack.
void AddByName(engine::SceneObject& object, std::string_view type) {
    // A type name that isn't registered adds nothing, so a lacking subsystem is no error.
    if (const engine::TypeInfo* known = engine::FindType(type)) object.Add(*known);
}

}  // namespace

// InitSys has to come first, because InitMgr may add a component to the ThirdPartyObj that it
// creates.
void GameInitEntry::OnCreated() {
    InitSys();
    InitMgr();
    CoreEntry::gEventMgr()->AddListener(GE_THIRDPARTY_INIT, EventFunction::Of<&GameInitEntry::OnThirdPartyInit>(this),
                                        true);
}

void GameInitEntry::InitSys() {
    engine::Settings::Current().SetText("Language", "Chinese");
    ThirdPartyObj = engine::SceneObject::Create("ThirdPartyObj");
    AddByName(*ThirdPartyObj, "Orvex.GalleryMgr");
    // EnterDownload leads to another level, and the components on this object have to outlive that
    // change.
    ThirdPartyObj->SurviveSceneLoads();
}

void GameInitEntry::InitMgr() {
    engine::LocalTexts::SetLanguage(CommonSetting::Instance().GetStringValue("Language"));
    if (CommonSetting::Instance().GetBoolValue("IS_BUGLY")) AddByName(*ThirdPartyObj, "Orvex.BuglyMgr");
    CoreEntry::Instance();
    RoleMgr::Instance().Init();
    MapMgr::Instance().Init();
    LogMgr::LoginInit();
}

void GameInitEntry::OnStart() {
    engine::Application::SetStaysAwake(true);
    // Zero or a negative number leaves the engine's frame rate as it is.
    if (int rate = CommonSetting::Instance().GetIntValue("TargetFrame"); rate > 0)
        engine::Application::SetTargetFrameRate(rate);
    InitSDK();
}

void GameInitEntry::InitSDK() {
    SDKMgr::Instance().bLoginStatus = false;
    // Set before Init, since the service's component may begin the update and its first steps
    // would otherwise go unreported. It captures nothing and so doesn't depend on this entry
    // staying alive.
    UpdateSteps::Current().listener = [](UpdateSteps::Step step, int percent) {
        SDKMgr& reports = SDKMgr::Instance();
        switch (step) {
            case UpdateSteps::Begun:
                reports.SetExtData(ST_NETWORK_STATE);
                return reports.SetExtData(ST_DOWNLOAD_BEGIN);
            case UpdateSteps::Tenth:
                // SetExtData takes only the kind of step, so the percentage travels through this
                // static field and must be stored first.
                GPSDK::Percent = percent;
                return reports.SetExtData(ST_DOWNLOAD_PERCENT);
            case UpdateSteps::Finished:
                return reports.SetExtData(ST_DOWNLOAD_FINISH);
        }
    };
    bool thirdParty = UpSetting::Instance().GetBoolValue("useThirdPartyLogin");
    LogMgr::Log("GameInitEntry start : needLoginFromThirdParty {0}", thirdParty);
    SDKMgr::Instance().Init(*ThirdPartyObj);
    // The service's component begins the update itself, once it is ready.
    if (!SDKMgr::Instance().HasService()) StartRoutine(DelayEnterDownload());
}

// Only an explicit 0 holds the game back. An event without a parameter, as SimulatedEvent raises
// it, counts as success.
void GameInitEntry::OnThirdPartyInit(GameEvent, EventParameter* paramter) {
    if (!paramter || paramter->intParameter != 0) StartRoutine(DelayEnterDownload());
}

void GameInitEntry::SimulatedEvent() { Raise(GE_THIRDPARTY_INIT); }

// Failure, or success with the content "1", goes straight to the init scene and skips
// EnterDownload. Success with other content takes the usual way.
void GameInitEntry::OnInitCallback(bool sucess, const std::string& content) {
    if (!sucess || content == "1")
        MapMgr::Instance().EnterInitScene();
    else
        StartRoutine(DelayEnterDownload());
}

// It waits for nothing; co_return makes it a coroutine, the form in which StartRoutine is given
// its work here.
engine::Routine GameInitEntry::DelayEnterDownload() {
    EnterDownload();
    co_return;
}

// Test mode loads no level here but enters the init scene. Otherwise an empty account leads to
// "Movie", and a given one goes directly to "Startup".
void GameInitEntry::EnterDownload() {
    if (ABMgr::IsTestMode())
        MapMgr::Instance().EnterInitScene();
    else
        CoreEntry::gResLoader()->LoadLevel(Program::account.empty() ? "Movie" : "Startup", 8.0f);
}

void GameInitEntry::OnDestroyed() {
    // The event manager may already be gone when the program ends, hence the check. The listener
    // is named by the same method and object as in OnCreated.
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_THIRDPARTY_INIT, EventFunction::Of<&GameInitEntry::OnThirdPartyInit>(this));
}

}  // namespace Orvex
