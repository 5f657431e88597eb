#pragma once

#include <array>
#include <cstdint>

/// What tells of an escort cart, a patrol and a lord's figure that come into a scene: the records of a shared scene,
/// which nothing here reads yet. Texts are UTF-8, filled up with zeros.
namespace Orvex {

struct EntryStruct {
    int64_t Guid = 0;
    uint8_t ObjType = 0;
    int32_t PosX = 0, PosY = 0;
    int32_t Dir = 0;
};

struct BiaoCheEnterStruct : EntryStruct {
    int32_t Id = 0;
    int32_t Camp = 0;
    int32_t Level = 0;
    int32_t Speed = 0;
    int32_t Hp = 0;
    std::array<uint8_t, 32> Name{};  // of the escort
};

struct PatrolEnterStruct : EntryStruct {
    int32_t ConfigID = 0;
    std::array<uint8_t, 32> Man{}, Woman{};
};

struct DukeEnterStruct : EntryStruct {
    std::array<uint8_t, 32> Rolename{};
    int32_t Prof = 0;
    uint8_t Sex = 0;
    int32_t Dress = 0, Arms = 0, Head = 0, Suit = 0, Weapon = 0;
    int32_t Level = 0;
    int32_t WuHunId = 0;
    int64_t GuildID = 0;
    std::array<uint8_t, 32> GuildName{};
    int32_t Ride = 0;
    uint8_t Icon = 0;
    uint8_t VipLv = 0;
    int32_t ShenBin = 0, Realm = 0, Vplan = 0, ActPet = 0, Wing = 0;
};

}  // namespace Orvex
