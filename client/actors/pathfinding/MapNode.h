#pragma once

#include "engine/core/Component.h"
#include "engine/io/Bytes.h"

namespace Orvex {

/// A cell with its costs.
struct MapNode {
    enum NodeType : int { pass, barrier, none };

    float mX = 0, mY = 0;
    int sCost = 0, eCost = 0;  // from the start, to the end
    NodeType Type = pass;
    int allCost() const { return sCost + eCost; }
};

/// Shows who edits a map its extent, and where one can walk, as lines that the game doesn't draw.
class MapObstacleGizmos final : public engine::Component {
public:
    engine::Bytes MapPoints;         // 0 where one can walk, row by row
    int MapSizeX = 0, MapSizeZ = 0;  // of the map that the cells cover
    int X = 0, Z = 0;                // of the box around it
    float Size = 1;                  // side of a cell

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<MapObstacleGizmos>& type);
};

}  // namespace Orvex
