#pragma once

#include <chrono>
#include <cstdint>
#include <map>

#include "client/config/BagType.h"
#include "client/net/records/Equipment.h"
#include "demo/RoleState.h"

namespace demo {

struct Stack {
    int64_t uid = 0;
    int32_t item = 0, count = 0;
};

/// What a role carries and wears.
struct Bags {
    using Clock = std::chrono::steady_clock;

    std::map<int32_t, std::map<int32_t, Stack>> slots;       // by bag and slot
    int32_t size = 40;                                       // of the common one
    int64_t made = 0;                                        // stacks, for their uids
    std::map<int, Clock::time_point> ready;                  // when each group of potions can be drunk again
    std::map<int64_t, Orvex::MsgData_sEquipAdd> improved;    // each piece of equipment, by uid
    std::map<int32_t, Orvex::MsgData_sEquipData> wornSlots;  // those that were strengthened
    Orvex::MsgData_sEquipPeiYang offered;                    // by the last cultivation

    std::map<int32_t, Stack>& Common() { return slots[Orvex::ITEM_BAG_TYPE_COMMON]; }
    std::map<int32_t, Stack>& Worn() { return slots[Orvex::ITEM_BAG_TYPE_EQUIP]; }
    int32_t SizeOf(int32_t bag) const;
    /// Without a count: an empty slot.
    Stack Find(int32_t bag, int32_t pos);
    /// Of the common bag; -1 when it isn't there.
    int32_t SlotOf(int64_t uid);
    /// -1 when all are taken.
    int32_t FreeSlot();
};

/// Of t_item or t_equip.
int32_t ItemColumn(const GameLink& link, int32_t item, const char* name);

/// From now on that lies in the slot of the common bag, nothing with a count of 0. The client is told.
void Put(GameLink& link, Bags& own, int32_t pos, const Stack& stack);

/// How all pieces and slots were improved, to a client that knows nothing of them.
void TellEquipment(GameLink& link, Bags& own);
/// How strong the role is with what it wears.
void TellStrength(GameLink& link, Bags& own);

void AddEquipment(GameServer& server, const OfRoles<Bags>& all);

}  // namespace demo
