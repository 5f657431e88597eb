/*
 * Moves the client from scene to scene. A message from the server or a call by map id ends in
 * DoEnterScene, which reads the map's row and either loads its scene or, when that scene is there
 * already, runs EnterAgain over several frames. The login and role scenes go through
 * EnterFixedScene instead. IsLoading is set when a load begins and cleared by the finish event, by
 * the last step of EnterAgain or by a failure. CurMapRes chooses between the two ways into a map.
 */
#include "client/world/MapMgr.h"

#include <algorithm>
#include <array>

#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/RoleMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/NetReconnect.h"
#include "client/net/records/Scene.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/ScenLoadMgr.h"
#include "client/world/SceneMgr.h"
#include "client/world/camera/BossCameras.h"
#include "client/world/camera/CameraFollow.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Split.h"

namespace Orvex {

using engine::NextFrame;
using engine::Vec3;

namespace {

constexpr float keepTime = 8;  // seconds for the level's resources
constexpr int PK_MODE_PEACE = 0;
// Values of "type" in a map's row that make it a cross-server map. A type that isn't listed counts
// as common.
constexpr int crossServerMaps[] = {16, 26, 27, 28, 29, 33, 34, 35, 36, 37, 38, 40, 50};

int NumberOr0(std::string_view text) { return ParseNumber<int>(text).value_or(0); }

void LoadLevel(const char* level) {
    CoreEntry::g_CurrentSceneMusic = nullptr;
    CoreEntry::gResLoader()->LoadLevel(level, keepTime);
}

}  // namespace

MapMgr::MapMgr(engine::World&) {
    auto events = CoreEntry::gEventMgr();
    // The event needs its qualified name: inside the class, GE_SC_ENTER_SCENE alone means the
    // handler, which hides it.
    events->AddListener(Orvex::GE_SC_ENTER_SCENE, EventFunction::Of<&MapMgr::GE_SC_ENTER_SCENE>(this), true);
    events->AddListener(GE_LOADSCENE_FINISH, EventFunction::Of<&MapMgr::OnLoadSceneFinish>(this), true);
    events->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&MapMgr::OnCleanupUserData>(this), true);
}

void MapMgr::Init() {
    CurMapConfigType = 0;
    CurMapType = LastMapType = Map_None;
}

void MapMgr::EnterInitScene() { LoadLevel("Scene/allMap/ui/SceneLua"); }
void MapMgr::EnterUpdateScene() { LoadLevel("SceneAssets"); }

// Doesn't look at IsLoading, unlike EnterRoleSelectScene, so the way back to the login is open in
// the middle of a load too. EnterFixedScene stops that load.
void MapMgr::EnterLoginScene() {
    NetMgr::HeartTick = false;
    CoreEntry::CoreInit();
    RoleMgr::Instance().IsLogin = false;
    EnterFixedScene(Map_Login, GE_BEGIN_LOADSCENE_LOGIN, "LoginPanel", "Scene/allMap/ui/SceneLogin");
}

void MapMgr::EnterRoleSelectScene() {
    if (IsLoading) return;
    EnterFixedScene(Map_SelectRole, GE_BEGIN_LOADSCENE_CREATE_ROLE, "UIRoleSelect", "Scene/allMap/ui/SceneRole");
}

void MapMgr::EnterFixedScene(MapType type, GameEvent beginEvent, const char* firstPanel, const char* level) {
    // A map that was still loading would take the new scene's place.
    if (m_again) CoreEntry::gBaseTool()->StopRoutine(std::exchange(m_again, nullptr));
    if (auto scenes = CoreEntry::gSceneMgr()) scenes->StopLoading();
    IsLoading = true;
    // Has to be copied before CurMapType is overwritten below.
    LastMapType = CurMapType;
    CurMapConfigType = 0;
    CurMapType = type;
    // With the name emptied, the next DoEnterScene loads its scene in full, even if it's the one
    // that was there before.
    CurMapRes.clear();  // this scene takes its place
    Raise(beginEvent);
    MainPanelMgr::gotoPanel(firstPanel);
    LoadLevel(level);
    FirstLoad = true;
    EnterType = 0;
}

void MapMgr::GE_SC_ENTER_SCENE(GameEvent, EventParameter* parameter) {
    auto* message = parameter ? parameter->Message<MsgData_sEnterScene>() : nullptr;
    // A refused message changes nothing, so the fields below go on describing the map accepted
    // before. A map without a row passes CheckMap: its fields are set, but DoEnterScene then
    // stops.
    if (!message || IsLoading || !CheckMap(message->MapID)) return;
    Line = message->LineID;
    // The second coordinate of the message is the world's z, not a height.
    PlayerInitPos = engine::Vec2(message->PosX, message->PosY);
    PlayerInitDir = Vec3(0, message->Dir, 0);
    EnterMapId = message->MapID;
    EnterMapUId = message->MapUID;
    enterType = message->EnterType;
    crossType = message->crossType;
    DoEnterScene();
}

