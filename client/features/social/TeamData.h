#pragma once

#include <cstdint>

#include "engine/core/World.h"

namespace Orvex {

/// The team of the player's role.
class TeamData final : public engine::WorldModule {
public:
    static TeamData& Instance() { return engine::World::Current().Module<TeamData>(); }

    explicit TeamData(engine::World&) {}
    TeamData(const TeamData&) = delete;

    int32_t TargetID = 1000;  // what the team is for
    int32_t PowerLimit = 0;
    int32_t GloryLevelLimit = 0;

    void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);
};

}  // namespace Orvex
