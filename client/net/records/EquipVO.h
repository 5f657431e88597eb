#pragma once

#include <cstdint>

namespace Orvex {

class NetReadBuffer;
class NetWriteBuffer;

// Entries of an equipment piece's attributes, outside the messages.

struct EquipSuperVO {
    int64_t uid = 0;
    int32_t id = 0;
    int32_t val = 0;

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);
};

struct EquipNewSuperVO {
    int32_t id = 0;
    int32_t wash = 0;

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);
};

}  // namespace Orvex
