#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>

#include "engine/io/Bytes.h"

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

/// A message ended before what was to be read.
struct ReadError : std::runtime_error {
    ReadError(int64_t wanted, int64_t held);
};

/// Reads a message's body; numbers are little-endian. What lies beyond its end is never given.
class NetReadBuffer {
public:
    NetReadBuffer() = default;
    NetReadBuffer(const NetReadBuffer&) = delete;
    NetReadBuffer& operator=(const NetReadBuffer&) = delete;

    /// The one shared reader, emptied. Main thread only: one message is read completely before the next asks for it.
    static NetReadBuffer& CacheBuff();

    int32_t pos = 0;
    int32_t maxpos = 0;     // readable bytes
    engine::ByteView buff;  // the caller's, not kept alive

    void Reset();
    /// Reads from the start of the data whatever the index.
    void Init(engine::ByteView data, int32_t index, int32_t len);
    /// The same, and keeps them.
    void InitWithBytes(engine::Bytes data, int32_t index, int32_t len);

    int8_t ReadInt8() { return Read<int8_t>(); }
    uint8_t ReadUInt8() { return Read<uint8_t>(); }
    int16_t ReadInt16() { return Read<int16_t>(); }
    uint16_t ReadUInt16() { return Read<uint16_t>(); }
    int32_t ReadInt32() { return Read<int32_t>(); }
    uint32_t ReadUInt32() { return Read<uint32_t>(); }
    int64_t ReadInt64() { return Read<int64_t>(); }
    uint64_t ReadUInt64() { return Read<uint64_t>(); }
    float ReadFloat() { return Read<float>(); }
    double ReadDouble() { return Read<double>(); }
    /// A field of n bytes up to its first zero byte; or, with n below 1, a 16-bit length, the text and a byte that is
    /// skipped.
    std::string ReadString(int32_t n);
    /// Fills it.
    void ReadBytes(std::span<uint8_t> dest) { std::copy_n(Take(std::ssize(dest)), dest.size(), dest.data()); }
    /// Appends so many.
    void ReadBytes(engine::Bytes& dest, int64_t len);

    int64_t Left() const { return std::min<int64_t>(maxpos, std::ssize(buff)) - pos; }
    /// Steps over so many bytes; gives where they begin. Throws ReadError when there are fewer.
    const uint8_t* Take(int64_t count) {
        if (count < 0 || pos < 0 || count > Left()) [[unlikely]]
            throw ReadError(count, Left());
        const uint8_t* taken = buff.data() + pos;
        pos += static_cast<int32_t>(count);
        return taken;
    }

    static void Describe(engine::TypeBuilder<NetReadBuffer>& type);

private:
    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof(T)), sizeof(T));
        return value;
    }
    // For the scripts, whose bytes are texts.
    void SetBytes(engine::Bytes data);
    engine::Bytes GetBytes() const { return {buff.begin(), buff.end()}; }
    engine::Bytes ReadSomeBytes(int32_t len);

    engine::Bytes m_own;  // what a script gave
};

}  // namespace Orvex
