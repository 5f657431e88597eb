#pragma once

#include <memory>
#include <string>

#include "client/actors/ActorRef.h"
#include "client/actors/ActorState.h"

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

struct ComposeSkillDesc;

/// A request to change an actor's state: `actor.RequestChangeState({.state = AS_ATTACK, .skillID = id})`.
struct StateParameter {
    ACTOR_STATE state = AS_NONE;
    bool IsHitBack = false;  // a knock-back that the server ordered
    /// What causes an attack, a hit or a death. 1 for a stand out of death: a revive.
    int skillID = 0;
    ActorRef AttackActor;  // of a hit or death
    ActorRef HitActor;     // target of an attack
    /// The attack goes on with a combo.
    bool isComposeSkill = false;
    std::shared_ptr<const ComposeSkillDesc> composeSkillDesc;
    std::string animInStory;  // clip of a story state
    EntityRef EntityObj;      // what is to be collected

    static constexpr const char* ANI_NAME_RUN = "run";
    static constexpr const char* ANI_NAME_RUN_ATTACK = "attack_run";
    static constexpr const char* ANI_NAME_STAND = "stand";
    static constexpr const char* ANI_NAME_STAND_ATTACK = "attack_stand";
    static constexpr const char* ANI_NAME_MOUNT_RUN = "mount_run";
    static constexpr const char* ANI_NAME_MOUNT_STAND = "mount_stand";
    static constexpr const char* ANI_NAME_FLY_RUN = "fly_run";
    static constexpr const char* ANI_NAME_FLY_STAND = "fly_stand";
    static constexpr const char* ANI_NAME_MOUNT_BEHIT = "mount_hit001";
    static constexpr const char* ANI_NAME_FLY_BEHIT = "fly_hit001";
    static constexpr const char* ANI_NAME_DIE = "die001";

    static void Describe(engine::TypeBuilder<StateParameter>& type);
};

}  // namespace Orvex
