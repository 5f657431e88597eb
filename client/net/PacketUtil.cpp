/*
 * Holds the byte-level steps between a plain message and a frame: scrambling, checksum, LZ4 and
 * the layout of the header. Scrambling reverses a region and XORs it with a table of 30 bytes,
 * starting at an entry that depends on the region's length. The checksum looks up the same table,
 * so SetEncryptKey has to run before either is used. The table is shared by all threads without a
 * lock.
 */
#include "client/net/PacketUtil.h"

#include <lz4.h>

#include <algorithm>
#include <bit>
#include <cstring>

#include "client/core/LogMgr.h"
#include "client/net/NetUtils.h"
#include "client/net/PacketHeader.h"

namespace Orvex {

namespace {

constexpr size_t keys = 30;

// The table again and again: eight bytes can be read from any place of it, and a checksum's key needs no division.
std::array<uint8_t, 320> repeatedKey{};

// Byte i of the region with entry (length + i) of the table.
void MixKey(std::span<uint8_t> region) {
    // A region of 40 bytes starts at entry 40 % 30 = 10. The blocks then use the entries from 10,
    // 18, 26, 4 (34 - 30) and 12 on.
    size_t key = region.size() % keys, i = 0;
    for (; i + 8 <= region.size(); i += 8, key += 8) {
        // Keeps key below 30, so a block reads no further than entry 37. The tail below needs no
        // such step, as its few bytes stay well within the repeated table.
        if (key >= keys) key -= keys;
        uint64_t bytes, mask;
        std::memcpy(&bytes, &region[i], 8);
        std::memcpy(&mask, &repeatedKey[key], 8);
        bytes ^= mask;
        std::memcpy(&region[i], &bytes, 8);
    }
    for (; i < region.size(); ++i, ++key) region[i] ^= repeatedKey[key];
}

// std::reverse swaps single bytes.
void Reverse(std::span<uint8_t> region) {
    uint8_t *front = region.data(), *back = front + region.size();
    // At least 16 bytes must be left, or the two blocks of 8 would overlap. Of 20 bytes, 0 to 7
    // change places with 12 to 19, each block turned round by the byte swap, and std::reverse does
    // the 4 in the middle.
    for (; back - front >= 16; front += 8) {
        back -= 8;
        uint64_t a, b;
        std::memcpy(&a, front, 8);
        std::memcpy(&b, back, 8);
        a = __builtin_bswap64(a);
        b = __builtin_bswap64(b);
        std::memcpy(front, &b, 8);
        std::memcpy(back, &a, 8);
    }
    std::reverse(front, back);
}

}  // namespace

std::span<const uint8_t, 30> PacketUtil::EncryptKey() { return std::span(repeatedKey).first<keys>(); }

void PacketUtil::SetEncryptKey(const std::array<uint8_t, 30>& table) {
    // Threads of a running link may be reading the same values.
    if (std::ranges::equal(table, EncryptKey())) return;
    // The length must stay at least 285: CheckSum starts at entry 29 at most and adds a byte of up
    // to 255.
    for (size_t i = 0; i < repeatedKey.size(); ++i) repeatedKey[i] = table[i % keys];
}

uint8_t PacketUtil::CheckSum(uint8_t randSeed, engine::ByteView buffer) {
    // With 10 bytes and a seed of 25 the key starts at 35 % 30 = 5. A byte of 200 then takes entry
    // 205, which is entry 25 of the table.
    const uint8_t* key = &repeatedKey[(buffer.size() + randSeed) % keys];
    uint8_t sum = 0;
    for (uint8_t byte : buffer) sum ^= key[byte];
    return sum;
}

void PacketUtil::Encrypt(std::span<uint8_t> region) {
    Reverse(region);
    MixKey(region);
}

// Undoes the steps of Encrypt in the opposite order; the XOR is its own inverse. The region must
// be exactly one that was encrypted as a whole, since its length picks the key and its ends are
// swapped.
void PacketUtil::Decrypt(std::span<uint8_t> region) {
    MixKey(region);
    Reverse(region);
}

engine::Bytes PacketUtil::compress_lz4(engine::ByteView source) {
    const int length = static_cast<int>(source.size());
    // The bound is LZ4's worst case, so data that can't be made smaller still fits. The result is
    // cut to its real size afterwards.
    engine::Bytes result(static_cast<size_t>(LZ4_compressBound(length)));
    int size = LZ4_compress_default(reinterpret_cast<const char*>(source.data()),
                                    reinterpret_cast<char*>(result.data()), length, static_cast<int>(result.size()));
    if (size <= 0) LogMgr::ErrorLog("LZ4 can't compress " + std::to_string(source.size()) + " bytes");
    result.resize(static_cast<size_t>(std::max(size, 0)));
    return result;
}

int32_t PacketUtil::uncompress_lz4(engine::ByteView source, std::span<uint8_t> dest) {
    int size = LZ4_decompress_safe(reinterpret_cast<const char*>(source.data()), reinterpret_cast<char*>(dest.data()),
                                   static_cast<int>(source.size()), static_cast<int>(dest.size()));
    if (size < 0)
        LogMgr::ErrorLog("LZ4 can't decompress " + std::to_string(source.size()) + " bytes into " +
                         std::to_string(dest.size()));
    // LZ4 reports damage as a negative number. It becomes 0 here, which a block that holds nothing
    // gives too, so the caller has to tell them apart.
    return std::max(size, 0);
}

// The frame must hold at least 16 bytes, as the single bytes are read without a check. The fields
// follow each other without gaps, hence the numbers at fixed offsets and no copy of the whole
// struct.
PacketHeader PacketHeader::Read(engine::ByteView frame) {
    PacketHeader header;
    header.HeaderSign = NetUtils::Read<int16_t>(frame, 0);
    header.BodySize = NetUtils::Read<int32_t>(frame, 2);
    header.RandSeed = frame[6];
    header.CheckSum = frame[7];
    header.Compress = NetUtils::Read<int32_t>(frame, 8);
    header.CMD = NetUtils::Read<int16_t>(frame, 12);
    header.Index = NetUtils::Read<int16_t>(frame, 14);
    return header;
}

void PacketHeader::Write(std::span<uint8_t> frame) const {
    // The casts keep the bits: an id of -1 travels as 0xFFFF.
    NetUtils::WriteUInt16(frame, 0, static_cast<uint16_t>(HeaderSign));
    NetUtils::WriteUInt32(frame, 2, static_cast<uint32_t>(BodySize));
    frame[6] = RandSeed;
    frame[7] = CheckSum;
    NetUtils::WriteUInt32(frame, 8, static_cast<uint32_t>(Compress));
    NetUtils::WriteUInt16(frame, 12, static_cast<uint16_t>(CMD));
    NetUtils::WriteUInt16(frame, 14, static_cast<uint16_t>(Index));
}

}  // namespace Orvex
