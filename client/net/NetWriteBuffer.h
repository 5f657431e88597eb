#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string_view>

#include "engine/io/Bytes.h"

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

/// Holds a message's body while it is written; numbers are little-endian. Throws std::length_error when it is full.
class NetWriteBuffer {
public:
    explicit NetWriteBuffer(size_t capacity = 5120) : buff(capacity) {}
    NetWriteBuffer(const NetWriteBuffer&) = delete;
    NetWriteBuffer& operator=(const NetWriteBuffer&) = delete;

    /// The one shared writer, at its start. Main thread only.
    static NetWriteBuffer& CacheBuff();

    int32_t pos = 0;
    engine::Bytes buff;  // all of its room, whatever is written

    void Reset() { pos = 0; }
    /// All of the array, what was written and what follows.
    engine::ByteView Data() const { return buff; }
    int32_t Length() const { return pos; }
    /// Throws std::length_error when a script has moved the position out of the array.
    engine::ByteView Written() const;

    void WriteInt8(int8_t value) { Write(value); }
    void WriteUInt8(uint8_t value) { Write(value); }
    void WriteInt16(int16_t value) { Write(value); }
    void WriteUInt16(uint16_t value) { Write(value); }
    void WriteInt32(int32_t value) { Write(value); }
    void WriteUInt32(uint32_t value) { Write(value); }
    void WriteInt64(int64_t value) { Write(value); }
    void WriteUInt64(uint64_t value) { Write(value); }
    void WriteFloat(float value) { Write(value); }
    void WriteDouble(double value) { Write(value); }
    /// A field of n bytes, cut or filled with zeros; or, with n below 1, a 16-bit length, the text and a zero.
    void WriteString(std::string_view src, int32_t n);
    void WriteBytes(engine::ByteView src) { std::copy(src.begin(), src.end(), Take(src.size())); }

    static void Describe(engine::TypeBuilder<NetWriteBuffer>& type);

private:
    template <class T>
    void Write(T value) {
        std::memcpy(Take(sizeof(T)), &value, sizeof(T));
    }
    uint8_t* Take(size_t count);
    // For the scripts, whose bytes are texts.
    const engine::Bytes& GetBytes() const { return buff; }
    void WriteScriptBytes(const engine::Bytes& src) { WriteBytes(src); }
};

}  // namespace Orvex
