/*
 * Runs an actor to something and then acts on it: casts a skill at a target, or gathers a
 * collection object. The work is done in FrameStep, which goes by flags on the actor and by what
 * the state remembers, so a run can still be completed after the actor has changed to some other
 * states. Arriving at a collection object sends the request and enters CollectState, whose timer
 * leads back to standing. AimingState holds the actor until an attack or a hit.
 */
#include "client/actors/states/RunToStates.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/RideData.h"
#include "client/net/game/NetLogicGame.h"
#include "client/ui/panels/UITips.h"
#include "client/world/SceneDataMgr.h"

namespace Orvex {

namespace {

using engine::Vec3;

/// These end a run that was to lead to an attack, also when the actor had left its state before.
bool IsStopped(ACTOR_STATE state) {
    return state == AS_DEATH || state == AS_BEHIT || state == AS_DIZZY || state == AS_LIMIT || state == AS_SHEEP ||
           state == AS_FEAR || state == AS_STONE;
}

bool Runs(int state) { return state == AS_RUN || state == AS_RUN_ATTACK || state == AS_RUN_TO_ATTACK; }

Vec3 Towards(Vec3 from, Vec3 to, float distance) { return from + engine::Normalized(to - from) * distance; }

ConfigRow CollectionRow(const CEntity& thing) {
    return ConfigDataMgr::Instance().Map().GetCollectionConfig(thing.m_ConfigID);
}

}  // namespace

void RunToAttackState::OnEnter(CActorObject& actor) {
    RunState::OnEnter(actor);
    // Stamped after the base's OnEnter, so that this state's number stands and not that of
    // RunState.
    Stamp(AS_RUN_TO_ATTACK, actor);
    m_curSkillID = actor.m_RuncastSKillID;
    if (!m_curSkillID) return;
    const SkillRow* skill = SkillRow::Find(m_curSkillID);
    m_Attackdistance = skill ? skill->min_dis : 0;
    Vec3 place = actor.GetPosition();
    m_vNavPos = place;
    CActorObject* target = actor.GetSelTarget();
    m_target = target;
    if (target) {
        Vec3 goal = target->GetPosition();
        if (skill && actor.IsLocalPlayer()) actor.GetNode().LookAt({goal.x, place.y, goal.z});
        // The point lies one attack distance ahead of the actor, not at the edge of the range:
        // with a range of 3 and the target 10 away, it is 3 ahead and 7 short. As it is used only
        // beyond the range, it cannot pass the target.
        if (glm::distance(place, goal) > m_Attackdistance) m_vNavPos = Towards(place, goal, m_Attackdistance);
    }
    Approach();
    actor.FaceTo(m_vNavPos);
    actor.m_bRunToAttack = actor.m_RunEndure = true;
    // Entering again starts the full second anew; an older timer would end it early.
    CancelCalls("EndEndure");
    CallLater("EndEndure", 1, [this] { EndEndure(); });
}

// Needs m_actor to be set. For the local player, AutoPathFind right after MoveToPos tells whether
// a way was found: first to a standing place for the target, then to the point ahead, and failing
// both the actor stops.
void RunToAttackState::Approach() {
    CActorObject& actor = *m_actor;
    if (!actor.IsLocalPlayer()) return void(actor.MoveToPos(m_vNavPos, false));
    auto leadsTo = [&actor](Vec3 place) {
        actor.MoveToPos(place, false);
        return actor.AutoPathFind();
    };
    // A point on the straight line lies in a wall at one step and is free at the next: it would call back whoever has
    // set out round a house. It serves where no way leads to the target.
    const CActorObject* target = actor.GetSelTarget();
    const SceneDataMgr& map = SceneDataMgr::Instance();
    if (target && leadsTo(map.StandingPlace(actor.GetPosition(), target->GetPosition()))) return;
    if (leadsTo(m_vNavPos)) return;
    actor.StopMove(false);
    // FrameStep may call this after the state was left, and what the actor does by then must not
    // be replaced by standing.
    if (Runs(actor.curActorState())) actor.ChangeState(AS_STAND);
}

void RunToAttackState::EndEndure() {
    if (m_actor) m_actor->m_RunEndure = false;
}

// A skill number of 0 means that nothing is left to do. It is cleared when the actor is stopped,
// when the target changes and when the skill is cast.
void RunToAttackState::FrameStep() {
    RunState::FrameStep();
    if (!m_curSkillID || !m_actor) return;
    CActorObject& actor = *m_actor;
    if (IsStopped(actor.curActorState())) m_curSkillID = 0;
    if (!m_curSkillID || !actor.m_bRunToAttack) return;
    CActorObject* target = actor.GetSelTarget();
    if (!target || m_target != target) {  // the run was to nobody else
        m_curSkillID = 0;
        return;
    }
    Vec3 place = actor.GetPosition(), goal = target->GetPosition();
    // The number is cleared before the cast begins, so the skill goes off once even if the cast
    // changes the state.
    if (glm::distance(place, goal) <= m_Attackdistance) return actor.OnCastSkill(std::exchange(m_curSkillID, 0));
    if (glm::distance(m_vNavPos, goal) > 0.1f) m_vNavPos = Towards(place, goal, m_Attackdistance);
    // Asked anew each frame, so the run follows a target that moves.
    Approach();
}

void RunToAttackState::OnExit(const StateParameter& request) {
    bEnterRun = false;  // the next state moves the mount
    // Other requests leave the skill pending, and FrameStep may still cast it.
    if (IsStopped(request.state)) m_curSkillID = 0;
    if (!Runs(request.state) && m_actor) m_actor->StopMove(false);
}
void RunToAttackState::OnDisabled() {
    RunState::OnDisabled();
    CancelCalls("EndEndure");
    // With its timer cancelled, the endurance has to be ended here, or the flag would stay on the
    // actor.
    EndEndure();
    m_curSkillID = 0;
}

void RunToCollectState::OnEnter(CActorObject& actor) {
    auto* thing = dynamic_cast<CCollectionObject*>(CurParam.EntityObj.Get());
    // Without a collection object the state is not stamped and no run begins.
    if (!thing) return;
    Stamp(AS_RUN_TO_COLLECT, actor);
    m_collectionObj = *thing;
    ConfigRow row = CollectionRow(*thing);
    const int distance = row.Get<int>("distance");
    // A missing or non-positive distance counts as 3.
    m_minDistance = distance > 0 ? distance : 3;
    actor.FaceTo(thing->GetPosition());
    actor.PlayAction(StateParameter::ANI_NAME_RUN);
    actor.m_bRunToCollect = true;
    actor.MoveToPos(thing->GetPosition(), false);
}

void RunToCollectState::FrameStep() {
    if (!m_actor || !m_actor->m_bRunToCollect) return;
    auto* thing = dynamic_cast<CCollectionObject*>(m_collectionObj.Get());
    if (!thing) return;
    if (glm::distance(m_actor->GetPosition(), thing->GetPosition()) >= static_cast<float>(m_minDistance)) {
        if (m_actor->AutoPathFind()) return;
        // It was stopped, or no way leads there.
        m_actor->m_bRunToCollect = false;
        // An actor that went on to another state keeps it.
        if (m_actor->curActorState() == AS_RUN_TO_COLLECT) m_actor->ChangeState(AS_STAND);
        return;
    }
    // Cleared first, so that the request is sent once for each run.
    m_actor->m_bRunToCollect = false;
    LogMgr::Log("发送采集请求rsp.cID   {0}", thing->serverID);
    NetLogicGame::Instance().SendReqStaticTrigger(thing->serverID);
    thing->SelectTarget();
    ConfigRow row = CollectionRow(*thing);
    int time = row ? row.Get<int>("cast_time") : 2000;  // milliseconds
    UITips::ShowSliderProgress(row.Get<std::string>("tips"), time, nullptr);
    // CollectState reads this on entering, so it is set before the change: 2000 milliseconds
    // become 2 seconds, the same span as the progress bar.
    m_actor->collectTime = static_cast<float>(time) / 1000;
    m_actor->ChangeState(AS_COLLECT);
}

void RunToCollectState::OnExit(const StateParameter& request) {
    // An ordinary run keeps the actor and the object, so FrameStep can still collect on arrival.
    if (request.state == AS_RUN || request.state == AS_RUN_ATTACK) return;
    if (m_actor) m_actor->StopMove(false);
    m_actor = nullptr;
    m_collectionObj = nullptr;
}
void RunToCollectState::OnDisabled() { m_collectionObj = nullptr; }

// True means that the run was requested, not that the object was reached. Whatever forbids a plain
// run forbids this one too.
bool CommonTools::RunToCollect(int64_t serverId) {
    CEntity* thing = CoreEntry::gEntityMgr()->GetCollectionByServerID(serverId);
    CPlayerObject* player = MainPlayer();
    if (!thing || !player || !player->TestCanDo({.state = AS_RUN})) return false;
    player->RequestChangeState({.state = AS_RUN_TO_COLLECT, .EntityObj = thing});
    return true;
}

void CollectState::OnEnter(CActorObject& actor) {
    Stamp(AS_COLLECT, actor);
    if (actor.IsLocalPlayer() && actor.IsRiding()) RideData::Instance().SendChangeRideStateRequest(0);
    actor.GetDownHorse();
    actor.PlayAction("open");
    CancelCalls("AutoExitState");
    CallLater("AutoExitState", actor.collectTime, [this] { AutoExitState(); });
}
void CollectState::AutoExitState() {
    CancelCalls("AutoExitState");
    if (m_actor) m_actor->ChangeState(AS_STAND);
}
void CollectState::OnExit(const StateParameter&) {
    // Otherwise the timer of an interrupted collection could later put the actor into AS_STAND in
    // the middle of something else.
    CancelCalls("AutoExitState");
    m_actor = nullptr;
}

void AimingState::OnEnter(CActorObject& actor) {
    Stamp(AS_AIMING, actor);
    actor.PlayAction(StateParameter::ANI_NAME_STAND);
}
void AimingState::OnExit(const StateParameter&) {
    auto casts = ModuleMgr::MM().GSkillCastMgr;
    if (casts && CurParam.skillID > 0) casts->HideSkillScope(CurParam.skillID);
}
// Other requests, a run or standing among them, are answered with false.
bool AimingState::CanChangeState(const StateParameter& request) {
    return request.state == AS_ATTACK || request.state == AS_BEHIT;
}

}  // namespace Orvex
