/*
 * Holds one order at a time to bring the local player to a place, and reports its end to the
 * script. Begin ends the order before it and stores the new one, which then goes to
 * CrossScenePathFinder as a walk or to the server as a teleport. From then on FrameStep watches
 * for arrival, refusal and a long stand at a portal, while OnPathFindStateChange watches for walks
 * that end. Both lead to Finish, where m_IsAutoFinding makes sure that an order is reported no
 * more than once.
 */
#include "client/actors/pathfinding/AutoPathFindMgr.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Vec3;

namespace {

EventParameterPtr CopyOf(EventParameter& data) {
    EventParameterPtr copy = EventParameter::Get();
    copy->intParameter = data.intParameter;
    copy->intParameter1 = data.intParameter1;
    copy->intParameter2 = data.intParameter2;
    copy->longParameter = data.longParameter;
    copy->longParameter1 = data.longParameter1;
    copy->longParameter2 = data.longParameter2;
    copy->stringParameter = data.stringParameter;
    // Hands the original over to the cache, which is why the caller must not touch it again. It
    // has to be owned by a shared pointer, or shared_from_this throws.
    EventParameter::Cache(data.shared_from_this());
    return copy;
}

}  // namespace

// With the first order, which may end before the next frame.
void AutoPathFindMgr::OnCreated() {
    auto events = CoreEntry::gEventMgr();
    events->AddListener(GE_AUTO_PATH_FIND_STATE, EventFunction::Of<&AutoPathFindMgr::OnPathFindStateChange>(this),
                        false);
    events->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&AutoPathFindMgr::OnCleanupUserData>(this), false);
}

bool AutoPathFindMgr::AutoMoveToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameter* extendData,
                                    float distance) {
    CPlayerObject* player = MainPlayer();
    if (!player) return false;
    // The order is turned down before Begin, so its action isn't called: the script learns of it
    // by the false result alone.
    if (MoveMsgHub::bFly) {
        player->StopMove(true);
        return false;
    }
    const Vec3 goal = Begin(*player, targetPos, mapId, std::move(action), extendData, distance);
    CrossScenePathFinder::Instance().Beside(m_TargetPos).StartPathFinder(m_TargetMapId, goal, true);
    if (CPlayerObject* rider = MainPlayer()) rider->ReqRideHorse();
    return true;
}

bool AutoPathFindMgr::AutoFlyToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameter* extendData,
                                   float distance) {
    CPlayerObject* player = MainPlayer();
    if (!player || MoveMsgHub::bFly) return false;
    // It leads to whole units, up to two short of the place on each axis.
    const float nearest = std::sqrt(2.0f) * 2;
    // A smaller distance than about 2.83 could leave the player at the landing point without ever
    // counting as arrived. 1.5 is raised to 2.83, while 5 stays.
    const Vec3 goal = Begin(*player, targetPos, mapId, std::move(action), extendData, std::max(distance, nearest));
    NetLogicGame::Instance().SendTeleportRequest(1, m_TargetMapId, engine::ToInt(goal.x), engine::ToInt(goal.z));
    // Who is there already isn't taken anywhere.
    if (!MoveMsgHub::bFly) Finish(0);
    return true;
}

Vec3 AutoPathFindMgr::Begin(CPlayerObject& player, Vec3 targetPos, int mapId, FinishAction action,
                            EventParameter* extendData, float distance) {
    AutoFightAIMgr::Stop();
    TaskMgr::bRunAndTasking = false;
    // Ends the last move, whose script may already use what this one brings.
    Finish(1);
    // Comes before m_IsAutoFinding is set: if the stop raises the path-find event,
    // OnPathFindStateChange must not take it for the end of the new order.
    player.StopMove(true);
    m_IsAutoFinding = true;
    m_isRefused = false;
    m_stood = 0;
    m_Distance = distance;
    m_TargetPos = targetPos;
    m_TargetMapId = mapId != 0 ? mapId : MapMgr::Instance().EnterMapId;
    m_Action = std::move(action);
    // A script passes on what the last move gave it.
    if (!extendData || extendData != m_ExtendData.get())
        m_ExtendData = extendData ? CopyOf(*extendData) : EventParameter::Get();
    return GetNearPoint(player.GetPosition(), targetPos, 1);
}

