/*
 * Builds labels and checks the meshes, sizes and carets that come out of them. Label puts a text
 * on the screen with a Stream beside it, which copies the vertices while there are still six for
 * each unit of the string; Glyph can therefore find a character by its index. Units are those of
 * UTF-16, so in plain ASCII text a byte offset serves as well. Changes made after Label reach the
 * vertices with the next Frame or RebuildNow, while preferred sizes follow at once.
 */
#include "engine/ui/Text.h"

#include <gtest/gtest.h>

#include "engine/text/Format.h"
#include "tests/support/engine/TestUi.h"

using namespace engine;

namespace {

/// Sees the triangles of all characters; what is empty isn't drawn later.
struct Stream : MeshModifier {
    std::vector<UiVertex> seen;
    void ModifyMesh(std::vector<UiVertex>& mesh) override { seen = mesh; }
};

class TextTest : public testing::Test, public TestUi {
protected:
    Text& Label(std::string text, float width = 400) {
        auto& label = Add<Text>("label", {0, 0, width, 200});
        label.text = std::move(text);
        // The Stream has to be there before the rebuild, or it sees nothing of it.
        label.Owner().Add<Stream>();
        label.RebuildNow();
        return label;
    }
    static const std::vector<UiVertex>& All(const Text& label) { return label.Owner().Get<Stream>()->seen; }
    struct Box {
        // Starts inside out, so that the first vertex sets both corners.
        Vec2 min{1e9f}, max{-1e9f};
        uint32_t color = 0;
        float Height() const { return max.y - min.y; }
        // True for a unit that has its six vertices but shows nothing, such as a letter of a tag.
        bool IsPoint() const { return min == max; }
    };
    /// What the six vertices of a unit of the string cover.
    static Box Glyph(const Text& label, size_t unit) {
        Box box;
        // Unit 2 has the vertices 12 to 17. A unit beyond the mesh makes at() throw, and the
        // colour kept is that of the last of the six.
        for (size_t i = unit * 6; i < unit * 6 + 6; ++i) {
            const UiVertex& vertex = All(label).at(i);
            box.min = glm::min(box.min, Vec2(vertex.position));
            box.max = glm::max(box.max, Vec2(vertex.position));
            box.color = vertex.color;
        }
        return box;
    }
};

}  // namespace

TEST_F(TextTest, EveryUnitOfTheStringHasSixVertices) {
    // A character beyond 16 bits counts as two units, like the one between a and z, and a broken
    // byte as one. Tags count in full: 15 + 1 + 8 = 24.
    const std::pair<const char*, size_t> cases[] = {
        {"", 0},
        {"ab", 2},
        {"a b\n", 4},
        {"剑身", 2},
        {"한글", 2},
        {"a\xF0\xA0\x80\x80z", 4},
        {"<color=#FF0000>a</color>", 24},
        {"a\xFF", 2},
    };
    for (auto& [text, units] : cases) EXPECT_EQ(All(Label(text)).size(), units * 6) << text;
    EXPECT_EQ(All(Label("<size=4>█</size>")).size() / 6, 16u);
}

TEST_F(TextTest, AGlyphBeginsAtItsUpperLeftCornerAndRunsClockwise) {
    Text& label = Label("M");
    // Two triangles: 0, 1, 2 run from the upper left over the upper right to the lower right
    // corner, and 3, 4, 5 from there over the lower left back to the start.
    auto& v = All(label);
    EXPECT_EQ(v[0].position.x, v[4].position.x);
    EXPECT_EQ(v[0].position.y, v[1].position.y);
    EXPECT_GT(v[1].position.x, v[0].position.x);
    EXPECT_GT(v[0].position.y, v[4].position.y);
    EXPECT_EQ(v[2].position, v[3].position);
    EXPECT_EQ(v[0].position, v[5].position);
    EXPECT_GT(v[0].uv.x, 0);
    EXPECT_GT(v[0].uv.y, v[4].uv.y);
}

