#pragma once

#include <cstdint>

#include "client/actors/spawn/FubenMonsterLoader.h"
#include "engine/core/World.h"

namespace Orvex {

/// Fills the pools with the monsters of the map that is being entered, by the kind of its dungeon.
class MonsterLoaderMgr final : public engine::WorldModule {
public:
    static MonsterLoaderMgr& Instance() { return engine::World::Current().Module<MonsterLoaderMgr>(); }

    explicit MonsterLoaderMgr(engine::World&) {}
    MonsterLoaderMgr(const MonsterLoaderMgr&) = delete;

    /// The entry of the kind's table that the player has chosen, for the next map alone; -1: none.
    int32_t EnterID = -1;
    void InitMonterPool();

    static void Describe(engine::TypeBuilder<MonsterLoaderMgr>& type);

private:
    FubenMonsterLoader mFubenPreloader;
};

}  // namespace Orvex
