/*
 * Turns the server's byte stream into messages. Space moves the unread rest to the front and
 * offers the room behind it, Added counts what arrived, HasFrame tells whether a whole frame lies
 * at m_begin, and Take decodes it into a message. Take may be called only after HasFrame gave
 * true, since it uses the body's size without a check of its own.
 */
#include "client/net/PacketStream.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <stdexcept>

#include "client/core/LogMgr.h"
#include "client/net/PacketUtil.h"

namespace Orvex {

int64_t NowTicks() {
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
    return std::chrono::duration_cast<Ticks>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::span<uint8_t> PacketStream::Space() {
    // Once a read, not once a frame: by then at most a part of one is left.
    if (m_begin > 0) std::memmove(m_bytes.get(), m_bytes.get() + m_begin, Held());
    // Held is m_end - m_begin, so m_end must be set before m_begin becomes 0. With 100 and 130, 30
    // bytes move to the front and m_end becomes 30.
    m_end = Held();
    m_begin = 0;
    return {m_bytes.get() + m_end, Capacity - m_end};
}

bool PacketStream::HasFrame() const {
    if (Held() < PacketHeader::Length) return false;
    int32_t size = PacketHeader::Read({m_bytes.get() + m_begin, PacketHeader::Length}).BodySize;
    // The limit is 1048576 - 16 = 1048560. A larger frame could never lie whole in the buffer, and
    // the wait for its rest would not end.
    if (size < 0 || size > Capacity - PacketHeader::Length)
        throw std::runtime_error("a frame has a body of " + std::to_string(size) + " bytes");
    return Held() >= PacketHeader::Length + static_cast<size_t>(size);
}

bool PacketStream::Take(RecvBuffer& message) {
    uint8_t* frame = m_bytes.get() + m_begin;
    const PacketHeader header = PacketHeader::Read({frame, PacketHeader::Length});
    std::span<uint8_t> body{frame + PacketHeader::Length, static_cast<size_t>(header.BodySize)};
    m_begin += PacketHeader::Length + body.size();  // whatever comes of it: no frame is read twice

    const bool packed = header.GetCompressType() == PacketHeader::Lz4 && !body.empty();
    const int32_t length = packed ? header.GetUnCompressLength() : header.BodySize;
    if (length > RecvBuffer::Capacity) {
        LogMgr::ErrorLog("Message " + std::to_string(header.CMD) + " is skipped: " + std::to_string(length) + " bytes");
        return false;
    }
    message.cmd = header.CMD;
    message.tick = NowTicks();
    // Changes the bytes within the stream's own buffer, which is fine as m_begin has already
    // passed them.
    PacketUtil::Decrypt(body);
    if (packed) {
        m_plain.resize(RecvBuffer::Capacity);
        const int32_t size = PacketUtil::uncompress_lz4(body, {m_plain.data(), static_cast<size_t>(length)});
        // uncompress_lz4 gives 0 both for a failure and for a body that is really empty. An
        // announced length of 0 with a source of one byte counts as the latter.
        if (size == 0 && (length > 0 || body.size() > 1)) {  // LZ4 makes one byte of nothing
            LogMgr::ErrorLog("Message " + std::to_string(header.CMD) + " is skipped: its body is damaged");
            return false;
        }
        body = {m_plain.data(), static_cast<size_t>(size)};
    }
    message.SetLength(static_cast<int32_t>(body.size()));
    std::copy(body.begin(), body.end(), message.data.begin());
    return true;
}

}  // namespace Orvex
