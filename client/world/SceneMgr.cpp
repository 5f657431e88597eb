/*
 * Loads a map's scene in a routine and sets the scene up when the engine reports it. The routine
 * opens the bundles, loads the scene and raises the progress, while the scene listener clears what
 * the last scene left and builds the new map's data, player and music. The end is announced once
 * the routine has finished and the role's data has arrived, in whichever order. The loading flags
 * tie these paths together, and a new load first stops the running one.
 */
#include "client/world/SceneMgr.h"

#include <algorithm>

#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/UiCamera.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/SceneDataMgr.h"
#include "client/world/sound/SoundClipMgr.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/Listeners.h"
#include "engine/render/ParticleSystem.h"
#include "engine/resource/Resources.h"

namespace Orvex {

using engine::SceneObject;
using engine::World;

void SceneMgr::OnStart() {
    m_started = true;
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_INIT_DATA_LOAD, EventFunction::Of<&SceneMgr::OnInitDataLoad>(this), true);
    events->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&SceneMgr::OnCleanupUserData>(this), true);
    World::Current().SceneListeners().Add(
        engine::Delegate<void(const std::string&)>::Of<&SceneMgr::OnSceneLoaded>(this));
}

void SceneMgr::LoadScene(const std::string& nextScene) {
    StopLoading();
    mIsLoading = true;
    mSceneLoaded = false;
    mNextScene = nextScene;
    m_load = StartRoutine(Load());
}

void SceneMgr::StopLoading() {
    // The exchange empties the handle in the same step, so a second call finds nothing to stop.
    if (m_load) StopRoutine(std::exchange(m_load, nullptr));
    mIsLoading = false;
}

engine::Routine SceneMgr::Load() {
    float pro = 0;
    auto advance = [&pro](float step, float most) {
        // The cap holds the bar back during a wait: while the bundles open it goes from 0.01 to
        // 0.05 in steps of 0.01, one each 0.1 seconds, and then stands until the answer comes.
        pro = std::min(most, pro + step);
        RaiseGuarded(GE_LOADSCENE_PROGRESS, EventParameter::Get(pro));
    };
    advance(0.01f, 1);
    co_await engine::NextFrame();

    // The answer may come when this load has been given up for another.
    auto isAsyncDone = std::make_shared<bool>(false);
    CoreEntry::gResLoader()->LoadSceneAsync(mNextScene, {this, [isAsyncDone](bool, auto) { *isAsyncDone = true; }});
    while (!*isAsyncDone) {
        advance(0.01f, 0.05f);
        co_await engine::Seconds(0.1f);
    }
    while (pro < 0.9f) {
        advance(0.05f, 1);
        co_await engine::NextFrame();
    }

    // Loads end in their order: the scene comes when its bodies and effects are there.
    if (auto pools = CoreEntry::gObjPoolMgr())
        World::Guarded("Loading ahead", [&] { pools->LoadAhead(MapMgr::Instance().EnterMapId); });
    // Takes the part behind the last slash: "a/b/c" gives "c". Without a slash, rfind returns
    // npos, which wraps to 0 when 1 is added, and the whole name is used.
    auto scene = engine::Resources::Current().LoadSceneLater(mNextScene.substr(mNextScene.rfind('/') + 1));
    while (!scene->done) co_await engine::NextFrame();
    if (scene->failed) {
        // mSceneLoaded stays false here, so role data that arrives later can't announce a finished
        // load.
        mIsLoading = false;
        MapMgr::Instance().OnLoadFailed();
        co_return;
    }
    while (pro < 1) {
        // Unscaled time fills the rest of the bar even if the game's time scale is 0; the last
        // tenth takes about 0.1 seconds.
        advance(World::Current().time.unscaledDelta, 1);
        co_await engine::NextFrame();
    }
    advance(0, 1);
    co_await engine::NextFrame();
    // Has to be set before the call below, which returns at once without it.
    mSceneLoaded = true;
    LoadSceneFinish();
}

void SceneMgr::OnSceneLoaded(const std::string& scene) {
    LeaveScene();
    // The loading scene lies between two maps, so the pool is released here, before the next map's
    // objects are asked for.
    if (scene == "SceneLoad") return CoreEntry::gGameObjPoolMgr()->Release();
    const int map = MapMgr::Instance().GetCurSceneID();
    if (map < 1) return;
    CoreEntry::InitUI();
    if (auto skills = ModuleMgr::MM().GSkillCastMgr) skills->Enable();
    if (engine::Camera* camera = UiCamera()) camera->cullingMask = engine::LayerMask("UI");
    LoadSceneObjects(map);
    RaiseGuarded(GE_AFTER_LOADSCENE, EventParameter::Get(map));
}

