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
    type.Name("Orvex.MapMgr")
        .Property<&MapMgr::Instance>("Instance")
        .Method<&MapMgr::Init>("Init")
        .Method<&MapMgr::EnterInitScene>("EnterInitScene")
        .Method<&MapMgr::EnterUpdateScene>("EnterUpdateScene")
        .Method<&MapMgr::EnterLoginScene>("EnterLoginScene")
        .Method<&MapMgr::EnterRoleSelectScene>("EnterRoleSelectScene")
        .Field<&MapMgr::CurMapType>("CurMapType")
        .Field<&MapMgr::LastMapType>("LastMapType")
        .Field<&MapMgr::CurMapConfigType>("CurMapConfigType")
        .Field<&MapMgr::IsLoading>("IsLoading")
        .Constant("Map_None", Map_None)
        .Constant("Map_Login", Map_Login)
        .Constant("Map_SelectRole", Map_SelectRole)
        .Constant("Map_Common", Map_Common)
        .Constant("Map_CrossServer", Map_CrossServer);
}

}  // namespace Orvex
