#pragma once

#include <vector>

#include "engine/math/Math.h"

namespace Orvex {

/// What a mover asks about the map.
class IPathFinder {
public:
    using Vec3 = engine::Vec3;
    virtual ~IPathFinder() = default;

    virtual bool IsBlocked(Vec3 position) const = 0;
    /// The points to walk through, without the start; none when there is no way.
    virtual std::vector<Vec3> FindPath(Vec3 srcPosition, Vec3 destPosition) = 0;
    /// Where a straight move must stop, or where it slides to: `bSlider` tells which.
    virtual Vec3 LineSegmentDetection(Vec3 segmentStart, Vec3 segmentEnd, bool& bSlider) const = 0;
    /// 0 where there is no ground.
    virtual float GetTerrainHeight(engine::Vec2 xzPosition) const = 0;
};

}  // namespace Orvex
