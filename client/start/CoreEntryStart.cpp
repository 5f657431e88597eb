/*
 * Sets up the game's managers, starts fights and finds the main camera. Init enables managers that
 * are already there and ties the net manager to reconnecting and to GameFunction, while CoreInit
 * goes through Ensure for those of the gameplay. The camera methods share LastMainCameraObject,
 * which bridges times when the camera manager has no main camera.
 */
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/GameTimeMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/game/NetReconnect.h"
#include "client/start/GameFunction.h"
#include "client/world/camera/CameraControl.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/audio/Audio.h"
#include "engine/device/Application.h"
#include "engine/io/Settings.h"
#include "engine/render/Shader.h"

/// What of CoreEntry starts the game and its fights.
namespace Orvex {

void CoreEntry::Init() {
    for (const char* keyword : {"_FOG_ON", "DISTORT_OFF"}) engine::ShaderGlobals::Current().SetKeyword(keyword, false);
    // A slot whose manager doesn't exist is passed over, not filled.
    for (Slot slot : {Slot::gEventMgr, Slot::netMgr, Slot::gLogMgr, Slot::gResLoader})
        if (engine::Component* manager = Manager(slot).Get()) manager->SetEnabled(true);
    // A reconnect that is already set stays, so another Init doesn't discard its state.
    if (!netMgr()->Reconnect()) netMgr()->SetReconnect(std::make_unique<NetReconnect>());
    CoreRootObj().GetOrAdd<GameFunction>().netMgr = netMgr();
    // Without a stored value sound is on; a stored value other than 1 mutes it.
    bool sound = engine::Settings::Current().GetInt("set_sound", 1) == 1;
    cfg_bEaxToggle = cfg_bMusicToggle = sound;
    engine::Audio::SetVolume(sound ? 1.0f : 0.0f);
}

void CoreEntry::CoreInit() {
    engine::Application::SetOrientations({engine::Orientation::LandscapeLeft, engine::Orientation::LandscapeRight});
    for (Slot slot : {Slot::gBaseTool, Slot::gSkillMgr, Slot::gBuffMgr, Slot::gGameDBMgr, Slot::gObjPoolMgr,
                      Slot::gGameObjPoolMgr, Slot::gArborSystem, Slot::gGameMgr, Slot::eventTouchMono,
                      Slot::gSceneObjMgr, Slot::gMorphMgr, Slot::gPlayerDisplayerMgr})
        Ensure(slot);
    FreeCameraMgr::Instance().Init();
    MoveMsgHub::Instance().Init();
}

void CoreEntry::enterFight() {
    // When SwitchFight refuses, nothing below happens and GE_FuBen_enter isn't raised.
    if (!SwitchFight(true)) return;
    AutoFightAIMgr::Stop();
    FubenMsgMgr::bLoadFirstUI = true;
    gEventMgr()->TriggerEvent(GE_FuBen_enter);
    gTimeMgr()->GlobalScale = 1;
}

// Without a main camera the object recorded earlier is kept.
void CoreEntry::RecordMainCameraObject() {
    if (engine::Camera* camera = gCameraMgr()->MainCamera()) LastMainCameraObject = camera->Owner();
}

// The live camera goes first, then the recorded object's. Callers must be ready for null when
// neither exists.
engine::Ref<engine::Camera> CoreEntry::GetMainCamera() {
    if (engine::Camera* camera = gCameraMgr()->MainCamera()) return camera;
    return LastMainCameraObject ? LastMainCameraObject->Get<engine::Camera>() : nullptr;
}

}  // namespace Orvex
