#pragma once

#include <cstdint>

#include "engine/core/World.h"

namespace Orvex {

/// The logged-in role, for code that mustn't make PlayerData with all its models.
class RoleData final : public engine::WorldModule {
public:
    static RoleData& Instance() { return engine::World::Current().Module<RoleData>(); }

    explicit RoleData(engine::World&) {}
    RoleData(const RoleData&) = delete;

    /// Once, when the scripts have started, before PlayerData's.
    void RegisterNetMsg();

    int64_t serverID = 0;
    int faction = 0;
};

}  // namespace Orvex
