#include "client/world/MapMgr.h"

#include "client/actors/spawn/RoleMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/net/NetMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr float keepTime = 8;  // seconds for the level's resources

void LoadLevel(const char* level) {
    CoreEntry::g_CurrentSceneMusic = nullptr;
    CoreEntry::gResLoader()->LoadLevel(level, keepTime);
}

}  // namespace

void MapMgr::Init() {
    CurMapConfigType = 0;
    CurMapType = LastMapType = Map_None;
}

void MapMgr::EnterInitScene() { LoadLevel("Scene/allMap/ui/SceneLua"); }
void MapMgr::EnterUpdateScene() { LoadLevel("SceneAssets"); }

void MapMgr::EnterLoginScene() {
    NetMgr::HeartTick = false;
    IsLoading = true;
    CoreEntry::CoreInit();
    RoleMgr::Instance().IsLogin = false;
    EnterFixedScene(Map_Login, GE_BEGIN_LOADSCENE_LOGIN, "Scene/allMap/ui/SceneLogin");
}

void MapMgr::EnterRoleSelectScene() {
    if (IsLoading) return;
    IsLoading = true;
    EnterFixedScene(Map_SelectRole, GE_BEGIN_LOADSCENE_CREATE_ROLE, "Scene/allMap/ui/SceneRole");
}

void MapMgr::EnterFixedScene(MapType type, int beginEvent, const char* level) {
    LastMapType = CurMapType;
    CurMapConfigType = 0;
    CurMapType = type;
    CoreEntry::gEventMgr()->TriggerEvent(beginEvent, nullptr);
    LoadLevel(level);
}

void MapMgr::Describe(engine::TypeBuilder<MapMgr>& type) {
    type.Property<&MapMgr::Instance>()
        .Method<&MapMgr::Init>()
        .Method<&MapMgr::EnterInitScene>()
        .Method<&MapMgr::EnterUpdateScene>()
        .Method<&MapMgr::EnterLoginScene>()
        .Method<&MapMgr::EnterRoleSelectScene>()
        .Property<&MapMgr::CurMapType>()
        .Property<&MapMgr::LastMapType>()
        .Property<&MapMgr::CurMapConfigType>()
        .Property<&MapMgr::IsLoading>()
        .Constants<MapType>();
}

}  // namespace Orvex
