/*
 * Leads the local player over one or more maps to a place. AnalysePath plans the maps and portals,
 * GoOn walks to the next portal, and when the new map has loaded, OnSceneLoaded checks it against
 * the plan and calls GoOn again, until WalkToTarget takes over on the last map. bUserMul tells
 * that such a route is under way, and curIndex stands both for the current map and for the portal
 * that leaves it. AutoPathFindMgr hears of walks that can't begin through OnRefused, and of a
 * wrong map through Finish.
 */
#include "client/actors/pathfinding/CrossScenePathFinder.h"

#include <algorithm>
#include <deque>
#include <unordered_set>
#include <utility>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/pathfinding/AutoPathFindMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/CPortalObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"

namespace Orvex {

using engine::Vec3;

namespace {

bool Walk(Vec3 position) {
    CPlayerObject* player = MainPlayer();
    if (player && player->MoveToPos(position, true)) return true;
    CoreEntry::gAutoPathFindMgr()->OnRefused();
    return false;
}

ConfigRow PortalRow(const SceneEntityConfig& portal) {
    return ConfigDataMgr::Instance().Map().GetPortalConfig(portal.configID);
}

}  // namespace

CrossScenePathFinder::CrossScenePathFinder(engine::World&) {
    CoreEntry::gEventMgr()->AddListener(GE_LOADSCENE_FINISH,
                                        EventFunction::Of<&CrossScenePathFinder::OnSceneLoaded>(this), false);
}

CrossScenePathFinder& CrossScenePathFinder::Beside(Vec3 goal) {
    m_nextGoal = goal;
    return *this;
}

void CrossScenePathFinder::StartPathFinder(int destMapID, Vec3 destPosition, bool toDest) {
    CancelMove();
    curMapID = MapMgr::Instance().EnterMapId;
    TargetMapID = destMapID;
    TargetPosition = destPosition;
    // Uses up what Beside has left, so it holds for one start only. Without it m_goal equals the
    // target, and WalkToTarget has just that one point to try.
    m_goal = std::exchange(m_nextGoal, {}).value_or(destPosition);
    bToTarget = toDest;
    if (curMapID == destMapID) {
        if (!toDest) return;
        WalkToTarget();
    } else {
        // No listener has been added and bUserMul is still false here, so there is nothing to take
        // back.
        if (!AnalysePath(curMapID, destMapID)) return CoreEntry::gAutoPathFindMgr()->OnRefused();
        // Only routes over several maps listen for the joystick. CancelMove removes the listener
        // again.
        CoreEntry::gEventMgr()->AddListener(GE_JOYSTICK_DOWN,
                                            EventFunction::Of<&CrossScenePathFinder::OnJoyStickDown>(this), true);
        curIndex = 0;
        GoOn();
    }
    if (CPlayerObject* player = MainPlayer()) player->ReqRideHorse();
}

void CrossScenePathFinder::CancelMove() {
    bUserMul = false;
    CoreEntry::gEventMgr()->RemoveListener(GE_JOYSTICK_DOWN,
                                           EventFunction::Of<&CrossScenePathFinder::OnJoyStickDown>(this));
}

const SceneEntitySet* CrossScenePathFinder::GetPortalByMapID(int mapID) {
    return CoreEntry::gGameDBMgr()->GetPortalConfigInfo(mapID);
}

// Searches breadth first, so the route passes the fewest portals. If map 1 leads to 2 and 3, and 3
// leads to 4, the way from 1 to 4 gives the maps 1, 3, 4 and the portals of 1 and 3. There is
// always one portal fewer than maps.
bool CrossScenePathFinder::AnalysePath(int startMapID, int destMapID) {
    mMapIDs.clear();
    mPortals.clear();
    // Has to be a deque: the nodes point to their parents, and push_back at its end leaves the
    // elements where they are, while a vector could move them.
    std::deque<MapNodeInfo> found{{.id = startMapID}};
    std::unordered_set<int> visited;
    const MapNodeInfo* end = nullptr;
    for (size_t next = 0; next < found.size() && !end; ++next) {
        const MapNodeInfo& map = found[next];
        if (map.id == destMapID) end = &map;
        // Several portals can put the same map in the queue before it is looked at. Only its first
        // entry is followed.
        if (!visited.insert(map.id).second) continue;
        const SceneEntitySet* portals = GetPortalByMapID(map.id);
        if (!portals) continue;
        for (const SceneEntityConfig& portal : portals->entityList)
            if (ConfigRow row = PortalRow(portal))
                if (int target = row.Get<int>("targetMap"); target != 0 && !visited.contains(target))
                    found.push_back({.id = target, .portalCfg = &portal, .parent = &map});
    }
    for (; end; end = end->parent) {
        mMapIDs.push_back(end->id);
        if (end->portalCfg) mPortals.push_back(*end->portalCfg);
    }
    std::reverse(mMapIDs.begin(), mMapIDs.end());
    std::reverse(mPortals.begin(), mPortals.end());
    return !mMapIDs.empty();
}

void CrossScenePathFinder::GoOn() {
    if (curIndex < mPortals.size()) {
        // Who stands in it since the last link is to be taken, too.
        CEntity* portal = CoreEntry::gEntityMgr()->GetPortalByConfigID(mPortals[curIndex].configID);
        if (auto* entrance = dynamic_cast<CPortalObject*>(portal)) entrance->OnExit();
        // Set before the walk, which tells others that it has begun.
        bUserMul = true;
        if (!Walk(mPortals[curIndex].position)) bUserMul = false;
        return;
    }
    // The last map is reached. With bUserMul cleared, IsPassing is false, so that the end of the
    // coming walk isn't taken for a stop at a portal.
    CancelMove();
    if (bToTarget) WalkToTarget();
}

void CrossScenePathFinder::WalkToTarget() {
    const Vec3 way = TargetPosition - m_goal;
    // The four corners around m_goal, the planned one first. For the goal (10,10) and the target
    // (9,9) in x and z these are (9,9), (11,9), (9,11) and (11,11). If all are blocked, the target
    // stays and Walk finds out whether it can be reached.
    for (Vec3 side : {way, Vec3(-way.x, way.y, way.z), Vec3(way.x, way.y, -way.z), -way}) {
        if (SceneDataMgr::Instance().IsBlocked(m_goal + side)) continue;
        TargetPosition = m_goal + side;
        break;
    }
    Walk(TargetPosition);
}

// One entry can be reported twice, and a map can be entered anew.
void CrossScenePathFinder::OnSceneLoaded(GameEvent, EventParameter*) {
    if (!bUserMul) return;
    const int map = MapMgr::Instance().EnterMapId;
    // The same map as before: curIndex stays, and a player who stands is sent to the same portal
    // again. One who already walks is left alone.
    if (std::exchange(curMapID, map) == map) {
        CPlayerObject* player = MainPlayer();
        if (player && !player->AutoPathFind()) GoOn();
        return;
    }
    // With the maps 1, 3, 4, entering 3 makes curIndex 1, whose portal leads to 4. Entering 4
    // makes it 2, beyond the last portal, and GoOn turns to the target.
    if (++curIndex >= mMapIDs.size() || map != mMapIDs[curIndex]) {
        // Finish cancels the route only if AutoPathFindMgr has an order running, so a route
        // started without one must end here.
        CancelMove();
        return CoreEntry::gAutoPathFindMgr()->Finish(1);
    }
    if (MainPlayer()) GoOn();
}

bool CrossScenePathFinder::IsPassing() const {
    if (!bUserMul) return false;
    const MapMgr& maps = MapMgr::Instance();
    // The map may have changed already while OnSceneLoaded hasn't yet taken note of it.
    if (maps.IsLoading || maps.EnterMapId != curMapID) return true;
    const CPlayerObject* player = MainPlayer();
    if (!player || curIndex >= mPortals.size()) return true;
    // A portal takes who is that near.
    const SceneEntityConfig& portal = mPortals[curIndex];
    // With a trigger distance of 1.5 and a radius of 0.5, the player counts as standing at the
    // portal up to 2.2 away, height aside.
    const float reach = PortalRow(portal).Get<float>("trigger_dist") + player->GetColliderRadius() + 0.2f;
    const Vec3 way = player->GetPosition() - portal.position;
    return way.x * way.x + way.z * way.z <= reach * reach;
}

}  // namespace Orvex
