/*
 * Finds places for way points on the current map by trial: it draws random walks, compares the way
 * found over the present points with the best one, and adds points along the best where the first
 * fails or is too long. PlaceWayPoints empties and refills the shared list in WayPoints,
 * LinkWayPoints joins those in sight of each other, and WayPointLines writes the list out. The
 * map's grid must be loaded before.
 */
#include "demo/WayPointBaker.h"

#include <algorithm>
#include <random>
#include <stdexcept>

#include "client/actors/pathfinding/AStarPathFinder.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/pathfinding/WayPointPathFinder.h"
#include "client/actors/pathfinding/WayPoints.h"
#include "client/world/MapMgr.h"
#include "engine/text/Format.h"

using namespace Orvex;
using engine::Vec3;

namespace demo {

namespace {

constexpr int taps = 4000;
constexpr float reach = 20;  // that far from the player the screen shows the ground
constexpr float apart = 1.2f;

}  // namespace

void LinkWayPoints() {
    Grid& grid = Grid::Instance();
    std::vector<WayPoint>& points = WayPoints::Instance().wayPointsData;
    auto isFree = [&](const WayPoint& from, const WayPoint& to) {
        // Asked in both directions below, so that links are mutual even if the grid answers
        // differently each way.
        return !grid.HasBarrier(*grid.GetNodeByPosition(from.pos), *grid.GetNodeByPosition(to.pos));
    };
    for (WayPoint& point : points) {
        point.neighbours.clear();
        point.openAt = -1;
        for (const WayPoint& other : points)
            if (&other != &point && isFree(point, other) && isFree(other, point)) point.neighbours.push_back(other.id);
    }
}

void PlaceWayPoints(Vec3 birth) {
    Grid& grid = Grid::Instance();
    std::vector<WayPoint>& points = WayPoints::Instance().wayPointsData;
    points.clear();
    const Node& home = *grid.GetNodeByPosition(birth);
    if (!home.canWalk)
        throw std::runtime_error(engine::Format("One enters map {0} at {1}, {2}, where nobody can stand",
                                                MapMgr::Instance().EnterMapId, birth.x, birth.z));
    // The fixed seed makes the same map give the same points on each run.
    std::mt19937 random(1);
    auto anywhere = [&]() -> Node& {
        return *grid.At(static_cast<int>(random() % static_cast<unsigned>(grid.width)),
                        static_cast<int>(random() % static_cast<unsigned>(grid.height)));
    };
    auto middle = [&](const Node& node) { return node.position + engine::Vec2(grid.nodeSize / 2); };
    for (int tap = 0; tap < taps;) {
        const Node &start = anywhere(), &goal = anywhere();
        // Pairs too far apart or out of reach from the birth place are drawn again and don't count
        // as taps.
        if (Grid::GetDistance(start, goal) > reach || !grid.AreJoined(home, start) || !grid.AreJoined(home, goal))
            continue;
        ++tap;
        const Vec3 from(middle(start).x, 0, middle(start).y), to(middle(goal).x, 0, middle(goal).y);
        const std::vector<Vec3> way = WayPointPathFinder().FindPath(from, to),
                                best = AStarPathFinder().FindPath(from, to);
        // If the best way is 10 long, one below 16 is good enough. The added 1 forgives the
        // detours of short ways: for a best of 1 the limit is 2.5.
        if (!way.empty() && IPathFinder::Length(from, way) < 1.5f * IPathFinder::Length(from, best) + 1) continue;
        // From the start's own cell to the goal.
        for (size_t i = 1; i + 1 < best.size(); ++i) {
            const engine::Vec2 place = middle(*grid.GetNodeByPosition(best[i]));
            auto isNear = [&](const WayPoint& point) { return glm::distance(point.pos, place) < apart; };
            // A corner that already has a point within 1.2 gets no second one.
            if (std::ranges::any_of(points, isNear)) continue;
            // The ID is the index in the list, which holds as points are only appended here.
            points.push_back({.id = static_cast<int>(points.size()), .pos = place});
        }
        // The next tap searches over the new points, so they need their links now.
        LinkWayPoints();
    }
}

std::string WayPointLines() {
    std::string lines;
    for (const WayPoint& point : WayPoints::Instance().wayPointsData) {
        std::string neighbours;
        // Gives "3,7" for two neighbours and an empty text for none.
        for (int id : point.neighbours) neighbours += (neighbours.empty() ? "" : ",") + std::to_string(id);
        lines +=
            engine::Format(R"(      <p id="0" wave_index="0" index="{0}" x="{1}" y="0" z="{2}" pointRalations="{3}"/>)",
                           point.id, point.pos.x, point.pos.y, neighbours) +
            "\n";
    }
    return lines;
}

}  // namespace demo
