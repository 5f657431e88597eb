#include "client/actors/states/AttackState.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/config/SkillRows.h"
#include "engine/core/World.h"

namespace Orvex {

void AttackState::OnEnter(CActorObject& actor) {
    Stamp(AS_ATTACK, actor);
    m_curSkillID = actor.m_curCastSkillID;
}

void AttackState::OnExit(const StateParameter& request) { BreakSkill(request); }

void AttackState::BreakSkill(const StateParameter& request) {
    CancelCalls();
    m_isEndure = false;
    m_curSkillID = 0;
    m_lastestEndTime = engine::World::Current().time.now;
    if (SkillBase* skill = m_curSkillBase.Get(); skill && skill->CanBeBroke()) {
        m_curSkillBase = nullptr;
        skill->BreakSkill(request);
    }
}

bool AttackState::CanMove() { return m_curSkillBase && m_curSkillBase->CanMove(); }
bool AttackState::CanChangeState(const StateParameter& request) { return request.state == AS_DEATH || !m_isEndure; }
bool AttackState::IsUseComposeSkill() const {
    return m_lastestEndTime >= 0 && engine::World::Current().time.now - m_lastestEndTime < 0.1;
}

void AttackState::OnDisabled() {
    CancelCalls();
    m_isEndure = false;
    m_curSkillID = 0;
    m_curSkillBase = nullptr;
}

}  // namespace Orvex
