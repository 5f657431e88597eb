/*
 * Plays the widget animations on one bare UI element and compares what they leave on it with
 * worked-out values. The timed cases add their components to the fixture's element, start them and
 * move time on, by Frame for a single step of a given length and by Pass for a longer stretch.
 */
#include <gtest/gtest.h>

#include "client/ui/widgets/GrowAnimation.h"
#include "client/ui/widgets/RoleAniCtrl.h"
#include "client/ui/widgets/ScaleAni.h"
#include "client/ui/widgets/SpriteAnimation.h"
#include "client/ui/widgets/TransformAnimation.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Image.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Vec3;

namespace {

class AnimationsTest : public testing::Test, public ClientWorld {
protected:
    engine::SceneObject& element = engine::SceneObject::CreateElement("element");
};

}  // namespace

TEST_F(AnimationsTest, SlowFramesSkipNothingOfAMove) {
    auto& move = element.Add<TransformAnimation>();
    element.GetRect()->SetAnchoredPosition({10, 20});
    move.ResetInitPosition();
    move.CurveMoveX.SetKeys({{0, 0, 1, 1}, {1, 1, 1, 1}});
    move.CurveRotateZ.SetKeys({{0, 0.25f}, {1, 0.25f}});
    move.Play();
    EXPECT_EQ(move.Duration(), 1);
    // The 0.2 s frame moves x from 10 to 13 only: the curve reads 0.03 and is scaled by 100, so a
    // long frame advances the move by just 0.03 s. Rotation counts in turns, 0.25 giving 90
    // degrees.
    Frame(0.2f);
    EXPECT_NEAR(element.GetRect()->AnchoredPosition().x, 13, 1e-3f);
    EXPECT_NEAR(element.GetNode().LocalEuler().z, 90, 1e-3f);
    Pass(1.1f);
    EXPECT_NEAR(element.GetRect()->AnchoredPosition().x, 110, 1e-3f);
    EXPECT_EQ(element.GetRect()->AnchoredPosition().y, 20);
    EXPECT_FALSE(move.Enabled());

    auto& scale = element.Add<ScaleAni>();
    scale.CurveX.SetKeys({{0, 1, 1, 1}, {1, 2, 1, 1}});
    scale.Play();
    Frame(0.2f);
    EXPECT_NEAR(element.GetNode().LocalScale().x, 1.2f, 1e-3f);
}

TEST_F(AnimationsTest, BarsGrowThroughFullOnes) {
    auto& image = element.Add<engine::Image>();
    auto& bar = element.Add<GrowAnimation>();
    std::vector<int> told;
    GrowAnimation::Callback call(&bar, [&told](int full) { told.push_back(full); });
    bar.SetProgress(0.5f);
    // The bar fills at one length per second: 0.5 s to the first full one, 1 s to the second, then
    // 0.3 s to the target. The callback hears the number of each full bar and, at the end, 0.
    bar.ShowGrowAnimation(0.3f, 2, call);
    Pass(0.26f);
    EXPECT_NEAR(image.fillAmount, 0.75f, 0.03f);
    Pass(0.26f);
    EXPECT_EQ(told, std::vector{1});
    Pass(1);
    EXPECT_EQ(told, (std::vector{1, 2}));
    Pass(0.6f);
    EXPECT_EQ(told, (std::vector{1, 2, 0}));
    EXPECT_NEAR(image.fillAmount, 0.3f, 1e-4f);

    told.clear();
    bar.ShowGrowAnimation(0.2f, 0, call);
    EXPECT_EQ(image.fillAmount, 0.2f) << "down at once";
    Pass(1.1f);
    EXPECT_EQ(told, std::vector{0});
    // Ending exactly at 1 counts as a full bar even with no rounds asked for, so 1 is told before
    // the closing 0.
    bar.ShowGrowAnimation(1, 0, call);
    Pass(1.1f);
    EXPECT_EQ(told, (std::vector{0, 1, 0}));
}

TEST_F(AnimationsTest, SpritesPauseBetweenTheirRounds) {
    auto& image = element.Add<engine::Image>();
    auto& sprites = element.Add<SpriteAnimation>();
    for (const char* name : {"a", "b"})
        sprites.Frames.push_back(std::make_shared<engine::Sprite>(name, nullptr, engine::Rect{0, 0, 8, 8}));
    sprites.FrameGap = 0.1f;
    sprites.CycleGap = 0.5f;
    sprites.Loop = true;
    sprites.Play();
    std::string shown;
    for (int i = 0; i < 20; ++i) {
        Frame(0.1f);
        shown += image.Enabled() && image.sprite ? image.sprite->name : "-";
    }
    // Two sprites of 0.1 s, then 0.5 / 0.1 = 5 hidden steps, make a round of 7; 16 steps reach
    // into the third round.
    EXPECT_EQ(shown.substr(0, 16), "ab-----ab-----ab");
    EXPECT_EQ(element.GetRect()->Size(), engine::Vec2(8));
    sprites.Stop();
    EXPECT_FALSE(image.Enabled());
}

TEST_F(AnimationsTest, AnIndexWithoutAnObjectShowsTheDefault) {
    auto& shows = element.Add<RoleAniCtrl>();
    auto &first = engine::SceneObject::Create("first"), &fallback = engine::SceneObject::Create("default");
    first.SetActive(false);
    shows.mAnimationGo = {first};
    shows.mDefaultGo = fallback;
    EXPECT_EQ(RoleAniCtrl::Instance(), &shows);
    // The list holds one object, so 1 lies past its end and -1 before its start; a valid index
    // afterwards must hide the default again.
    for (auto [index, isFirst] : {std::pair{0, true}, {1, false}, {0, true}, {-1, false}}) {
        shows.ShowAnimation(index);
        EXPECT_EQ(first.IsActive(), isFirst) << index;
        EXPECT_EQ(fallback.IsActive(), !isFirst) << index;
    }
}
