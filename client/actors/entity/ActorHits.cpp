#include <limits>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BehitState.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CActorObject::OnSkillBeHit(const BehitParamPtr& behitParam) {
    if (!behitParam || !behitParam->damgageInfo) return;
    const DamageParam& damage = *behitParam->damgageInfo;
    bool isMainPlayer = damage.behitActor && damage.behitActor->IsLocalPlayer();
    if (!OnDamage(behitParam->hp, damage.skillID, isMainPlayer, behitParam)) return;
    m_behitParam = behitParam;
    RequestChangeState({.state = AS_BEHIT, .skillID = damage.skillID, .AttackActor = damage.attackActor});
}

bool CActorObject::OnDamage(int hp, int, bool, const BehitParamPtr& behitParam) {
    if (!behitParam || !behitParam->damgageInfo || !behitParam->damgageInfo->attackActor) return false;
    if (hp >= 1 && m_isRecoverHealth) return false;
    CActorObject* attacker = behitParam->damgageInfo->attackActor.Get();
    m_curHP -= hp;
    if (behitParam->damgageInfo->IsClient) return true;
    EventParameterPtr parameter = EventParameter::Get(m_nEntity);
    parameter->intParameter1 = static_cast<int>(std::min<int64_t>(m_curHP, std::numeric_limits<int>::max()));
    parameter->intParameter2 = hp;
    parameter->goParameter = Owner();
    parameter->objParameter = this;
    parameter->goParameter1 = attacker->Owner();
    parameter->objParameter1 = attacker;
    parameter->objParameter2 = behitParam;
    CoreEntry::gEventMgr()->TriggerEvent(GE_DAMAGE_CHANGE, parameter);
    return !IsDeath();
}

void CActorObject::DoSuck(const BehitParamPtr& behitParam) {
    if (behitParam && behitParam->damgageInfo)
        OnDamage(behitParam->hp, behitParam->damgageInfo->skillID, IsLocalPlayer(), behitParam);
}

void CActorObject::OnHitBack(CActorObject& attack, int, double, double, int) {
    RequestChangeState({.state = AS_BEHIT, .IsHitBack = true, .AttackActor = attack});
}

void CActorObject::OnPlayBehitEfx(int) {}
engine::Node& CActorObject::GetBehitEfxTransform(int) { return GetNode(); }

engine::Vec3 CActorObject::GetBehitEfxPosition() {
    for (const char* name : {"E_Spine", "Bip001", "Bip01", "Bone001"})
        if (!m_behitEfxPosition) m_behitEfxPosition = GetChildTransform(name);
    if (!m_behitEfxPosition) m_behitEfxPosition = GetNode();
    return m_behitEfxPosition->Position();
}

void CActorObject::RecoverHealth(float protectTime) {
    m_isRecoverHealth = true;
    ResetLater("ResetRecoverHealth", protectTime, &CActorObject::ResetRecoverHealth);
}
void CActorObject::ResetRecoverHealth() {
    CancelCalls("ResetRecoverHealth");
    m_isRecoverHealth = false;
}
void CActorObject::ResetBehit() {
    CancelCalls("ResetBehit");
    bUserBehit = true;
}

bool CActorObject::IsHitDownState() const {
    return curActorState() == AS_BEHIT && State<BehitState>() && State<BehitState>()->m_isHitDownState;
}

void CActorObject::DescribeHits(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
