#pragma once

#include "client/actors/states/IActorState.h"

namespace Orvex {

class SkillBase;

/// Casting: owns the running skill, and says what may interrupt it.
class AttackState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_ATTACK;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    bool CanMove() override;
    bool CanChangeState(const StateParameter& request) override;

    /// A hit or a new attack interrupts the skill, where that can be broken.
    void BreakSkill(const StateParameter& request);
    /// The last attack ended so lately that the next one may go on with a combo.
    bool IsUseComposeSkill() const;
    bool CanChangeAttack() const { return !m_isEndure; }
    void EndEndure() { m_isEndure = false; }

    // Composite skills put another skill here, and so does the preview of a skill's area while none runs.
    int m_curSkillID = 0;
    engine::LifeRef<SkillBase> m_curSkillBase;

    void OnDisabled() override;

private:
    void Stop(const StateParameter& request, bool breaksSkill);

    double m_lastestEndTime = -1;  // of the last attack
};

}  // namespace Orvex
