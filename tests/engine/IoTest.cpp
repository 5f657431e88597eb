/*
 * Checks the reading and writing of files, XML, CSV, pictures and settings, with real files in a
 * test folder and with texts in memory. Several tests go there and back, writing a value and
 * reading it again, and others hand in damaged or oversized data that has to be refused. The
 * settings fixture plays several runs of the program within one test: each run makes a new world
 * over the same folder, so what a later run finds has come through the file.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "engine/io/Csv.h"
#include "engine/io/Files.h"
#include "engine/io/Photo.h"
#include "engine/io/Settings.h"
#include "engine/io/Xml.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

TEST(FilesTest, OneWriterAndManyReadersAt64BitOffsets) {
    TestFolder folder;
    std::string path = folder.Path("packets/base.zip");
    // Beyond 4,294,967,296, where 32 bits end: an offset cut to 32 bits would write at
    // 705,032,704, and the size below would be wrong.
    int64_t far = 5'000'000'000;
    {
        files::Writer writer(path);
        ASSERT_TRUE(writer);
        // While one writer has the file, a second is refused, yet readers still get in.
        EXPECT_FALSE(files::Writer(path));
        EXPECT_TRUE(writer.Write(0, AsBytes("begin")));
        EXPECT_EQ(files::ReadText(path), "begin");
        EXPECT_TRUE(writer.Write(far, AsBytes("end")));
        EXPECT_EQ(writer.Size(), far + 3);
        // Cuts the file back to the five bytes of "begin".
        EXPECT_TRUE(writer.SetSize(5));
    }
    // The end of the block has let go of the file. Opening it again keeps what is in it, so its
    // size is still 5.
    files::Writer later(path);
    ASSERT_TRUE(later);
    EXPECT_EQ(later.Size(), 5);
    EXPECT_FALSE(files::Writer(folder.Path()));
}

TEST(FilesTest, NamesFromOutsideAreChecked) {
    for (const char* good : {"a", "a/b.c", "a..b/c...", "名/x", "."}) EXPECT_TRUE(files::IsInside(good)) << good;
    // Two dots are refused as a whole part of the path, even in "a/../b", which would end up
    // inside; within a name, as in "a..b", they are fine. Backslash, colon and line break are
    // refused wherever the tests run.
    for (const char* bad : {"", "/a", "..", "a/..", "a/../b", "..\\a", "c:a", "a\nb"})
        EXPECT_FALSE(files::IsInside(bad)) << bad;
    EXPECT_TRUE(files::IsPlainName("Face_01-b"));
    for (const char* bad : {"", "a/b", "a.b", "a b", "名"}) EXPECT_FALSE(files::IsPlainName(bad)) << bad;
}

TEST(FilesTest, TheDiskIsLeftToOthersToo) {
    const std::string folder = std::filesystem::temp_directory_path();
    EXPECT_TRUE(files::HasRoom(folder, 1));
    const auto left = static_cast<int64_t>(std::filesystem::space(folder).available);
    // This much would still fit, with a million bytes to spare. HasRoom refuses it because it
    // keeps a reserve, so a plain comparison with the free space wouldn't do.
    EXPECT_FALSE(files::HasRoom(folder, left - 1'000'000));
}

TEST(XmlTest, ReadsRowsByPathAndAttribute) {
    auto document = XmlDocument::Parse(
        "\uFEFF"
        R"(<?xml version="1.0" encoding="utf-8"?>
<root><!-- a note --><row id="3" name="Üben &amp; mehr"/><row id="03"/>
  <scene/><scene><actor>first <b>bold</b></actor><actor/></scene></root>)");
    XmlNode root = document.Find("root");
    // Two rows and two scenes: neither the note nor the white space between elements counts as a
    // child.
    ASSERT_EQ(root.Children().size(), 4u);
    EXPECT_EQ(root.Find("row").Attribute("name"), "Üben & mehr");
    EXPECT_FALSE(root.Find("row").HasAttribute("level"));
    EXPECT_EQ(root.Find("row").Attribute("level"), "");
    // The first scene is empty, so the search has to go on to the second one and can't stop at the
    // first match of each part.
    EXPECT_EQ(root.Find("scene/actor").InnerText(), "first bold");
    EXPECT_EQ(document.FindAll("root/scene/actor").size(), 2u);
    EXPECT_EQ(root.Find("scene/actor").Parent().Parent(), root);
    EXPECT_FALSE(root.Find("scene/missing"));
    EXPECT_FALSE(root.Parent());
    // None reads as empty, all the way down.
    EXPECT_EQ(root.Find("missing").Find("more").Attribute("x"), "");
    EXPECT_TRUE(XmlDocument().Find("root").Children().empty());
}

TEST(XmlTest, EditedDocumentsAreWrittenWithoutWhatWasTakenOut) {
    XmlNode kept;
    std::string text;
    {
        auto document = XmlDocument::Make("root");
        XmlNode root = document.Find("root");
        XmlNode row = document.NewElement("row");
        row.SetAttribute("id", "\"1\" < 2");
        // A new element belongs to the document but isn't written until it is appended somewhere.
        EXPECT_EQ(document.Text().find("row"), std::string::npos);
        root.Append(row);
        root.Append(document.NewElement("other"));
        row.SetText("text & more");
        // The root already holds the row, so this would close a circle that no walk over the tree
        // could leave.
        EXPECT_THROW(row.Append(root), std::invalid_argument);
        kept = root.Find("other");
        kept.Remove();
        EXPECT_EQ(root.Children().size(), 1u);
        text = document.Text();
    }
    // The document is gone by now, and the node was taken out of it before that; a node has to
    // stay readable for as long as somebody holds it.
    EXPECT_EQ(kept.Name(), "other");
    EXPECT_EQ(text,
              "<?xml version=\"1.0\" encoding=\"utf-8\" standalone=\"yes\"?>\n<root>\n"
              "  <row id=\"&quot;1&quot; &lt; 2\">text &amp; more</row>\n</root>\n");
    EXPECT_EQ(XmlDocument::Parse(text).Find("root/row").Attribute("id"), "\"1\" < 2");
}

TEST(XmlTest, AFaultyTextSaysWhere) {
    try {
        XmlDocument::Parse("<root>\n<row></root>");
        FAIL();
    } catch (const std::runtime_error& e) {
        EXPECT_NE(std::string(e.what()).find("line 2"), std::string::npos) << e.what();
    }
    EXPECT_THROW(XmlDocument::Parse(""), std::runtime_error);
    std::string deep;
    // The text is well formed, but 200 elements within one another are more than the parser
    // accepts.
    for (int i = 0; i < 200; ++i) deep = "<row>" + deep + "</row>";
    EXPECT_THROW(XmlDocument::Parse(deep), std::runtime_error) << "who reads it couldn't follow";
}

TEST(CsvTest, ReadsOneRecord) {
    using Values = std::vector<std::string>;
    // The record ends at the line break, "\r" included, and "=" has no meaning of its own.
    EXPECT_EQ(ReadCsvRecord("a=1,b=x=y,,c\r\nnext"), (Values{"a=1", "b=x=y", "", "c"}));
    EXPECT_EQ(ReadCsvRecord("\"one, \"\"two\"\"\nthree\",4"), (Values{"one, \"two\"\nthree", "4"}));
    // An empty text is one empty value, not a record without values.
    EXPECT_EQ(ReadCsvRecord(""), (Values{""}));
    // The ",x" behind each value shows that its quoting ends where it should and doesn't swallow
    // the next value.
    for (const char* value : {"plain", "a,b", "say \"no\"", "two\nlines", ""})
        EXPECT_EQ(ReadCsvRecord(CsvValue(value) + ",x"), (Values{value, "x"}));
}

TEST(PngTest, PixelsComeBackAndDamageIsRefused) {
    PngImage image{3, 2, {}};
    // 3 x 2 pixels of four bytes each make 24.
    for (uint8_t i = 0; i < 24; ++i) image.pixels.push_back(static_cast<uint8_t>(i * 10));
    Bytes data = EncodePng(image);
    auto read = DecodePicture(data);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->width, 3);
    EXPECT_EQ(read->height, 2);
    EXPECT_EQ(read->pixels, image.pixels);
    // The last 12 bytes are the closing IEND chunk, which holds no pixels, so the cuts tried here
    // stop short of it.
    for (size_t length = 0; length < data.size() - 12; ++length)
        EXPECT_FALSE(DecodePicture(ByteView(data).first(length))) << length;
    Bytes huge = data;
    // Width and height are big-endian numbers at bytes 16 and 20. 0x30 in their second byte adds
    // 3,145,728 to each, and the picture has to be refused for it.
    huge[17] = huge[21] = 0x30;  // 3,145,731 pixels wide
    EXPECT_FALSE(DecodePicture(huge));
    // 23 bytes no longer match the width and height.
    image.pixels.pop_back();
    EXPECT_THROW(EncodePng(image), std::invalid_argument);
}

class SettingsTest : public testing::Test {
protected:
    std::string File() { return folder.Path("Settings.json"); }
    /// A run of the program, which ends with the call's return.
    void Run(const std::function<void(Settings&)>& use) {
        ListeningLog log;
        // The folder has to be set before the world is made, so that the settings are looked for
        // in it.
        files::SetDataFolder(folder.Path() + "/");
        World world;
        use(Settings::Current());
        // Counted while the world still stands, so what is logged during its end isn't included.
        errors = log.Count({"settings"});
    }

    TestFolder folder;
    int errors = 0;
};

TEST_F(SettingsTest, ValuesOutliveTheProgram) {
    // Nobody calls Save() here: the end of the run has to write the values.
    Run([](Settings& settings) {
        EXPECT_EQ(settings.GetInt("set_sound", 1), 1);
        settings.SetInt("set_sound", 0);
        settings.SetFloat("keep", 0.1f);
        // A whole number has to come back as a float too, however it is written in the file.
        settings.SetFloat("whole", 2);
        settings.SetText("7_CHAT", "多谢 \xFF\n");
        settings.SetInt("old", 1);
        settings.Delete("old");
    });
    Run([](Settings& settings) {
        EXPECT_EQ(settings.GetInt("set_sound", 1), 0);
        EXPECT_EQ(settings.GetFloat("keep"), 0.1f);
        EXPECT_EQ(settings.GetFloat("whole"), 2.0f);
        // Only the first seven bytes are compared, two characters of three bytes and a space, as
        // the \xFF behind them is no valid UTF-8.
        EXPECT_EQ(settings.GetText("7_CHAT").substr(0, 7), "多谢 ");
        // A value of another type reads as the fallback.
        EXPECT_EQ(settings.GetText("set_sound", "none"), "none");
        EXPECT_FALSE(settings.Has("old"));
    });
    EXPECT_EQ(errors, 0);
}

TEST_F(SettingsTest, AWriteThatIsCutOffLeavesTheSettingsOfBefore) {
    Run([](Settings& settings) { settings.SetInt("level", 5); });
    Run([&](Settings& settings) {
        EXPECT_EQ(settings.GetInt("level"), 5);
        std::string before = *files::ReadText(File());
        settings.SetInt("level", 6);
        // The disk takes three bytes.
        std::signal(SIGXFSZ, SIG_IGN);
        // The soft limit alone is lowered, so the old one can be put back. Past it a write raises
        // SIGXFSZ, which would end the process if it weren't ignored; ignored, it makes the write
        // fail instead.
        rlimit limit{};
        getrlimit(RLIMIT_FSIZE, &limit);
        rlimit tiny{3, limit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &tiny);
        bool saved = settings.Save();
        // The limit holds for the whole process, so it is lifted before anything else is written.
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_FALSE(saved);
        EXPECT_EQ(files::ReadText(File()), before);
    });
    EXPECT_EQ(errors, 1);
    Run([](Settings& settings) {
        // The failed Save() left the 6 in memory, and the end of that run wrote it.
        EXPECT_EQ(settings.GetInt("level"), 6);
        // 16 << 20 is 16,777,216 bytes, too much for Save(). The text is deleted again so that the
        // end of the run can store the rest.
        settings.SetText("long", std::string(size_t{16} << 20, 'a'));
        EXPECT_FALSE(settings.Save());
        settings.Delete("long");
    });
    EXPECT_EQ(errors, 1) << "too much to store";
    files::WriteText(File(), "damaged");
    // A file that can't be read counts as one error, and the fallbacks apply.
    Run([](Settings& settings) { EXPECT_EQ(settings.GetInt("level", 1), 1); });
    EXPECT_EQ(errors, 1);
}
