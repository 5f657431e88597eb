#pragma once

namespace Orvex {

/// A cell with its costs.
struct MapNode {
    enum NodeType { pass, barrier, none };

    float mX = 0, mY = 0;
    int sCost = 0, eCost = 0;  // from the start, to the end
    NodeType Type = pass;
    int allCost() const { return sCost + eCost; }
};

}  // namespace Orvex
