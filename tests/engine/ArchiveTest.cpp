/*
 * Packs small archives in memory, reads them back and then damages them on purpose, to see that
 * the reader refuses what it can't trust before anything is written or reserved. TableField finds
 * the bytes to overwrite in the archive's central table, so that a test can forge what ZipWriter
 * wouldn't write. The LZ4 and LZMA functions are tried by themselves: LZ4 reports failure with an
 * empty optional, while LZMA and the archives throw std::runtime_error.
 */
#include "engine/io/Archive.h"

#include <gtest/gtest.h>

#include "tests/support/engine/TestFolder.h"

using namespace engine;

namespace {

Bytes Text(std::string_view text) { return Bytes(text.begin(), text.end()); }

/// Hard to pack, the same in every run.
Bytes Noise(size_t size) {
    Bytes bytes(size);
    uint32_t state = 1;
    // The product wraps at 32 bits, which unsigned numbers may do. The top byte is taken because
    // the low bits of such a sequence repeat soon. From state 1 the first byte is 1015568748 >> 24
    // = 60.
    for (uint8_t& byte : bytes) byte = static_cast<uint8_t>((state = state * 1664525 + 1013904223) >> 24);
    return bytes;
}

Bytes Zip(std::initializer_list<std::pair<std::string, Bytes>> files) {
    ZipWriter zip;
    for (auto& [name, bytes] : files) zip.Add(name, bytes);
    return zip.Finish();
}

/// The place of a field in the archive's table of its first entry.
size_t TableField(const Bytes& zip, size_t field) {
    // The signature that begins an entry of a zip's central table. Fields are counted from its
    // first byte; the contents packed before it must not contain these four bytes.
    constexpr std::string_view mark = "PK\1\2";
    return static_cast<size_t>(std::search(zip.begin(), zip.end(), mark.begin(), mark.end()) - zip.begin()) + field;
}

}  // namespace

TEST(ArchiveTest, FilesComeBackInTheirOrder) {
    ZipWriter writer;
    writer.AddFolder("ui");
    writer.Add("ui/b.txt", Text("second"));
    writer.Add("ui/a.bin", Noise(100000));
    // An empty file with a name beyond ASCII: both the name and the length of 0 have to survive.
    writer.Add("名.txt", {});
    Bytes bytes = writer.Finish();
    ZipReader zip(bytes);
    ASSERT_EQ(zip.Entries().size(), 4u);
    EXPECT_TRUE(zip.Entries()[0].isFolder);
    EXPECT_EQ(zip.Entries()[1].name, "ui/b.txt");
    EXPECT_EQ(zip.Entries()[2].size, 100000);
    EXPECT_EQ(zip.Read(1), Text("second"));
    EXPECT_EQ(zip.Read(*zip.Find("ui/a.bin")), Noise(100000));
    EXPECT_EQ(zip.Read(*zip.Find("名.txt")), Bytes());
    EXPECT_EQ(zip.Find("ui/c"), std::nullopt);
    // Equal input must give equal bytes.
    EXPECT_EQ(Zip({{"a", Text("same")}}), Zip({{"a", Text("same")}}));
    EXPECT_TRUE(ZipReader(Zip({})).Entries().empty());
}

TEST(ArchiveTest, UnpackingAsksWhatIsWantedAndChecksBeforeItWrites) {
    TestFolder folder;
    files::Write(folder.Path("packet.zip"), Zip({{"ui/a", Text("one")}, {"ui/b", Text("two")}, {"c", Text("three")}}));
    ZipReader zip(folder.Path("packet.zip"));
    std::string checked;
    // The first function chooses, the second sees the bytes of a chosen entry before they are
    // written. "ui/b" is left out of both the check and the folder.
    zip.Unpack(
        folder.Path("out"), [](const ZipEntry& entry) { return entry.name != "ui/b"; },
        [&](const ZipEntry& entry, ByteView bytes) { checked += entry.name + "=" + std::string(AsText(bytes)) + " "; });
    EXPECT_EQ(checked, "ui/a=one c=three ");
    EXPECT_EQ(files::List(folder.Path("out")), (std::vector<std::string>{"c", "ui/a"}));
    auto refuse = [](const ZipEntry&, ByteView) { throw std::runtime_error("wrong digest"); };
    EXPECT_THROW(zip.Unpack(folder.Path("none"), {}, refuse), std::runtime_error);
    // The check threw at the first entry, so not even the folder was made.
    EXPECT_FALSE(files::Exists(folder.Path("none")));
}

