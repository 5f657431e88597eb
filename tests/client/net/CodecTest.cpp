/*
 * Pins down the bytes that go over the wire: scrambling, checksum, frames and the fields inside
 * them. Expected bytes are worked out in the tests or written out by hand, and then read back, so
 * that two errors that cancel out are still found. PacketUtil holds the key for all callers, so
 * the fixture sets it before each test.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/PacketHeader.h"
#include "client/net/PacketUtil.h"
#include "client/net/SendBuffer.h"
#include "demo/GameFrames.h"

using namespace Orvex;

namespace {

class CodecTest : public testing::Test {
protected:
    CodecTest() {
        // The 30 values all differ, as 31 is odd and the sums are cut to a byte, so a wrong index
        // into the key shows.
        for (size_t i = 0; i < key.size(); ++i) key[i] = static_cast<uint8_t>(31 * i + 7);
        PacketUtil::SetEncryptKey(key);
    }
    std::array<uint8_t, 30> key;
};

engine::Bytes Counting(size_t size) {
    engine::Bytes bytes(size);
    std::iota(bytes.begin(), bytes.end(), uint8_t{1});
    return bytes;
}

}  // namespace

TEST_F(CodecTest, ScramblingFollowsItsRuleAndComesBack) {
    for (size_t length = 0; length < 100; ++length) {
        const engine::Bytes plain = Counting(length);
        engine::Bytes expected(length);
        // The bytes are turned round and the key starts at the length: for length 3 the first byte
        // is plain[2] ^ key[3]. Longer ones run past the key's end and start over.
        for (size_t i = 0; i < length; ++i) expected[i] = plain[length - 1 - i] ^ key[(length + i) % 30];
        engine::Bytes bytes = plain;
        PacketUtil::Encrypt(bytes);
        ASSERT_EQ(bytes, expected) << length;
        PacketUtil::Decrypt(bytes);
        ASSERT_EQ(bytes, plain) << length;
    }
}

TEST_F(CodecTest, TheChecksumMixesLengthSeedAndEachByte) {
    const engine::Bytes bytes{0, 29, 255};
    // Seed and length make 257, to which each byte is added to choose a key byte: 17, 16 and 2
    // here. The sum isn't cut to a byte first, which would turn 257 into 1. Without bytes nothing
    // is mixed, which leaves 0.
    EXPECT_EQ(PacketUtil::CheckSum(254, bytes), key[257 % 30] ^ key[(257 + 29) % 30] ^ key[(257 + 255) % 30]);
    EXPECT_EQ(PacketUtil::CheckSum(9, {}), 0);
}

TEST_F(CodecTest, FramesAreCompressedFrom129BytesOn) {
    struct Case {
        size_t body;
        int32_t word;
    };
    // The word is 0 for a plain body, whose frame is 16 bytes longer than it; else it carries the
    // size before compression, here 129.
    for (auto [size, word] : {Case{0, 0}, Case{128, 0}, Case{129, 0x02000000 | 129}}) {
        const engine::Bytes body(size, 'x');
        SendBuffer frame;
        frame.Init(1001, 9999, body);
        EXPECT_EQ(PacketHeader::Read(frame.Frame()).Compress, word);
        EXPECT_TRUE(word != 0 || frame.Length() == static_cast<int32_t>(16 + size));
        engine::Bytes stream(frame.Frame().begin(), frame.Frame().end());
        auto request = demo::TakeRequest(stream);
        ASSERT_TRUE(request);
        EXPECT_EQ(request->id, 1001);
        EXPECT_EQ(request->index, 9999);
        EXPECT_EQ(request->body, body);
        EXPECT_TRUE(stream.empty());
    }
}

TEST_F(CodecTest, ABodyThatFitsNoFrameIsRefused) {
    SendBuffer frame;
    EXPECT_NO_THROW(frame.Init(1, 1, engine::Bytes(4092, 'x')));
    // These bytes would shrink as well as the 4092 above, so the limit holds for the size before
    // compression. The noise below meets it and is refused because its packed form is too long.
    EXPECT_THROW(frame.Init(1, 1, engine::Bytes(4093, 'x')), std::length_error);
    engine::Bytes noise(4092);  // doesn't shrink
    uint32_t state = 1;
    for (uint8_t& byte : noise) byte = static_cast<uint8_t>((state = state * 1664525 + 1013904223) >> 24);
    EXPECT_THROW(frame.Init(1, 1, noise), std::length_error);
}

TEST_F(CodecTest, TextsHaveAFixedWidthOrALength) {
    struct Case {
        std::string text;
        int32_t width;
        std::string bytes, back;
    };
    // With a width the text is filled up with zeros or cut, without an end mark. Width 0 writes a
    // length of two bytes, low one first, then the letters and a zero that the length leaves out.
    // A byte that isn't UTF-8 is sent as it is and read as the replacement character.
    const Case cases[] = {{"abc", 8, {"abc\0\0\0\0\0", 8}, "abc"},
                          {"abcdefghij", 8, "abcdefgh", "abcdefgh"},
                          {"", 2, {"\0\0", 2}, ""},
                          {"abc", 0, {"\3\0abc\0", 6}, "abc"},
                          {"", 0, {"\0\0\0", 3}, ""},
                          {"a\xFF", 2, "a\xFF", "a\xEF\xBF\xBD"}};
    for (const Case& c : cases) {
        NetWriteBuffer out;
        std::fill(out.buff.begin(), out.buff.end(), uint8_t{9});  // of an earlier message
        out.WriteString(c.text, c.width);
        engine::ByteView written = out.Data().first(static_cast<size_t>(out.Length()));
        EXPECT_EQ(engine::AsText(written), c.bytes);
        NetReadBuffer in;
        in.Init(written, 0, out.Length());
        EXPECT_EQ(in.ReadString(c.width), c.back);
        EXPECT_EQ(in.Left(), 0);
    }
    // The last text of a message may end with its letters.
    const engine::Bytes message{1, 0, 'a', 0, 1, 0, 'b'};
    NetReadBuffer in;
    in.Init(message, 0, 7);
    EXPECT_EQ(in.ReadString(0) + in.ReadString(0), "ab");
    EXPECT_EQ(in.Left(), 0);
}

TEST_F(CodecTest, NothingIsReadOrWrittenBeyondTheEnd) {
    NetWriteBuffer out;
    EXPECT_THROW(out.WriteBytes(engine::Bytes(5121)), std::length_error);
    out.pos = 5119;
    EXPECT_THROW(out.WriteInt16(1), std::length_error);

    const engine::Bytes bytes{0xFF, 0xFF, 1, 2, 3, 4};
    NetReadBuffer in;
    in.Init(bytes, 7, 4);  // the index has no effect; two more bytes are of an earlier message
    EXPECT_EQ(in.ReadUInt16(), 65535);
    // Two of the four bytes are left, too few for this number. The failed read must not use them
    // up, as ReadBytes fetches 1 and 2 next and appends them to the list.
    EXPECT_THROW(in.ReadInt32(), ReadError);
    engine::Bytes list{8, 9};
    in.ReadBytes(list, 2);
    EXPECT_EQ(list, (engine::Bytes{8, 9, 1, 2}));
    EXPECT_THROW(in.ReadBytes(list, -1), ReadError);
}