TEST_F(TextTest, TagsChangeColourAndSizeOfWhatTheyEnclose) {
    Text& label = Label("M<size=40>M</size><color=#FF8000>M</color><color=#00FF0080>M</color>M");
    label.color = {1, 1, 1, 1};
    // The length of what stands before a letter is the index of that letter. From the end, the
    // last M is at size - 1 and the one before it at size - 10, as </color> takes eight units.
    size_t big = std::string("M<size=40>").size(), orange = std::string("M<size=40>M</size><color=#FF8000>").size();
    EXPECT_NEAR(Glyph(label, big).Height(), 2 * Glyph(label, 0).Height(), 5);
    // Colours are packed as red, green, blue and alpha, from the highest byte down.
    EXPECT_EQ(Glyph(label, orange).color, 0xFF8000FF);
    EXPECT_EQ(Glyph(label, label.text.size() - 10).color, 0x00FF0080u);
    EXPECT_EQ(Glyph(label, label.text.size() - 1).color, 0xFFFFFFFF);
    EXPECT_TRUE(Glyph(label, 3).IsPoint());
    // The label's alpha multiplies that of the tag: 255 * 0.5 = 127.5, which is rounded up to
    // 0x80.
    label.color.a = 0.5f;
    Frame();
    EXPECT_EQ(Glyph(label, orange).color, 0xFF800080u);
}

TEST_F(TextTest, TagsWithoutPartnerOrSenseAreText) {
    const char* cases[] = {"<color=#FF0000>a",
                           "a</color>",
                           "<color=#FF00>a</color>",
                           "<color=#GG0000>a</color>",
                           "<size=>a</size>",
                           "<size=-4>a</size>",
                           "<b>a</b>",
                           "a < b > c",
                           "a<size=4"};
    for (const char* text : cases) {
        Text& label = Label(text);
        // A visible '<' shows that the tag is drawn as text, and the white of the a that it has no
        // effect.
        EXPECT_FALSE(Glyph(label, label.text.find('<')).IsPoint()) << text;
        EXPECT_EQ(Glyph(label, label.text.find('a')).color, 0xFFFFFFFF) << text;
    }
    // Enclosed in each other the wrong way round, each still ends its own.
    Text& crossed = Label("<color=#FF0000><size=40>a</color>b</size>c");
    EXPECT_EQ(Glyph(crossed, crossed.text.find("b</")).color, 0xFFFFFFFF);
    // These two just have to come to an end: a size with more digits than 64 bits hold, and 2000
    // openings that nothing closes.
    Label("<size=99999999999999999999>M</size>");
    std::string many;
    for (int i = 0; i < 2000; ++i) many += "<size=1<color=#";
    Label(many);
}

TEST_F(TextTest, LinesBreakWhereTheScriptAllows) {
    // Counts lines by dividing the preferred height at this width by that of a single line.
    auto lines = [&](const char* text, float width) {
        Text& label = Label(text, width);
        return static_cast<int>(std::lround(label.PreferredHeight() / Label("x").PreferredHeight()));
    };
    auto widthOf = [&](const char* text) { return Label(text).PreferredWidth(); };
    EXPECT_EQ(lines("two words", widthOf("two words")), 1);
    EXPECT_EQ(lines("two words", widthOf("two words") - 1), 2);
    EXPECT_EQ(lines("two\nwords", 400), 2);
    EXPECT_EQ(lines("剑身刻着符文", widthOf("剑身刻着")), 2);
    // The comma would be the fifth character in a row of four, so 着 goes down with it: the rows
    // hold 3 and 4 characters, still two lines.
    EXPECT_EQ(lines("剑身刻着，符文", widthOf("剑身刻着")), 2);
    EXPECT_EQ(lines("abcdefgh", widthOf("abcd")), 2);
    // The literal is split because b would otherwise be read as another hex digit of the escape.
    // The no-break space holds a and b together, so the line breaks at the plain space.
    EXPECT_EQ(lines("a\xC2\xA0"
                    "b c",
                    widthOf("a b")),
              2);
    // A comma doesn't begin a line: it takes the character before it along.
    Text& comma = Label("剑身刻着，符文", widthOf("剑身刻着"));
    EXPECT_LT(Glyph(comma, 3).min.x, 5);
    EXPECT_LT(Glyph(comma, 3).max.y, Glyph(comma, 2).min.y);
    // Korean keeps its words together.
    Text& korean = Label("오래된 문자", widthOf("오래된 문"));
    // The first line has room for 문, yet it moves down together with 자.
    EXPECT_LT(Glyph(korean, 4).min.x, 5);
    // Narrower than a single letter; the breaking of lines must still come to an end.
    Label("M", 0.5f);
}

