/*
 * Holds the map as rows of square cells and answers which cells see each other and which are
 * joined by a way. Init and SetCanWalk raise m_changes, and AreJoined has FindAreas number the
 * areas anew when that count has moved on since the last time. Whoever changes canWalk must
 * therefore go through SetCanWalk, or the areas stay out of date.
 */
#include "client/actors/pathfinding/Grid.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/core/LogMgr.h"

namespace Orvex {

// Finds a and b of the line y = a * x + b. From (1,2) to (3,6) kind 0 gives a = 2 and b = 0, kind
// 1 gives a = 0.5 and b = 0. A line without extent on its main axis has no slope and is only
// logged.
LineFormula::LineFormula(const Node& start, const Node& end, int type) {
    engine::Vec2 from = start.position, way = end.position - from;
    // Kind 1 is the same line with the axes exchanged.
    if (type == 1) std::swap(from.x, from.y), std::swap(way.x, way.y);
    if (way.x != 0) {
        a = way.y / way.x;
        b = from.y - a * from.x;
    } else {
        LogMgr::LogError("LineFormula error");
    }
}

// Takes one byte for each cell, row by row, where 0 means open. Without walls no cell can be
// walked on.
void Grid::Init(int w, int h, float size, const uint8_t* walls) {
    width = w;
    height = h;
    nodeSize = size;
    reciprocalSize = 1 / size;
    ++m_changes;
    gridData.resize(static_cast<size_t>(w) * static_cast<size_t>(h));
    Node* node = gridData.data();
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x)
            *node++ = {walls && *walls++ == 0, engine::Vec2(x, y) * size, static_cast<int16_t>(x),
                       static_cast<int16_t>(y)};
}

void Grid::SetCanWalk(Node& node, bool canWalk) {
    if (std::exchange(node.canWalk, canWalk) != canWalk) ++m_changes;
}

// Positions outside are moved to the nearest border cell, whereas GetNodesNearPoint passes them on
// to At as they are.
Node* Grid::GetNodeByPosition(engine::Vec2 position) {
    int x = std::clamp(engine::ToInt(position.x * reciprocalSize), 0, std::max(width - 1, 0));
    int y = std::clamp(engine::ToInt(position.y * reciprocalSize), 0, std::max(height - 1, 0));
    return At(x, y);
}
Node* Grid::GetNodesNearPoint(float posX, float posY) {
    return At(engine::ToInt(posX * reciprocalSize), engine::ToInt(posY * reciprocalSize));
}

std::vector<Node*> Grid::GetSurroundNodes(const Node& node) {
    std::vector<Node*> found;
    for (int dx = -1; dx <= 1; ++dx)
        for (int dy = -1; dy <= 1; ++dy)
            if (Node* near = At(node.x + dx, node.y + dy); near && near != &node) found.push_back(near);
    return found;
}

int Grid::ManhattanCost(const Node& a, const Node& b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

// Looks at one cell for each step along the longer axis, without the two ends. From (0,0) to (4,2)
// these are columns 1 to 3. As the cells differ, the longer axis is never without extent, which
// LineFormula needs.
bool Grid::HasBarrier(const Node& a, const Node& b) const {
    if (&a == &b) return false;
    bool alongX = std::abs(a.y - b.y) < std::abs(a.x - b.x);
    LineFormula line(a, b, alongX ? 0 : 1);
    auto [from, to] = alongX ? std::minmax(a.x, b.x) : std::minmax(a.y, b.y);
    for (int step = from + 1; step < to; ++step) {
        float at = static_cast<float>(step) * nodeSize;
        int other = engine::ToInt(line.CalResult(at) * reciprocalSize);
        const Node* node = alongX ? At(step, other) : At(other, step);
        if (node && !node->canWalk) return true;
    }
    return false;
}

bool Grid::AreJoined(const Node& a, const Node& b) {
    if (m_areasOf != m_changes) FindAreas();
    auto area = [this](const Node& node) { return m_areas[Index(node.x, node.y)]; };
    // Two walls share area 0, so equal numbers alone don't prove a way; hence the look at canWalk.
    if (area(a) == area(b)) return a.canWalk;
    // Who was pushed into a wall gets out of it.
    if (a.canWalk || !b.canWalk) return false;
    const std::vector<Node*> around = GetSurroundNodes(a);
    return std::any_of(around.begin(), around.end(), [&](const Node* node) { return area(*node) == area(b); });
}

const Node* Grid::WayOut(const Node& wall, const Node* goal) {
    const Node* nearest = nullptr;
    // AreJoined is asked last, only for cells nearer than the best so far. Of equally near ones
    // the first in the grid stays, and null means that none fits.
    for (const Node& node : gridData)
        if (node.canWalk && (!nearest || GetDistance(node, wall) < GetDistance(*nearest, wall)) &&
            (!goal || AreJoined(*goal, node)))
            nearest = &node;
    return nearest;
}

// Numbers the areas from 1 by flood filling; walls keep 0. An open cell, a wall and an open cell
// in a single row become 1, 0, 2. Diagonal neighbours join too, as in GetSurroundNodes, so that
// areas and cell-by-cell search agree.
void Grid::FindAreas() {
    m_areasOf = m_changes;
    m_areas.assign(gridData.size(), 0);
    int count = 0;
    std::vector<const Node*> reached;
    auto reach = [&](const Node* node) {
        if (!node || !node->canWalk || m_areas[Index(node->x, node->y)] != 0) return;
        // Numbered when put on the stack, not when taken off, so no cell gets there twice.
        m_areas[Index(node->x, node->y)] = count;
        reached.push_back(node);
    };
    for (const Node& first : gridData) {
        if (!first.canWalk || m_areas[Index(first.x, first.y)] != 0) continue;
        ++count;
        reach(&first);
        while (!reached.empty()) {
            const Node& node = *reached.back();
            reached.pop_back();
            for (int dx = -1; dx <= 1; ++dx)
                for (int dy = -1; dy <= 1; ++dy) reach(At(node.x + dx, node.y + dy));
        }
    }
}

}  // namespace Orvex
