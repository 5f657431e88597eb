/*
 * Answers the common questions about the map by passing them to SceneDataMgr and CommonTools; a
 * finder may override them, and only the length of a path is worked out here.
 */
#include "client/actors/pathfinding/IPathFinder.h"

#include <cmath>

#include "client/core/tools/CommonTools.h"
#include "client/world/SceneDataMgr.h"

namespace Orvex {

bool IPathFinder::IsBlocked(Vec3 position) const { return SceneDataMgr::Instance().IsBlocked(position); }

engine::Vec3 IPathFinder::LineSegmentDetection(Vec3 segmentStart, Vec3 segmentEnd, bool& bSlider) const {
    return SceneDataMgr::Instance().LineSegementDection(segmentStart, segmentEnd, true, bSlider);
}

// Heights don't count: from (0, 0) over (3, 4) to (3, 10) it is 5 + 6 = 11. An empty path gives 0.
float IPathFinder::Length(Vec3 from, const std::vector<Vec3>& path) {
    float length = 0;
    for (const Vec3& point : path) {
        length += std::hypot(point.x - from.x, point.z - from.z);
        from = point;
    }
    return length;
}

float IPathFinder::GetTerrainHeight(Vec2 xzPosition) const { return CommonTools::GetTerrainHeight(xzPosition); }

}  // namespace Orvex
