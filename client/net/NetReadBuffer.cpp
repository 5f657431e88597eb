/*
 * Reads numbers, texts and runs of bytes one after another from a message's body. The reads go
 * through Take, which checks what is left, moves pos and gives a pointer into buff. Init or
 * InitWithBytes comes before the first read, because Reset leaves nothing that could be read.
 * Scripts use the same reader through Describe, but hand over byte arrays that it keeps in m_own,
 * where C++ callers lend a view.
 */
#include "client/net/NetReadBuffer.h"

#include <bit>

#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

static_assert(std::endian::native == std::endian::little, "numbers are copied as they lie in memory");

ReadError::ReadError(int64_t wanted, int64_t held)
    : std::runtime_error("the message ends too early: " + std::to_string(wanted) + " bytes wanted, " +
                         std::to_string(held) + " held") {}

// What is no UTF-8 becomes replacement characters.
static std::string ToText(const uint8_t* bytes, size_t length) {
    return engine::FromUtf16(engine::ToUtf16(engine::AsText({bytes, length})));
}

NetReadBuffer& NetReadBuffer::CacheBuff() {
    static NetReadBuffer shared;
    shared.Reset();
    return shared;
}

void NetReadBuffer::Reset() {
    pos = maxpos = 0;
    buff = {};
}

void NetReadBuffer::Init(engine::ByteView data, int32_t, int32_t len) {
    buff = data;
    pos = 0;
    maxpos = len;
}

// With n = 8 and a field of "abc", a zero and four more bytes, the result is "abc" while pos moves
// by 8, so the next field is found whatever the text's length. A field without a zero gives all n
// bytes.
std::string NetReadBuffer::ReadString(int32_t n) {
    if (n > 0) {
        const uint8_t* field = Take(n);
        return ToText(field, static_cast<size_t>(std::find(field, field + n, 0) - field));
    }
    const uint16_t length = ReadUInt16();
    const uint8_t* text = Take(length);
    if (Left() > 0) ++pos;  // some servers leave it out at a message's end
    return ToText(text, length);
}

// Take throws before the insert, so dest is unchanged when the message is too short.
void NetReadBuffer::ReadBytes(engine::Bytes& dest, int64_t len) {
    const uint8_t* bytes = Take(len);
    dest.insert(dest.end(), bytes, bytes + len);
}

void NetReadBuffer::SetBytes(engine::Bytes data) {
    // Moved first, so that the view points into m_own and not into the parameter, which ends with
    // the call. pos and maxpos stay as they are: after CacheBuff nothing can be read until maxpos
    // is set too.
    m_own = std::move(data);
    buff = m_own;
}

void NetReadBuffer::InitWithBytes(engine::Bytes data, int32_t index, int32_t len) {
    m_own = std::move(data);
    Init(m_own, index, len);
}

engine::Bytes NetReadBuffer::ReadSomeBytes(int32_t len) {
    engine::Bytes bytes;
    ReadBytes(bytes, len);
    return bytes;
}

void NetReadBuffer::Describe(engine::TypeBuilder<NetReadBuffer>& type) {
    type.Property<&NetReadBuffer::CacheBuff>()
        .Property<&NetReadBuffer::pos>()
        .Property<&NetReadBuffer::maxpos>()
        .Property<&NetReadBuffer::GetBytes, &NetReadBuffer::SetBytes>("buff")
        .Method<&NetReadBuffer::Reset>()
        .Method<&NetReadBuffer::InitWithBytes>("Init")
        .Method<&NetReadBuffer::ReadInt8>()
        .Method<&NetReadBuffer::ReadUInt8>()
        .Method<&NetReadBuffer::ReadInt16>()
        .Method<&NetReadBuffer::ReadUInt16>()
        .Method<&NetReadBuffer::ReadInt32>()
        .Method<&NetReadBuffer::ReadUInt32>()
        .Method<&NetReadBuffer::ReadInt64>()
        .Method<&NetReadBuffer::ReadUInt64>()
        .Method<&NetReadBuffer::ReadFloat>()
        .Method<&NetReadBuffer::ReadDouble>()
        .Method<&NetReadBuffer::ReadString>()
        .Method<&NetReadBuffer::ReadSomeBytes>("ReadBytes");
}

}  // namespace Orvex
