/*
 * Changes maps by way of a loading scene: LoadScene stores the level's name and opens "SceneLoad",
 * and the component enabled there passes the name on to the scene manager.
 */
#include "client/world/ScenLoadMgr.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/GameTimeMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneMgr.h"
#include "engine/resource/Resources.h"

namespace Orvex {

namespace {

// Lives in the world because LoadScene is static and has no component to keep the name in until
// OnEnabled reads it.
struct NextLevel final : engine::WorldModule {
    explicit NextLevel(engine::World&) {}
    std::string strNextLevel;
};

std::string& strNextLevel() { return engine::World::Current().Module<NextLevel>().strNextLevel; }

}  // namespace

void ScenLoadMgr::LoadScene(const std::string& strLevel) {
    strNextLevel() = strLevel;
    if (!engine::Resources::Current().LoadScene("SceneLoad")) return MapMgr::Instance().OnLoadFailed();
    auto panels = MainPanelMgr::Instance();
    panels->Release();
    panels->ShowPanel("PanelLoadingWindow", true);
}

void ScenLoadMgr::OnEnabled() {
    CoreEntry::SetbLoadSceneComplete(false);
    // Undoes a slowed or stopped time scale left from before.
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    CoreEntry::gSceneMgr()->LoadScene(strNextLevel());
}

void ScenLoadMgr::OnDestroyed() {
    MainPanelMgr::Instance()->Init();
    RaiseGuarded(GE_FRIST_UI_LOADED);
}

}  // namespace Orvex