TEST_F(TextTest, PreferredSizesFollowTheTextAtOnce) {
    Text& label = Label("abc");
    float width = label.PreferredWidth(), height = label.PreferredHeight();
    label.text = "abcabc";
    EXPECT_NEAR(label.PreferredWidth(), 2 * width, 0.01f);
    label.fontSize *= 2;
    // Twice the letters at twice the size make four times the width, while the height just
    // doubles, as it is still one line.
    EXPECT_NEAR(label.PreferredWidth(), 4 * width, 0.01f);
    EXPECT_NEAR(label.PreferredHeight(), 2 * height, 0.01f);
    label.fitWidth = label.fitHeight = true;
    Frame();
    EXPECT_NEAR(label.GetRect().Size().x, 4 * width, 0.01f);
    EXPECT_NEAR(label.GetRect().Size().y, 2 * height, 0.01f);
}

TEST_F(TextTest, LinesLieWhereTheAlignmentSays) {
    Text& label = Label("M");
    auto box = [&](Vec2 alignment) {
        label.alignment = alignment;
        Frame();
        return Glyph(label, 0);
    };
    EXPECT_LT(box({0, 0}).min.x, 3);
    EXPECT_LT(box({0, 0}).min.y, 10);
    EXPECT_GT(box({1, 1}).max.x, 396);
    EXPECT_GT(box({1, 1}).max.y, 190);
    Box middle = box({0.5f, 0.5f});
    EXPECT_NEAR((middle.min.x + middle.max.x) / 2, 200, 1.5f);
    EXPECT_NEAR((middle.min.y + middle.max.y) / 2, 100, 3);
}

TEST_F(TextTest, WithoutATypefaceTextIsMeasuredButNotDrawn) {
    // The default file is shared by the tests, so it is put back as soon as the labels have been
    // built and drawn.
    std::string installed = std::exchange(Fonts::defaultFile, "/nowhere/none.ttf");
    Text& label = Label("ab 剑");
    Label("other");
    Frame();
    Fonts::defaultFile = installed;
    // Without a typeface the width is an estimate: 2.5 times the font size of 20 for these four
    // units.
    EXPECT_NEAR(label.PreferredWidth(), 20 * 2.5f, 0.01f);
    EXPECT_EQ(All(label).size(), 24u);
    EXPECT_TRUE(Glyph(label, 0).IsPoint());
    // Two labels miss the file, but it is reported once.
    EXPECT_EQ(log.Count({"/nowhere/none.ttf"}), 1) << log.All();
    EXPECT_THROW(Font("junk", std::make_shared<const std::vector<uint8_t>>(100, uint8_t{7})), std::runtime_error);
}

TEST_F(TextTest, AMissingGlyphIsNamedOnce) {
    // The character stands here twice and in the next label once more, and the three make one
    // message.
    Label("\xF0\x9F\x97\xBF\xF0\x9F\x97\xBF");
    Label("\xF0\x9F\x97\xBF");
    EXPECT_EQ(log.Count({"no glyph", "U+1F5FF"}), 1) << log.All();
}

