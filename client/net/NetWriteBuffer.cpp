/*
 * Builds a message's body in an array of fixed size. The writes reserve their room with Take,
 * which moves pos or throws, and Written gives the part before pos. Because pos is open to
 * scripts, both check it anew instead of relying on earlier writes.
 */
#include "client/net/NetWriteBuffer.h"

#include <stdexcept>

#include "engine/core/Describe.h"

namespace Orvex {

NetWriteBuffer& NetWriteBuffer::CacheBuff() {
    static NetWriteBuffer shared;
    // Sets just pos back. Bytes of the last message stay in buff until they are overwritten, so a
    // body has to be taken by Written or Length, not by Data alone.
    shared.Reset();
    return shared;
}

engine::ByteView NetWriteBuffer::Written() const {
    if (pos < 0 || static_cast<size_t>(pos) > buff.size())
        throw std::length_error("a message can't have " + std::to_string(pos) + " bytes");
    return Data().first(static_cast<size_t>(pos));
}

uint8_t* NetWriteBuffer::Take(size_t count) {
    // count is compared first, so that the subtraction can't wrap. With 5120 bytes, pos 5118 and
    // count 4, 5118 > 5116 throws, and pos stays where it was.
    if (pos < 0 || count > buff.size() || static_cast<size_t>(pos) > buff.size() - count)
        throw std::length_error("a message is longer than " + std::to_string(buff.size()) + " bytes");
    uint8_t* taken = buff.data() + pos;
    pos += static_cast<int32_t>(count);
    return taken;
}

void NetWriteBuffer::WriteString(std::string_view src, int32_t n) {
    if (n > 0) {
        auto width = static_cast<size_t>(n);
        uint8_t* field = Take(width);
        src = src.substr(0, width);
        // With n = 8, "abc" gives three letters and five zeros. A text of n bytes or more fills
        // the field and leaves no zero at its end.
        std::fill(std::copy(src.begin(), src.end(), field), field + width, uint8_t{0});
        return;
    }
    // The length does not count the closing zero: "abc" takes 2 + 3 + 1 = 6 bytes.
    WriteUInt16(static_cast<uint16_t>(src.size()));
    WriteBytes(engine::AsBytes(src));
    WriteUInt8(0);
}

void NetWriteBuffer::Describe(engine::TypeBuilder<NetWriteBuffer>& type) {
    type.Property<&NetWriteBuffer::CacheBuff>()
        .Property<&NetWriteBuffer::pos>()
        .Property<&NetWriteBuffer::GetBytes>("buff")
        .Property<&NetWriteBuffer::GetBytes>("Data")
        .Property<&NetWriteBuffer::Length>()
        .Method<&NetWriteBuffer::Reset>()
        .Method<&NetWriteBuffer::WriteInt8>()
        .Method<&NetWriteBuffer::WriteUInt8>()
        .Method<&NetWriteBuffer::WriteInt16>()
        .Method<&NetWriteBuffer::WriteUInt16>()
        .Method<&NetWriteBuffer::WriteInt32>()
        .Method<&NetWriteBuffer::WriteUInt32>()
        .Method<&NetWriteBuffer::WriteInt64>()
        .Method<&NetWriteBuffer::WriteUInt64>()
        .Method<&NetWriteBuffer::WriteFloat>()
        .Method<&NetWriteBuffer::WriteDouble>()
        .Method<&NetWriteBuffer::WriteString>()
        .Method<&NetWriteBuffer::WriteScriptBytes>("WriteBytes");
}

}  // namespace Orvex
