/*
 * Looks for the place of the next fight. Searches begin in TryFindTarget, called at the start,
 * after a pause, after a query without answer and after a reply that names no monsters. FindTarget
 * then chooses between the way back to the quest, a search within the screen radius and one within
 * the map radius, and the last may end in a question to the server. Whatever the way, the result
 * lands in m_IsHaveTarget and m_TargetPosition, from which DoUpdate reports success and
 * GetTargetPosition serves the walk that follows.
 */
#include "client/actors/autofight/FindTargetNode.h"

#include <algorithm>
#include <cmath>

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/config/GameDBMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Scene.h"
#include "client/world/MapMgr.h"

namespace Orvex::AutoFightAI {

using engine::Vec3;

namespace {

/// Types of maps on which the player never looks farther than the screen.
constexpr int screenOnly[] = {60, 25, 52, 37, 57};

/// Whoever strikes back, or waits for a task's monsters, doesn't set out for others.
bool StaysNear() { return CoreEntry::gAutoAIMgr()->StrikesBack() || TaskMgr::RunTaskType != 0; }

bool IsMonster(const CActorObject& actor) { return dynamic_cast<const CMonsterObject*>(&actor) != nullptr; }

}  // namespace

bool FindTargetNode::IsInDungeon() { return CPlayerObject::IsInDungeon(); }

void FindTargetNode::DoReset() {
    LogMgr::LogAI("AutoAIFindTarget.Reset");
    // m_curTarget is kept, but without m_IsHaveTarget it doesn't count as a living target, so the
    // next search really looks. Emptying the list makes the next query sort the places from where
    // the player is then.
    m_IsRequestPositon = m_IsHaveTarget = false;
    m_FindGapCount = 0;
    m_QueryList.clear();
    m_QueryIndex = 0;
}

void FindTargetNode::DoStart() {
    static const std::string screen = "SCREEN_SEARCH_RADIUS", map = "MAP_SEARCH_RADIUS";
    const CommonSetting& settings = CommonSetting::Instance();
    SCREEN_SEARCH_RADIUS = settings.IntOr(screen, 15);
    MAP_SEARCH_RADIUS = settings.IntOr(map, 100);
    LogMgr::LogAI("AutoAIFindTarget.OnStart");
    // Listens before the first search, because that may already send a query.
    CoreEntry::gEventMgr()->AddListener(GE_QueryMonsterByPosition,
                                        EventFunction::Of<&FindTargetNode::OnQueryPositoin>(this), true);
    TryFindTarget();
}

void FindTargetNode::DoStop() {
    LogMgr::LogAI("AutoAIFindTarget.OnStop");
    CoreEntry::gEventMgr()->RemoveListener(GE_QueryMonsterByPosition,
                                           EventFunction::Of<&FindTargetNode::OnQueryPositoin>(this));
}

BehaviorState FindTargetNode::DoUpdate() {
    if (m_IsRequestPositon) {
        // While a query is open the search pause stands still. When the wait runs out, the new
        // search may ask about the next place; should it find a target at once, success is told at
        // the next update.
        if (RunsOut(m_QueryWaitCount)) {
            m_IsRequestPositon = false;
            LogMgr::LogAI("AutoAIFindTarget.Update. Query wait time out!");
            TryFindTarget();
        }
        return BehaviorState::Running;
    }
    // 0 means that no search is due, as after a successful one; without that test a found target
    // would be searched for again.
    if (m_FindGapCount > 0 && RunsOut(m_FindGapCount)) TryFindTarget();
    return m_IsHaveTarget ? BehaviorState::Success : BehaviorState::Running;
}

void FindTargetNode::TryFindTarget() {
    FindTarget();
    m_FindGapCount = m_IsHaveTarget ? 0.0f : float{FindGap};
}

void FindTargetNode::FindTarget() {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    if (const auto fights = CoreEntry::gAutoAIMgr(); fights->StrikesBack() && !IsInDungeon()) {
        const ActorRef& attacker = fights->Attacker();
        // Switches off the whole tree from within this node's own search.
        if (!attacker || attacker->IsDeath()) return AutoFightAIMgr::Stop();
        if (!player->IsCanAttack(*attacker)) return;  // others would suffer for it
    }
    LogMgr::LogAI("AutoAIFindTarget.FindTarget");
    if (ReturnToTask(*player)) return;
    if (std::ranges::find(screenOnly, MapMgr::Instance().CurMapConfigType) != std::end(screenOnly)) {
        // On these maps somebody who is running or collecting isn't interrupted by a new target.
        const ACTOR_STATE state = player->curActorState();
        if (state != AS_RUN && state != AS_COLLECT) FindTargetByScreen(*player);
    } else if (CoreEntry::mAutoTarget || (StaysNear() && !IsInDungeon())) {
        FindTargetByScreen(*player);
    } else {
        FindTargetByMap(*player);
    }
}

bool FindTargetNode::ReturnToTask(const CPlayerObject& player) {
    constexpr float near = 5;
    const TaskMgr& tasks = TaskMgr::Instance();
    // Some tasks are run without a place.
    if (TaskMgr::RunTaskType == 0 || tasks.goPos == Vec3(0)) return false;
    if (IsInDungeon() || tasks.GetCurTargetMonsterId() == 0) return false;
    if (tasks.goMapId != 0 && tasks.goMapId != MapMgr::Instance().EnterMapId) return false;
    // Squares are compared to save the root. A player 3 off in x and 4 off in z has 9 + 16 = 25,
    // which isn't below 25, so he is sent back; any nearer and the normal search goes on.
    if (IMoveBase::XZDistanceSqr(player.GetPosition(), tasks.goPos) < near * near) return false;
    LogMgr::LogAI("AutoAIFindTarget.FindTarget 离开任务目标位置太远，重新回去");
    m_TargetPosition = tasks.goPos;
    m_IsHaveTarget = true;
    return true;
}

bool FindTargetNode::HasLivingTarget() const { return m_IsHaveTarget && m_curTarget && !m_curTarget->IsDeath(); }

void FindTargetNode::Take(CActorObject& target) {
    // The position is that of this moment. If the target walks on, MoveNode follows the selected
    // actor instead.
    m_TargetPosition = target.GetPosition();
    m_IsHaveTarget = true;
    m_curTarget = target;
}

void FindTargetNode::FindTargetByScreen(CPlayerObject& player) {
    if (HasLivingTarget()) return;
    const MapMgr& map = MapMgr::Instance();
    CActorObject* found = player.FindTarget(static_cast<float>(SCREEN_SEARCH_RADIUS), map.EnterMapId);
    m_IsHaveTarget = false;
    if (!found) {
        if (map.IsPKMode() || IsInDungeon()) m_curTarget = nullptr;
    } else if (IsMonster(*found) || (found->IsPlayer() && map.IsPKMode())) {
        Take(*found);
    }
}

void FindTargetNode::FindTargetByMap(CPlayerObject& player) {
    if (HasLivingTarget()) return;
    const MapMgr& map = MapMgr::Instance();
    m_IsHaveTarget = false;
    if (CActorObject* found = player.FindTarget(static_cast<float>(MAP_SEARCH_RADIUS), map.EnterMapId))
        return Take(*found);
    // Nobody is near: forget the old target and, except on cross maps, let the server name a
    // place.
    m_curTarget = nullptr;
    if (map.IsCrossMap()) return;
    if (WildQuery || IsInDungeon())
        QueryNext(player.GetPosition());
    else
        LogMgr::LogAI("AutoAIFindTarget.FindTarget Can not find target.");
}

void FindTargetNode::QueryNext(Vec3 from) {
    constexpr float patience = 5;
    // The list is built once and then walked in a ring, so its order stays that of the player's
    // position at the first question until DoReset empties it.
    if (m_QueryList.empty()) {
        m_QueryList = GetSortedEntList(from);
        m_QueryIndex = 0;
    }
    if (m_QueryList.empty()) {
        LogMgr::LogAI("AutoAIFindTarget.FindTarget The QueryList is empty!");
        return;
    }
    const Vec3 place = m_QueryList[m_QueryIndex];
    // With three places the index goes 1, 2, 0. Back at 0 the round is complete, which
    // OnQueryPositoin takes as the sign to pause; a single place gives 0 at once.
    m_QueryIndex = (m_QueryIndex + 1) % m_QueryList.size();
    m_IsRequestPositon = true;
    m_QueryWaitCount = patience;
    // Coordinates travel as whole thousandths: 12.5 is sent as 12500.
    NetLogicGame::Instance().SendQueryMonsterByPosition(engine::ToInt(place.x * 1000), engine::ToInt(place.z * 1000));
    LogMgr::LogAI("AutoAIFindTarget.FindTarget RequestPositon:({0}, {1}, {2})", place.x, place.y, place.z);
}

std::vector<Vec3> FindTargetNode::GetSortedEntList(Vec3 position) {
    constexpr size_t most = 50;
    std::vector<Vec3> places;
    const auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(MapMgr::Instance().EnterMapId);
    if (!sets) return places;
    for (const SceneEntitySet& set : *sets) {
        if (set.type != ECT_MONSTER) continue;
        for (const SceneEntityConfig& entity : set.entityList)
            if (places.size() < most) places.push_back(entity.position);
    }
    // Squared distances give the same order as real ones. Height counts here, unlike in the ground
    // distance of ReturnToTask.
    std::ranges::sort(places, {}, [&](Vec3 place) {
        const Vec3 way = place - position;
        return glm::dot(way, way);
    });
    return places;
}

void FindTargetNode::OnQueryPositoin(GameEvent, EventParameter* parameter) {
    // Ends the wait even if the message can't be read; the pause set by the last search then leads
    // to the next one.
    m_IsRequestPositon = false;
    m_QueryWaitCount = 0;
    const auto* reply = parameter ? parameter->Message<MsgData_sQueryMonsterByPosition>() : nullptr;
    if (!reply) return;
    m_IsHaveTarget = reply->num > 0;
    // Integer division drops the fraction toward zero: 12500 becomes 12 and -1500 becomes -1. The
    // height isn't part of the reply and keeps its former value.
    const int32_t x = reply->x / 1000, z = reply->y / 1000;  // whole units
    m_TargetPosition.x = static_cast<float>(x);
    m_TargetPosition.z = static_cast<float>(z);
    LogMgr::LogAI("AutoAIFindTarget.Update. Query monster number:{0}", int{reply->num});
    // A whole round in vain is followed by the usual pause.
    if (!m_IsHaveTarget && m_QueryIndex != 0) TryFindTarget();
}

}  // namespace Orvex::AutoFightAI
