/*
 * Builds one complete frame in msg from an id, an index and a body. The plain bytes are put
 * together on the stack and summed, then the body is compressed if it is long, and all is
 * scrambled and copied behind the header's first fields. sendlen tells how much of msg is the
 * frame.
 */
#include "client/net/SendBuffer.h"

#include <algorithm>
#include <random>
#include <stdexcept>

#include "client/core/LogMgr.h"
#include "client/net/NetUtils.h"
#include "client/net/PacketHeader.h"
#include "client/net/PacketUtil.h"

namespace Orvex {

void SendBuffer::Init(int16_t cmd, int16_t index, engine::ByteView data) {
    static std::minstd_rand random{std::random_device()()};
    std::array<uint8_t, 4096> plain;  // id, index and body
    const size_t plainSize = HeaderSize + data.size();
    if (plainSize > plain.size())
        throw std::length_error("message " + std::to_string(cmd) + " has " + std::to_string(data.size()) + " bytes");
    NetUtils::WriteUInt16(plain, 0, static_cast<uint16_t>(cmd));
    NetUtils::WriteUInt16(plain, 2, static_cast<uint16_t>(index));
    std::copy(data.begin(), data.end(), plain.begin() + HeaderSize);

    PacketHeader header;
    header.RandSeed = static_cast<uint8_t>(std::uniform_int_distribution(0, 254)(random));
    // Must come before compression and scrambling, which both change what it covers.
    header.CheckSum = PacketUtil::CheckSum(header.RandSeed, {plain.data(), plainSize});
    size_t bodySize = data.size();
    if (data.size() > COMPRESS_THRESHOLD) {
        engine::Bytes packed = PacketUtil::compress_lz4(data);
        if (packed.empty()) throw std::runtime_error("message " + std::to_string(cmd) + " can't be compressed");
        bodySize = packed.size();
        if (PacketHeader::Length + bodySize > msg.size())
            throw std::length_error("message " + std::to_string(cmd) + " is too long for a frame");
        // Scrambled as two regions here, but as one in the other branch. The key and the reversal
        // depend on a region's length, so a reader has to split the bytes in the same way.
        PacketUtil::Encrypt({plain.data(), HeaderSize});
        PacketUtil::Encrypt(packed);
        std::copy(packed.begin(), packed.end(), plain.begin() + HeaderSize);
        LogMgr::Log("#### compress: {0}", cmd);
        header.SetCompressed(static_cast<int32_t>(data.size()));
    } else {
        PacketUtil::Encrypt({plain.data(), plainSize});
    }

    // Counts the body alone, without id and index.
    header.BodySize = static_cast<int32_t>(bodySize);
    // Before the copy, which has to replace the zeros that this writes for id and index.
    header.Write(msg);
    // Over the header's own id and index.
    std::copy_n(plain.begin(), HeaderSize + bodySize, msg.begin() + PacketHeader::Length - HeaderSize);
    // An uncompressed body of 100 bytes gives 116.
    sendlen = static_cast<int32_t>(PacketHeader::Length + bodySize);
}

}  // namespace Orvex
