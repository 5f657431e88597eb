/*
 * Packs messages into frames for the client and takes the client's frames apart. An outgoing body
 * is compressed if it is long, then encrypted and put behind its header. An incoming frame has its
 * id and index encrypted as well, and its checksum is compared after decryption. Nothing is kept
 * between calls: the caller owns the stream and calls TakeRequest until it returns nothing.
 */
#include "demo/GameFrames.h"

#include <stdexcept>

#include "client/net/NetUtils.h"
#include "client/net/PacketHeader.h"
#include "client/net/PacketUtil.h"
#include "client/net/SendBuffer.h"

namespace demo {

using Orvex::NetUtils;
using Orvex::PacketHeader;
using Orvex::PacketUtil;

engine::Bytes MakeFrame(int16_t id, engine::ByteView body) {
    PacketHeader header;
    header.CMD = id;
    engine::Bytes travels(body.begin(), body.end());
    if (body.size() > Orvex::SendBuffer::COMPRESS_THRESHOLD) {
        header.SetCompressed(static_cast<int32_t>(body.size()));
        travels = PacketUtil::compress_lz4(body);
    }
    PacketUtil::Encrypt(travels);
    // The size counts the bytes that travel, so it is set after compression and encryption.
    header.BodySize = static_cast<int32_t>(travels.size());
    engine::Bytes frame(PacketHeader::Length);
    header.Write(frame);
    frame.insert(frame.end(), travels.begin(), travels.end());
    return frame;
}

// A batch starts with two 16-bit numbers: the length of what follows these four bytes, and the
// count of messages. Each message adds its id, its size and its body. A body of 3 bytes put into
// an empty batch gives 11 bytes, with length 7 and count 1.
void AppendToBatch(engine::Bytes& batch, int16_t id, engine::ByteView body) {
    batch.resize(std::max<size_t>(batch.size(), 4));
    const size_t at = batch.size();
    batch.resize(at + 4);
    NetUtils::WriteUInt16(batch, at, static_cast<uint16_t>(id));
    NetUtils::WriteUInt16(batch, at + 2, static_cast<uint16_t>(body.size()));
    batch.insert(batch.end(), body.begin(), body.end());
    NetUtils::WriteUInt16(batch, 0, static_cast<uint16_t>(batch.size() - 4));
    NetUtils::WriteUInt16(batch, 2, static_cast<uint16_t>(NetUtils::Read<uint16_t>(batch, 2) + 1));
}

std::optional<Request> TakeRequest(engine::Bytes& stream) {
    if (stream.size() < PacketHeader::Length) return std::nullopt;
    const PacketHeader header = PacketHeader::Read(stream);
    constexpr int32_t longest = 4096;  // of a client's frame
    // Sign and lengths are checked before the wait for the rest, so a bad header fails at once.
    if (header.HeaderSign != PacketHeader::ClientSign) throw std::runtime_error("a frame has a wrong sign");
    if (header.BodySize < 0 || header.BodySize > longest || header.GetUnCompressLength() > longest)
        throw std::runtime_error("a frame is too long");
    const auto end = PacketHeader::Length + static_cast<size_t>(header.BodySize);
    if (stream.size() < end) return std::nullopt;

    // Id and index are scrambled together with a plain body, but apart from a compressed one.
    constexpr size_t begin = PacketHeader::Length - Orvex::SendBuffer::HeaderSize;
    engine::Bytes plain(stream.begin() + begin, stream.begin() + static_cast<ptrdiff_t>(end));
    stream.erase(stream.begin(), stream.begin() + static_cast<ptrdiff_t>(end));
    if (header.GetCompressType() == PacketHeader::Lz4) {
        engine::Bytes packed(plain.begin() + 4, plain.end());
        // Id and index keep the first four bytes, and the body is unpacked behind them to the
        // length that the header names.
        plain.resize(4 + static_cast<size_t>(header.GetUnCompressLength()));
        PacketUtil::Decrypt({plain.data(), 4});
        PacketUtil::Decrypt(packed);
        PacketUtil::uncompress_lz4(packed, std::span(plain).subspan(4));
    } else {
        PacketUtil::Decrypt(plain);
    }
    if (PacketUtil::CheckSum(header.RandSeed, plain) != header.CheckSum)
        throw std::runtime_error("a frame has a wrong checksum");
    return Request{
        NetUtils::Read<int16_t>(plain, 0), NetUtils::Read<int16_t>(plain, 2), {plain.begin() + 4, plain.end()}};
}

}  // namespace demo
