#pragma once

#include <array>
#include <cstdint>

#include "engine/io/Bytes.h"

namespace Orvex {

/// Scrambling, checksum and compression of the messages on the link.
struct PacketUtil {
    /// The scrambling table, which the server must share. Set before anything travels.
    static std::span<const uint8_t, 30> EncryptKey();
    static void SetEncryptKey(const std::array<uint8_t, 30>& table);

    static uint8_t CheckSum(uint8_t randSeed, engine::ByteView buffer);
    /// In place, keyed by the region's length.
    static void Encrypt(std::span<uint8_t> region);
    static void Decrypt(std::span<uint8_t> region);

    /// One LZ4 block; none, with a line in the log, when it fails.
    static engine::Bytes compress_lz4(engine::ByteView source);
    /// How many bytes came out; 0, with a line in the log, when the source is damaged or the destination too small.
    static int32_t uncompress_lz4(engine::ByteView source, std::span<uint8_t> dest);
};

}  // namespace Orvex
