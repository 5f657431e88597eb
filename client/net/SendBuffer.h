#pragma once

#include <array>

#include "client/core/RecyclePool.h"
#include "engine/io/Bytes.h"

namespace Orvex {

/// One frame to the server.
class SendBuffer final : public RecycleObject {
public:
    static constexpr int32_t HeaderSize = 4;  // id and index, which are scrambled with the body
    static constexpr int32_t COMPRESS_THRESHOLD = 128;

    /// Builds the frame. Throws std::length_error when the body doesn't fit, and std::runtime_error when it can't be
    /// compressed.
    void Init(int16_t cmd, int16_t index, engine::ByteView data);
    int32_t Length() const { return sendlen; }
    engine::ByteView Frame() const { return {msg.data(), static_cast<size_t>(sendlen)}; }

    void OnUse(const engine::Any&) override { sendlen = 0; }

private:
    std::array<uint8_t, 4096> msg;
    int32_t sendlen = 0;
};

}  // namespace Orvex