bool MapMgr::CheckMap(int mapID) {
    ConfigRow map = ConfigDataMgr::Instance().Map().GetMapConfig(mapID);
    // An unknown map is let through and left to DoEnterScene, which finds no row either. A row
    // that names no scene is refused.
    if (!map) return true;
    const auto res = map.Get<std::string>("res");
    if (res.empty()) return false;
    // The map may be entered when this call returns false; true leads to the download dialog. If
    // that can't be shown, ShowAssetLoadInfo takes its place, and the map is refused for now in
    // both cases.
    if (!ABMgr::Instance().CheckAssetDownloaded<engine::Asset>(res, true)) return true;
    if (!MainPanelMgr::Instance()->ShowDialog("UIResDownload", true, 0)) CommonTools::ShowAssetLoadInfo(res, true);
    return false;
}

void MapMgr::DoEnterScene(int id) {
    if (IsLoading) return;
    EnterMapId = id;
    DoEnterScene();
}

// Keeps the row with the id it was read for, so a changed EnterMapId is noticed at the next call.
// The pointer leads into m_map and holds only until the row is read again or dropped.
const MapRow* MapMgr::Map() {
    if (m_map && m_mapOf == EnterMapId) return &*m_map;
    // Dropped before the lookup, so that a failed one doesn't leave the row of another map behind.
    m_map.reset();
    const ConfigRow row = ConfigDataMgr::Instance().Map().GetMapConfig(EnterMapId);
    if (!row) return nullptr;
    m_mapOf = EnterMapId;
    m_map.emplace(row);
    // Read along with the row, so that IsInSafeArea needn't split the text at each call.
    m_safeAreas = ReadSafeAreas(m_map->safearea);
    return &*m_map;
}

void MapMgr::DoEnterScene() {
    m_map.reset();  // scripts may have been loaded anew
    const MapRow* map = Map();
    // An unknown map releases the lock and leaves the types and the scene as they were.
    BeautyLock = map && !map->can_change;
    if (!map) return;
    EnterMapType = map->monsterType;
    LastMapType = CurMapType;
    CurMapConfigType = map->type;
    CurMapType = static_cast<MapType>(GetMapType(CurMapConfigType));
    m_IsPKShow = map->show_pvp;
    // One mode other than peace is enough: a list of 0 and 2 gives true, while a list of only 0 or
    // an empty one gives false.
    m_IsPKMode = std::ranges::any_of(map->can_changePK, [](int mode) { return mode != PK_MODE_PEACE; });
    CoreEntry::g_CurrentSceneMusic = nullptr;
    // Maps can share a scene, so the names of the scenes are compared and not the map ids. An
    // empty CurMapRes, as after the login scene or a failure, means a full load.
    if (CurMapRes.empty() || CurMapRes != map->res)
        LoadScene(map->res);
    else if (!IsLoading)
        m_again = CoreEntry::gBaseTool()->StartRoutine(EnterAgain());
}

int MapMgr::GetMapType(int type) {
    // Type 26 is in the list and gives Map_CrossServer; type 5 isn't and gives Map_Common.
    return std::count(std::begin(crossServerMaps), std::end(crossServerMaps), type) ? Map_CrossServer : Map_Common;
}

void MapMgr::LoadScene(const std::string& res) {
    // Noted before the load has succeeded; OnLoadFailed empties it again.
    CurMapRes = res;
    ABMgr::Instance().ReleaseAllAssetBundle(false);
    IsLoading = true;
    RaiseGuarded(GE_BEGIN_LOADSCENE);
    ScenLoadMgr::LoadScene(res);
}

// Another map with the same scene. Each step has a frame of its own.
engine::Routine MapMgr::EnterAgain() {
    IsLoading = true;
    if (auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>()) camera->m_target = nullptr;
    auto panels = MainPanelMgr::Instance();
    panels->Open("UIWeiManEffect");
    co_await engine::Seconds(1);
    // Read once, after the wait, so that LoadSceneObjects and GE_AFTER_LOADSCENE get the same map
    // even if EnterMapId changes in the frames between.
    const int map = GetCurSceneID();
    RaiseGuarded(GE_OBJ_CLEAR);
    co_await NextFrame();
    RaiseGuarded(GE_BEGIN_LOADSCENE);
    panels->Release();
    co_await NextFrame();
    panels->Open("UIWeiManEffect");
    co_await NextFrame();
    RaiseGuarded(GE_OBJ_CLEAR_ALL);
    co_await NextFrame();
    CoreEntry::gGameObjPoolMgr()->Release();
    co_await NextFrame();
    ABMgr::Instance().ReleaseAllAssetBundle(false);
    co_await NextFrame();
    CameraBossProcess::BackToFollow();
    CoreEntry::gSceneMgr()->LoadSceneObjects(map);
    co_await NextFrame();
    RaiseGuarded(GE_AFTER_LOADSCENE, EventParameter::Get(map));
    co_await NextFrame();
    RaiseGuarded(GE_INIT_DATA_LOAD);
    co_await NextFrame();
    panels->Init();
    co_await NextFrame();
    RaiseGuarded(GE_FRIST_UI_LOADED);
    // Until here m_again keeps OnLoadSceneFinish from clearing IsLoading. When the routine is
    // stopped halfway these lines don't run, and EnterFixedScene sets both values itself.
    m_again = nullptr;
    IsLoading = false;
}

