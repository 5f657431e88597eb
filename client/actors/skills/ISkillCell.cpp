/*
 * Puts off a cell's work by a frame, because OnEnabled comes before Init and the record and skill
 * are not known until then.
 */
#include "client/actors/skills/ISkillCell.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"

namespace Orvex {

void DelayedCell::Init(const ISkillCellData& cellData, SkillBase& skillBase) {
    m_cellData = &cellData;
    m_skillBase = skillBase;
}

void DelayedCell::OnEnabled() {
    constexpr float nextFrame = 0.000001f;
    // The last use's.
    m_cellData = nullptr;
    m_skillBase = nullptr;
    CancelCalls("Start");
    CallLater("Start", nextFrame, [this] {
        // If no Init has followed, the skill is still null and Begin is left out.
        CActorObject* caster = Caster();
        if (caster && !m_skillBase->m_onlyShowSkillScope) Begin(*m_skillBase, *caster);
    });
}
void DelayedCell::OnDisabled() { CancelCalls(); }

CActorObject* DelayedCell::Caster() const { return m_skillBase ? m_skillBase->m_actor.Get() : nullptr; }

}  // namespace Orvex
