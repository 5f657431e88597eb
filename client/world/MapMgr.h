#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "client/config/MapRow.h"
#include "client/core/EventMgr.h"
#include "engine/core/Routine.h"
#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Which scene the player is in, and the way into it: the maps that the server names, and the client's own scenes.
class MapMgr final : public engine::WorldModule {
public:
    enum MapType : int32_t { Map_None = -2, Map_Login = -1, Map_SelectRole = 0, Map_Common = 1, Map_CrossServer = 2 };

    static MapMgr& Instance() { return engine::World::Current().Module<MapMgr>(); }

    explicit MapMgr(engine::World&);
    MapMgr(const MapMgr&) = delete;

    void Init();

    /// Where the scripts start.
    void EnterInitScene();
    void EnterUpdateScene();
    void EnterLoginScene();
    /// Ignored while a map is loading.
    void EnterRoleSelectScene();

    /// False for a map whose scene can't be entered now. What is missing of it is downloaded first.
    bool CheckMap(int mapID);
    /// The map `EnterMapId`: loads its scene, or enters it anew when it is there already.
    void DoEnterScene();
    /// Ignored while a map is loading.
    void DoEnterScene(int id);
    /// The map's scene couldn't be loaded: back to the login.
    void OnLoadFailed();

    /// Map_Common or Map_CrossServer, by the "type" of the map's row.
    static int GetMapType(int type);
    // 0 outside the maps.
    int GetCurSceneID() const { return IsInMap() ? EnterMapId : 0; }
    int GetCurMapType() const { return IsInMap() ? EnterMapType : 0; }
    int64_t GetCurMapUID() const { return EnterMapUId; }
    int GetCrossFlag() const { return crossType; }
    bool IsCrossMap() const { return CurMapType == Map_CrossServer; }
    /// Players may fight each other here.
    bool IsPKMode() const { return m_IsPKMode; }
    bool IsPKShow() const { return m_IsPKShow; }
    /// Whether those of the faction are safe at that place.
    bool IsInSafeArea(int faction, engine::Vec3 position);

    bool InMainCity = false;
    /// The row of `EnterMapId`, read once; null without one.
    const MapRow* Map();

    int32_t EnterMapId = 0;         // the map that is being entered, or was entered last
    int64_t EnterMapUId = 0;        // the server's number for this instance of it
    bool BeautyLock = false;        // the map forbids to change the companion
    int32_t Line = 0;               // of the server
    engine::Vec2 PlayerInitPos{0};  // world x and z
    engine::Vec3 PlayerInitDir{0};  // in degrees
    MapType CurMapType = Map_None;
    MapType LastMapType = Map_None;
    int32_t CurMapConfigType = 0;  // "type" of the map's row; 0 outside the maps
    int32_t EnterMapType = 0;      // its "monsterType"
    int32_t enterType = -1;        // as the server's last message had them
    int32_t crossType = 0;
    int32_t EnterType = 0;  // what the server is told next: 0 for the first map after the login, then 1
    bool IsLoading = false;
    bool FirstLoad = false;
    std::string CurMapRes;  // the scene that is loaded

    static constexpr const char* mainCityMapName = "cs_zc_03";

    static void Describe(engine::TypeBuilder<MapMgr>& type);

private:
    struct SafeArea {
        int faction;  // 0: all
        engine::Vec3 corners[4];
    };

    bool IsInMap() const { return CurMapType == Map_Common || CurMapType == Map_CrossServer; }
    void GE_SC_ENTER_SCENE(GameEvent ge, EventParameter* parameter);
    void OnLoadSceneFinish(GameEvent ge, EventParameter* parameter);
    void OnCleanupUserData(GameEvent, EventParameter*) { CurMapRes.clear(); }
    void EnterFixedScene(MapType type, GameEvent beginEvent, const char* firstPanel, const char* level);
    void LoadScene(const std::string& res);
    engine::Routine EnterAgain();
    static std::vector<SafeArea> ReadSafeAreas(const std::string& list);

    bool m_IsPKMode = false, m_IsPKShow = false;
    engine::RoutineRef m_again;  // while the same scene is entered anew
    int m_mapOf = 0;
    std::optional<MapRow> m_map;
    std::vector<SafeArea> m_safeAreas;  // of that map
};

}  // namespace Orvex
