/*
 * Finds a path, keeps its corners in a queue and moves the actor along them by the length of one
 * frame's step. TakePath fills the queue and makes the first corner the destination; Walk then
 * uses up corner after corner and calls Stop behind the last. TakePath doesn't touch the status,
 * so the caller has to set Running afterwards, or no frame will call Walk.
 */
#include "client/actors/movement/LocalPlayerMove.h"

#include "client/actors/pathfinding/AStarPathFinder.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/core/LogMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/core/Node.h"
#include "engine/core/Values.h"

namespace Orvex {

void CornerMove::DoInit(CActorObject& actor) {
    pointList.clear();
    IMoveBase::DoInit(actor);
}

std::vector<engine::Vec3> CornerMove::FindWay(Vec3 from, Vec3 to) const {
    if (!pathFinder) return {};
    std::vector<Vec3> path = pathFinder->FindPath(from, to);
    if (!path.empty()) return path;
    path = AStarPathFinder().FindPath(from, to);
    // The cell where the actor stands: one that is sent anew in each frame would never leave it.
    if (path.size() > 1) path.erase(path.begin());
    // An empty result is final if the start is free. This also ends the recursion below after one
    // round, since it starts from a place that was found free.
    if (!path.empty() || !pathFinder->IsBlocked(from)) return path;
    // A door may have closed over the actor. Nothing leads through whole houses.
    constexpr float thickestWall = 4;
    const Vec3 out = OnGround(SceneDataMgr::Instance().StandingPlace(to, from));
    if (IsBlocked(out) || XZDistance(from, out) > thickestWall) return {};
    path = FindWay(out, to);
    // The actor has to step out first; the rest of the path begins there.
    if (!path.empty()) path.insert(path.begin(), out);
    return path;
}

std::vector<engine::Vec3> CornerMove::RestOfPath(Vec3 goal) const {
    constexpr float near = 1;
    Grid& grid = Grid::Instance();
    // The old corners hold only while the actor is still on them and the grid is the one they were
    // found in.
    if (status != MoveStatus::Running || IsPushed() || m_foundIn != grid.Changes()) return {};
    std::vector<Vec3> rest{currentDestination};
    rest.insert(rest.end(), pointList.begin(), pointList.end());
    if (rest.back() == goal) return rest;
    // A goal that moved from x = 10 to 10.6 can replace the last corner; one at 12 needs a new
    // path. The corner before it must exist, because the barrier test starts there.
    if (rest.size() < 2 || XZDistance(rest.back(), goal) > near) return {};
    rest.back() = goal;
    const Vec3 corner = rest[rest.size() - 2];
    if (grid.HasBarrier(*grid.GetNodeByPosition(corner), *grid.GetNodeByPosition(goal))) return {};
    return rest;
}

bool CornerMove::TakePath(Vec3 destination) {
    const Vec3 position = GetNode().Position();
    std::vector<Vec3> path = FindWay(position, destination);
    if (path.empty()) {
        LogMgr::DebugLog("目标点{0}不可达，寻路失败", engine::ValueText(destination));
        return false;
    }
    // Who is sent anew in each frame, after somebody who moves, would turn back to the corner just left, again and
    // again.
    std::vector<Vec3> rest = RestOfPath(path.back());
    // At equal length the old path wins, which keeps the direction steady.
    if (!rest.empty() && IPathFinder::Length(position, rest) <= IPathFinder::Length(position, path))
        path = std::move(rest);
    m_foundIn = Grid::Instance().Changes();
    pointList.assign(path.begin(), path.end());
    TakeCorner();
    return true;
}

void CornerMove::TakeCorner() {
    currentDestination = pointList.front();
    pointList.pop_front();
    // The destination is already set when FaceTo and OnCorner run, and an override of OnCorner may
    // read it. The queue must not be empty on entry.
    FaceTo(currentDestination);
    OnCorner();
}

void CornerMove::Walk(float step, bool isLevel) {
    Vec3 from = GetNode().Position();
    if (XZDistanceSqr(currentDestination, from) < 0.001f) {
        if (pointList.empty()) return Stop();
        TakeCorner();
    }
    // A step may pass several corners in one frame. With a step of 1 and 0.3 left to the corner,
    // 0.7 is walked from there towards the next.
    for (float left; step > (left = XZDistance(currentDestination, from)); step -= left) {
        if (pointList.empty()) {
            GetNode().SetPosition(currentDestination);
            return Stop();
        }
        from = currentDestination;
        TakeCorner();
    }
    Vec3 way = currentDestination - from;
    // On a way of (3, 4, 0), a step of 1 covers 0.6 in x along the slope, but the full 1 once the
    // height is dropped.
    if (isLevel) XZProjectorSelf(way);
    const Vec3 place = from + engine::Normalized(way) * step;
    m_reached = OnGround({place.x, from.y, place.z});
    GetNode().SetPosition(m_reached);
}

bool CornerMove::IsPushed() const { return XZDistanceSqr(m_reached, GetNode().Position()) > 0.001f; }

bool LocalPlayerMove::MovePosition(Vec3 destination) {
    if (!TakePath(destination)) return false;
    SetStatus(MoveStatus::Running);
    return true;
}

void LocalPlayerMove::Stop() {
    // Cleared before the status changes, since a listener may order the next move, whose corners
    // would otherwise be lost.
    pointList.clear();
    IMoveBase::Stop();
}

}  // namespace Orvex
