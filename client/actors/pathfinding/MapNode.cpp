/*
 * While debug lines are on, each frame draws the edges of a box and a cross for every walkable
 * cell. Both start at the world origin and take only their height from the node, so moving it
 * sideways changes nothing.
 */
#include "client/actors/pathfinding/MapNode.h"

#include "engine/core/Describe.h"
#include "engine/core/Node.h"
#include "engine/render/Picture.h"

namespace Orvex {

using engine::Vec3;

void MapObstacleGizmos::FrameStep() {
    engine::Picture& picture = engine::Picture::Current();
    if (!picture.showDebugLines) return;
    const float height = GetNode().Position().y;
    if (X > 0 && Z > 0) {
        const Vec3 size(X, 1, Z), from(0, height - 0.5f, 0);
        // Four edges run along each of the three axes. For axis 0 the edge number sets y and z:
        // edge 2 has y 0 and z 1, and goes from x 0 to x 1.
        for (int axis = 0; axis < 3; ++axis)
            for (int edge = 0; edge < 4; ++edge) {
                Vec3 start(0), end(0);
                start[(axis + 1) % 3] = edge % 2 ? 1.0f : 0.0f;
                start[(axis + 2) % 3] = edge / 2 ? 1.0f : 0.0f;
                end = start;
                end[axis] = 1;
                picture.DebugLine(from + start * size, from + end * size, {1, 0, 0, 1});
            }
    }
    if (Size <= 0) return;
    // Part of a cell at the rim is dropped: 10 units with cells of 4 give 2 columns.
    const auto columns = static_cast<size_t>(static_cast<float>(MapSizeX) / Size);
    const auto rows = static_cast<size_t>(static_cast<float>(MapSizeZ) / Size);
    // The smaller count guards against a short array, and with no columns the loop never reaches
    // the division.
    for (size_t cell = 0; cell < std::min(columns * rows, MapPoints.size()); ++cell) {
        if (MapPoints[cell] != 0) continue;
        const size_t column = cell % columns, row = cell / columns;
        const Vec3 place(static_cast<float>(column) * Size, height, static_cast<float>(row) * Size);
        for (Vec3 arm : {Vec3(Size / 2, 0, 0), Vec3(0, 0, Size / 2)})
            picture.DebugLine(place - arm, place + arm, {0, 1, 0, 1});
    }
}

void MapObstacleGizmos::Describe(engine::TypeBuilder<MapObstacleGizmos>& type) {
    type.Field<&MapObstacleGizmos::MapSizeX>()
        .Field<&MapObstacleGizmos::MapSizeZ>()
        .Field<&MapObstacleGizmos::X>()
        .Field<&MapObstacleGizmos::Z>()
        .Field<&MapObstacleGizmos::Size>();
}

}  // namespace Orvex
