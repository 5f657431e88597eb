/*
 * Checks how the label turns markup for colours, links and pictures into shown text, coloured
 * letters and places to tap. The table and the random lines set a text and build its mesh by hand
 * in Draw, so their results depend on no font. Colours then reads that mesh and Links taps the
 * middle of the letters, which is why Draw has to follow SetText. The tests for wrapping and
 * pictures run real frames instead and leave the layout to the engine.
 */
#include "client/ui/widgets/RichLable.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/input/Input.h"
#include "engine/text/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Vec2;

namespace {

// The opening size tag is 8 units, the block 1 and the closing tag 7, together 16. The label puts
// them before its text, so the helpers start counting behind them.
constexpr size_t prefix = 16;  // units before each text

class RichLableTest : public testing::Test, public ClientWorld {
protected:
    RichLableTest() {
        screen.Add<engine::Canvas>();
        screen.Add<engine::Raycaster>();
        engine::RectNode& rect = *element.GetRect();
        // With anchors and pivot in the lower left corner and no offset, a point in the label has
        // the same numbers as on the screen.
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({0, 0});
        rect.SetPivot({0, 0});
        rect.SetSize({150, 400});
        rect.SetAnchoredPosition({0, 0});
        label.OnHrefClick.Add(engine::Delegate<void(const std::string&)>::Of<&RichLableTest::Hear>(this));
    }
    void Hear(const std::string& param) { clicked.push_back(param); }

    /// For each unit of the text: r for red, h for hidden, a point for its own colour.
    std::string Colours() const {
        std::string colours;
        for (size_t i = prefix; i < Units(); ++i) {
            // Six vertices belong to one unit, so unit 16 starts at vertex 96. Opaque red reads
            // the same whether red or alpha is in the lowest byte.
            uint32_t color = mesh[i * 6].color;
            colours += color == 0xFF0000FF ? 'r' : color == 0 ? 'h' : '.';
        }
        return colours;
    }
    /// What a tap on each unit reports; a point for nothing.
    std::string Links() {
        std::string links;
        for (size_t i = prefix; i < Units(); ++i) {
            clicked.clear();
            engine::PointerEvent event;
            event.position = {static_cast<float>(i) * 10 + 5, 5};
            label.OnPointerClick(event);
            // A miss is reported too, with an empty string. If the label stayed silent, at(0)
            // would throw.
            links += clicked.at(0).empty() ? "." : clicked[0];
        }
        return links;
    }
    /// Draws the text in one line of letters 10 wide.
    void Draw() {
        mesh.clear();
        // Two triangles for each UTF-16 unit, those of tags included, so that an index in the text
        // is an index in the mesh. Unit 16 covers x 160 to 170, and Links taps it at 165.
        for (size_t i = 0; i < Units(); ++i)
            for (Vec2 corner : {Vec2(0, 10), {10, 10}, {10, 0}, {10, 0}, {0, 0}, {0, 10}})
                mesh.push_back({{static_cast<float>(i) * 10 + corner.x, corner.y, 0}, Vec2(0.5f)});
        label.ModifyMesh(mesh);
    }
    size_t Units() const { return static_cast<size_t>(engine::Utf16Length(text.text)); }
    void Tap(Vec2 at) {
        for (auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
            engine::Input::FeedTouch(1, phase, at);
            Frame();
        }
    }

    engine::SceneObject& screen = engine::SceneObject::CreateElement("Screen");
    engine::SceneObject& element = engine::SceneObject::CreateElement("Label", &screen.GetNode());
    engine::Text& text = element.Add<engine::Text>();
    RichLable& label = element.Add<RichLable>();
    std::vector<engine::UiVertex> mesh;
    std::vector<std::string> clicked;
};

}  // namespace

