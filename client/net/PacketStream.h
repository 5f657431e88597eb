#pragma once

#include <memory>

#include "client/net/PacketHeader.h"
#include "client/net/RecvBuffer.h"

namespace Orvex {

/// Cuts what the server sends into frames and decodes them.
///
///     stream.Added(socket.Receive(stream.Space(), 1));
///     while (stream.HasFrame()) if (stream.Take(message)) ...
class PacketStream {
public:
    static constexpr int32_t Capacity = 1048576;

    /// Where the next bytes go; never empty once all frames are taken.
    std::span<uint8_t> Space();
    void Added(size_t count) { m_end += count; }

    /// Throws std::runtime_error when the next frame has an impossible size: nothing behind it can be read.
    bool HasFrame() const;
    /// Steps over the frame. False, with a line in the log, when it is damaged or too long.
    bool Take(RecvBuffer& message);

private:
    size_t Held() const { return m_end - m_begin; }

    std::unique_ptr<uint8_t[]> m_bytes = std::make_unique<uint8_t[]>(Capacity);
    size_t m_begin = 0, m_end = 0;  // of the bytes that are held
    engine::Bytes m_plain;          // a message takes what came out of it, not what was announced
};

/// Steady clock in units of 100 ns.
int64_t NowTicks();

}  // namespace Orvex
