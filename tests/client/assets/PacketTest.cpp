/*
 * Checks the parts an update is built from: the list of packets in its binary and text forms, the
 * choice of a packet for a bundle, the sums for progress, and the archive, digest and list tools.
 * Packets are made in memory, then saved to a temporary folder and read back. Much of the weight
 * lies on bad input, where a damaged list, row or archive has to be refused as a whole rather than
 * used in part.
 */
#include <gtest/gtest.h>

#include "client/assets/update/ABPacket.h"
#include "client/assets/update/ABSizeCalc.h"
#include "client/assets/update/ABStateMgr.h"
#include "client/assets/update/CompTools.h"
#include "client/assets/update/JsonTool.h"
#include "client/assets/update/ListFiles.h"
#include "engine/io/Archive.h"
#include "tests/support/engine/TestWorld.h"

using namespace Orvex;
using engine::AsBytes;
using engine::Bytes;

namespace {

class PacketTest : public testing::Test, public TestWorld {
protected:
    static ABPacketDataPtr Packet(int version, int level, int id, std::vector<std::string> files = {},
                                  int64_t size = 0) {
        auto packet = std::make_shared<ABPacketData>(version, level, id);
        packet->AddFile(files);
        packet->UpdatePacketSize(size);
        return packet;
    }
    // Joins the names in the order of the list, so one comparison covers order, number and naming.
    static std::string Names(const ABPacket& list) {
        std::string names;
        for (auto& packet : list.GetPacketData()) names += packet->PacketName + " ";
        return names;
    }
    std::string Folder() { return dataFolder.Path() + "/"; }
};

}  // namespace

TEST_F(PacketTest, TheNewestVersionComesFirst) {
    ABPacket list(Folder());
    // Higher versions come first; within a version the lower level leads, then the lower id.
    // Version 0 is named "base", the others "update".
    list.UpdatePacketData({Packet(0, 1, 1), Packet(0, 0, 1), Packet(3, 0, 2)});
    list.AppendPacketData(Packet(3, 0, 1));
    // The same packet once more: it is reported and not added.
    list.AppendPacketData(Packet(3, 0, 1));
    EXPECT_EQ(Names(list), "update-3-0-1.zip update-3-0-2.zip base-0-0-1.zip base-0-1-1.zip ");
    EXPECT_EQ(log.Count({"Append same abPacket data,check version"}), 1);
}

TEST_F(PacketTest, BothFormsOfTheListKeepEverything) {
    ABPacket list(Folder());
    // The size 5 << 32 doesn't fit into 32 bits, and one path isn't ASCII. Sorting moves the
    // packet without files to place 1 and the large one to place 2, which the checks below rely
    // on.
    list.UpdatePacketData(
        {Packet(3, 0, 1, {"ui/a", "ui/b"}, 2048), Packet(0, 2, 7, {"日本"}, int64_t{5} << 32), Packet(0, 0, 1)});
    EXPECT_EQ(ABPacket::DataConvertString(*list.GetPacketData()[0]),
              "Version:3;Level:0;PacketId:1;PacketSize:2048;Files:ui/a,ui/b;");
    list.SaveDataToBytes();
    list.SaveDataToText();
    // Count, then version, level, id, size, number of files, length and text of the first.
    Bytes bytes = *engine::files::Read(list.BytesFilePath());
    // Numbers are stored with the lowest byte first: 2048 is 0, 8 and six zeros. A path is
    // preceded by its length in two bytes.
    EXPECT_EQ(Bytes(bytes.begin(), bytes.begin() + 38),
              (Bytes{3, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0,   1,   0,   0,   0, 0, 8,   0,
                     0, 0, 0, 0, 0, 2, 0, 0, 0, 4, 0, 'u', 'i', '/', 'a', 4, 0, 'u', 'i'}));
    for (bool text : {false, true}) {
        ABPacket again(Folder());
        text ? again.LoadDataFromText() : again.LoadDataFromBytes();
        EXPECT_EQ(Names(again), Names(list));
        EXPECT_EQ(again.GetPacketData()[0]->Files, (std::vector<std::string>{"ui/a", "ui/b"}));
        EXPECT_EQ(again.GetPacketData()[2]->PacketSize, int64_t{5} << 32);
        // An empty list of paths is one empty path as text.
        EXPECT_EQ(again.GetPacketData()[1]->FileCount(), text ? 1 : 0);
    }
    // A list that was never saved is read as an empty one, without an exception.
    ABPacket none(Folder() + "none/");
    none.LoadDataFromBytes();
    EXPECT_TRUE(none.GetPacketData().empty());
}

