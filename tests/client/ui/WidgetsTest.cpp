/*
 * Drives the UI widgets through a simulated client world: a test builds elements in code, adds a
 * widget, feeds it values, events or frames of a chosen length, and compares the texts, sizes and
 * places that result. Both fixtures stand on ClientWorld; the one for tables adds a scroll view
 * whose table stays dormant until Start() switches its content on, so that settings can be made
 * first. There the fill callback writes an item's index into the name of the object showing it,
 * and Seen() reads those names back to learn which items are in sight.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "client/ui/widgets/ChatInput.h"
#include "client/ui/widgets/NumGetString.h"
#include "client/ui/widgets/NumberScroll.h"
#include "client/ui/widgets/ReuseTable.h"
#include "client/ui/widgets/ScreenHelpers.h"
#include "client/ui/widgets/SmallWidgets.h"
#include "client/ui/widgets/Tweens.h"
#include "engine/device/Application.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::SceneObject;
using engine::Vec2;

namespace {

class WidgetsTest : public testing::Test, public ClientWorld {
protected:
    // An anchored position is then an offset from that corner: x grows to the right and y falls
    // below zero on the way down. Seen() and the scroll offsets of the table tests count on it.
    static SceneObject& Element(Vec2 size = Vec2(100), engine::Node* parent = nullptr) {
        SceneObject& made = SceneObject::CreateElement("element", parent);
        // As lists have them: everything hangs from the upper left corner.
        made.GetRect()->SetAnchorMin({0, 1});
        made.GetRect()->SetAnchorMax({0, 1});
        made.GetRect()->SetPivot({0, 1});
        made.GetRect()->SetSize(size);
        made.GetRect()->SetAnchoredPosition({0, 0});
        return made;
    }
};

/// A view of 220 units over a table, which notes what its objects show.
class TableTest : public WidgetsTest {
protected:
    // Runs while content is still switched off, so the table gets its view, prefab and callback
    // before it begins. The delegate points at the fixture, which owns the world and so has to
    // outlive the table's calls.
    TableTest() {
        view.content = *content.GetRect();
        table.m_ScrollView = view;
        table.m_ItemPrefab = item;
        table.OnItemUpdate.Add(engine::Delegate<void(int, engine::RectNode*)>::Of<&TableTest::Fill>(this));
    }
    // Direction and items per row have to be set before content is switched on, because the table
    // begins at that moment.
    void Start(ScrollDirection direction, int perRow) {
        table.m_Direction = direction;
        table.m_BasicNumber = perRow;
        content.SetActive(true);
    }
    // The table calls this when an object is to show an item. The check catches an index past the
    // end, and the counter lets a test tell reuse from needless refilling.
    void Fill(int index, engine::RectNode* shown) {
        EXPECT_LT(index, table.Count());
        shown->Owner().SetName(std::to_string(index));
        ++fills;
    }
    /// The numbers of the items in sight, by their places.
    std::vector<int> Seen() {
        std::vector<int> seen;
        for (engine::Node* node : content.GetNode().Children()) {
            const engine::RectNode& rect = *node->AsRect();
            const Vec2 place = rect.AnchoredPosition() + content.GetRect()->AnchoredPosition();
            // Items are 40 units large but lie 50 apart, so a cell of 50 is what counts: at y = 50
            // a row has just left over the upper edge, at y = -220 it hasn't come in below. With
            // the content at 0, the rows at 0, -50, -100, -150 and -200 pass, which makes five.
            const bool inSight = place.x > -50 && place.x < 220 && place.y < 50 && place.y > -220;
            // The name is parsed last, since std::stoi throws on one that doesn't begin with a
            // number.
            if (node->Owner().IsActive() && inSight) seen.push_back(std::stoi(node->Name()));
        }
        // Reused objects keep their place among the children, so the order of the children says
        // nothing about the order of the items.
        std::sort(seen.begin(), seen.end());
        return seen;
    }
    void ScrollTo(Vec2 place) {
        content.GetRect()->SetAnchoredPosition(place);
        Frame();
    }

    engine::ScrollView& view = Element(Vec2(220)).Add<engine::ScrollView>();
    SceneObject& content = Element(Vec2(220), &view.GetNode());
    SceneObject& item = Element(Vec2(40));
    // The comma operator switches content off before the table is added. Members are initialised
    // in the order of their declaration, so this one has to stay below content.
    ReuseTable& table = (content.SetActive(false), content.Add<ReuseTable>());  // it begins with its object
    int fills = 0;
};

std::vector<int> From(int first, int count) {
    std::vector<int> numbers(static_cast<size_t>(count));
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

}  // namespace

TEST_F(TableTest, AFewObjectsShowThousandsOfRows) {
    table.SetCount(10000);
    Start(ScrollDirection::Vertical, 1);
    EXPECT_EQ(Seen(), From(0, 5)) << "what was set before it was there";
    const size_t objects = content.GetNode().ChildCount();
    EXPECT_EQ(objects, 6u);
    // Row 8000 lies at -400000, which this offset brings to 10. Row 8004 comes to -190 and is in
    // sight, row 8005 to -240 and is not.
    ScrollTo({0, 400010});
    EXPECT_EQ(Seen(), From(8000, 5));
    fills = 0;
    // The offset falls from 400010 to 398030, and with it the first row in sight from 8000 to
    // 7960. That brings in 40 new rows; a higher count of fills would mean that rows already shown
    // were filled again.
    for (float place = 400010; place > 398000; place -= 30) {
        ScrollTo({0, place});
        ASSERT_EQ(Seen().front(), static_cast<int>(place / 50));
    }
    EXPECT_EQ(fills, 40) << "each row once";
    EXPECT_EQ(content.GetNode().ChildCount(), objects);
    EXPECT_EQ(table.GetItem(0), nullptr);

    // The finger pulls the list beyond its end.
    table.SetCount(8);
    EXPECT_EQ(Seen(), From(0, 5)) << "from the start";
    // Eight rows end at about 400, so with a view of 220 this is too far. Rows 3 to 7 are what
    // offsets from 150 to just under 200 show, and the list has to spring back into that range.
    ScrollTo({0, 260});
    Pass(2);
    EXPECT_EQ(Seen(), From(3, 5));
    table.SetCount(0);
    EXPECT_EQ(Seen(), From(0, 0));
}

TEST_F(TableTest, AHorizontalTableHasColumns) {
    Start(ScrollDirection::Horizontal, 2);
    table.SetCount(31);
    EXPECT_EQ(Seen(), From(0, 10));
    // Two items share a column of 50 units, so items 20 and 21 in column 10 come to x = 0, and
    // items 28 and 29 in column 14 to x = 200.
    ScrollTo({-500, 0});
    EXPECT_EQ(Seen(), From(20, 10));
    table.SetCount(3);
    EXPECT_EQ(Seen(), From(0, 3));
    table.SetCount(31);
    // With 31 items in pairs, item 30 stands alone in the last column, which the far end has to
    // show.
    table.SetNormalized(1);
    Pass(0.1f);
    EXPECT_EQ(Seen().back(), 30);
}

TEST_F(WidgetsTest, OnlyUntouchedItemsAreSentAsSuch) {
    // After "hi [sword](3,4)", whose two items stand for A and B.
    const std::pair<const char*, const char*> cases[] = {
        {"hi [sword](3,4)", "hi AB"},
        {"oh hi [sword](3,4)", "oh hi AB"},
        {"hi [sword] (3,4)", "hi A B"},
        {"hi[sword](3,4)", "hiAB"},
        {"hi [swrd](3,4)", "hi [swrd]B"},
        {"hi [sword](3,4", "hi A(3,4"},
        {"hi (3,4)", "hi B"},
        {"hi the long blade(3,4)", "hi the long bladeB"},
        {"hi the long blade", "hi the long blade"},
        {"0123456789ABCDE", "0123456789ABCDE"},
        {"你好[sword](3,4)", "你好AB"},
        {"", ""},
    };
    // A new field for each case keeps its items out of the next. AddExtraInfo() appends the shown
    // form to the text, and GetSendText() swaps in the sent form where the shown one is still
    // whole: "[swrd]" goes out as typed, while the "(3,4)" behind it still becomes B. The fifteen
    // plain characters are as long as the text before the edit, so a matching length alone must
    // not count.
    for (auto& [typed, sent] : cases) {
        auto& field = Element().Add<engine::InputField>();
        auto& input = field.Owner().Add<ChatInput>();
        field.SetText("hi ");
        input.AddExtraInfo("[sword]", "A");
        input.AddExtraInfo("(3,4)", "B");
        EXPECT_EQ(field.GetText(), "hi [sword](3,4)");
        field.SetText(typed);
        EXPECT_EQ(input.GetSendText(), sent) << typed;
        // An item added after the edit lands at the end and is still replaced, even where the edit
        // broke the earlier ones.
        input.AddExtraInfo("[bow]", "C");
        EXPECT_EQ(input.GetSendText(), std::string(sent) + "C") << typed;
    }
}

TEST_F(WidgetsTest, NumbersAreReadInChinese) {
    const std::pair<double, const char*> cases[] = {
        {0, "零"},
        {10, "十"},
        {15, "十五"},
        {105, "一百零五"},
        {10000, "一万"},
        {20010, "二万零一十"},
        {12.5, "十二五"},
        {12.05, "十二零五"},
        {0.5, "五"},
        {2.675, "二六八"},
        {1e7, "一仟万"},
        {1.2e8, "一亿二仟万"},
        {1e8, "一亿"},
        {100001000, "一亿零一仟"},
        {-0.004, "零"},
        {-1, "不转换欠条"},
        {1e13, "很难想象谁会有这么多钱！"},
        {NAN, "很难想象谁会有这么多钱！"},
    };
    // The value is rounded to two decimals before its sign is looked at, so -0.004 reads as zero
    // while -1 gets a message. The decimals follow without a point, and 2.675 has to round up
    // although the nearest double lies just below it.
    for (auto& [number, text] : cases) EXPECT_EQ(NumGetString::NumGetStr(number), text) << number;
    EXPECT_EQ(NumGetString::LowercaseGetCap("305", false), "三零五");
    EXPECT_EQ(NumGetString::LowercaseGetCap("305", true), "三佰零五");
    EXPECT_EQ(NumGetString::LowercaseGetCap("0", true), "零");
    for (const char* wrong : {"12a", "-5", "12345678901234"})
        EXPECT_TRUE(NumGetString::LowercaseGetCap(wrong, true).starts_with("转换错误！")) << wrong;
    // The string is turned round by characters: in UTF-8 these take one, three and four bytes, and
    // reversing bytes would tear them apart.
    EXPECT_EQ(NumGetString::Reversion_Str("a你😀"), "😀你a");
}

TEST_F(WidgetsTest, ANumberRollsToItsNewValue) {
    auto& text = Element().Add<engine::Text>();
    auto& number = text.Owner().Add<NumberScroll>();
    text.text = "the template's";
    number.SetValue(0, true);
    Frame(0.1f);
    EXPECT_EQ(text.text, "0");
    // This is 2^53 + 1, which a double can't hold. The roll may be inexact on its way, hence the
    // wide tolerance at half time, but the final text has to come from the integer itself.
    number.SetValue(9007199254740993, true);
    Frame(0.25f);
    EXPECT_NEAR(std::stod(text.text), 4.5e15, 1e14);
    Frame(1);
    EXPECT_EQ(text.text, "9007199254740993");
    number.SetValue(5, false);
    EXPECT_EQ(text.text, "5");
}

TEST_F(WidgetsTest, TheScreensUnitsFollowTheWindow) {
    struct Case {
        int width, height;
        float unitsWide, unitsHigh;
    };
    // The units keep the window's shape and are at least 1136 by 640. A window of 2400 by 1080
    // gets 640 in height and 2400 * 640 / 1080 = 1422.2 in width; one of 1024 by 768 gets 1136 in
    // width and 852 in height.
    for (const Case& it : {Case{1136, 640, 1136, 640}, {2400, 1080, 1422.2f, 640}, {1024, 768, 1136, 852}}) {
        engine::Application::SetResolution(it.width, it.height, false);
        const ScreenInstance screen = ScreenInstance::Instance();
        EXPECT_NEAR(screen.RealWidth, it.unitsWide, 0.1f);
        EXPECT_NEAR(screen.RealHeight, it.unitsHigh, 0.1f);
        EXPECT_NEAR(screen.RealDivSreenWidth * static_cast<float>(it.width), it.unitsWide, 0.1f);
    }
}

TEST_F(WidgetsTest, ASlideCoversTheWindowInItsOwnShape) {
    SceneObject& canvas = SceneObject::CreateElement("canvas");
    canvas.Add<engine::CanvasScaler>().atLeast = true;
    SceneObject& slide = Element({1000, 500}, &canvas.GetNode());
    slide.Add<ScreenMatchSize>();
    // The larger of the two ratios wins, so that no edge stays bare. At 1420 by 640 units they are
    // 1.42 and 1.28, and the slide of 1000 by 500 becomes 1420 by 710.
    for (auto [screen, size] : {std::pair{Vec2(1136, 640), Vec2(1280, 640)},
                                {Vec2(1024, 768), Vec2(1704, 852)},
                                {Vec2(2840, 1280), Vec2(1420, 710)}}) {
        engine::Application::SetResolution(static_cast<int>(screen.x), static_cast<int>(screen.y), false);
        Frame();
        EXPECT_TRUE(engine::Approximately({slide.GetRect()->Size(), 0}, {size, 0})) << screen.x;
    }
}

TEST_F(WidgetsTest, AnArcEndsAboveItsTarget) {
    SceneObject &parent = SceneObject::Create("parent"), &flyer = SceneObject::Create("flyer", &parent.GetNode());
    // The parent stands off the origin so that a mix-up of local and world places would show as
    // 100 units in x.
    parent.GetNode().SetPosition({100, 0, 0});
    TweenPositionY::BeginOffset(flyer, 1, {10, 0, 4}, 5);
    Frame(0.5f);
    EXPECT_EQ(flyer.GetNode().LocalPosition(), engine::Vec3(5, 5, 2));
    Frame(0.6f);
    EXPECT_EQ(flyer.GetNode().LocalPosition(), engine::Vec3(10, 1, 4));
}

TEST_F(WidgetsTest, AHeldButtonGoesOnWorking) {
    auto& button = Element().Add<OnButtonPressed>();
    int calls = 0;
    button.action = {&button, [&calls] { ++calls; }};
    button.OnPointerDown({});
    EXPECT_EQ(calls, 1);
    Pass(1);
    EXPECT_NEAR(calls, 5, 1);
    // Leaving the button is enough to end the repetition, without the pointer being lifted.
    button.OnPointerExit({});
    const int before = calls;
    Pass(1);
    EXPECT_EQ(calls, before);
}

TEST_F(WidgetsTest, StarsFillUpTierByTier) {
    auto& stars = Element().Add<UIEquipStar>();
    for (int i = 0; i < 3; ++i) stars.StarList.emplace_back(Element().Add<engine::Image>());
    for (const char* name : {"1", "2"})
        stars.IconList.push_back(std::make_shared<engine::Sprite>(name, nullptr, engine::Rect{0, 0, 8, 8}));
    const std::pair<int, const char*> cases[] = {{0, "---"}, {2, "11-"}, {3, "111"},
                                                 {4, "211"}, {6, "222"}, {7, "222"}};
    // The icons' names are their tiers. With three stars a value of 4 is one full round and one
    // more, so the first star shows tier 2 and the others tier 1; 7 is beyond the last tier and
    // looks like 6.
    for (auto& [value, icons] : cases) {
        stars.SetCurValue(value);
        std::string shown;
        for (auto& star : stars.StarList) shown += star->Enabled() ? star->sprite->name : "-";
        EXPECT_EQ(shown, icons) << value;
    }
}

TEST_F(WidgetsTest, AChosenTabLooksDifferent) {
    SceneObject &tab = Element(), &label = SceneObject::CreateElement("Label", &tab.GetNode());
    auto& text = label.Add<engine::Text>();
    auto& toggle = tab.Add<engine::Toggle>();
    auto& look = tab.Add<ToggleText>();
    EXPECT_EQ(text.fontSize, 18);
    int chosen = 0;
    look.Index = 3;
    look.SelectColor = {1, 0, 0};
    look.action = {&look, [&chosen](int index, bool on) { chosen = on ? index : 0; }};
    toggle.SetOn(true);
    EXPECT_EQ(text.fontSize, 20);
    EXPECT_EQ(text.color, look.SelectColor);
    EXPECT_EQ(chosen, 3);
    toggle.SetOn(false);
    EXPECT_EQ(chosen, 0);
}

TEST_F(WidgetsTest, ATabThatIsSwitchedOnAgainAtOnceLooksChosen) {
    struct Always : engine::Component {
        void SwitchOn(bool) { Owner().Get<engine::Toggle>()->SetOn(true); }
    };
    SceneObject& tab = Element();
    auto& text = SceneObject::CreateElement("Label", &tab.GetNode()).Add<engine::Text>();
    auto& toggle = tab.Add<engine::Toggle>();
    toggle.SetOn(true);
    // This listener is added before ToggleText, so the label may hear of the inner switch to on
    // first and of the outer switch to off last. Its look has to follow the state of the toggle
    // and not the last value it was told.
    toggle.onValueChanged.Add(engine::Delegate<void(bool)>::Of<&Always::SwitchOn>(&tab.Add<Always>()));
    const auto& look = tab.Add<ToggleText>();
    toggle.SetOn(false);
    EXPECT_EQ(text.fontSize, look.SelectFontSize);
}
