/*
 * Finds ways over the scene's grid and returns them as points on the ground, or nothing when there
 * is no way. Both searches turn the positions into cells, answer with the goal's cell alone if no
 * wall lies between, and otherwise run BestFirstSearch. That leaves the way in the parent links of
 * the grid's own nodes, so it must be read before another search overwrites them.
 */
#include "client/actors/pathfinding/AStarPathFinder.h"

#include <algorithm>

#include "client/actors/pathfinding/BestFirstSearch.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/world/SceneDataMgr.h"

namespace Orvex {

using engine::Vec3;

std::vector<Vec3> AStarPathFinder::FindPath(Vec3 srcPosition, Vec3 destPosition) {
    Grid* grid = SceneDataMgr::Instance().SceneGrid();
    if (!grid) return {};
    Node &start = *grid->GetNodeByPosition(srcPosition), &dest = *grid->GetNodeByPosition(destPosition);
    if (!dest.canWalk) return {};
    // The point is that of the goal's cell, not destPosition itself, so a walk can end up to a
    // cell away from the place asked for.
    if (!grid->HasBarrier(start, dest)) return {OnGround(dest.position)};
    // To find out by a search costs most of all.
    if (!grid->AreJoined(start, dest)) return {};
    auto jumps = [&](Node& node) { return grid->JPSSearch(node, start, dest); };
    return BestFirstSearch(start, dest, jumps, Grid::GetDistance) ? PointsTo(dest) : std::vector<Vec3>();
}

std::vector<Vec3> AStarPathFinder::FindPathByAStar(Vec3 srcPosition, Vec3 destPosition) const {
    Grid* grid = SceneDataMgr::Instance().SceneGrid();
    if (!grid) return {};
    Node &start = *grid->GetNodeByPosition(srcPosition), &dest = *grid->GetNodeByPosition(destPosition);
    if (!grid->HasBarrier(start, dest)) return {OnGround(dest.position)};
    auto open = [&](Node& node) {
        std::vector<Node*> near = grid->GetSurroundNodes(node);
        std::erase_if(near, [](const Node* next) { return !next->canWalk; });
        return near;
    };
    return BestFirstSearch(start, dest, open, Grid::GetDistance) ? PointsTo(dest) : std::vector<Vec3>();
}

std::vector<Vec3> AStarPathFinder::PointsTo(Node& destNode) const {
    std::vector<Vec3> points;
    for (const Node* node : GeneratePath(destNode)) points.push_back(OnGround(node->position));
    return points;
}

std::vector<Node*> AStarPathFinder::GeneratePath(Node& destNode) {
    std::vector<Node*> path;
    // The search sets the parent of the start to null, which ends this loop.
    for (Node* node = &destNode; node; node = node->parent) path.push_back(node);
    std::reverse(path.begin(), path.end());
    return FloydSmooth(std::move(path));
}

// Only the signs of the differences count: from (2,3) to (7,8) gives (1,1), like a single diagonal
// step. A jump over many cells therefore compares equal to a step in the same direction.
AStarPathFinder::FloydVector AStarPathFinder::CalFloydVector(const Node& node1, const Node& node2) {
    return {std::clamp(node1.x - node2.x, -1, 1), std::clamp(node1.y - node2.y, -1, 1)};
}

// Both passes run from the end, so that an erase leaves the indices still to come valid. Paths of
// fewer than three cells stay as they are.
std::vector<Node*> AStarPathFinder::FloydSmooth(std::vector<Node*> path) {
    // Each step leads straight or diagonally: those that keep the direction of the one before it are one.
    for (size_t i = path.size(); i-- > 2;)
        if (CalFloydVector(*path[i], *path[i - 1]) == CalFloydVector(*path[i - 1], *path[i - 2]))
            path.erase(path.begin() + static_cast<std::ptrdiff_t>(i - 1));

    // For each end i the earliest cell j in its sight is taken, which drops the most cells. With i
    // = 5 and j = 2, cells 3 and 4 go.
    const Grid& grid = Grid::Instance();
    for (size_t i = path.size(); i-- > 2;)
        for (size_t j = 0; j + 2 <= i; ++j) {
            if (grid.HasBarrier(*path[i], *path[j])) continue;
            path.erase(path.begin() + static_cast<std::ptrdiff_t>(j + 1),
                       path.begin() + static_cast<std::ptrdiff_t>(i));
            i = j;
            break;
        }
    return path;
}

}  // namespace Orvex