TEST_F(PacketTest, ADamagedListIsRefusedWhole) {
    ABPacket list(Folder());
    list.UpdatePacketData({Packet(3, 0, 1, {"ui/a"}, 2048)});
    list.SaveDataToBytes();
    const Bytes good = *engine::files::Read(list.BytesFilePath());
    // Cuts the list at each possible length, from nothing to one byte short; there is no point at
    // which a part passes for a whole.
    for (size_t length = 0; length < good.size(); ++length)
        EXPECT_THROW(ABPacket::ParseBytesData(engine::ByteView(good).first(length)), std::runtime_error);
    // Packets, size, files and the length of a path that the bytes can't hold.
    for (size_t at : {3, 23, 27, 29}) {
        Bytes bad = good;
        bad[at] = 0x7F;
        EXPECT_THROW(ABPacket::ParseBytesData(bad), std::runtime_error) << at;
    }
    for (const char* line : {"", "Version:1;Level:0", "Version:x;Level:0;PacketId:1;PacketSize:1;Files:a;"})
        EXPECT_THROW(ABPacket::ParseTextData(line), std::runtime_error) << line;
}

TEST_F(PacketTest, ABundleComesFromItsNewestPacket) {
    auto& states = ABStateMgr::Instance();
    // As the comparison walks: from the base content up.
    for (auto& packet : {Packet(0, 0, 1, {"a", "b"}), Packet(3, 1, 1, {"a", "c"}), Packet(3, 0, 1, {"c"})})
        states.AddConfig(packet);
    EXPECT_EQ(states.GetABFileName("a"), "update-3-1-1.zip");
    EXPECT_EQ(states.GetABFileName("b"), "base-0-0-1.zip");
    EXPECT_EQ(states.GetABFileName("c"), "update-3-0-1.zip");
    EXPECT_EQ(states.GetABFileName("d"), "");
    EXPECT_EQ(states.GetState("base-0-0-1.zip"), FileState::NONE);
    EXPECT_EQ(states.GetConfig("none"), nullptr);
}

TEST_F(PacketTest, PhasesAreCountedApart) {
    auto& sizes = ABSizeCalc::Instance();
    // Levels 0 and 2 fall into the first phase and level 1 into the one in the background.
    for (auto& packet : {Packet(0, 0, 5, {}, 5000), Packet(7, 2, 1, {}, 0), Packet(0, 1, 5, {}, 3145728)})
        sizes.AddPacket(packet);
    EXPECT_TRUE(sizes.SetCurrentType(DownLoadType::FIRST_PHASE));
    EXPECT_EQ(sizes.TotalNum, 2);
    // 5000 bytes are about 0.005 megabytes, shown as 0.01 and not as nothing.
    EXPECT_EQ(sizes.AllFileSize(), "0.01");
    EXPECT_TRUE(sizes.SetCurrentType(DownLoadType::BACKGROUND_PHASE));
    EXPECT_EQ(sizes.AllFileSize(), "3.00");
    // Half of the 3145728 bytes, so 1.50 of 3.00 megabytes.
    sizes.OnAssetDownLoad(*Packet(0, 1, 5, {}, 1572864));
    EXPECT_EQ(sizes.CurrentDownLoadFileSize(), "1.50");
    sizes.Clear();
    // A phase without packets can't be chosen.
    EXPECT_FALSE(sizes.SetCurrentType(DownLoadType::BACKGROUND_PHASE));
}

TEST_F(PacketTest, ListsOfRowsKeepTheirForm) {
    EXPECT_EQ(JsonHelper::ToJson(std::vector<ABConfigSimple>{{"a.zip", 1}}),
              R"({"Items":[{"FileName":"a.zip","state":1}]})");
    std::string list =
        R"({"Items":[{"RelativePath":"a","MD5Value":"F0","FileSize":5000000000,"Build":2,"Depends":["b"]}]})";
    auto rows = JsonHelper::FromJson<AssetBundleConfig>(list);
    EXPECT_EQ(rows[0].FileSize, 5000000000);
    // Writing gives the very text that was read, including the order of the keys and a size beyond
    // 32 bits.
    EXPECT_EQ(JsonHelper::ToJson(rows), list);
    // In turn: no text, a list as the root, no Items, a row without a path, a size that isn't
    // whole, and a path that leads out of the folder.
    for (const char* bad :
         {"", "[]", "{}", R"({"Items":[{"FileSize":1}]})", R"({"Items":[{"RelativePath":"a","FileSize":1.5}]})",
          R"({"Items":[{"RelativePath":"../a"}]})"})
        EXPECT_THROW(JsonHelper::FromJson<AssetBundleConfig>(bad), std::runtime_error) << bad;
}

