#pragma once

#include "client/actors/states/BasicStates.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Runs to where the skill reaches the selected target, and casts it there.
class RunToAttackState final : public RunState {
public:
    static constexpr ACTOR_STATE Number = AS_RUN_TO_ATTACK;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;

    int m_curSkillID = 0;  // to be cast; 0: no run is under way

    void FrameStep() override;
    void OnDisabled() override;

private:
    /// As far as a way leads: without one the actor stands, until the target comes near.
    void Approach();
    void EndEndure();

    ActorRef m_target;
    engine::Vec3 m_vNavPos{0};
    float m_Attackdistance = 0;
};

/// Runs to a thing, and starts to collect it.
class RunToCollectState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_RUN_TO_COLLECT;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;

    void FrameStep() override;
    void OnDisabled() override;

private:
    EntityRef m_collectionObj;
    int m_minDistance = 3;
};

class CollectState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_COLLECT;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    void AutoExitState();
};

/// Holds the actor still while its player aims.
class AimingState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_AIMING;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;
};

}  // namespace Orvex
