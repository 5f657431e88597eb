/*
 * Tries the straight line first and searches the graph of way points only if a blocked cell bars
 * it. The search leaves its result in the parents of the points, GeneratePath reads them back, and
 * FindPath then trims both ends and puts the points on the ground.
 */
#include "client/actors/pathfinding/WayPointPathFinder.h"

#include <algorithm>

#include "client/actors/pathfinding/BestFirstSearch.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/pathfinding/WayPoints.h"
#include "client/world/SceneDataMgr.h"

namespace Orvex {

using engine::Vec3;

std::vector<Vec3> WayPointPathFinder::FindPath(Vec3 srcPosition, Vec3 destPosition) {
    Grid* grid = SceneDataMgr::Instance().SceneGrid();
    WayPoints* wayPoints = SceneDataMgr::Instance().SceneWayPoint();
    if (!grid || !wayPoints) return {};
    const Node &start = *grid->GetNodeByPosition(srcPosition), &dest = *grid->GetNodeByPosition(destPosition);
    if (!dest.canWalk) return {};
    // The path ends at the position of the goal's cell, not at the exact place asked for.
    const Vec3 goal = OnGround(dest.position);
    if (!grid->HasBarrier(start, dest)) return {goal};

    WayPoint *first = wayPoints->GetNearPoint(srcPosition), *last = wayPoints->GetNearPoint(destPosition);
    auto neighbours = [&](WayPoint& point) -> auto& { return wayPoints->GetOpenNeighbours(point); };
    if (!first || !last || !BestFirstSearch(*first, *last, neighbours, WayPoints::GetDistance)) return {};

    std::vector<WayPoint*> route = GeneratePath(*last);
    // One may see past the point that is nearest.
    auto cellOf = [&](const WayPoint* point) -> const Node& { return *grid->GetNodeByPosition(point->pos); };
    // With A, B, C and B in sight of the start, A is dropped. The size is tested again for the
    // other end, so at least one point stays.
    if (route.size() > 1 && !grid->HasBarrier(start, cellOf(route[1]))) route.erase(route.begin());
    if (route.size() > 1 && !grid->HasBarrier(cellOf(route[route.size() - 2]), dest)) route.pop_back();

    std::vector<Vec3> path;
    for (const WayPoint* point : route) path.push_back(OnGround(point->pos));
    path.push_back(goal);
    return path;
}

std::vector<WayPoint*> WayPointPathFinder::GeneratePath(WayPoint& destNode) {
    std::vector<WayPoint*> route;
    // The chain ends at the point without a parent, and it must be read before another search
    // overwrites it.
    for (WayPoint* point = &destNode; point; point = point->parent) route.push_back(point);
    std::reverse(route.begin(), route.end());
    return route;
}

}  // namespace Orvex
