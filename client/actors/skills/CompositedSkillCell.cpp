/*
 * Casts the sub-skills of a composite skill as their delays run out, while the parent skill stays
 * the caster's current one. Init copies the list, FrameStep takes the due entries out of the copy,
 * and Cast hands each to the caster and then puts the parent back in place. HasSubSkill reads the
 * untouched record, so it still knows those already cast.
 */
#include "client/actors/skills/CompositedSkillCell.h"

#include <algorithm>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/states/AttackState.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "engine/core/World.h"

namespace Orvex {

void CompositedSkillCell::Init(const ISkillCellData& cellData, SkillBase& skillBase) {
    m_skillBase = skillBase;
    cellDesc = dynamic_cast<const CompositedSkillCellDesc*>(&cellData);
    SkillList = cellDesc ? cellDesc->SkillList : std::vector<SubSkillDesc>{};
    timer = 0;
}

bool CompositedSkillCell::HasSubSkill(int skillId) const {
    return m_skillBase && cellDesc &&
           std::any_of(cellDesc->SkillList.begin(), cellDesc->SkillList.end(),
                       [skillId](const SubSkillDesc& sub) { return sub.SkillId == skillId; });
}

void CompositedSkillCell::FrameStep() {
    if (SkillList.empty() || !m_skillBase || m_skillBase->m_onlyShowSkillScope) return;
    auto isDue = [now = timer](const SubSkillDesc& sub) { return sub.DelayTime <= now; };
    std::vector<SubSkillDesc> due;
    std::copy_if(SkillList.begin(), SkillList.end(), std::back_inserter(due), isDue);
    // Taken out before the first cast, so no entry is cast twice even if a cast leads back into
    // this cell.
    std::erase_if(SkillList, isDue);
    // Advanced after the check, so a DelayTime of 0 is due on the first frame, however long that
    // frame is.
    timer += engine::World::Current().time.delta;
    const engine::LifeRef<CompositedSkillCell> self = this;
    for (const SubSkillDesc& sub : due) {
        // Any cast can end the parent skill and this cell with it; the rest of the due ones are
        // then dropped.
        if (!self || !m_skillBase) return;
        Cast(sub.SkillId);
    }
}

void CompositedSkillCell::Cast(int skillId) {
    const engine::LifeRef<SkillBase> parent = m_skillBase;
    const ActorRef caster = parent->m_actor;
    // The server tells of another player's parts as of all its casts.
    if (!caster || caster->m_ActorType == AT_REMOTE_PLAYER) return;
    const int parentID = parent->m_skillID;
    caster->OnCastSkill(skillId);
    if (!caster || !parent) return;
    caster->m_curCastSkillID = parentID;
    auto* attack = caster->State<AttackState>();
    if (!attack) return;
    // The cast may have made the sub-skill the attack state's current one. It is handed to the
    // parent as a part before the parent takes its place again, or the state's reference to it
    // would be lost.
    if (attack->m_curSkillBase && attack->m_curSkillBase != parent) parent->AddPart(*attack->m_curSkillBase);
    attack->m_curSkillBase = parent;
    attack->m_curSkillID = parentID;
}

void CompositedSkillCell::Preload(const ISkillCellData& cellData, SkillBase& skillBase) {
    auto* composite = dynamic_cast<const CompositedSkillCellDesc*>(&cellData);
    if (!composite) return;
    auto pools = CoreEntry::gGameObjPoolMgr();
    for (const SubSkillDesc& sub : composite->SkillList) {
        const SkillRow* row = SkillRow::Find(sub.SkillId);
        const auto display = row ? CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(row->skillDisplayID) : nullptr;
        const engine::LifeRef<engine::SceneObject> object =
            display ? pools->InstantiateSkillBase(display->prefabPath) : nullptr;
        if (!object) continue;
        if (auto* skill = object->Get<SkillBase>()) {
            skill->Preload(skillBase.m_actor.Get(), sub.SkillId, 0);
            // Preloading may already have ended the object, hence the second look at the
            // reference.
            if (object) skill->BreakSkill({.state = AS_DEATH});
        }
        pools->Destroy(object);  // some skills can't be broken
    }
}

}  // namespace Orvex
