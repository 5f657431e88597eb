#pragma once

#include "client/core/RecyclePool.h"
#include "engine/io/Bytes.h"

namespace Orvex {

/// One received message.
class RecvBuffer final : public RecycleObject {
public:
    static constexpr int32_t Capacity = 131072;  // the longest body

    int16_t cmd = 0;
    int32_t length = 0;
    int64_t tick = 0;    // steady clock in units of 100 ns, when the frame was decoded
    int32_t link = 0;    // which of the client's connections it came by
    engine::Bytes data;  // the body; may be longer

    /// What it takes while it waits, roughly.
    int64_t Weight() const { return length + 256; }
    engine::ByteView Body() const { return {data.data(), static_cast<size_t>(length)}; }
    void SetLength(int32_t value) {
        length = value;
        if (data.size() < static_cast<size_t>(value)) data.resize(static_cast<size_t>(value));
    }

    void OnUse(const engine::Any&) override {
        cmd = 0;
        length = 0;
        tick = 0;
    }
    /// Long messages are rare: waiting ones would hold their memory for nothing.
    void OnRecycle() override {
        if (data.capacity() > 4096) engine::Bytes().swap(data);  // an assignment would keep the memory
    }
};

}  // namespace Orvex
