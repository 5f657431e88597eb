#include "engine/tween/Tween.h"

#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/lua/Script.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

class TweenTest : public testing::Test, public TestWorld {
protected:
    Node& node = SceneObject::Create("moved").GetNode();
    std::string events;
    Callback<void()> Note(std::string what) {
        return {&observer, [this, what] { events += what + " "; }};
    }
    SceneObject& observer = SceneObject::Create("observer");
};

struct Fade : TweenComponent {
    float value = -1;
    void Sample(float factor) override { value = factor; }
};

}  // namespace

TEST_F(TweenTest, MovesAValueToItsGoalAndTellsOnce) {
    float value = -1;
    Tween tween =
        Tween::Float(10, 20, 0.1f, {&observer, [&](float v) { value = v; }}).SetEase(Ease::Linear).OnDone(Note("done"));
    Frame(0.05f);
    EXPECT_FLOAT_EQ(value, 15);
    EXPECT_TRUE(tween.IsPlaying());
    Pass(0.2f);
    EXPECT_EQ(value, 20);
    EXPECT_FALSE(tween.IsPlaying());
    EXPECT_EQ(events, "done ");
}

TEST_F(TweenTest, MovesNodesFromWhereTheyAreWhenItsTurnComes) {
    node.SetPosition({1, 0, 0});
    Tween::Sequence({Tween::Position(node, {2, 0, 0}, 0.1f).OnDone(Note("there")), Tween::Wait(0.1f),
                     Tween::Scale(node, Vec3(1.2f), 0.1f), Tween::Position(node, {1, 0, 0}, 0.1f)})
        .OnDone(Note("back"));
    EXPECT_TRUE(Tween::IsTweening(node.Owner()));
    Pass(0.1f);
    EXPECT_EQ(node.Position(), Vec3(2, 0, 0));
    EXPECT_EQ(events, "there ");
    Pass(0.2f);
    EXPECT_EQ(node.LocalScale(), Vec3(1.2f));
    EXPECT_EQ(node.Position(), Vec3(2, 0, 0));
    Pass(0.1f);
    EXPECT_EQ(node.Position(), Vec3(1, 0, 0));
    EXPECT_EQ(events, "there back ");
    EXPECT_FALSE(Tween::IsTweening(node));
}

TEST_F(TweenTest, AnArcRisesHalfWay) {
    Tween::Arc(node, {4, 0, 0}, 3, 0.2f);
    Frame(0.1f);
    EXPECT_TRUE(Approximately(node.Position(), {2, 3, 0}));
    Frame(0.1f);
    EXPECT_EQ(node.Position(), Vec3(4, 0, 0));
}

TEST_F(TweenTest, TakesAnAnchoredElementAlong) {
    RectNode& rect = *SceneObject::CreateElement("button").GetRect();
    Tween::Anchored(rect, {30, 0}, 0.1f).SetDelay(0.1f).SetEase(Ease::Linear);
    Pass(0.1f);
    EXPECT_EQ(rect.AnchoredPosition(), Vec2(0));
    Frame(0.05f);
    EXPECT_NEAR(rect.AnchoredPosition().x, 15, 1e-3f);
}

TEST_F(TweenTest, KilledItStopsWhereItIsOrAtItsGoal) {
    Tween tween = Tween::Position(node, {2, 0, 0}, 0.1f).SetEase(Ease::Linear).OnDone(Note("done"));
    Frame(0.05f);
    tween.Kill();
    Pass(0.2f);
    EXPECT_FLOAT_EQ(node.Position().x, 1);
    EXPECT_EQ(events, "");
    tween =
        Tween::Sequence({Tween::Position(node, {5, 0, 0}, 1), Tween::Position(node, {7, 0, 0}, 1)}).OnDone(Note("end"));
    tween.Kill(true);
    EXPECT_EQ(node.Position().x, 7);
    EXPECT_EQ(events, "end ");
    Tween::Position(node, {0, 0, 0}, 1);
    Tween::KillAll(node.Owner());
    Frame();
    EXPECT_EQ(node.Position().x, 7);
}

