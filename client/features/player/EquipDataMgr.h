#pragma once

#include <cstdint>
#include <map>

#include "engine/core/World.h"

namespace Orvex {

/// What a slot gives to the equipment that is worn there.
struct EquipPosInfo {
    int32_t level = 0, exp = 0, starLevel = 0;
    int32_t vip1 = 0, vip2 = 0, vip3 = 0;
    int32_t madness = 0;

    static void Describe(engine::TypeBuilder<EquipPosInfo>& type);
};

/// The role's equipment.
class EquipDataMgr final : public engine::WorldModule {
public:
    static EquipDataMgr& Instance() { return engine::World::Current().Module<EquipDataMgr>(); }

    explicit EquipDataMgr(engine::World&) {}
    EquipDataMgr(const EquipDataMgr&) = delete;

    /// Made at its first use.
    EquipPosInfo& GetEquipPosInfo(int32_t pos) { return mEquipPosInfoData[pos]; }

    /// The clothes that equipment of that star level gives the job; 0: its own.
    static int GetEquipStarModelID(int job, int equipstarid);

    int32_t selectstar = 0;                             // whose clothes the role shows
    std::map<int32_t, EquipPosInfo> mEquipPosInfoData;  // by slot

    static void Describe(engine::TypeBuilder<EquipDataMgr>& type);
};

}  // namespace Orvex
