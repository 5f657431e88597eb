#pragma once

#include "client/actors/autofight/ActorAgent.h"

namespace Orvex {

/// For players: goes to its opponent.
class PlayerAgent final : public ActorAgent {
public:
    static void Describe(engine::TypeBuilder<PlayerAgent>& type);

protected:
    AgentStatus Move() override { return PlayerAutoMove(); }
};

/// For pets: stays with the local player. The pet needs a mover that finds its way.
class PetAgent final : public ActorAgent {
public:
    static void Describe(engine::TypeBuilder<PetAgent>& type);

protected:
    AgentStatus Move() override { return FollowPlayer(); }
};

/// Does nothing; templates name it.
class GPAgent final : public engine::Component {};

}  // namespace Orvex
