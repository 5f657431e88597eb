/*
 * Plain entries that write themselves to a buffer and read themselves back, each with a
 * description of its fields. They have no MsgData base and no message id of their own.
 */
#pragma once

#include <cstdint>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

// Names are enough here, as the buffers are passed by reference.
class NetReadBuffer;
class NetWriteBuffer;

// Entries of an equipment piece's attributes, outside the messages.

struct EquipSuperVO {
    int64_t uid = 0;
    int32_t id = 0;
    int32_t val = 0;

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);
    static void Describe(engine::TypeBuilder<EquipSuperVO>& type);
};

struct EquipNewSuperVO {
    int32_t id = 0;
    int32_t wash = 0;

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);
    static void Describe(engine::TypeBuilder<EquipNewSuperVO>& type);
};

}  // namespace Orvex
