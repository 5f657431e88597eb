#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AttackState.h"
#include "client/config/SkillRows.h"
#include "engine/core/Describe.h"
#include "engine/math/Random.h"

namespace Orvex {

void CActorObject::OnRunToAttack(int skillID) { OnCastSkill(skillID); }
void CActorObject::OnCastSkill(int skillID) {
    if (CanCastSkill(skillID)) CastAnySkill(skillID);
}

void CActorObject::OnCastSkill(int nSkill, int64_t CasterID, int64_t, int, int) {
    if (nSkill && CasterID == serverID) CastAnySkill(nSkill);
}

bool CActorObject::CanCastSkill(int skillID) {
    return !IsInCoolDownTime(skillID) && !IsDeath() && CheckSkillTarget(skillID) >= 0;
}
int CActorObject::CheckSkillTarget(int skillID) { return SkillRow::Find(skillID) ? 0 : -1; }
int CActorObject::CheckSkillChange(int) { return -1; }
void CActorObject::CastAnySkill(int skillID) { RequestChangeState({.state = AS_ATTACK, .skillID = skillID}); }
void CActorObject::DelayCastSkill() {
    CancelCalls("DelayCastSkill");
    CastAnySkill(m_curCastSkillID);
}

bool CActorObject::RunForAttack(float attackDistance, const CActorObject& target) {
    if (glm::distance(GetPosition(), target.GetPosition()) <= attackDistance * 1.1f) return false;
    MoveToPos(target.GetPosition(), curActorState() != AS_RUN);
    return true;
}

float CActorObject::GetSkillAttackDist(int skillID, const CActorObject* target) const {
    const SkillRow* skill = SkillRow::Find(skillID);
    return skill ? std::trunc(skill->min_dis) + (target ? 0.5f : 0) : 0;
}

void CActorObject::SkillEnd(int) {
    if (IActorState* state = m_IActorState.Get()) state->Reset();
    ChangeState(AS_STAND);
}
void CActorObject::BreakSkillWhenAttack(int skillID) {
    if (auto* attack = State<AttackState>()) attack->BreakSkill({.state = AS_STAND, .skillID = skillID});
}
void CActorObject::BreakSkillWhenHit(int skillID) {
    if (auto* attack = State<AttackState>()) attack->BreakSkill({.state = AS_BEHIT, .skillID = skillID});
}

bool CActorObject::CanChangeAttack() const {
    auto* attack = State<AttackState>();
    return !attack || attack->CanChangeAttack();
}
bool CActorObject::IsInEndure() const { return curActorState() == AS_ATTACK && !CanChangeAttack(); }

bool CActorObject::ComposeSkillCanCastSkill(float changeTime) const {
    std::string action = GetCurPlayAction();
    return action.find("attack") != action.npos && changeTime <= GetCurActionTime(action);
}

const SkillRow* CActorObject::GetCurSkillDesc() const { return SkillRow::Find(m_curCastSkillID); }

int CActorObject::GetNormalAttack() const {
    return normaAttackNum > 0 ? SwitchNormalAttack(engine::RandomInt(0, normaAttackNum)) : 0;
}
int CActorObject::SwitchNormalAttack(int index) { return index >= 0 && index < 3 ? 3000001 + index : 0; }
int CActorObject::GetNextNormalAttack(int& currentIndex) const {
    if (normaAttackNum < 1) return 0;
    if (++currentIndex >= normaAttackNum) currentIndex %= normaAttackNum;
    return SwitchNormalAttack(currentIndex);
}
void CActorObject::CheckNormalAttackNum() {
    if (normaAttackNum < 0) normaAttackNum = 1;
}

void CActorObject::ReqirueCanNotBeControlledByInputFromNormalAttack() {
    constexpr auto release = &CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack;
    CanBeControlledByInputFromNormalAttack = false;
    ResetLater("ReleaseCanNotBeControlledByInputFromNormalAttack", 1, release);
}
void CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack() {
    CancelCalls("ReleaseCanNotBeControlledByInputFromNormalAttack");
    CanBeControlledByInputFromNormalAttack = true;
}

void CActorObject::OnShowSkillScope(int) {}
void CActorObject::OnHideSkillScope(int) {}

void CActorObject::DescribeSkills(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