void MapMgr::OnLoadSceneFinish(GameEvent, EventParameter*) {
    // Entering the same scene anew has steps left when this is raised.
    if (!m_again) IsLoading = false;
}

void MapMgr::OnLoadFailed() {
    // Comes before CurMapRes is cleared, since the message names it.
    LogMgr::LogError("The scene {0} of map {1} can't be loaded", CurMapRes, EnterMapId);
    IsLoading = false;
    // Otherwise the next try for the same scene would take the way of EnterAgain, into a scene
    // that was never loaded.
    CurMapRes.clear();
    // A NetReconnect takes over the way back to the login. The cast gives null for none or for
    // another type, and then the login scene is entered from here.
    if (auto* link = dynamic_cast<NetReconnect*>(CoreEntry::netMgr()->Reconnect()))
        link->onBtnGotoLogin();
    else
        EnterLoginScene();
}

bool MapMgr::IsInSafeArea(int faction, Vec3 position) {
    // Map() has to come first: it renews m_safeAreas when EnterMapId has changed, and without a
    // row the answer is false before the areas of an earlier map are looked at.
    return Map() && std::any_of(m_safeAreas.begin(), m_safeAreas.end(), [&](const SafeArea& area) {
               return (area.faction == 0 || area.faction == faction) &&
                      BaseTool::IsPointInRectangleXZ(position, area.corners[0], area.corners[1], area.corners[2],
                                                     area.corners[3]);
           });
}

// "faction,x,z,x,z,x,z,x,z#..."
std::vector<MapMgr::SafeArea> MapMgr::ReadSafeAreas(const std::string& list) {
    std::vector<SafeArea> areas;
    for (std::string_view entry : engine::Split(list, '#')) {
        const auto numbers = engine::Split(entry, ',');
        const auto faction = ParseNumber<int>(numbers[0]);
        // An entry counts only with a readable faction and all eight coordinates. Others are
        // skipped, and the rest of the list is still read.
        if (numbers.size() != 9 || !faction) continue;
        SafeArea& area = areas.emplace_back(SafeArea{*faction, {}});
        // For "1,10,20,30,20,30,40,10,40" the corners are (10, 0, 20), (30, 0, 20), (30, 0, 40)
        // and (10, 0, 40); the last takes indices 7 and 8. A coordinate that isn't a number
        // becomes 0.
        for (size_t i = 0; i < 4; ++i)
            area.corners[i] = {NumberOr0(numbers[2 * i + 1]), 0, NumberOr0(numbers[2 * i + 2])};
    }
    return areas;
}

// DoEnterScene has two overloads, so each is picked by its parameter types. The properties
// enterType and EnterType are two separate fields that differ only in case.
void MapMgr::Describe(engine::TypeBuilder<MapMgr>& type) {
    type.Property<&MapMgr::Instance>()
        .Method<&MapMgr::Init>()
        .Method<&MapMgr::EnterInitScene>()
        .Method<&MapMgr::EnterUpdateScene>()
        .Method<&MapMgr::EnterLoginScene>()
        .Method<&MapMgr::EnterRoleSelectScene>()
        .Method<engine::Overload<>(&MapMgr::DoEnterScene)>()
        .Method<engine::Overload<int>(&MapMgr::DoEnterScene)>()
        .Method<&MapMgr::CheckMap>()
        .Method<&MapMgr::GetCurSceneID>()
        .Method<&MapMgr::GetCurMapUID>()
        .Method<&MapMgr::GetCurMapType>()
        .Method<&MapMgr::GetCrossFlag>()
        .Method<&MapMgr::IsCrossMap>()
        .Method<&MapMgr::IsPKMode>()
        .Method<&MapMgr::IsPKShow>()
        .Method<&MapMgr::IsInSafeArea>()
        .Property<&MapMgr::InMainCity>()
        .Property<&MapMgr::EnterMapId>()
        .Property<&MapMgr::EnterMapUId>()
        .Property<&MapMgr::BeautyLock>()
        .Property<&MapMgr::Line>()
        .Property<&MapMgr::PlayerInitPos>()
        .Property<&MapMgr::PlayerInitDir>()
        .Property<&MapMgr::CurMapType>()
        .Property<&MapMgr::LastMapType>()
        .Property<&MapMgr::CurMapConfigType>()
        .Property<&MapMgr::EnterMapType>()
        .Property<&MapMgr::EnterType>()
        .Property<&MapMgr::IsLoading>()
        .Property<&MapMgr::enterType>()
        .Property<&MapMgr::crossType>()
        .Property<&MapMgr::FirstLoad>()
        .Constants<MapType>();
}

}  // namespace Orvex
