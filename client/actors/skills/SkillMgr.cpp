#include "client/actors/skills/SkillMgr.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/BehitParam.h"
#include "client/config/SkillRows.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/Describe.h"

namespace Orvex {

void SkillMgr::EventFunction(GameEvent, EventParameter*) {}

void SkillMgr::OnSkillDamage(const DamageParam& damageParam) {
    if (!damageParam.attackActor || !damageParam.behitActor || damageParam.behitActor->IsDeath()) return;
    auto hit = std::make_shared<BehitParam>();
    hit->hp = damageParam.Damage;
    hit->damgageInfo = damageParam;
    damageParam.behitActor->OnSkillBeHit(hit);
}

void SkillMgr::OnBuffDamage(const DamageParam& damageParam) {
    if (!damageParam.behitActor || damageParam.behitActor->IsDeath()) return;
    auto hit = std::make_shared<BehitParam>();
    hit->displayType = DDT_BUFF;
    hit->damgageInfo = damageParam;
    damageParam.behitActor->OnSkillBeHit(hit);
}

bool SkillMgr::IsSkillDamageRange(int skillID, const engine::Node& srcTransform, const engine::Node& dstTransform,
                                  float dstRadius) {
    const EffectRow* effect = EffectRow::Find(skillID);
    if (!effect) return false;
    engine::Vec3 from = srcTransform.Position(), to = dstTransform.Position();
    engine::Vec3 heading = engine::ToEuler(srcTransform.Rotation());
    switch (effect->range) {
        case 1:
        case 2:
        case 5:
            return BaseTool::IsPointInCircleXZ(from, to, effect->distance, dstRadius);
        case 3:
            return BaseTool::PointInFunXZ(from, heading, effect->angle, effect->distance, to, dstRadius);
        case 4:
            return BaseTool::IsPointInRectangleXZ(from, heading, effect->angle, effect->distance, to);
        default:
            return false;
    }
}

void SkillMgr::CastSpecialSkill(CActorObject&, int) {}
engine::SceneObject* SkillMgr::GetSelectTag(bool) { return m_beSelectTagObj.Get(); }
void SkillMgr::HideSelectTag() {
    if (m_beSelectTagObj) m_beSelectTagObj->SetActive(false);
}

const SkillActionRow* SkillMgr::GetSkillActon(int skillId) { return SkillActionRow::Of(skillId); }
std::string SkillMgr::GetEffectPath(const CActorObject*, int, const SkillActionRow* tbl, int) {
    return tbl ? tbl->skilleffect : std::string();
}
const EffectRow* SkillMgr::GetSkillEffect(int skillId, int index) {
    const SkillRow* skill = index >= 1 && index <= 3 ? SkillRow::Find(skillId) : nullptr;
    if (!skill) return nullptr;
    auto slot = static_cast<size_t>(index - 1);
    bool hasRow = skill->e_type[slot] == SEK_AREA || skill->e_type[slot] == SEK_MOVE;
    return hasRow ? EffectRow::Find(skill->effect[slot]) : nullptr;
}

void SkillMgr::OnStart() {}
void SkillMgr::OnDestroyed() {}
void SkillMgr::Describe(engine::TypeBuilder<SkillMgr>& type) { type.Name("Orvex.SkillMgr"); }

}  // namespace Orvex
