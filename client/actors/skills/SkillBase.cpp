#include "client/actors/skills/SkillBase.h"

#include "client/actors/entity/CActorObject.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"

namespace Orvex {

void SkillBase::Init(CActorObject& attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope) {
    m_actor = attackObj;
    m_hitActor = beHitObj;
    m_skillID = skillID;
    m_onlyShowSkillScope = onlyShowSkillScope;
    m_speed = 1;
    m_overTime = m_prepareKeepTime = 0;
    IsOver = SubSkill = canMove = false;
    canBeBroke = shouldUpdatePositionToCastObj = true;
    m_startPlayTimeSet = attackObj.m_actionStartPlayTime;
    m_AttackList.clear();
    m_skillCellObjectlist.clear();
    Syncm_transform();
}

void SkillBase::SkillEnd() {
    IsOver = true;
    DestroyEfx();
    if (m_actor && !SubSkill) m_actor->SkillEnd(0);
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}
void SkillBase::BreakSkill(const StateParameter&) {
    IsOver = true;
    DestroyEfx();
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}
void SkillBase::BreakPrepareSkill() { CancelCalls("CastSkill"); }

void SkillBase::DestroyEfx() {
    for (auto& cell : std::exchange(m_skillCellObjectlist, {}))
        if (cell) CoreEntry::gGameObjPoolMgr()->Destroy(cell.Get());
}

bool SkillBase::IsSubSkill(int) const { return false; }
void SkillBase::ShowSkillScope() {}
void SkillBase::HideSkillScope() {}
void SkillBase::Preload(CActorObject*, int, int) {}

void SkillBase::AddSkillCell(engine::SceneObject& skillCell) {
    m_skillCellObjectlist.push_back(skillCell);
    skillCell.GetNode().SetParent(&GetNode());
    skillCell.GetNode().ResetLocal();
}
void SkillBase::AttachABullet(Bullet&) {}
void SkillBase::SendEvent(SkilCellActionType eventType, std::span<const CommonParam> valueArgs) {
    for (auto& cell : std::vector(m_skillCellObjectlist))
        if (auto* component = cell ? cell->Get<ISkillCell>() : nullptr) component->OnEvent(eventType, valueArgs);
}

float SkillBase::GetCurActionTime() const { return m_actor ? m_actor->GetCurActionTime(m_strActionName) : 0; }
CActorObject* SkillBase::GetSelTarget() const { return m_actor ? m_actor->GetSelTarget() : nullptr; }
engine::Node* SkillBase::FindChildTransform(const std::string& transformName) const {
    return m_actor ? CommonTools::DeepFindChild(m_actor->GetNode(), transformName) : nullptr;
}
void SkillBase::HideSelf() {
    CancelCalls("HideSelf");
    if (m_actor) m_actor->HideSelf();
}
void SkillBase::Syncm_transform() {
    if (!shouldUpdatePositionToCastObj || !m_actor) return;
    GetNode().SetPosition(m_actor->GetPosition());
    GetNode().SetRotation(m_actor->GetNode().Rotation());
}

const SkillRow* SkillBase::m_skillDesc() const { return SkillRow::Find(m_skillID); }
const EffectRow* SkillBase::m_skilleffect() const {
    const SkillRow* skill = m_skillDesc();
    return skill && skill->e_type[0] != SEK_SELF ? EffectRow::Find(skill->effect[0]) : nullptr;
}

void SkillBase::OnEnabled() {}
void SkillBase::OnDisabled() { CancelCalls(); }
void SkillBase::LateStep() { Syncm_transform(); }

}  // namespace Orvex
