#pragma once

#include <unordered_set>
#include <vector>

namespace Orvex {

/// Takes the next node to look at out of the open list: the first one, but for a later one that is no dearer and lies
/// nearer to the goal.
template <class N>
N* TakeNextOpen(std::vector<N*>& open) {
    size_t pick = 0;
    for (size_t i = 1; i < open.size(); ++i)
        if (open[i]->fCost() <= open[pick]->fCost() && open[i]->hCost < open[pick]->hCost) pick = i;
    N* node = open[pick];
    open.erase(open.begin() + static_cast<std::ptrdiff_t>(pick));
    return node;
}

/// Looks for a way from `start` to `goal`, which the nodes' parents then tell from its end. False when there is none.
/// `neighbours(node)` lists where one gets from a node, whose parent is known by then.
template <class N, class Neighbours, class Distance>
bool BestFirstSearch(N& start, N& goal, Neighbours neighbours, Distance distance) {
    start.gCost = 0;
    start.hCost = distance(start, goal);
    start.parent = nullptr;
    std::vector<N*> open{&start};
    std::unordered_set<const N*> seen{&start}, closed;
    while (!open.empty()) {
        N* node = TakeNextOpen(open);
        closed.insert(node);
        if (node == &goal) return true;
        for (N* next : neighbours(*node)) {
            if (closed.contains(next)) continue;
            const float cost = node->gCost + distance(*node, *next);
            const bool isNew = seen.insert(next).second;
            if (!isNew && cost >= next->gCost) continue;
            next->gCost = cost;
            next->hCost = distance(*next, goal);
            next->parent = node;
            if (isNew) open.push_back(next);
        }
    }
    return false;
}

}  // namespace Orvex
