#pragma once

#include <string>

#include "client/actors/states/IActorState.h"

namespace Orvex {

/// Plays a death out: `IsDeathEnd` tells when the actor may leave the scene. Only a revive leads out of it.
class DeathState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_DEATH;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;

    const std::string& DieAction() const { return m_dieAction; }

    void OnDisabled() override;

private:
    void DelayHideModle();
    void PlayerDeathEventDelay();
    void PlayDieSound();
    void DeathEnd();

    std::string m_dieAction;
};

}  // namespace Orvex