// From (0,0,0) to (10,0,-4) with r = 1 this gives (9,0,-3). The point lies r times the root of 2
// from pos, about 1.41 for r = 1, and so within the 1.5 that m_Distance starts with. Where both
// agree on an axis, the point lies on the positive side.
Vec3 AutoPathFindMgr::GetNearPoint(Vec3 from, Vec3 pos, float r) {
    auto side = [](float way) { return way > 0 ? 1.0f : -1.0f; };
    return {pos.x - side(pos.x - from.x) * r, pos.y, pos.z - side(pos.z - from.z) * r};
}

// Height doesn't count, and on another map the player is never there, however near the coordinates
// are.
bool AutoPathFindMgr::IsThere(float distance) const {
    const CPlayerObject* player = MainPlayer();
    if (!player || MapMgr::Instance().EnterMapId != m_TargetMapId) return false;
    return IMoveBase::XZDistanceSqr(player->GetPosition(), m_TargetPos) <= distance * distance;
}

void AutoPathFindMgr::FrameStep() {
    if (!m_IsAutoFinding) return;
    // Comes before the refusal below, so an order whose walk was refused still counts as arrived
    // if the player is already near enough.
    if (IsThere(m_Distance)) return Finish(0);
    // A portal may not take the player, and a cut link takes the answer along.
    constexpr float patience = 10;  // seconds
    const CPlayerObject* player = MainPlayer();
    const bool stands = CrossScenePathFinder::Instance().IsPassing() && !MapMgr::Instance().IsLoading &&
                        !(player && player->AutoPathFind());
    // Only an unbroken stand adds up: walking, loading or leaving the portal's reach starts the
    // count again.
    m_stood = stands ? m_stood + engine::World::Current().time.delta : 0;
    // The flag is cleared before Finish runs the script, so a refusal of the next order made there
    // isn't lost.
    if (std::exchange(m_isRefused, false) || m_stood >= patience) Finish(1);
}

void AutoPathFindMgr::OnPathFindStateChange(GameEvent, EventParameter*) {
    const CPlayerObject* player = MainPlayer();
    if (!player) return;
    // The state is stored even without an order, so that only a change from walking to standing
    // goes on below.
    const bool hasWalked = std::exchange(m_LastPathFindState, player->AutoPathFind());
    if (!hasWalked || m_LastPathFindState || !m_IsAutoFinding || IsThere(m_Distance)) return;
    // The stop at a portal belongs to the route. OnSceneLoaded continues it, and FrameStep limits
    // the wait.
    if (CrossScenePathFinder::Instance().IsPassing()) return;
    // Walks end at the corner of a cell.
    const float nearest = std::sqrt(2.0f) * (1 + SceneDataMgr::Instance().NodeSize());
    // The wider reach is granted only to a mover that is in the Stopped state. Any other end of
    // the walk is reported as 1.
    const bool hasEnded = player->m_move && player->m_move->Status() == MoveStatus::Stopped;
    Finish(hasEnded && IsThere(nearest) ? 0 : 1);
}

// The next role doesn't go on with it, nor is anybody told.
void AutoPathFindMgr::OnCleanupUserData(GameEvent, EventParameter*) {
    m_IsAutoFinding = false;
    m_Action = {};
    CrossScenePathFinder::Instance().CancelMove();
}

void AutoPathFindMgr::Finish(int finishType) {
    // Cleared first, so that a call that comes back here from the stop below does nothing.
    if (!std::exchange(m_IsAutoFinding, false)) return;
    CrossScenePathFinder::Instance().CancelMove();
    if (CPlayerObject* player = MainPlayer()) player->StopMove(true);
    // The script may order the next move.
    const FinishAction action = std::exchange(m_Action, {});
    // Keeps the data alive during the call, as a new order given by the script replaces
    // m_ExtendData.
    const EventParameterPtr data = m_ExtendData;
    if (action) action(finishType, data.get());
}

void AutoPathFindMgr::Describe(engine::TypeBuilder<AutoPathFindMgr>& type) {
    type.Method<&AutoPathFindMgr::AutoMoveToPos, nullptr, 1.5f>()
        .Method<&AutoPathFindMgr::AutoFlyToPos, nullptr, 1.5f>();
}

}  // namespace Orvex
