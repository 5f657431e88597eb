#pragma once

#include "client/actors/pathfinding/IPathFinder.h"

namespace Orvex {

struct Node;

/// Finds its way over the cells of the grid. Needs no way points, but more time than WayPointPathFinder: movers ask it
/// where that one knows no way.
class AStarPathFinder final : public IPathFinder {
public:
    /// With jumps over open country. The path begins in the cell of the start, unless the goal is in sight.
    std::vector<Vec3> FindPath(Vec3 srcPosition, Vec3 destPosition) override;
    /// The same from cell to cell.
    std::vector<Vec3> FindPathByAStar(Vec3 srcPosition, Vec3 destPosition) const;

private:
    /// A step between two cells, as its direction: columns and rows, each -1, 0 or 1.
    struct FloydVector {
        int x, y;
        bool operator==(const FloydVector&) const = default;
    };
    static FloydVector CalFloydVector(const Node& node1, const Node& node2);
    /// From the start to the end of a search that has succeeded.
    static std::vector<Node*> GeneratePath(Node& destNode);
    /// Takes out the cells that a straight way passes by.
    static std::vector<Node*> FloydSmooth(std::vector<Node*> path);
    std::vector<Vec3> PointsTo(Node& destNode) const;
};

}  // namespace Orvex