void SceneMgr::LeaveScene() {
    if (!m_started) return;
    m_doorlist.clear();
    m_brokedObjList.clear();
    if (auto skills = ModuleMgr::MM().GSkillCastMgr) skills->Disable();
}

void SceneMgr::LoadSceneObjects(int mapID) {
    CoreEntry::gActorMgr()->ClearActor();
    CoreEntry::gEntityMgr()->ClearObjs();
    // Damaged data of a map is no reason to leave the player outside.
    World::Guarded("The model pools", [] {
        if (auto pools = CoreEntry::gObjPoolMgr()) pools->initObjectPool();
    });
    World::Guarded("The map's data", [&] { SceneDataMgr::Instance().LoadSceneData(mapID); });
    World::Guarded("The map's starts", [&] { CoreEntry::gGameDBMgr()->loadWayPoints(mapID); });
    // PlayAudio later reads the map's "sound_id" from this row.
    CoreEntry::gCurrentMapDesc = ConfigDataMgr::Instance().Map().GetMapConfig(mapID);
    World::Guarded("The local player", [] { CoreEntry::gSceneLoader()->LoadPlayer(); });
    LoadAudio();
}

void SceneMgr::LoadSceneFinish() {
    // Called from the end of Load and again when the role's data arrives. The call that comes
    // first fails this test and the second passes, so neither side has to wait for the other.
    if (!PlayerData::Instance().DataIsInited() || !mSceneLoaded) return;
    mIsLoading = false;
    CoreEntry::SetbLoadSceneComplete(true);
    CoreEntry::lastLoadSceneCompleteTime = static_cast<float>(engine::Now());
    CallLater("PlayAudio", 0.01f, [this] { PlayAudio(); });
    // Raised last, so that listeners already find the flags and the completion time set.
    Raise(GE_LOADSCENE_FINISH);
}

void SceneMgr::RemoveBroked(SceneObject& obj) { std::erase(m_brokedObjList, engine::Ref<SceneObject>(&obj)); }

void SceneMgr::LoadBirth() {
    const auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(MapMgr::Instance().EnterMapId);
    if (!sets) return;
    for (const SceneEntitySet& set : *sets) {
        if (set.type != ECT_BIRTH) continue;
        for (const SceneEntityConfig& birth : set.entityList) {
            SceneObject* effect = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/scence/sf_effect/sf_Spawn_vfx");
            if (!effect) continue;
            engine::Node& node = effect->GetNode();
            // Clears the transform first, as a copy from the pool may still carry that of its last
            // use.
            node.ResetLocal();
            // The configured height is replaced by that of the terrain, which puts the effect on
            // the ground.
            node.SetPosition({birth.position.x, CommonTools::GetTerrainHeight(birth.position), birth.position.z});
        }
    }
}

void SceneMgr::DisableMesh() {
    for (auto* renderer : World::Current().All<engine::Renderer>())
        if (dynamic_cast<engine::MeshRenderer*>(renderer) || dynamic_cast<engine::SkinnedRenderer*>(renderer) ||
            dynamic_cast<engine::ParticleSystem*>(renderer))
            renderer->SetEnabled(false);
}

void SceneMgr::LoadAudio() {
    SceneObject* object = World::Current().Find("Audio1");
    auto* music = object ? object->Get<engine::AudioSource>() : nullptr;
    // Assigned even when null, so that the last map's source isn't kept.
    CoreEntry::g_CurrentSceneMusic = music;
    if (!music) return;
    music->mute = !CoreEntry::bMusicToggle();
    // With music switched on, the source is silenced until PlayAudio has given it the map's clip;
    // with music off, muting is enough.
    if (!music->mute) music->Stop();
}

void SceneMgr::PlayAudio() {
    if (!CoreEntry::gCurrentMapDesc || !CoreEntry::g_CurrentSceneMusic) return;
    // Where the path or the clip is missing, the source keeps the clip it has.
    if (auto path = SoundMgr::GetAudioPath(CoreEntry::gCurrentMapDesc.Get<int>("sound_id")))
        if (auto clip = SoundClipMgr::Instance().GetAudioClip(*path)) CoreEntry::g_CurrentSceneMusic->clip = clip;
    CoreEntry::SetbMusicToggle(CoreEntry::bMusicToggle());
}

void SceneMgr::Describe(engine::TypeBuilder<SceneMgr>& type) {
    type.Property<&SceneMgr::IsLoading>()
        .Property<&SceneMgr::IsSceneLoaded>()
        .Method<&SceneMgr::LoadBirth>()
        .Method<&SceneMgr::DisableMesh>();
}

}  // namespace Orvex
