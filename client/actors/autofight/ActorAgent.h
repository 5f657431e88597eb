#pragma once

#include <limits>

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace Orvex {

/// What came of a step.
enum class AgentStatus : int { Invalid, Success, Failure, Running };

/// Decides for an actor that acts on its own: it attacks what is near, else it moves, else it stands. Ends with the
/// actor's death, until it is enabled again. The kinds derive from it.
class ActorAgent : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    bool IsDeath() const;
    /// Also picks the one to attack.
    AgentStatus CanAttack();
    /// The best skill that is ready, else the next normal attack.
    int ChooseSkill();
    int PickUpANormalAttack();
    AgentStatus SetAttackTarget(int skillId);
    AgentStatus PlayerRunToAttackPos(int skillId);
    /// The actor hasn't got on for two seconds.
    bool IsRunningTimeOut();
    AgentStatus PlayerAutoMove();
    AgentStatus FollowPlayer();
    bool CanCastSpecialSkill() const;
    float QuerySkillCDOverTime(int skillId) const;
    AgentStatus CastSkill(int skillId);
    bool IsCastSkillOver(int skillId);
    AgentStatus Stand();

    float fMonsterMinDist = 2.3f;  // near enough to stop there
    int nSkillIndex = 0;           // above 1 it doesn't run up to its target
    bool ShouldUseSpecialSkillAsMainPlayer = true;

    void OnEnabled() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<ActorAgent>& type);

protected:
    /// How it moves when there is nothing to attack.
    virtual AgentStatus Move() { return AgentStatus::Failure; }

private:
    enum class Step { Choose, RunToAttack, BeforeCast, Cast, Move, AfterMove };

    CActorObject* Actor() const;
    /// One round at most. False once the actor is dead.
    bool Act();
    void MoveOrStand();
    bool HasMoved();
    /// Orders the way there, unless the actor is on it already.
    AgentStatus GoTo(CActorObject& actor, Vec3 place);

    bool m_isActive = false;
    bool m_hasWarned = false;  // of a clip that ends before its cast does, once a fight
    Step m_step = Step::Choose;
    int m_skill = 0;
    float m_wait = 0;

    ActorRef m_AttackObj;
    Vec3 m_movePos{-std::numeric_limits<float>::infinity()};  // the last one that it was sent to
    Vec3 m_AutoNavPos{0};                                     // where PlayerAutoMove leads; (0, 0, 0): nowhere
    Vec3 LastPosition{0};
    int LastSkillID = -1;
    float StartAttackTimer = 0, StartRunningTimer = 0;  // seconds without getting on
    int normalAttackCounter = 0;
};

}  // namespace Orvex
