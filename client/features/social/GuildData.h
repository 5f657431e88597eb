#pragma once

#include <cstdint>

#include "engine/core/World.h"

namespace Orvex {

/// The guild that the role is in.
class GuildData final : public engine::WorldModule {
public:
    static GuildData& Instance() { return engine::World::Current().Module<GuildData>(); }

    explicit GuildData(engine::World&) {}
    GuildData(const GuildData&) = delete;

    int64_t GuildID = 0;  // 0 without one
};

}  // namespace Orvex
