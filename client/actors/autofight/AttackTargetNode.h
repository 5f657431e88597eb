#pragma once

#include "client/actors/ActorRef.h"
#include "client/actors/autofight/ActionNodes.h"

namespace Orvex {

class CPlayerObject;

namespace AutoFightAI {

/// Casts the best skill at the player's target, over and over, until that is dead or gone.
class AttackTargetNode final : public BaseActionNode {
public:
    static constexpr int MorphShowType = 93;  // skills of who is morphed
    static constexpr int SpecialSkillType = 97;

    static bool CanAttack(const CActorObject& actor);
    /// 0 when none can be cast now.
    static int ChooseSkill();
    /// Hands the cast over to who runs into range and casts. False when the actor can't cast it now.
    static bool CastSkill(CActorObject& actor, int skillId);
    /// Whether the cast is over, or that skill may follow it.
    static bool IsCastSkillOver(const CActorObject& actor, int skillId);
    /// Seconds: where one cast follows another, its clip begins frames later. Until then nothing plays, and none is
    /// over.
    static constexpr float clipStart = 0.2f;

    /// Whether its current action is under way.
    static bool IsPlaying(const CActorObject& actor);

    void DoReset() override;
    BehaviorState DoUpdate() override;

protected:
    void DoStart() override;
    void DoStop() override;

private:
    void TryAttack(CPlayerObject& player);

    ActorRef m_Target;
    bool m_HasTarget = false;  // also when it is gone
    int m_CurSkillID = 0;      // being cast; 0: none
    float m_StiffCount = 0;    // seconds until the next try
};

}  // namespace AutoFightAI
}  // namespace Orvex