TEST_F(TextTest, TextsTakeNewPlacesWhenTheGlyphsTextureBeginsAnew) {
    struct Witness : Component {
        int rebuilds = 0;
        void Hear(const AssetPtr<Font>&) { ++rebuilds; }
    };
    auto& witness = screen->Add<Witness>();
    Fonts::Current().textureRebuilt.Add(Delegate<void(const AssetPtr<Font>&)>::Of<&Witness::Hear>(&witness));
    Text& label = Label("M");
    Frame();
    Vec2 before = label.Mesh()[0].uv;
    auto texture = label.MainTexture();
    const AssetPtr<Font>& font = label.GetFont();
    // New sizes need new glyphs, which fill the texture until it begins anew. The loop ends at the
    // first time, hence the single call expected below.
    for (int size = 60; font->Rebuilds() == 0 && size < 200; ++size)
        font->RequestCharacters("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789", size);
    EXPECT_EQ(witness.rebuilds, 1);
    Frame();
    EXPECT_NE(label.MainTexture(), texture);
    EXPECT_NE(label.Mesh()[0].uv, before);
}

TEST_F(TextTest, WhatHasNoRoomGivesWayToDots) {
    Text& label = Label("The quick brown fox");
    const float whole = label.PreferredWidth();
    auto drawn = [&] {
        label.RebuildNow();
        float right = 0;
        int glyphs = 0;
        for (size_t i = 0; i < label.Mesh().size(); i += 6) {
            const auto &left = label.Mesh()[i], &far = label.Mesh()[i + 1];
            // The first two vertices are the upper corners, so a quad without width is an empty
            // one and isn't counted.
            glyphs += far.position.x > left.position.x;
            right = std::max(right, far.position.x);
        }
        return std::pair(glyphs, right - label.GetRect().LocalRect().x);
    };
    label.wrap = false;
    label.cut = true;
    // Lines begin at the left edge, so the right edge of the last glyph gives the width that
    // drawn() returns.
    label.alignment = {0, 1};
    label.GetRect().SetSize({whole + 1, 30});
    const int all = drawn().first;
    label.GetRect().SetSize({whole / 2, 30});
    auto [glyphs, width] = drawn();
    EXPECT_LT(glyphs, all);
    EXPECT_GT(glyphs, 3);
    EXPECT_LE(width, whole / 2 + 1);
    // Lines that don't fit below are left out, too.
    label.wrap = true;
    EXPECT_EQ(drawn().first, glyphs) << "the next word begins where there is room";
    // A height of 30 has room for one line; at 90 the wrapped lines fit and the text is whole
    // again.
    label.GetRect().SetSize({whole / 2, 90});
    EXPECT_EQ(drawn().first, all);
}

TEST_F(TextTest, CaretsStandBetweenTheGlyphs) {
    Text& label = Label("abc\ndef");
    Rect rect = label.GetRect().LocalRect();
    const TextLayout& layout = label.Layout();
    // Unit 3 is the end of the first line, 4 the start of the second and 7 the end of the text. A
    // point just right of the caret, half way down, must lead back to the same unit.
    for (int unit : {0, 1, 3, 4, 6, 7}) {
        TextLayout::Caret caret = layout.CaretAt(unit, rect);
        EXPECT_EQ(layout.UnitAt(caret.top + Vec2(0.5f, -caret.height / 2), rect), unit);
    }
    EXPECT_EQ(layout.CaretAt(3, rect).top.y, layout.CaretAt(0, rect).top.y);
    EXPECT_LT(layout.CaretAt(4, rect).top.y, layout.CaretAt(3, rect).top.y);
    // Without a text it stands where the first character will.
    TextLayout::Caret first = layout.CaretAt(0, rect);
    label.text = "";
    label.RebuildNow();
    EXPECT_EQ(layout.CaretAt(0, rect).top, first.top);
    EXPECT_EQ(layout.CaretAt(0, rect).height, first.height);
}
