#include "client/actors/states/RunToStates.h"

#include "client/actors/entity/CActorObject.h"

namespace Orvex {

void RunToAttackState::OnEnter(CActorObject& actor) {
    RunState::OnEnter(actor);
    Stamp(AS_RUN_TO_ATTACK, actor);
    m_curSkillID = actor.m_RuncastSKillID;
}
void RunToAttackState::OnExit(const StateParameter& request) {
    bool runsOn = request.state == AS_RUN || request.state == AS_RUN_ATTACK || request.state == AS_RUN_TO_ATTACK;
    if (!runsOn && m_actor) m_actor->StopMove(false);
}
void RunToAttackState::FrameStep() {}
void RunToAttackState::OnDisabled() {
    RunState::OnDisabled();
    m_curSkillID = 0;
}

void RunToCollectState::OnEnter(CActorObject& actor) {
    if (!CurParam.EntityObj) return;
    Stamp(AS_RUN_TO_COLLECT, actor);
    m_collectionObj = CurParam.EntityObj;
}
void RunToCollectState::OnExit(const StateParameter& request) {
    if (request.state == AS_RUN || request.state == AS_RUN_ATTACK) return;
    if (m_actor) m_actor->StopMove(false);
    m_actor = nullptr;
    m_collectionObj = nullptr;
}
void RunToCollectState::FrameStep() {}
void RunToCollectState::OnDisabled() { m_collectionObj = nullptr; }

void CollectState::OnEnter(CActorObject& actor) {
    Stamp(AS_COLLECT, actor);
    actor.GetDownHorse();
    actor.PlayAction("open");
    CallLater("AutoExitState", actor.collectTime, [this] { AutoExitState(); });
}
void CollectState::AutoExitState() {
    CancelCalls("AutoExitState");
    if (m_actor) m_actor->ChangeState(AS_STAND);
}
void CollectState::OnExit(const StateParameter&) {
    CancelCalls("AutoExitState");
    m_actor = nullptr;
}

void AimingState::OnEnter(CActorObject& actor) {
    Stamp(AS_AIMING, actor);
    actor.PlayAction(StateParameter::ANI_NAME_STAND);
}
void AimingState::OnExit(const StateParameter&) {}
bool AimingState::CanChangeState(const StateParameter& request) {
    return request.state == AS_ATTACK || request.state == AS_BEHIT;
}

}  // namespace Orvex
