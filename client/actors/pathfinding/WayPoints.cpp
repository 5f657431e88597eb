/*
 * Loads the way points of a map and answers which are near or joined. The points live in one
 * vector and are handed out as pointers into it, also in their own lists of open neighbours. Those
 * lists are kept with the change number of the grid and made anew when it differs.
 */
#include "client/actors/pathfinding/WayPoints.h"

#include "client/actors/pathfinding/Grid.h"
#include "client/config/GameDBMgr.h"
#include "client/core/CoreEntry.h"

namespace Orvex {

void WayPoints::LoadWayPoints(int mapID) {
    // From here on, pointers to the old points are invalid. A map without entities leaves the
    // graph empty.
    wayPointsData.clear();
    const std::vector<SceneEntitySet>* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(mapID);
    if (!sets) return;
    for (const SceneEntitySet& set : *sets)
        if (set.type == ECT_WAYPOINT)
            for (const SceneEntityConfig& point : set.entityList)
                wayPointsData.push_back(
                    {.id = point.index, .pos = {point.position.x, point.position.z}, .neighbours = point.neighbours});
}

WayPoint* WayPoints::GetNearPoint(engine::Vec2 pos) {
    Grid& grid = Grid::Instance();
    const Node* cell = grid.GetNodeByPosition(pos);
    WayPoint* nearest = nullptr;
    float best = 0;
    if (!cell) return nullptr;
    for (WayPoint& point : wayPointsData) {
        // Until one is found, best is still 0 and must not rule out the rest. Of equal distances
        // the first stays.
        float distance = glm::distance(point.pos, pos);
        // The line test is the dear one.
        if ((nearest && distance >= best) || grid.HasBarrier(*cell, *grid.GetNodeByPosition(point.pos))) continue;
        nearest = &point;
        best = distance;
    }
    return nearest;
}

std::vector<WayPoint*> WayPoints::GetNeighbours(const WayPoint& p) {
    std::vector<WayPoint*> found;
    // Neighbours {7, 3} come out as 3, 7 if the graph holds them so; an id without a point gives
    // nothing.
    for (WayPoint& point : wayPointsData)
        for (int id : p.neighbours)
            if (id == point.id) found.push_back(&point);
    return found;
}

const std::vector<WayPoint*>& WayPoints::GetOpenNeighbours(WayPoint& p) {
    Grid& grid = Grid::Instance();
    // A new point has -1, which the grid's count, starting at 0, doesn't match, so its first call
    // tests the lines.
    if (p.openAt == grid.Changes()) return p.open;
    p.openAt = grid.Changes();
    p.open = GetNeighbours(p);
    const Node& cell = *grid.GetNodeByPosition(p.pos);
    std::erase_if(p.open, [&](WayPoint* to) { return grid.HasBarrier(cell, *grid.GetNodeByPosition(to->pos)); });
    return p.open;
}

}  // namespace Orvex
