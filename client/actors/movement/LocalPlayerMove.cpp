#include "client/actors/movement/LocalPlayerMove.h"

#include "client/actors/pathfinding/IPathFinder.h"
#include "client/core/LogMgr.h"
#include "engine/core/Node.h"
#include "engine/core/Values.h"

namespace Orvex {

void CornerMove::DoInit(CActorObject& actor) {
    pointList.clear();
    moveDirection = Vec3(0);
    IMoveBase::DoInit(actor);
}

bool CornerMove::TakePath(Vec3 destination) {
    const Vec3 position = GetNode().Position();
    const std::vector<Vec3> path = pathFinder ? pathFinder->FindPath(position, destination) : std::vector<Vec3>();
    if (path.empty()) {
        LogMgr::DebugLog("目标点{0}不可达，寻路失败", engine::ValueText(destination));
        return false;
    }
    pointList.assign(path.begin(), path.end());
    TakeCorner();
    moveDirection = engine::Normalized(currentDestination - position);
    return true;
}

void CornerMove::TakeCorner() {
    currentDestination = pointList.front();
    pointList.pop_front();
    FaceTo(currentDestination);
    OnCorner();
}

void CornerMove::Walk(float step, bool isLevel) {
    Vec3 from = GetNode().Position();
    if (XZDistanceSqr(currentDestination, from) < 0.001f) {
        if (pointList.empty()) return Stop();
        TakeCorner();
    }
    for (float left; step > (left = XZDistance(currentDestination, from)); step -= left) {
        if (pointList.empty()) {
            GetNode().SetPosition(currentDestination);
            return Stop();
        }
        from = currentDestination;
        TakeCorner();
    }
    Vec3 way = currentDestination - from;
    if (isLevel) XZProjectorSelf(way);
    const Vec3 place = from + engine::Normalized(way) * step;
    GetNode().SetPosition(OnGround({place.x, from.y, place.z}));
}

bool LocalPlayerMove::MovePosition(Vec3 destination) {
    if (!TakePath(destination)) return false;
    SetStatus(MoveStatus::Running);
    return true;
}

void LocalPlayerMove::Stop() {
    pointList.clear();
    IMoveBase::Stop();
}

}  // namespace Orvex
