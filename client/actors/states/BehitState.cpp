#include "client/actors/states/BehitState.h"

#include "client/actors/entity/CActorObject.h"

namespace Orvex {

void BehitState::OnEnter(CActorObject& actor) {
    Stamp(AS_BEHIT, actor);
    m_curSkillID = CurParam.skillID;
    if (CurParam.AttackActor) m_attack = CurParam.AttackActor;
    DoBehitEx();
}

void BehitState::DoBehitEx() {
    exitStateTime = m_actor->GetActionLength("hit001");
    m_actor->PlayAction("hit001", false);
    CancelCalls("ExitBehitState");
    CallLater("ExitBehitState", exitStateTime > 0 ? exitStateTime : 0.1f, [this] { ExitBehitState(); });
}

void BehitState::ExitBehitState() {
    CancelCalls("ExitBehitState");
    m_isNonControl = m_isNonControlProtect = false;
    if (m_actor) m_actor->ChangeState(m_actor->IsDeath() ? AS_DEATH : AS_STAND);
}

void BehitState::FrameUpdate() { UpdateHitMove(); }
void BehitState::UpdateHitMove() {}

void BehitState::OnExit(const StateParameter&) {
    CancelCalls("ExitBehitState");
    m_isNonControl = m_isNonControlProtect = false;
}

bool BehitState::CanChangeState(const StateParameter& request) {
    if (request.state == AS_BEHIT) return !m_isNonControlProtect;
    return request.state == AS_DEATH || !m_isNonControl;
}

BehitState::BehitInfo BehitState::GetBeHitInfo(int) { return {}; }
float BehitState::OnBehitMove(float, float, engine::Vec3, engine::Vec3, float) { return 0; }
void BehitState::PlayBehitSound(CActorObject*, CActorObject*, const SkillRow*) {}
void BehitState::NonControlEnd() { CancelCalls("NonControlEnd"); }
void BehitState::RecoverShader() {}
void BehitState::RemoveShader() { CancelCalls("RemoveShader"); }
CActorObject* BehitState::AttackerActor() const { return m_attack.Get(); }
void BehitState::OnDisabled() {
    CancelCalls();
    Reset();
    m_isNonControlProtect = m_isHitDownState = m_bHitBack = false;
    m_attack = nullptr;
}

}  // namespace Orvex
