/*
 * From a reached cell, the search takes the directions worth following and runs along each until
 * something there matters. JPSNeighbors picks the directions from the way in which the cell was
 * entered, JPSJump does the running, and JPSSearch joins the two. The three tests for forced
 * neighbours tell a run where to stop, and JPSNeighbors adds the matching cells when the search
 * goes on from there, so tests and cells must change together.
 */
#include "client/actors/pathfinding/Grid.h"

/// The jump-point search: in open country it looks along straight lines up to the cells where a way may have to turn.
namespace Orvex {

namespace {

int Sign(int value) { return (value > 0) - (value < 0); }

}  // namespace

std::vector<Node*> Grid::JPSSearch(Node& curNode, const Node& startNode, const Node& destNode) {
    std::vector<Node*> found;
    // Every neighbour is one step away, so the difference of the cells is the direction of the
    // run.
    for (const Node* next : JPSNeighbors(curNode, startNode))
        if (Node* jump = JPSJump(curNode, next->x - curNode.x, next->y - curNode.y, destNode)) found.push_back(jump);
    return found;
}

std::vector<Node*> Grid::JPSNeighbors(const Node& current, const Node& startNode) {
    if (&current == &startNode || !current.parent) return GetSurroundNodes(current);
    const int x = current.x, y = current.y;
    // The parent may be many cells back, as jumps skip what lies between: from (2, 5) to (7, 5)
    // the direction is (1, 0).
    const int dx = Sign(x - current.parent->x), dy = Sign(y - current.parent->y);
    std::vector<Node*> found;
    auto add = [&](int toX, int toY) {
        if (Node* node = At(toX, toY)) found.push_back(node);
    };
    if (dx == 0) {
        add(x, y + dy);
        // Beyond the map counts as closed too, but there the cell further on is null and add drops
        // it.
        if (!IsOpen(x + 1, y)) add(x + 1, y + dy);
        if (!IsOpen(x - 1, y)) add(x - 1, y + dy);
    } else if (dy == 0) {
        add(x + dx, y);
        if (!IsOpen(x, y + 1)) add(x + dx, y + 1);
        if (!IsOpen(x, y - 1)) add(x + dx, y - 1);
    } else {
        add(x + dx, y);
        add(x, y + dy);
        add(x + dx, y + dy);
        // Going (1, 1) through (4, 4) with (4, 3) closed, this adds (5, 3), which the straight and
        // diagonal runs would miss.
        if (!IsOpen(x, y - dy)) add(x + dx, y - dy);
        if (!IsOpen(x - dx, y)) add(x - dx, y + dy);
    }
    return found;
}

Node* Grid::JPSJump(const Node& curNode, int dirX, int dirY, const Node& destNode) {
    for (Node* node = At(curNode.x + dirX, curNode.y + dirY); node && node->canWalk;
         node = At(node->x + dirX, node->y + dirY)) {
        if (node == &destNode) return node;
        if (dirX != 0 && dirY != 0) {
            // The straight runs from a diagonal cell don't branch again. If one finds something,
            // this cell is returned, not the one found, because the way has to turn here.
            if (HasDiagonalForcedNeigb(*node, dirX, dirY) || JPSJump(*node, dirX, 0, destNode) ||
                JPSJump(*node, 0, dirY, destNode))
                return node;
        } else if (dirX != 0 ? HasHorizontalForcedNeigb(*node, dirX) : HasVerticalForcedNeigb(*node, dirY)) {
            return node;
        }
    }
    return nullptr;
}

bool Grid::HasDiagonalForcedNeigb(const Node& current, int dirX, int dirY) const {
    const int x = current.x, y = current.y;
    return (!IsOpen(x, y - dirY) && IsOpen(x + dirX, y - dirY)) || (!IsOpen(x - dirX, y) && IsOpen(x - dirX, y + dirY));
}
bool Grid::HasHorizontalForcedNeigb(const Node& current, int dirX) const {
    const int x = current.x, y = current.y;
    return (!IsOpen(x, y + 1) && IsOpen(x + dirX, y + 1)) || (!IsOpen(x, y - 1) && IsOpen(x + dirX, y - 1));
}
bool Grid::HasVerticalForcedNeigb(const Node& current, int dirY) const {
    const int x = current.x, y = current.y;
    return (!IsOpen(x + 1, y) && IsOpen(x + 1, y + dirY)) || (!IsOpen(x - 1, y) && IsOpen(x - 1, y + dirY));
}

}  // namespace Orvex
