#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace Orvex {

/// One cell of the grid.
struct Node {
    bool canWalk = false;
    engine::Vec2 position{0};  // its lower corner, as world x and z
    int16_t x = 0, y = 0;      // column and row

    // Each search overwrites what it reads.
    float gCost = 0, hCost = 0;
    Node* parent = nullptr;
    float fCost() const { return gCost + hCost; }
};

/// A straight line through two cells: z over x (kind 0) or x over z (kind 1).
class LineFormula {
public:
    LineFormula(const Node& start, const Node& end, int type);
    float CalResult(float input) const { return a * input + b; }
    int GetAFlag() const { return a > 0.00001f ? 1 : a < -0.00001f ? -1 : 0; }

private:
    float a = 0, b = 0;
};

/// Where one may stand on the current map, in square cells. Nodes hold until the next Init.
class Grid final : public engine::WorldModule {
public:
    static Grid& Instance() { return engine::World::Current().Module<Grid>(); }
    explicit Grid(engine::World&) {}

    /// `walls` has a byte for each cell, row by row: 0 where one can walk. Without it all cells are blocked.
    void Init(int w, int h, float size, const uint8_t* walls = nullptr);
    /// For what opens and closes while the map is shown.
    void SetCanWalk(Node& node, bool canWalk);
    /// Another number once cells were opened or closed.
    int Changes() const { return m_changes; }
    bool IsEmpty() const { return gridData.empty(); }

    /// Null outside the grid.
    Node* At(int x, int y) { return IsInside(x, y) ? &gridData[Index(x, y)] : nullptr; }
    const Node* At(int x, int y) const { return IsInside(x, y) ? &gridData[Index(x, y)] : nullptr; }
    /// The nearest cell for a position off the map. Null only without a grid.
    Node* GetNodeByPosition(engine::Vec3 position) { return GetNodeByPosition(engine::Vec2(position.x, position.z)); }
    Node* GetNodeByPosition(engine::Vec2 position);
    /// Null off the map.
    Node* GetNodesNearPoint(float posX, float posY);
    /// Up to eight, blocked ones too.
    std::vector<Node*> GetSurroundNodes(const Node& node);

    static float GetDistance(const Node& a, const Node& b) { return glm::distance(a.position, b.position); }
    static int ManhattanCost(const Node& a, const Node& b);
    /// Whether the straight line between the cells crosses a blocked one. The two themselves don't count.
    bool HasBarrier(const Node& a, const Node& b) const;
    /// Whether any way leads from one to the other.
    bool AreJoined(const Node& a, const Node& b);
    /// The open cell nearest to a blocked one, of those from which a way leads to the goal, if one is given. Null where
    /// there is none.
    const Node* WayOut(const Node& wall, const Node* goal = nullptr);

    // The jump-point search: GridJumps.cpp. Each cell that was reached has the one before it as its parent.

    /// The cells where a way from that one may have to turn, and the goal.
    std::vector<Node*> JPSSearch(Node& curNode, const Node& startNode, const Node& destNode);
    /// Where to look on from a cell; behind the start only where the way up to it leads.
    std::vector<Node*> JPSNeighbors(const Node& current, const Node& startNode);
    /// The next such cell in that direction; null when a wall comes first.
    Node* JPSJump(const Node& curNode, int dirX, int dirY, const Node& destNode);
    // Whether a wall beside the cell ends there, so that a way could turn.
    bool HasDiagonalForcedNeigb(const Node& current, int dirX, int dirY) const;
    bool HasHorizontalForcedNeigb(const Node& current, int dirX) const;
    bool HasVerticalForcedNeigb(const Node& current, int dirY) const;

    int width = 0, height = 0;  // columns and rows
    float nodeSize = 1;

private:
    bool IsInside(int x, int y) const { return x >= 0 && x < width && y >= 0 && y < height; }
    size_t Index(int x, int y) const {
        return static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x);
    }
    void FindAreas();
    bool IsOpen(int x, int y) const {
        const Node* node = At(x, y);
        return node && node->canWalk;
    }

    float reciprocalSize = 1;
    int m_changes = 0;
    std::vector<Node> gridData;  // row by row

    std::vector<int> m_areas;  // of each cell: those with the same number are joined; 0 for blocked ones
    int m_areasOf = 0;         // the state of the grid that they tell of
};

}  // namespace Orvex
