#pragma once

#include <optional>
#include <vector>

#include "client/config/MapData.h"
#include "client/core/GameEvent.h"
#include "engine/core/World.h"

namespace Orvex {

class EventParameter;

/// A map on the way, as the search came to it.
struct MapNodeInfo {
    int id = 0;
    const SceneEntityConfig* portalCfg = nullptr;  // the parent's portal to it; none for the first map
    const MapNodeInfo* parent = nullptr;
};

/// The local player's way to a place that may lie on another map: from portal to portal, and to the place at last. The
/// server changes the maps.
class CrossScenePathFinder final : public engine::WorldModule {
public:
    using Vec3 = engine::Vec3;

    static CrossScenePathFinder& Instance() { return engine::World::Current().Module<CrossScenePathFinder>(); }
    explicit CrossScenePathFinder(engine::World&);
    CrossScenePathFinder(const CrossScenePathFinder&) = delete;

    /// `toDest` false: only as far as the map.
    void StartPathFinder(int destMapID, Vec3 destPosition, bool toDest);
    /// The next start leads to a corner beside `goal`: one that lies in a wall gives way to another of the four.
    CrossScenePathFinder& Beside(Vec3 goal);
    /// Plans the maps and portals of a route. False when none leads there.
    bool AnalysePath(int startMapID, int destMapID);
    static const SceneEntitySet* GetPortalByMapID(int mapID);
    /// The route ends here. The player may still be walking.
    void CancelMove();

    /// The route goes on in other maps.
    bool LeadsOn() const { return bUserMul; }
    /// The player stands at the route's next portal or is between two maps: it stops there, and the route goes on.
    bool IsPassing() const;

    // The place that was asked for last.
    int TargetMapID = 0;
    Vec3 TargetPosition{0};

private:
    void OnSceneLoaded(GameEvent, EventParameter*);
    void OnJoyStickDown(GameEvent, EventParameter*) { CancelMove(); }
    void GoOn();
    void WalkToTarget();

    bool bUserMul = false;  // under way over several maps
    int curMapID = 0;       // as last seen
    bool bToTarget = false;
    Vec3 m_goal{0};                           // beside which the target lies, or the target itself
    std::optional<Vec3> m_nextGoal;           // for the next start
    size_t curIndex = 0;                      // of the next portal
    std::vector<int> mMapIDs;                 // from the first to the last
    std::vector<SceneEntityConfig> mPortals;  // of each map but the last
};

}  // namespace Orvex
