#pragma once

#include "client/core/SingletonComponent.h"
#include "engine/core/WorldValue.h"
#include "engine/lua/Script.h"

namespace engine {
class AudioSource;
class Camera;
}  // namespace engine

namespace Orvex {

class MonsterLoaderMgr;
class SoundClipMgr;

#define MANAGER(accessor, type, fill) class type;
#include "client/core/Managers.def"
#undef MANAGER

/// Names the managers where they are handled alike.
enum class Slot {
#define MANAGER(accessor, type, fill) accessor,
#include "client/core/Managers.def"
#undef MANAGER
    Count
};

/// Where every subsystem finds the others: the global managers, most of them components of the root object "CoreRoot",
/// and a few global switches. A manager whose type isn't registered reads as none. Main thread only, but any thread may
/// read gMainHandler once it exists.
class CoreEntry final : public SingletonComponent<CoreEntry> {
public:
#define MANAGER(accessor, type, fill) \
    static engine::Ref<type> accessor() { return engine::Ref<type>::FromId(Manager(Slot::accessor).Id()); }
#include "client/core/Managers.def"
#undef MANAGER
    static void SetManager(Slot slot, engine::Ref<engine::Component> manager);
    /// A host for routines: the time manager.
    static engine::Ref<engine::Component> Helper() { return Manager(Slot::gTimeMgr); }
    static engine::SceneObject& CoreRootObj();
    static SoundClipMgr& SoundEffectMgr();
    static MonsterLoaderMgr& gMonsterPoolMgr();

    /// Creates the managers that everything else needs; runs when the component is created.
    void Init() override;
    /// Adds the fight managers that are missing.
    static void CoreInit();
    /// Initialises the modules, once after the last leaveFight.
    static void InitUI();
    static bool GetInitUI() { return m_bInitUI; }
    static void enterFight();
    static void leaveFight();

    static void SetFrameRate(int rate);
    static void SetUIFrameRate() {}
    static void SetBattleFrameRate() {}
    static bool IsMobaGamePlay() { return false; }
    static void RecordMainCameraObject();
    /// None when there is no main camera and the last one is gone.
    static engine::Ref<engine::Camera> GetMainCamera();

    static bool GameStart() { return gameStart; }
    static void SetGameStart(bool value) { gameStart = value; }
    static bool bLoadSceneComplete() { return m_bLoadSceneComplete; }
    static void SetbLoadSceneComplete(bool value) { m_bLoadSceneComplete = value; }
    static bool InFightScene() { return m_inFightScene; }
    static void SetInFightScene(bool value) { m_inFightScene = value; }
    static bool bMusicToggle() { return cfg_bMusicToggle; }
    /// Mutes or plays the current scene's music too.
    static void SetbMusicToggle(bool value);
    static bool bModelShow() { return cfg_bModelShowToggle; }
    /// A change raises GE_SETTING_ACTORDISPLAYNUM.
    static void SetbModelShow(bool value);

    inline static engine::WorldValue<bool> m_bInitUI = false;
    inline static engine::WorldValue<bool> m_bUseDistort = false;
    /// The effect pool tries each effect under its name + "_test" first.
    inline static engine::WorldValue<bool> m_bUseExEff = false;
    inline static engine::WorldValue<bool> mAutoTarget = false;
    inline static engine::WorldValue<bool> gameStart = true;
    inline static engine::Ref<engine::AudioSource> g_CurrentSceneMusic;
    inline static engine::WorldValue<bool> cfg_bMusicToggle = true;
    inline static engine::WorldValue<bool> cfg_bEaxToggle = true;
    inline static engine::WorldValue<bool> cfg_bQualityToggle = true;
    /// From number to flag; the scripts' own.
    inline static engine::WorldValue<engine::lua::Table> cfg_bPushToggles;
    inline static engine::WorldValue<bool> cfg_bModelShowToggle = true;
    inline static engine::WorldValue<float> lastLoadSceneCompleteTime = 0;
    inline static engine::WorldValue<bool> m_bLoadSceneComplete = true;
    inline static engine::WorldValue<bool> m_inFightScene = false;
    /// Configuration row of the current map.
    inline static engine::WorldValue<engine::lua::Table> gCurrentMapDesc;
    inline static engine::Ref<engine::SceneObject> LastMainCameraObject;

    void OnDestroyed() override {}
    static void Describe(engine::TypeBuilder<CoreEntry>& type);

private:
    static engine::Ref<engine::Component> Manager(Slot slot);
    /// Adds the component to the root when the slot is absent or destroyed.
    static engine::Ref<engine::Component> Ensure(Slot slot);
    /// Switches the fight managers; false before they exist.
    static bool SwitchFight(bool on);
    template <Slot slot>
    static engine::Ref<engine::Component> GetForScript() {
        return Manager(slot);
    }
};

}  // namespace Orvex
