#include "client/actors/states/ControlStates.h"

#include "client/actors/entity/CActorObject.h"
#include "engine/core/World.h"

namespace Orvex {

void TimerState::OnEnter(CActorObject& actor) {
    m_actor = actor;
    deltime = 0;
    ResetTimer();
}
void TimerState::ResetTimer() {
    if (!Param || Param->keepTime <= 0) return;
    CancelCalls("ExitingTimer");
    CallLater("ExitingTimer", Param->keepTime / 1000, [this] { ExitingTimer(); });
}
void TimerState::ExitingTimer() {
    PreExiting();
    if (m_actor) m_actor->ChangeState(AS_STAND);
}
void TimerState::PreExiting() {
    CancelCalls("ExitingTimer");
    if (Param) Param->iState = 0;
}
void TimerState::FrameUpdate() {
    deltime += engine::World::Current().time.delta;
    if (deltime <= RunFreq) return;
    deltime -= RunFreq;
    OnRun();
}
void TimerState::OnExit(const StateParameter&) { PreExiting(); }
bool TimerState::CanChangeState(const StateParameter& request) {
    if (request.state == AS_DEATH) return true;
    if (request.state == AS_BEHIT) OnBeHit();
    return !Param || Param->iState == 0;
}
void TimerState::OnBeHit() {
    if (m_actor) m_actor->PlayAction("hit002");
}

void DizzyState::OnEnter(CActorObject& actor) {
    Stamp(AS_DIZZY, actor);
    m_dizzyParam = actor.m_dizzyParam;
    actor.StopAll();
    actor.PlayAction("hit014");
    m_isNonControl = true;
    CancelCalls("AutoExitState");
    CallLater("AutoExitState", m_dizzyParam.keepTime / 1000, [this] { AutoExitState(); });
}
void DizzyState::FrameUpdate() {}
void DizzyState::AutoExitState() {
    CancelCalls("AutoExitState");
    m_isNonControl = false;
    if (m_actor) m_actor->ChangeState(AS_STAND);
}
void DizzyState::ExitBehitState() { m_isHit = false; }
void DizzyState::OnExit(const StateParameter&) { OnDisabled(); }
bool DizzyState::CanChangeState(const StateParameter& request) { return request.state == AS_DEATH || !m_isNonControl; }
void DizzyState::OnDisabled() {
    CancelCalls();
    m_isNonControl = m_isHit = false;
}

void LimitState::OnEnter(CActorObject& actor) {
    Stamp(AS_LIMIT, actor);
    actor.StopAll();
    m_isNonControl = actor.m_limitParam && actor.m_limitParam->bStopActor;
    TimerState::OnEnter(actor);
}
void LimitState::PreExiting() {
    m_isNonControl = false;
    TimerState::PreExiting();
}
void LimitState::OnExit(const StateParameter&) { PreExiting(); }
bool LimitState::CanChangeState(const StateParameter& request) { return request.state == AS_DEATH || !m_isNonControl; }

void SheepState::OnEnter(CActorObject& actor) {
    TimerState::OnEnter(actor);
    Stamp(AS_SHEEP, actor);
    RunFreq = 2;
}
void SheepState::OnExit(const StateParameter& request) { TimerState::OnExit(request); }
void SheepState::OnMove() {}
void SheepState::OnBeHit() {
    if (m_actor) m_actor->StopMove(false);
}
void SheepState::ShowEffect() {
    if (m_actor) m_actor->ShowEffect();
}
void SheepState::OnDisabled() { m_SheepObj = nullptr; }

void FearState::OnEnter(CActorObject& actor) {
    TimerState::OnEnter(actor);
    Stamp(AS_FEAR, actor);
    OnRun();
}
void FearState::OnRun() {}

void StoneState::OnEnter(CActorObject& actor) {
    Stamp(AS_STONE, actor);
    actor.StopAll();
}

}  // namespace Orvex
