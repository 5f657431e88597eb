#pragma once

#include <optional>
#include <string>

#include "client/actors/states/IActorState.h"
#include "engine/tween/Tween.h"

namespace Orvex {

/// Plays a death out: `IsDeathEnd` tells when the actor may leave the scene. Only a revive leads out of it.
class DeathState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_DEATH;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;

    const std::string& DieAction() const { return m_dieAction; }

    // For a boss's last blow: the game's time runs as usual again, and a treasure falls where the boss lies.

    void TimeScaleEnd();
    void TaskKillBoss();

    void OnDisabled() override;

private:
    /// Unless the actor has left its death without OnExit.
    void Later(const char* name, float seconds, void (DeathState::*step)());
    void OnBodyDeath(CActorObject& actor);
    void OnPlayerDeath(CActorObject& actor);
    void DelayHideModle();
    void PlayerDeathEventDelay();
    void PlayDieSound();
    void DeathEnd();
    /// All that is still to come of this death.
    void End();
    engine::Routine DropTreasure();

    std::string m_dieAction;
    engine::Tween tp;                     // of the sinking body
    std::optional<engine::Vec3> m_place;  // where it lay before
};

}  // namespace Orvex
