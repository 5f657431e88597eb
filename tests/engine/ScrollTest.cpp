/*
 * Moves a content inside a window by code, finger and wheel and checks where it ends up and what
 * is reported. Scroll builds the window, a Reader on the screen notes the reports, and results are
 * read from the anchored position. Anchor and pivot of the content are its upper left corner, so
 * (0, 0) is the start, a positive y means moved up and a negative x moved left. A Reader has to be
 * added to the view's event before the refill or drag whose reports a test counts.
 */
#include "engine/ui/ScrollView.h"

#include <gtest/gtest.h>

#include "engine/ui/Image.h"
#include "tests/support/engine/TestUi.h"

using namespace engine;

namespace {

class ScrollTest : public testing::Test, public TestUi {
protected:
    /// A window of 100 x 100 on a content that hangs from its upper left corner.
    template <class View>
    View& Scroll(Vec2 contentSize) {
        auto& view = Add<Image>("view", {0, 0, 100, 100}).Owner().Add<View>();
        RectNode& content = *Element("content", {0, 0, contentSize.x, contentSize.y}, &view.Owner()).GetRect();
        content.SetAnchorMin({0, 1});
        content.SetAnchorMax({0, 1});
        content.SetPivot({0, 1});
        content.SetAnchoredPosition({0, 0});
        view.content = content;
        return view;
    }
    // Moves in ten equal steps and leaves the finger down, so that a test can look at the content
    // before it calls Up.
    void Drag(Vec2 from, Vec2 to) {
        Down(from);
        for (int i = 1; i <= 10; ++i) MoveTo(glm::mix(from, to, static_cast<float>(i) / 10));
    }
};

struct Reader : Component {
    std::vector<Vec2> places;
    std::vector<std::pair<std::string, int>> cells;
    void Move(Vec2 place) { places.push_back(place); }
    void Fill(SceneObject* cell, int index) {
        // The index becomes the name of the cell, which is how the looping test finds a row again;
        // a reused cell takes the name of its new row.
        cell->SetName(std::to_string(index));
        cells.push_back({cell->Name(), index});
    }
};

}  // namespace

TEST_F(ScrollTest, PositionsRunFromTheLowerLeftToTheUpperRightEnd) {
    auto& view = Scroll<ScrollView>({300, 500});
    EXPECT_EQ(view.NormalizedPosition(), Vec2(0, 1));
    EXPECT_EQ(view.ViewportSize(), Vec2(100, 100));
    // The content is larger than the window by 200 x 400, and y counts from the lower end: (0.5,
    // 0.25) gives x = -0.5 * 200 = -100 and y = (1 - 0.25) * 400 = 300.
    const std::pair<Vec2, Vec2> cases[] = {{{0, 0}, {0, 400}}, {{1, 1}, {-200, 0}}, {{0.5f, 0.25f}, {-100, 300}}};
    for (auto& [position, place] : cases) {
        view.SetNormalizedPosition(position);
        EXPECT_TRUE(Approximately(Vec3(view.content->AnchoredPosition(), 0), Vec3(place, 0)));
        EXPECT_TRUE(Approximately(Vec3(view.NormalizedPosition(), 0), Vec3(position, 0)));
    }
    // A content smaller than the window has nowhere to go: it returns from (-100, 300) to its
    // corner and reads as (0, 1), whatever was asked for.
    view.content->SetSizeDelta({50, 50});
    view.SetNormalizedPosition({0.5f, 0.5f});
    EXPECT_EQ(view.content->AnchoredPosition(), Vec2(0, 0));
    EXPECT_EQ(view.NormalizedPosition(), Vec2(0, 1));
}