TEST_F(RichLableTest, MarkupColoursAndLinksItsWords) {
    struct Case {
        // Colours and links have one letter for each unit of shown. A picture leaves one hidden
        // letter in the text; a scale of 2 puts size tags around it, 9 + 1 + 7 = 17 linked units,
        // while 400, -1 and nan add no tags.
        std::string markup, shown, colours, links;
    };
    // An opening tag pairs with the first closing one after it. In the nested colours the inner
    // opening tag stays as 15 letters, so a, the tag and b make 17 red units, and c with the spare
    // closing tag makes 9 plain ones. A colour without its end stays as text.
    const Case cases[] = {
        {"a b", "a\u00A0b", "...", "..."},
        {"a<color=#FF0000>你好</color>d", "a你好d", ".rr.", "...."},
        {"<color=#red>a</color>b<href param= 7 >cd</href>", "abcd", "....", "..77"},
        {"<href param=7><color=#FF0000>Bob</color></href>: hi", "Bob:\u00A0hi", "rrr....", "777...."},
        // The colour begins where the link's markup does.
        {"x<color=#FF0000><href param=1>abc</href></color>def", "xabcdef", ".rrr...", ".111..."},
        {"<color=#FF0000><href param=1>a</color>b</href>c", "abc", "r..", "11."},
        {"<color=#FF0000>a<href param=1>b</href>c</color>def", "abcdef", "rrr...", ".1...."},
        {"<color=#FF0000>a<color=#00FF00>b</color>c</color>", "a<color=#00FF00>bc</color>",
         std::string(17, 'r') + std::string(9, '.'), std::string(26, '.')},
        {"<color=#FF0000>ab", "<color=#FF0000>ab", std::string(17, '.'), std::string(17, '.')},
        {"<image name=a:b,,*/>x", "*x", "h.", ".."},
        {"<href param=1>go <image name=a:b,,*/></href> up", "go\u00A0*\u00A0up", "...h...", "1111..."},
        {"<href param=1><image name=a:b,2/></href>c", "<size=40>哈</size>c", ".........h........",
         "11111111111111111."},
        // Another player may not blow up a picture.
        {"<image name=a:b,400,*/><image name=a:b,-1,*/><image name=a:b,nan,*/>", "***", "hhh", "..."},
        // Tags that only form once others are gone.
        {"<href <color=#FF0000>param=1</color>>x</href>y", "xy", "..", "1."},
        {"<image name=<href param=1>a:b</href>,,*/>x", "*x", "h.", ".."},
    };
    for (const Case& it : cases) {
        label.SetText(it.markup);
        EXPECT_EQ(text.text, "<size=4>█</size>" + it.shown) << it.markup;
        Draw();
        EXPECT_EQ(Colours(), it.colours) << it.markup;
        EXPECT_EQ(Links(), it.links) << it.markup;
    }
}

/// Lines of other players go straight into the label.
TEST_F(RichLableTest, AnyMarkupStaysWithinItsText) {
    const char* pieces[] = {"<color=#FF0000>",
                            "</color>",
                            "<href param=",
                            ">",
                            "</href>",
                            "<image name=",
                            "a:b",
                            ",",
                            "9",
                            "/>",
                            "哈",
                            "😀",
                            "x",
                            " ",
                            "<size=30>",
                            "</size>",
                            "\n",
                            "\xE5\x93",
                            "<color=#"};
    // The fixed seed gives the same lines in every run, each of 0 to 15 pieces. Among these are a
    // letter cut off after two of its three bytes and an emoji of two units.
    std::minstd_rand chance(7);
    for (int line = 0; line < 3000; ++line) {
        std::string markup;
        for (auto count = chance() % 16; count > 0; --count) markup += pieces[chance() % std::size(pieces)];
        label.SetText(markup);
        Draw();
        for (auto& vertex : mesh) ASSERT_TRUE(vertex.position.x >= 0 && vertex.position.y <= 10) << markup;
        // The cut can fall inside a letter: 17 units give 102 vertices, and 51 are eight letters
        // and a half. The label has to stay within the shorter mesh although its ranges were made
        // for the longer one.
        mesh.resize(mesh.size() / 2);  // as if the text had drawn less
        label.ModifyMesh(mesh);
    }
}

TEST_F(RichLableTest, AWrappedLinkIsTappedOnBothLines) {
    // A plain space lets the line break; with the non-breaking one the link's words would hold
    // together.
    RichLable::NoBreakingSpace = " ";
    label.SetText("<href param=gate>To the northern gate</href> now");
    Frame();
    const float line = text.PreferredHeight() / 2, top = 400 - line / 2;
    Tap({20, top});
    Tap({20, top - line});
    Tap({140, top - line});
    Tap({20, top - 4 * line});
    EXPECT_EQ(clicked, (std::vector<std::string>{"gate", "gate", "", ""}));
    EXPECT_GT(label.TextWidth(), 75);
    EXPECT_LT(label.TextWidth(), 160);
}

TEST_F(RichLableTest, PicturesStandInTheTextAndAreUsedAgain) {
    const auto shown = [this] {
        std::string names;
        for (auto* image : element.GetInTree<engine::Image>()) names += image->Owner().Name() + " ";
        return names;
    };
    label.SetText("ab<image name=Common:bag,2/><image name=Common:map/>");
    Pass(0.1f);
    EXPECT_EQ(shown(), "Common:bag Common:map ");
    engine::RectNode& bag = *element.GetNode().Child(0).AsRect();
    EXPECT_NEAR(bag.Size().x, 38, 6) << "twice the letters";
    EXPECT_GT(bag.AnchoredPosition().x, 20);
    label.SetText("<image name=Common:map/> only");
    Pass(0.1f);
    EXPECT_EQ(shown(), "Common:map ");
    // Two children remain while one picture is shown, so the spare one is kept out of sight for a
    // later text instead of being destroyed.
    EXPECT_EQ(element.GetNode().ChildCount(), 2u);
}
