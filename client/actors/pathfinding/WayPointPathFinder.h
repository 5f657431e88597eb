#pragma once

#include "client/actors/pathfinding/IPathFinder.h"

namespace Orvex {

struct WayPoint;

/// Finds its way over the way points of the map, from the one next to the start to the one next to the goal. What
/// movers use unless they are given another.
class WayPointPathFinder final : public IPathFinder {
public:
    std::vector<Vec3> FindPath(Vec3 srcPosition, Vec3 destPosition) override;

private:
    /// From the start to the end of a search that has succeeded.
    static std::vector<WayPoint*> GeneratePath(WayPoint& destNode);
};

}  // namespace Orvex
