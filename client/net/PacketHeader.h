#pragma once

#include <cstdint>

#include "engine/io/Bytes.h"

namespace Orvex {

/// What precedes each message on the link, little-endian and without gaps.
struct PacketHeader {
    static constexpr int32_t Length = 16;
    static constexpr int16_t ClientSign = 21242;
    static constexpr uint8_t Lz4 = 2;

    int16_t HeaderSign = ClientSign;
    int32_t BodySize = 0;  // as it travels, after compression
    uint8_t RandSeed = 0;
    uint8_t CheckSum = 0;  // of the plain id, index and body
    int32_t Compress = 0;  // type in the top 8 bits, plain length below
    int16_t CMD = 0;
    int16_t Index = 0;

    uint8_t GetCompressType() const { return static_cast<uint8_t>(static_cast<uint32_t>(Compress) >> 24); }
    int32_t GetUnCompressLength() const { return Compress & 0xFFFFFF; }
    void SetCompressed(int32_t plainLength) { Compress = Lz4 << 24 | (plainLength & 0xFFFFFF); }

    static PacketHeader Read(engine::ByteView frame);
    void Write(std::span<uint8_t> frame) const;
};

}  // namespace Orvex
