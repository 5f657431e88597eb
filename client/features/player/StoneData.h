/*
 * Declares the state of the gem slots, the questions and requests that callers have, and the
 * handlers that keep the state current.
 */
#pragma once

#include <cstdint>
#include <map>

#include "engine/core/World.h"

namespace Orvex {

// Names are enough here, as the handlers take these records by reference.
struct MsgData_sEquipGemUpLevel;
struct MsgData_sGemOpenInfo;
struct MsgData_sReqGemSlotOpen;

/// Which slots of the role's equipment can take gems.
class StoneData final : public engine::WorldModule {
public:
    static StoneData& Instance() { return engine::World::Current().Module<StoneData>(); }

    explicit StoneData(engine::World&) {}
    StoneData(const StoneData&) = delete;

    // The constructor binds nothing, so the slots stay empty until this has been called and the
    // server has answered.
    void RegisterNetMsg();

    int32_t CurTabIndex = 0;  // of the gems' panel
    // False also for a slot that the server hasn't named.
    bool IsOpen(int pos) const;

    static void ReqInfo();
    static void ReqSlotOpen(int pos);
    static void ReqInset(int pos, int64_t guid, int type);
    static void ReqStoneLvup(int id);

    static void Describe(engine::TypeBuilder<StoneData>& type);

private:
    void OnInfo(const MsgData_sGemOpenInfo& info);
    void OnSlotOpen(const MsgData_sReqGemSlotOpen& slot);
    void OnInset();
    void OnLevelUp(const MsgData_sEquipGemUpLevel& up);
    // Each slot counts as closed again afterwards; CurTabIndex stays.
    void OnCleanup() { mStoneInfo.clear(); }

    std::map<int32_t, int32_t> mStoneInfo;  // 1 for an open slot
};

}  // namespace Orvex
