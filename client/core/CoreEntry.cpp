#include "client/core/CoreEntry.h"

#include "client/core/EventMgr.h"
#include "client/core/GameFunction.h"
#include "client/core/ModuleMgr.h"
#include "client/core/MonoHelper.h"
#include "client/core/tools/UiUtil.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/io/Settings.h"
#include "engine/render/Camera.h"
#include "engine/render/Shader.h"

namespace Orvex {

using engine::Component;
using engine::Ref;

namespace {

enum class Fill { Added, Kept, KeptOnRoot, OnRoot, CoreInit };

struct Entry {
    const char* type;
    Fill fill;
    Ref<Component> manager;
};

Entry managers[] = {
#define MANAGER(accessor, type, fill) {"Orvex." #type, Fill::fill, {}},
#include "client/core/Managers.def"
#undef MANAGER
};

Entry& At(Slot slot) { return managers[static_cast<size_t>(slot)]; }

Ref<engine::SceneObject> coreRoot;

// What enterFight and leaveFight switch on and off.
constexpr Slot fightManagers[] = {Slot::gSkillMgr,   Slot::gBaseTool,    Slot::gGameDBMgr,
                                  Slot::gObjPoolMgr, Slot::gArborSystem, Slot::gGameMgr};

void EnableFightManagers(bool enabled) {
    for (Slot slot : fightManagers)
        if (Component* manager = At(slot).manager.Get()) manager->SetEnabled(enabled);
}

// Made at the first read: there are no scripts when the client starts.
engine::lua::Table PushToggles() {
    auto* scripts = engine::lua::Environment::Current();
    if (!CoreEntry::cfg_bPushToggles && scripts) CoreEntry::cfg_bPushToggles = scripts->NewTable();
    return CoreEntry::cfg_bPushToggles;
}
void SetPushToggles(engine::lua::Table toggles) { CoreEntry::cfg_bPushToggles = std::move(toggles); }

}  // namespace

engine::SceneObject& CoreEntry::CoreRootObj() {
    if (!coreRoot) {
        coreRoot = engine::SceneObject::Create("CoreRoot");
        coreRoot->SurviveSceneLoads();
    }
    return *coreRoot;
}

Ref<Component> CoreEntry::Ensure(Slot slot) {
    Entry& entry = At(slot);
    if (entry.manager) return entry.manager;
    const engine::TypeInfo* type = engine::FindType(entry.type);
    if (type) entry.manager = CoreRootObj().Add(*type);
    return entry.manager;
}

Ref<Component> CoreEntry::Manager(Slot slot) {
    Entry& entry = At(slot);
    if (entry.manager) return entry.manager;
    switch (entry.fill) {
        case Fill::Added:
            return entry.manager.WasSet() ? entry.manager : Ensure(slot);
        case Fill::Kept:
            return Ensure(slot);
        case Fill::KeptOnRoot:
            return coreRoot ? Ensure(slot) : entry.manager;
        case Fill::OnRoot:
            return coreRoot && !entry.manager.WasSet() ? Ensure(slot) : entry.manager;
        case Fill::CoreInit:
            break;
    }
    return entry.manager;
}

void CoreEntry::SetManager(Slot slot, Ref<Component> manager) { At(slot).manager = manager; }

void CoreEntry::Init() {
    for (const char* keyword : {"_FOG_ON", "DISTORT_OFF"}) engine::ShaderGlobals::Current().SetKeyword(keyword, false);
    for (Slot slot : {Slot::gEventMgr, Slot::netMgr, Slot::gLogMgr, Slot::gResLoader})
        if (Component* manager = Manager(slot).Get()) manager->SetEnabled(true);
    CoreRootObj().GetOrAdd<GameFunction>().netMgr = netMgr();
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
}

void CoreEntry::InitUI() {
    if (m_bInitUI) return;
    m_bInitUI = true;
    ModuleMgr::MM().Initialize();
}

void CoreEntry::enterFight() {
    if (!At(Slot::gGameMgr).manager) return;
    m_inFightScene = true;
    EnableFightManagers(true);
    gEventMgr()->TriggerEvent(GE_FuBen_enter);
    engine::World::Current().time.scale = 1;
}

void CoreEntry::leaveFight() {
    if (!At(Slot::gGameMgr).manager) return;
    m_inFightScene = false;
    EnableFightManagers(false);
    m_bInitUI = false;
    engine::World::Current().time.scale = 1;
}

void CoreEntry::SetFrameRate(int rate) { engine::Application::SetTargetFrameRate(rate); }

void CoreEntry::RecordMainCameraObject() {
    if (engine::Camera* camera = engine::Camera::Main()) LastMainCameraObject = camera->Owner();
}

Ref<engine::Camera> CoreEntry::GetMainCamera() {
    if (engine::Camera* camera = engine::Camera::Main()) return camera;
    return LastMainCameraObject ? LastMainCameraObject->Get<engine::Camera>() : nullptr;
}

void CoreEntry::SetbMusicToggle(bool value) {
    cfg_bMusicToggle = value;
    engine::AudioSource* music = g_CurrentSceneMusic.Get();
    if (!music) return;
    music->mute = !value;
    if (value)
        music->Play();
    else
        music->Stop();
}

void CoreEntry::SetbModelShow(bool value) {
    if (value == cfg_bModelShowToggle) return;
    cfg_bModelShowToggle = value;
    gEventMgr()->TriggerEvent(GE_SETTING_ACTORDISPLAYNUM);
}

void CoreEntry::Reset() {
    for (Entry& entry : managers) entry.manager = {};
    coreRoot = {};
    m_bInitUI = m_bUseDistort = m_bUseExEff = mAutoTarget = m_inFightScene = false;
    gameStart = cfg_bMusicToggle = cfg_bEaxToggle = cfg_bQualityToggle = cfg_bModelShowToggle = m_bLoadSceneComplete =
        true;
    cfg_bPushToggles = gCurrentMapDesc = {};
    lastLoadSceneCompleteTime = 0;
    g_CurrentSceneMusic = {};
    LastMainCameraObject = {};
    ModuleMgr::Init();
    MonoHelper::LuaInit = false;
    UiUtil::CSTimeOffset = 0;
    LogMgr::Reset();
}

void CoreEntry::Describe(engine::TypeBuilder<CoreEntry>& type) {
    type.Name("Orvex.CoreEntry").Base<Component>();
#define MANAGER(accessor, name, fill) type.Property<&CoreEntry::GetForScript<Slot::accessor>>(#accessor);
#include "client/core/Managers.def"
#undef MANAGER
    type.Property<&CoreEntry::CoreRootObj>("CoreRootObj")
        .Property<&CoreEntry::Helper>("Helper")
        .Property<&CoreEntry::GameStart, &CoreEntry::SetGameStart>("GameStart")
        .Property<&CoreEntry::bLoadSceneComplete, &CoreEntry::SetbLoadSceneComplete>("bLoadSceneComplete")
        .Property<&CoreEntry::InFightScene, &CoreEntry::SetInFightScene>("InFightScene")
        .Property<&CoreEntry::bMusicToggle, &CoreEntry::SetbMusicToggle>("bMusicToggle")
        .Property<&CoreEntry::bModelShow, &CoreEntry::SetbModelShow>("bModelShow")
        .Property<&PushToggles, &SetPushToggles>("cfg_bPushToggles")
        .Field<&CoreEntry::m_bInitUI>("m_bInitUI")
        .Field<&CoreEntry::m_bUseDistort>("m_bUseDistort")
        .Field<&CoreEntry::m_bUseExEff>("m_bUseExEff")
        .Field<&CoreEntry::mAutoTarget>("mAutoTarget")
        .Field<&CoreEntry::g_CurrentSceneMusic>("g_CurrentSceneMusic")
        .Field<&CoreEntry::cfg_bEaxToggle>("cfg_bEaxToggle")
        .Field<&CoreEntry::cfg_bQualityToggle>("cfg_bQualityToggle")
        .Field<&CoreEntry::lastLoadSceneCompleteTime>("lastLoadSceneCompleteTime")
        .Field<&CoreEntry::gCurrentMapDesc>("gCurrentMapDesc")
        .Field<&CoreEntry::LastMainCameraObject>("LastMainCameraObject")
        .Method<&CoreEntry::CoreInit>("CoreInit")
        .Method<&CoreEntry::InitUI>("InitUI")
        .Method<&CoreEntry::GetInitUI>("GetInitUI")
        .Method<&CoreEntry::enterFight>("enterFight")
        .Method<&CoreEntry::leaveFight>("leaveFight")
        .Method<&CoreEntry::SetFrameRate>("SetFrameRate")
        .Method<&CoreEntry::SetUIFrameRate>("SetUIFrameRate")
        .Method<&CoreEntry::SetBattleFrameRate>("SetBattleFrameRate")
        .Method<&CoreEntry::IsMobaGamePlay>("IsMobaGamePlay")
        .Method<&CoreEntry::RecordMainCameraObject>("RecordMainCameraObject")
        .Method<&CoreEntry::GetMainCamera>("GetMainCamera");
}

}  // namespace Orvex