TEST_F(PacketTest, ArchivesAndDigestsGoThereAndBack) {
    engine::files::WriteText(Folder() + "a.txt", "one");
    engine::files::WriteText(Folder() + "b.txt", "two");
    // The second list holds the folder inside the archive for each file: a.txt goes to "x/a.txt"
    // and b.txt to the top.
    ZipCompTool::CompressFiles({Folder() + "a.txt", Folder() + "b.txt"}, {"x/", ""}, Folder() + "c.zip");
    ZipCompTool::UncompressToDir(Folder() + "c.zip", Folder() + "out", false);
    EXPECT_EQ(engine::files::ReadText(Folder() + "out/x/a.txt"), "one");
    // A file that is already there stays as it is, unless the last argument asks for it to be
    // replaced.
    engine::files::WriteText(Folder() + "out/b.txt", "mine");
    ZipCompTool::UncompressToDir(Folder() + "c.zip", Folder() + "out", false);
    EXPECT_EQ(engine::files::ReadText(Folder() + "out/b.txt"), "mine");
    ZipCompTool::UncompressToDir(Folder() + "c.zip", Folder() + "out", true);
    EXPECT_EQ(engine::files::ReadText(Folder() + "out/b.txt"), "two");

    Bytes three{1, 2, 3};
    EXPECT_EQ(engine::ZipReader(ZipCompTool::CompressBytes(three)).Entries()[0].name, "main.bytes");
    EXPECT_EQ(ZipCompTool::UncompressBytes(ZipCompTool::CompressBytes(three)), three);
    Bytes packed = LZMACompTool::CompressBytes(three);
    // A byte of other data in front shows that the offset is respected: from 1 the data unpacks,
    // from 2 its beginning is missing.
    packed.insert(packed.begin(), 9);
    EXPECT_EQ(LZMACompTool::UncompressBytes(packed, 1, packed.size() - 1), three);
    EXPECT_THROW(LZMACompTool::UncompressBytes(packed, 2, packed.size() - 1), std::runtime_error);
    EXPECT_EQ(MD5SumTool::GetMD5("abc"), "900150983CD24FB0D6963F7D28E17F72");
    // Digests are taken of ASCII text, in which a letter outside it becomes a question mark.
    // Different names may therefore share a digest.
    EXPECT_EQ(MD5SumTool::GetMD5("é"), MD5SumTool::GetMD5("?"));
}

TEST_F(PacketTest, APacketCantWriteOutsideItsFolder) {
    // A step upwards, an absolute path, a backslash, and steps upwards hidden behind a folder.
    for (const char* name : {"../evil", "/tmp/evil", "a\\b", "x/../../evil"}) {
        engine::ZipWriter zip;
        // The harmless entry comes first, and still the folder must stay empty: the names have to
        // be checked before anything is written.
        zip.Add("good", {1});
        zip.Add(name, {1});
        engine::files::Write(Folder() + "p.zip", zip.Finish());
        try {
            ZipCompTool::UncompressToDirEx(Folder(), "p.zip", Folder() + "out/", ABStateMgr::Instance());
            // Reached only if the archive was accepted.
            ADD_FAILURE() << name;
        } catch (const ZipException& e) {
            EXPECT_EQ(e.Code, 1);
            EXPECT_EQ(std::string(e.what()), "ZipException Code:1 String:" + e.Excep);
        }
        EXPECT_TRUE(engine::files::List(Folder() + "out").empty());
    }
}

TEST_F(PacketTest, SmallListFilesOfTheToolsAreReadAndWritten) {
    std::string csv = Folder() + "values";
    EXPECT_TRUE(CSVTool::LoadCSVDict(csv).empty());
    CSVTool::SaveCSV(csv, "a", "1");
    // The value holds an equals sign itself, so an entry is split at the first one only.
    CSVTool::SaveCSV(csv, "b", "x=y");
    EXPECT_EQ(engine::files::ReadText(csv), "a=1,b=x=y");
    // Commas part the entries, yet this one belongs to the value; the piece behind it has no
    // equals sign and so is no entry of its own.
    CSVTool::SaveCSV(csv, "a", "2, or 3");
    using Values = std::map<std::string, std::string>;
    EXPECT_EQ(CSVTool::LoadCSVDict(csv), (Values{{"a", "2, or 3"}, {"b", "x=y"}}));

    std::string xml = Folder() + "lists/bundles.xml";
    // With true a missing file gives no list; with false an empty one is created on disk.
    EXPECT_FALSE(XMLTool::LoadAllABConfig(xml, true));
    EXPECT_TRUE(XMLTool::LoadAllABConfig(xml, false)->empty());
    EXPECT_EQ(engine::files::ReadText(xml), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Root>\n</Root>");
    AssetBundleConfig a{.RelativePath = "a", .MD5Value = "F", .FileSize = 1},
        b{.RelativePath = "b", .FileSize = 5000000000};
    XMLTool::SaveABConfig(xml, {a, b});
    a.Build = 7;
    // Saving merges by path: b stays although it isn't passed, and a is replaced and moves behind
    // it, hence the order checked below.
    XMLTool::SaveABConfig(xml, {a});
    auto rows = *XMLTool::LoadAllABConfig(xml, true);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].FileSize, 5000000000);
    EXPECT_EQ(rows[1].Build, 7);
    // A name with a slash can't be an XML element. It is refused before the file is touched, so
    // both rows are still there.
    EXPECT_THROW(XMLTool::SaveABConfig(xml, {{.RelativePath = "ui/a"}}), std::invalid_argument);
    EXPECT_EQ(XMLTool::LoadAllABConfig(xml, true)->size(), 2u);
    // XML that breaks off is logged and gives an empty list, not an exception.
    engine::files::WriteText(xml, "<Root><a");
    EXPECT_TRUE(XMLTool::LoadAllABConfig(xml, true)->empty());
    EXPECT_EQ(log.Count({"Read xml error: recreate" + xml}), 1);
}
