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

struct NextLevel final : engine::WorldModule {
    explicit NextLevel(engine::World&) {}
    std::string strNextLevel;
};

std::string& strNextLevel() { return engine::World::Current().Module<NextLevel>().strNextLevel; }

}  // namespace

void ScenLoadMgr::LoadScene(const std::string& strLevel) {
    strNextLevel() = strLevel;
    if (!engine::Resources::Current().LoadScene("SceneLoad")) return MapMgr::Instance().OnLoadFailed();
    MainPanelMgr::Instance()->ShowPanel("PanelLoadingWindow", true);
}

void ScenLoadMgr::OnEnabled() {
    CoreEntry::gEventMgr()->AddListener(GE_LOADSCENE_FINISH, EventFunction::Of<&ScenLoadMgr::OnLoadSceneFinish>(this),
                                        true);
    CoreEntry::SetbLoadSceneComplete(false);
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    CoreEntry::gSceneMgr()->LoadScene(strNextLevel());
}

void ScenLoadMgr::OnDisabled() {
    CoreEntry::gEventMgr()->RemoveListener(GE_LOADSCENE_FINISH,
                                           EventFunction::Of<&ScenLoadMgr::OnLoadSceneFinish>(this));
}

void ScenLoadMgr::OnDestroyed() {
    MainPanelMgr::Instance()->Init();
    RaiseGuarded(GE_FRIST_UI_LOADED);
}

void ScenLoadMgr::OnLoadSceneFinish(GameEvent, EventParameter*) {
    CoreEntry::lastLoadSceneCompleteTime = static_cast<float>(engine::Now());
    CancelCalls();
    MainPanelMgr::Instance()->Release();
}

}  // namespace Orvex
