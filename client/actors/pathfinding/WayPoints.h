#pragma once

#include <vector>

#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace Orvex {

struct WayPoint {
    int id = 0;
    engine::Vec2 pos{0};  // world x and z
    std::vector<int> neighbours;

    // Each search overwrites what it reads.
    float gCost = 0, hCost = 0;
    WayPoint* parent = nullptr;
    float fCost() const { return gCost + hCost; }

    // The neighbours to which the way is free, as of a state of the grid.
    std::vector<WayPoint*> open;
    int openAt = -1;
};

/// The graph of points by which one gets about on the current map. Points hold until the next load.
class WayPoints final : public engine::WorldModule {
public:
    static WayPoints& Instance() { return engine::World::Current().Module<WayPoints>(); }
    explicit WayPoints(engine::World&) {}

    void LoadWayPoints(int mapID);
    /// The nearest one that can be reached in a straight line; null without one.
    WayPoint* GetNearPoint(engine::Vec3 pos) { return GetNearPoint(engine::Vec2(pos.x, pos.z)); }
    WayPoint* GetNearPoint(engine::Vec2 pos);
    /// In the order of the graph.
    std::vector<WayPoint*> GetNeighbours(const WayPoint& p);
    /// Only those to which nothing bars the straight way. Lines are tested again only after a door has changed.
    const std::vector<WayPoint*>& GetOpenNeighbours(WayPoint& p);
    static float GetDistance(const WayPoint& a, const WayPoint& b) { return glm::distance(a.pos, b.pos); }

    std::vector<WayPoint> wayPointsData;
};

}  // namespace Orvex
