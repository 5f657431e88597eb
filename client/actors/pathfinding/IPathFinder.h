#pragma once

#include <vector>

#include "engine/math/Math.h"

namespace Orvex {

/// What a mover asks about the map.
class IPathFinder {
public:
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;
    virtual ~IPathFinder() = default;

    virtual bool IsBlocked(Vec3 position) const;
    /// The points to walk through; none when there is no way.
    virtual std::vector<Vec3> FindPath(Vec3 srcPosition, Vec3 destPosition) = 0;
    /// Where a straight move must stop, or where it slides to: `bSlider` tells which.
    virtual Vec3 LineSegmentDetection(Vec3 segmentStart, Vec3 segmentEnd, bool& bSlider) const;
    /// 0 where there is no ground.
    virtual float GetTerrainHeight(Vec2 xzPosition) const;
    float GetTerrainHeight(float x, float z) const { return GetTerrainHeight(Vec2(x, z)); }
    /// Of the way from there through all the points, on the map.
    static float Length(Vec3 from, const std::vector<Vec3>& path);

protected:
    Vec3 OnGround(Vec2 place) const { return {place.x, GetTerrainHeight(place), place.y}; }
};

}  // namespace Orvex
