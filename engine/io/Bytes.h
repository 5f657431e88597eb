/*
 * Gives the byte types that other code passes around: a growing vector, a view that owns nothing,
 * and a buffer from malloc that is freed on destruction. The casts at the end switch between text
 * and bytes without copying, so their results last only as long as the memory behind them.
 */
#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <new>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

using Bytes = std::vector<uint8_t>;
using ByteView = std::span<const uint8_t>;

/// Bytes in the memory of a C library that made them, kept without a copy.
class HeldBytes {
public:
    HeldBytes() = default;
    /// All zero.
    explicit HeldBytes(size_t size) : m_bytes(static_cast<uint8_t*>(std::calloc(size, 1))), m_size(size) {
        if (!m_bytes) throw std::bad_alloc();
    }
    /// Out of malloc, which frees them.
    HeldBytes(uint8_t* bytes, size_t size) : m_bytes(bytes), m_size(size) {}
    // The size must move along with the pointer: a source left with its old size would report
    // bytes at a null address.
    HeldBytes(HeldBytes&& other) noexcept : m_bytes(std::move(other.m_bytes)), m_size(std::exchange(other.m_size, 0)) {}
    HeldBytes& operator=(HeldBytes&& other) noexcept {
        m_bytes = std::move(other.m_bytes);
        m_size = std::exchange(other.m_size, 0);
        return *this;
    }

    uint8_t* data() const { return m_bytes.get(); }
    size_t size() const { return m_size; }
    bool empty() const { return m_size == 0; }
    uint8_t* begin() const { return data(); }
    uint8_t* end() const { return data() + m_size; }

private:
    // Memory from malloc or calloc must go back through free, not delete.
    struct Free {
        void operator()(uint8_t* bytes) const { std::free(bytes); }
    };
    std::unique_ptr<uint8_t, Free> m_bytes;
    size_t m_size = 0;
};

inline ByteView AsBytes(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }
inline std::string_view AsText(ByteView bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

}  // namespace engine