TEST_F(ScrollTest, AFingerMovesTheContentAlongTheFreeAxes) {
    auto& view = Scroll<ScrollView>({300, 500});
    view.horizontal = false;
    auto& reader = screen->Add<Reader>();
    view.onValueChanged.Add(Delegate<void(Vec2)>::Of<&Reader::Move>(&reader));
    // It takes hold of the content once it has gone far enough to mean it.
    Drag({50, 20}, {20, 80});
    EXPECT_NEAR(view.content->AnchoredPosition().x, 0, 0.001f);
    // Ten steps of 6 make 60. The first two, 12 in all, are used up before the content is held and
    // aren't made up for, which leaves 48.
    EXPECT_NEAR(view.content->AnchoredPosition().y, 48, 0.001f);
    ASSERT_FALSE(reader.places.empty());
    EXPECT_LT(reader.places.back().y, 1);
    // It goes on for a while, and stops when it is told to.
    float left = view.content->AnchoredPosition().y;
    Up({20, 80});
    Pass(0.2f);
    EXPECT_GT(view.content->AnchoredPosition().y, left + 5);
    view.StopMovement();
    left = view.content->AnchoredPosition().y;
    size_t told = reader.places.size();
    Pass(0.2f);
    EXPECT_EQ(view.content->AnchoredPosition().y, left);
    EXPECT_EQ(reader.places.size(), told);
}

TEST_F(ScrollTest, BeyondItsEndTheContentFollowsLessAndComesBack) {
    auto& view = Scroll<ScrollView>({100, 500});
    Drag({50, 90}, {50, 10});
    // The content lies at its upper end already, so pulling it down makes y negative, by clearly
    // less than the 80 that the finger travels.
    float over = -view.content->AnchoredPosition().y;
    EXPECT_GT(over, 10);
    EXPECT_LT(over, 45);
    Up({50, 10});
    Pass(2);
    EXPECT_NEAR(view.content->AnchoredPosition().y, 0, 0.001f);
    Input::FeedMouse({50, 50});
    // Two units of the wheel move by 80, so one moves by 40. The 100 back would lead to 80 - 4000,
    // but the wheel stops at the end within its frame.
    Input::FeedWheel(-2);
    Frame();
    EXPECT_NEAR(view.content->AnchoredPosition().y, 80, 0.001f);
    Input::FeedWheel(100);
    Frame();
    EXPECT_NEAR(view.content->AnchoredPosition().y, 0, 0.001f);
}

TEST_F(ScrollTest, ALoopingListMakesNoMoreCellsThanCanBeSeen) {
    auto& view = Scroll<LoopScrollView>({100, 0});
    auto& reader = screen->Add<Reader>();
    view.onCell.Add(Delegate<void(SceneObject*, int)>::Of<&Reader::Fill>(&reader));
    view.horizontal = false;
    view.cell = Element("cell", {0, 0, 100, 25}, &view.content->Owner());
    view.spacing = 5;
    view.totalCount = 1000;
    view.RefillCells(0);
    // A row takes 25 + 5 = 30, with no gap after the last. Five cells are the most that the window
    // can touch: moved by 24 it covers 24 to 124, from cell 0 (up to 25) to cell 4 (from 120).
    EXPECT_EQ(view.content->Size().y, 1000 * 30 - 5);
    EXPECT_EQ(reader.cells.size(), 5u);
    auto shown = [&](const char* name) -> RectNode* {
        Node* cell = view.content->FindChild(name);
        return cell && cell->Owner().IsActive() ? cell->AsRect() : nullptr;
    };
    ASSERT_TRUE(shown("1"));
    EXPECT_TRUE(Approximately(shown("1")->WorldCorners()[1], {0, 70, 0}));
    // One row on: one cell moves from the upper to the lower end.
    view.content->SetAnchoredPosition({0, 31});
    reader.cells.clear();
    Frame();
    EXPECT_EQ(reader.cells.size(), 1u);
    EXPECT_TRUE(shown("5") && !shown("0"));
    view.RefillCells(500);
    ASSERT_TRUE(shown("500"));
    EXPECT_NEAR(shown("500")->WorldCorners()[1].y, 100, 0.1f);
    // A start beyond the list is drawn back to its end.
    view.RefillCells(5000);
    EXPECT_TRUE(shown("999"));
    // A shorter list leaves the rest of the cells switched off.
    view.totalCount = 2;
    view.RefillCells();
    EXPECT_TRUE(shown("0") && shown("1") && !shown("999") && !shown("2"));
    view.totalCount = 0;
    view.RefillCells();
    EXPECT_FALSE(shown("0") || shown("1"));
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}
