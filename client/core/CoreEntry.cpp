/*
 * Keeps one reference per manager in an array indexed by Slot, and creates managers on demand as
 * components of the root object. An accessor goes through Manager(), which returns a live
 * reference at once and otherwise lets the slot's Fill decide whether Ensure() may make the
 * component. Ensure() finds the type by its registered name, so a type has to be registered before
 * a read can create it. The rest switches the fight managers together, applies the music and model
 * settings, and exposes all this to the scripts.
 */
#include "client/core/CoreEntry.h"

#include <array>

#include "client/core/EventMgr.h"
#include "client/core/GameTimeMgr.h"
#include "client/core/ModuleMgr.h"
#include "engine/audio/Audio.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/render/Camera.h"

namespace Orvex {

using engine::Component;
using engine::Ref;

namespace {

// What a read does when the slot holds no live manager. Added creates it once, and Kept also again
// after it was destroyed. OnRoot and KeptOnRoot do the same, but not before the root object
// exists. With CoreInit a read creates nothing.
enum class Fill { Added, Kept, KeptOnRoot, OnRoot, CoreInit };

struct Entry {
    const char* type;
    Fill fill;
    bool isToCome;
};

// Built from the same list as Slot, in the same order, so a slot's number is also its index here
// and in the two arrays below.
constexpr Entry entries[] = {
#define MANAGER(accessor, type, fill) {"Orvex." #type, Fill::fill, false},
#define MANAGER_TO_COME(accessor, type, fill) {"Orvex." #type, Fill::fill, true},
#include "client/core/Managers.def"
#undef MANAGER
};

engine::WorldValue<std::array<Ref<Component>, std::size(entries)>> managers;
engine::WorldValue<std::array<bool, std::size(entries)>> toldLacking;  // the log has it that the type isn't registered

Ref<Component>& At(Slot slot) { return managers[static_cast<size_t>(slot)]; }

Ref<engine::SceneObject> coreRoot;

// What enterFight and leaveFight switch on and off.
constexpr Slot fightManagers[] = {Slot::gSkillMgr,   Slot::gBaseTool,    Slot::gGameDBMgr,
                                  Slot::gObjPoolMgr, Slot::gArborSystem, Slot::gGameMgr};

// Made at the first read: there are no scripts when the client starts.
engine::lua::Table PushToggles() {
    // Without a script environment the table stays empty, and the next read tries again.
    auto* scripts = engine::lua::Environment::Current();
    if (!CoreEntry::cfg_bPushToggles && scripts) CoreEntry::cfg_bPushToggles = scripts->NewTable();
    return CoreEntry::cfg_bPushToggles;
}
void SetPushToggles(engine::lua::Table toggles) { CoreEntry::cfg_bPushToggles = std::move(toggles); }

}  // namespace

// Makes the root at the first call, and again if it has been destroyed. It survives scene loads,
// and the managers on it with it.
engine::SceneObject& CoreEntry::CoreRootObj() {
    if (!coreRoot) {
        coreRoot = engine::SceneObject::Create("CoreRoot");
        coreRoot->SurviveSceneLoads();
    }
    return *coreRoot;
}

Ref<Component> CoreEntry::Ensure(Slot slot) {
    Ref<Component>& manager = At(slot);
    if (manager) return manager;
    const Entry& entry = entries[static_cast<size_t>(slot)];
    const engine::TypeInfo* type = engine::FindType(entry.type);
    if (!type) {
        // The exchange sets the mark and returns its old value, so the error is logged once per
        // slot although each read may come here again. Types marked as still to come are passed
        // over silently.
        if (!entry.isToCome && !std::exchange(toldLacking[static_cast<size_t>(slot)], true))
            engine::log::Error(std::string(entry.type) + " isn't in its folder's list of types: it reads as none");
        return manager;
    }
    // One that is just being created may read its own accessor.
    for (Component* component : CoreRootObj().Components())
        if (&component->Type() == type) return manager = component;
    return manager = CoreRootObj().Add(*type);
}

Ref<Component> CoreEntry::Manager(Slot slot) {
    Ref<Component> manager = At(slot);
    if (manager) return manager;
    switch (entries[static_cast<size_t>(slot)].fill) {
        case Fill::Added:
            // WasSet() tells a slot that was never filled from one whose manager was destroyed.
            // The latter is returned as it is, so reading it during a shutdown doesn't bring the
            // manager back.
            return manager.WasSet() ? manager : Ensure(slot);
        case Fill::Kept:
            return Ensure(slot);
        case Fill::KeptOnRoot:
            return coreRoot ? Ensure(slot) : manager;
        case Fill::OnRoot:
            return coreRoot && !manager.WasSet() ? Ensure(slot) : manager;
        case Fill::CoreInit:
            break;
    }
    return manager;
}

void CoreEntry::SetManager(Slot slot, Ref<Component> manager) { At(slot) = manager; }

void CoreEntry::InitUI() {
    if (m_bInitUI) return;
    // Set before the modules start, so that a call to InitUI from within their initialisation
    // returns at once.
    m_bInitUI = true;
    ModuleMgr::MM().Initialize();
}

bool CoreEntry::SwitchFight(bool on) {
    // Uses At() and not the accessor, because asking must not create the manager. Without it
    // nothing changes, not even m_inFightScene.
    if (!At(Slot::gGameMgr)) return false;
    m_inFightScene = on;
    for (Slot slot : fightManagers)
        if (Component* manager = At(slot).Get()) manager->SetEnabled(on);
    return true;
}

void CoreEntry::leaveFight() {
    if (!SwitchFight(false)) return;
    // Lets the next InitUI initialise the modules again. Neither this nor the time scale is
    // touched when SwitchFight finds no game manager.
    m_bInitUI = false;
    gTimeMgr()->GlobalScale = 1;
}

void CoreEntry::SetFrameRate(int rate) { engine::Application::SetTargetFrameRate(rate); }

void CoreEntry::SetbMusicToggle(bool value) {
    // The setting is kept even when no music is there to apply it to.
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
    // Stored before the event, so that its listeners already read the new value.
    cfg_bModelShowToggle = value;
    gEventMgr()->TriggerEvent(GE_SETTING_ACTORDISPLAYNUM);
}

void CoreEntry::Describe(engine::TypeBuilder<CoreEntry>& type) {
// Gives the scripts one property per manager under the accessor's name. It goes through Manager(),
// so a script's read can create a manager just as one from C++ does.
#define MANAGER(accessor, name, fill) type.Property<&CoreEntry::GetForScript<Slot::accessor>>(#accessor);
#include "client/core/Managers.def"
#undef MANAGER
    type.Property<&CoreEntry::CoreRootObj>()
        .Property<&CoreEntry::Helper>()
        .Property<&CoreEntry::GameStart, &CoreEntry::SetGameStart>()
        .Property<&CoreEntry::bLoadSceneComplete, &CoreEntry::SetbLoadSceneComplete>()
        .Property<&CoreEntry::InFightScene, &CoreEntry::SetInFightScene>()
        .Property<&CoreEntry::bMusicToggle, &CoreEntry::SetbMusicToggle>()
        .Property<&CoreEntry::bModelShow, &CoreEntry::SetbModelShow>()
        .Property<&PushToggles, &SetPushToggles>("cfg_bPushToggles")
        .Property<&CoreEntry::m_bInitUI>()
        .Property<&CoreEntry::m_bUseDistort>()
        .Property<&CoreEntry::m_bUseExEff>()
        .Property<&CoreEntry::mAutoTarget>()
        .Property<&CoreEntry::g_CurrentSceneMusic>()
        .Property<&CoreEntry::cfg_bEaxToggle>()
        .Property<&CoreEntry::cfg_bQualityToggle>()
        .Property<&CoreEntry::lastLoadSceneCompleteTime>()
        .Property<&CoreEntry::gCurrentMapDesc>()
        .Property<&CoreEntry::LastMainCameraObject>()
        .Method<&CoreEntry::CoreInit>()
        .Method<&CoreEntry::InitUI>()
        .Method<&CoreEntry::GetInitUI>()
        .Method<&CoreEntry::enterFight>()
        .Method<&CoreEntry::leaveFight>()
        .Method<&CoreEntry::SetFrameRate>()
        .Method<&CoreEntry::SetUIFrameRate>()
        .Method<&CoreEntry::SetBattleFrameRate>()
        .Method<&CoreEntry::IsMobaGamePlay>()
        .Method<&CoreEntry::RecordMainCameraObject>()
        .Method<&CoreEntry::GetMainCamera>();
}

}  // namespace Orvex