TEST_F(TweenTest, EndsWithWhatItMovesAndWithItsOwner) {
    SceneObject& owner = SceneObject::Create("owner");
    Tween moving = Tween::Position(node, {1, 0, 0}, 1).OnDone(Note("moved"));
    Tween owned = Tween::Float(0, 1, 1, {&observer, [](float) {}}).SetOwner(owner).OnDone(Note("owned"));
    DestroyNow(node.Owner());
    DestroyNow(owner);
    EXPECT_FALSE(moving.IsPlaying() || owned.IsPlaying());
    Pass(1.2f);
    EXPECT_EQ(events, "");
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(TweenTest, OnlyAnUnscaledOneRunsWhileTheGameStands) {
    world.time.scale = 0;
    Tween::Wait(0.1f).OnDone(Note("game"));
    Tween::Wait(0.1f).SetUnscaled().OnDone(Note("real"));
    Pass(0.2f);
    EXPECT_EQ(events, "real ");
}

TEST_F(TweenTest, AnErrorEndsThatTweenAlone) {
    Tween::Float(0, 1, 1, {&observer, [](float) { throw std::runtime_error("torn"); }});
    Tween::Wait(0.02f).OnDone(Note("other"));
    Pass(0.1f);
    EXPECT_EQ(events, "other ");
    EXPECT_EQ(log.Count({"Tween", "torn"}), 1);
}

TEST_F(TweenTest, AComponentPlaysWithDelayCurveAndCallback) {
    RegisterTypes<Fade>();
    auto& fade = TweenComponent::Begin<Fade>(node.Owner(), 0.1f);
    fade.delay = 0.1f;
    fade.curve = Curve::Line(0, 0, 1, 10);
    fade.onFinished.push_back(Note("finished"));
    fade.Play();
    Frame(0.05f);
    EXPECT_EQ(fade.value, -1);
    Frame(0.1f);
    EXPECT_NEAR(fade.value, 5, 1e-3f);
    Frame(0.1f);
    EXPECT_NEAR(fade.value, 10, 1e-3f);
    EXPECT_FALSE(fade.Enabled());
    EXPECT_EQ(events, "finished ");
    fade.SetEnabled(true);
    Frame(0.15f);
    EXPECT_NEAR(fade.value, 5, 1e-3f) << "it starts over";
    EXPECT_EQ(&TweenComponent::Begin<Fade>(node.Owner(), 0), &fade);
    fade.Play();
    EXPECT_EQ(fade.value, 1);
    EXPECT_FALSE(fade.Enabled());
    EXPECT_EQ(events, "finished ") << "callbacks of the former use are gone";
}

TEST_F(TweenTest, AComponentLoopsOrSwings) {
    struct Case {
        TweenComponent::Style style;
        std::vector<float> values;
    };
    for (const Case& c : {Case{TweenComponent::Style::Loop, {0.4f, 0.8f, 0.2f, 0.6f}},
                          Case{TweenComponent::Style::PingPong, {0.4f, 0.8f, 0.8f, 0.4f, 0, 0.4f}}}) {
        auto& fade = TweenComponent::Begin<Fade>(node.Owner(), 0.1f);
        fade.style = c.style;
        for (float value : c.values) {
            Frame(0.04f);
            EXPECT_NEAR(fade.value, value, 1e-3f);
        }
    }
}

TEST_F(TweenTest, ScriptsPlayThem) {
    RegisterTweenTypes();
    lua::Environment scripts;
    scripts.OfferTypes();
    scripts.Globals().Set("node", &node);
    scripts.Run(
        "Tween.Position(node, {x = 3, y = 0, z = 0}, 0.1):SetEase(Tween.Linear):OnDone(function() done = 1 end)",
        "test");
    Pass(0.12f);
    EXPECT_EQ(node.Position().x, 3);
    EXPECT_EQ(scripts.Globals().Get<int>("done"), 1);

    scripts.Run(R"(
        kept = setmetatable({}, {__mode = "v"})
        local tween = Tween.Wait(0.1)
        tween:OnDone(function() done = tween end)
        kept[1] = tween)",
                "test");
    Pass(0.12f);
    EXPECT_TRUE(scripts.Run("done = nil collectgarbage() return kept[1] == nil", "test").As<bool>())
        << "one that is over holds nothing that may hold it";
}

TEST_F(TweenTest, ASequenceEndsWithWhatItMoves) {
    for (bool nested : {false, true}) {
        Node& moved = SceneObject::Create("goblin").GetNode();
        Tween steps = Tween::Sequence({Tween::Wait(0.05f), Tween::Position(moved, {1, 0, 0}, 0.1f)});
        Tween whole = nested ? Tween::Sequence({steps, Tween::Wait(0.1f)}) : steps;
        whole.OnDone(Note("done"));
        Frame(0.1f);
        EXPECT_TRUE(Tween::IsTweening(moved));
        DestroyNow(moved.Owner());
        Pass(0.5f);
        EXPECT_FALSE(whole.IsPlaying());
        EXPECT_EQ(events, "");
    }
}