TEST(ArchiveTest, NothingIsUnpackedFromAnArchiveThatLeadsOutOfItsFolder) {
    TestFolder folder;
    for (const char* name : {"../evil", "/tmp/evil", "a/../../e", "a\\evil.t", "C:/evil1"}) {
        // The good entry stands first: if names were checked one by one while unpacking, it would
        // be on the disk by the time the bad one is met, and the last line of this test would find
        // the folder.
        ZipReader zip(Zip({{"good", Text("good")}, {name, Text("evil")}}));
        EXPECT_THROW(zip.Unpack(folder.Path("in")), std::runtime_error) << name;
    }
    Bytes link = Zip({{"link", Text("/etc")}});
    // The upper byte of the version field names the system, and 3 means that the upper half of the
    // attributes is a Unix file mode.
    link[TableField(link, 5)] = 3;  // made on Unix
    // 0120000 is the type of a symbolic link and 0777 its permissions. The field is little-endian,
    // so the bytes become 00 00 FF A1.
    uint32_t mode = 0120777u << 16;
    for (size_t i = 0; i < 4; ++i) link[TableField(link, 38 + i)] = static_cast<uint8_t>(mode >> (8 * i));
    ZipReader zip(link);
    EXPECT_TRUE(zip.Entries()[0].isLink);
    EXPECT_THROW(zip.Unpack(folder.Path("in")), std::runtime_error);
    EXPECT_FALSE(files::Exists(folder.Path("in")));
}

TEST(ArchiveTest, DamagedArchivesThrowAndReserveNothingOnTheirWord) {
    EXPECT_THROW(ZipReader(Text("no archive")), std::runtime_error);
    EXPECT_THROW(ZipReader(Text("")), std::runtime_error);
    EXPECT_THROW(ZipReader(std::string("/no/such/file")), std::runtime_error);

    Bytes good = Zip({{"file", Text("twelve bytes, or a few more")}});
    // The record that closes an archive takes 22 bytes without a comment, so cutting 30 removes it
    // and a bit of the table too.
    Bytes cut(good.begin(), good.end() - 30);
    EXPECT_THROW(ZipReader{cut}, std::runtime_error);
    Bytes huge = good;
    // The field for the unpacked size now says 0x7FFFFFFF, almost 2 GiB, for a file of 27 bytes.
    // The constructor must refuse that, before a buffer of this size is asked for.
    for (size_t i = 0; i < 4; ++i) huge[TableField(huge, 24 + i)] = i == 3 ? 0x7F : 0xFF;
    EXPECT_THROW(ZipReader{huge}, std::runtime_error);

    // Each single byte may be wrong: what is read is then refused or, where the byte says nothing of the data, right.
    for (size_t at = 0; at < good.size(); ++at) {
        Bytes damaged = good;
        // Flips four bits, so the byte differs from before whatever it was. Another kind of
        // exception, such as one for lack of memory, isn't caught and fails the test.
        damaged[at] ^= 0x55;
        try {
            ZipReader zip(damaged);
            for (size_t i = 0; i < zip.Entries().size(); ++i)
                EXPECT_EQ(AsText(zip.Read(i)), "twelve bytes, or a few more") << "byte " << at;
        } catch (const std::runtime_error&) {
        }
    }
}

TEST(ArchiveTest, Lz4BlocksStayWithinTheirBounds) {
    std::string text;
    for (int i = 0; i < 300; ++i) text += "the same again, ";
    Bytes packed(Lz4Bound(text.size()));
    auto size = CompressLz4(AsBytes(text), packed);
    ASSERT_TRUE(size);
    EXPECT_LT(*size, 100u);
    // The buffer had room for the worst case; the decompressor takes the whole of its input for
    // data, so the unused rest has to go.
    packed.resize(*size);
    Bytes unpacked(text.size());
    EXPECT_EQ(DecompressLz4(packed, unpacked), text.size());
    EXPECT_EQ(AsText(unpacked), text);
    // One byte too little room, and then three bytes too little input, must be noticed instead of
    // written or read past the end.
    EXPECT_EQ(DecompressLz4(packed, std::span(unpacked).first(text.size() - 1)), std::nullopt);
    EXPECT_EQ(DecompressLz4(ByteView(packed).first(*size - 3), unpacked), std::nullopt);
    Bytes small(10);
    EXPECT_EQ(CompressLz4(Noise(1000), small), std::nullopt);
}

TEST(ArchiveTest, LzmaTellsTheLengthInItsHead) {
    for (const Bytes& plain : {Bytes(), Text("a few words"), Noise(100000), Bytes(1000000, 7)}) {
        Bytes packed = CompressLzma(plain);
        uint64_t length = 0;
        // The head of this format has one byte of settings, four for the dictionary and then the
        // length in eight, lowest byte first.
        for (size_t i = 0; i < 8; ++i) length |= uint64_t{packed.at(5 + i)} << (8 * i);
        EXPECT_EQ(length, plain.size());
        EXPECT_EQ(DecompressLzma(packed), plain);
        // For an empty input, the size less one below would wrap round to the largest number.
        if (plain.empty()) continue;
        EXPECT_EQ(DecompressLzma(packed, plain.size()), plain);
        EXPECT_THROW(DecompressLzma(packed, plain.size() - 1), std::runtime_error);
        EXPECT_THROW(DecompressLzma(ByteView(packed).first(packed.size() - 8)), std::runtime_error);
    }
    EXPECT_THROW(DecompressLzma(Text("neither of the two formats")), std::runtime_error);
    EXPECT_THROW(DecompressLzma({}), std::runtime_error);
    // The dictionary that the head asks for is out of all proportion.
    Bytes greedy = CompressLzma(Text("a few words"));
    // The highest byte of the dictionary's size, which makes it 2 GiB at least.
    greedy[4] = 0x80;
    EXPECT_THROW(DecompressLzma(greedy), std::runtime_error);
}
