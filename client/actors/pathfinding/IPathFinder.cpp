#include "client/actors/pathfinding/IPathFinder.h"

#include "client/core/tools/CommonTools.h"
#include "client/world/SceneDataMgr.h"

namespace Orvex {

bool IPathFinder::IsBlocked(Vec3 position) const { return SceneDataMgr::Instance().IsBlocked(position); }

engine::Vec3 IPathFinder::LineSegmentDetection(Vec3 segmentStart, Vec3 segmentEnd, bool& bSlider) const {
    return SceneDataMgr::Instance().LineSegementDection(segmentStart, segmentEnd, true, bSlider);
}

float IPathFinder::GetTerrainHeight(Vec2 xzPosition) const { return CommonTools::GetTerrainHeight(xzPosition); }

}  // namespace Orvex
