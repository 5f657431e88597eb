#pragma once

#include <cstdint>

#include "engine/core/World.h"

/// The player's progress in the kinds of dungeons.
namespace Orvex {

class LevelFuBenDataMgr final : public engine::WorldModule {
public:
    static LevelFuBenDataMgr& Instance() { return engine::World::Current().Module<LevelFuBenDataMgr>(); }
    explicit LevelFuBenDataMgr(engine::World&) {}
    LevelFuBenDataMgr(const LevelFuBenDataMgr&) = delete;

    int32_t enterNum = 0;
};

class SecretDuplDataMgr final : public engine::WorldModule {
public:
    static SecretDuplDataMgr& Instance() { return engine::World::Current().Module<SecretDuplDataMgr>(); }
    explicit SecretDuplDataMgr(engine::World&) {}
    SecretDuplDataMgr(const SecretDuplDataMgr&) = delete;

    int32_t tili = 0;  // stamina
    int32_t counts = 0;
    int32_t EnterTeamID = 0;  // the team dungeon that is being started
};

struct WaterDungeonInfo {
    int8_t time = 0;  // tries used today
    int32_t buyCount = 0;
    int32_t wave = 0;
    int32_t sweepCount = 0;
};

class ExpFuBenDataMgr final : public engine::WorldModule {
public:
    static ExpFuBenDataMgr& Instance() { return engine::World::Current().Module<ExpFuBenDataMgr>(); }
    explicit ExpFuBenDataMgr(engine::World&) {}
    ExpFuBenDataMgr(const ExpFuBenDataMgr&) = delete;

    WaterDungeonInfo Info;
};

}  // namespace Orvex
