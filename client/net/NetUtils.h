/*
 * Copies numbers and byte runs to and from any place in an array, after At has checked that the
 * whole range lies inside. The bytes are taken as they lie in memory, so the little-endian order
 * rests on the machine's own.
 */
#pragma once

#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>

namespace Orvex {

/// Little-endian numbers at a place in an array. What lies outside throws std::out_of_range.
struct NetUtils {
    static void CopyTo(std::span<const uint8_t> src, size_t srcindex, std::span<uint8_t> dst, size_t dstindex,
                       size_t len) {
        // memmove, so the two ranges may overlap.
        std::memmove(At(dst, dstindex, len), At(src, srcindex, len), len);
    }
    static void WriteUInt16(std::span<uint8_t> src, size_t index, uint16_t value) { Write(src, index, value); }
    static void WriteUInt32(std::span<uint8_t> src, size_t index, uint32_t value) { Write(src, index, value); }
    static void WriteUInt64(std::span<uint8_t> src, size_t index, uint64_t value) { Write(src, index, value); }
    static void WriteFloat(std::span<uint8_t> src, size_t index, float value) { Write(src, index, value); }
    static void WriteDouble(std::span<uint8_t> src, size_t index, double value) { Write(src, index, value); }

    template <class T>
    static T Read(std::span<const uint8_t> src, size_t index) {
        T value;
        // A cast pointer would need an aligned place, and the packet header has a 32-bit number at
        // offset 2.
        std::memcpy(&value, At(src, index, sizeof(T)), sizeof(T));
        return value;
    }

private:
    template <class T>
    static void Write(std::span<uint8_t> dst, size_t index, T value) {
        std::memcpy(At(dst, index, sizeof(T)), &value, sizeof(T));
    }
    template <class Byte>
    static Byte* At(std::span<Byte> bytes, size_t index, size_t count) {
        // Subtracts instead of adding, because index + count could wrap around. With 16 bytes,
        // index 14 and count 4, 4 > 2 throws.
        if (index > bytes.size() || count > bytes.size() - index) throw std::out_of_range("outside of the array");
        return bytes.data() + index;
    }
};

}  // namespace Orvex
