#pragma once

#include <cstdint>

namespace Orvex {

/// The server's kinds of objects.
enum EntityType : uint8_t {
    EnEntType_None = 0,
    EnEntType_Item = 1,  // a drop on the ground
    EnEntType_Monster = 2,
    EnEntType_NPC = 3,
    EnEntType_Player = 4,
    EnEntType_StaticObj = 5,  // a portal
    EnEntType_GatherObj = 6,
    EnEntType_Trap = 9,
    EnEntType_Duke = 11,
    EnEntType_Pet = 12,
    EnEntType_BiaoChe = 13,  // a cart that is escorted
    EnEntType_Patrol = 14,
    EnEntType_Max = 15,
};

}  // namespace Orvex
