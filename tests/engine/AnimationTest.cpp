/*
 * Plays short clips that move one node along x and reads that node's local x back, so that an
 * expected number follows from clip time alone. The fixture hangs "Arm" below the player's node
 * and adds three clips with ranges of their own (0 to 1, 10 to 11, 20 to 21), so that one number
 * tells both which clip wrote the pose and how far it had come. Pass lets the world's time run and
 * the player with it, while Sample writes a pose at once. Some tests also read the world's log,
 * where a missing clip must show up and a destroyed node must not.
 */
#include <gtest/gtest.h>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/CurveAnimation.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

/// Moves the node "Arm" from x = from to x = to within that time.
AssetPtr<Clip> Slide(const std::string& name, float seconds, float from, float to, WrapMode wrapMode = WrapMode::Once) {
    Clip::Track track{"Arm", {}, {}, {}};
    // The added half makes the cast round to the nearest step instead of down. The length must
    // give at least one step, because the loop divides by their number.
    auto steps = static_cast<int>(seconds * Clip::samplesPerSecond + 0.5f);
    // Both ends are included, so there is one key more than there are steps, and the last lies
    // exactly at `to`.
    for (int i = 0; i <= steps; ++i)
        track.positions.push_back({from + (to - from) * static_cast<float>(i) / static_cast<float>(steps), 0, 0});
    return std::make_shared<Clip>(name, seconds, std::vector{track}, wrapMode);
}

class AnimationTest : public testing::Test, public TestWorld {
protected:
    AnimationTest() : player(SceneObject::Create("Body").Add<ClipPlayer>()) {
        arm = SceneObject::Create("Arm", &player.GetNode()).GetNode();
        player.Add(Slide("stand", 1, 0, 1, WrapMode::Loop), "stand");
        player.Add(Slide("hit", 0.5f, 10, 11), "hit");
        player.Add(Slide("die", 0.5f, 20, 21, WrapMode::Hold), "die");
    }
    float X() const { return arm->LocalPosition().x; }

    ClipPlayer& player;
    Ref<Node> arm;
};

}  // namespace

TEST_F(AnimationTest, ClipsEndLoopOrHoldAsTheyAreMeant) {
    EXPECT_TRUE(player.Play("stand"));
    Pass(0.5f);
    EXPECT_NEAR(X(), 0.5f, 1e-3f);
    // 1.5 s into a looping clip of 1 s is 0.5 again.
    Pass(1);
    EXPECT_NEAR(X(), 0.5f, 1e-3f);
    EXPECT_TRUE(player.IsPlaying("stand"));

    player.Play("hit");
    EXPECT_FALSE(player.IsPlaying("stand"));
    Pass(0.6f);
    EXPECT_NEAR(X(), 11, 1e-3f) << "stays in its last pose";
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(player.State("hit")->time, 0);

    player.Play("die");
    Pass(5);
    EXPECT_NEAR(X(), 21, 1e-3f);
    EXPECT_TRUE(player.IsPlaying("die"));

    // The state's own wrap mode overrides the Loop that the clip was made with. 1.3 s go to the
    // end and 0.3 back, which gives 0.7.
    player.State("stand")->wrapMode = WrapMode::PingPong;
    player.Play("stand");
    Pass(1.3f);
    EXPECT_NEAR(X(), 0.7f, 1e-3f);
}

TEST_F(AnimationTest, ASpeedStaysUntilItIsSetAgainAndTimeCanBeSet) {
    ClipState& hit = *player.State("hit");
    hit.speed = 2;
    player.Play("hit");
    // 0.2 s at double speed reach 0.4 of 0.5 s, so x is 10 + 0.8.
    Pass(0.2f);
    EXPECT_NEAR(X(), 10.8f, 1e-3f);
    player.Stop("hit");
    player.Play("hit");
    // Set after Play, which begins a stopped clip at its start. The speed is still 2, so the time
    // becomes 0.1 + 2 * 0.1 = 0.3 of 0.5 s, and x 10.6.
    hit.time = 0.1f;
    Pass(0.1f);
    EXPECT_NEAR(X(), 10.6f, 1e-3f);
    // With a negative speed Play begins at 0.5 s, and 0.1 s later the time is 0.4. The 0.5 s after
    // that cross 0, which ends the clip as its other end would.
    hit.speed = -1;
    player.Stop();
    player.Play("hit");
    Pass(0.1f);
    EXPECT_NEAR(X(), 10.8f, 1e-3f) << "backwards from the end";
    Pass(0.5f);
    EXPECT_FALSE(player.IsPlaying());
}

TEST_F(AnimationTest, PlayingAgainGoesOnAndStoppingStartsOver) {
    player.Play("hit");
    Pass(0.3f);
    // Play doesn't rewind a clip that is under way: 0.3 + 0.1 = 0.4 of 0.5 s gives 10.8. After
    // Stop the same call counts from 0, and 0.1 s gives 10.2.
    player.Play("hit");
    Pass(0.1f);
    EXPECT_NEAR(X(), 10.8f, 1e-3f);
    player.Stop();
    player.Play("hit");
    Pass(0.1f);
    EXPECT_NEAR(X(), 10.2f, 1e-3f);
}

TEST_F(AnimationTest, FadesFromOnePoseIntoTheOther) {
    // At speed 0 both clips stand at their first poses, 0 and 20, so x depends on the weights
    // alone. Halfway through the fade it is about 10, with room for a frame more or less; after
    // 0.22 s the fade is over and the first clip has been stopped.
    player.State("stand")->speed = 0;
    player.State("die")->speed = 0;
    player.Play("stand");
    Pass(0.02f);
    player.CrossFade("die", 0.2f);
    Pass(0.1f);
    EXPECT_NEAR(X(), 10, 1);
    Pass(0.12f);
    EXPECT_NEAR(X(), 20, 1e-3f);
    EXPECT_FALSE(player.IsPlaying("stand"));
}

TEST_F(AnimationTest, WhatIsQueuedFollows) {
    player.Play("hit");
    player.Queue("die");
    player.QueueCrossFade("stand", 0.1f);
    Pass(0.4f);
    EXPECT_TRUE(player.IsPlaying("hit"));
    Pass(0.2f);
    EXPECT_TRUE(player.IsPlaying("die")) << "and holds, so that nothing follows";
    Pass(2);
    EXPECT_FALSE(player.IsPlaying("stand"));

    player.Play("hit");
    // The fade is to be over when "hit" ends, so it begins at 0.5 - 0.2 = 0.3 s, and at 0.34 s
    // both play.
    player.QueueCrossFade("stand", 0.2f);
    Pass(0.34f);
    EXPECT_TRUE(player.IsPlaying("stand") && player.IsPlaying("hit")) << "it begins before the other has ended";
    // "stand" loops and would still be playing a second later if this call didn't stop it.
    player.Play("hit");
    Pass(1);
    EXPECT_FALSE(player.IsPlaying()) << "playing at once forgets what was queued";
}

TEST_F(AnimationTest, AMissingClipIsToldOnceAndChangesNothing) {
    player.Play("stand");
    EXPECT_FALSE(player.Play("dance"));
    EXPECT_FALSE(player.CrossFade("dance"));
    EXPECT_FALSE(player.Sample("dance", 1));
    EXPECT_TRUE(player.IsPlaying("stand"));
    // Three calls failed, yet one line names the clip and the node.
    EXPECT_EQ(log.Count({"dance", "Body"}), 1) << log.All();
    // The failure isn't remembered: once a clip of that name is added, it plays.
    player.Add(Slide("swing", 0.5f, 5, 6)->Copy("dance"), "dance");
    EXPECT_TRUE(player.Play("dance"));
    EXPECT_EQ(player.State("dance")->clip->name, "dance");
}

TEST_F(AnimationTest, SamplesWithoutPlayingAndStandsStillWhileDisabled) {
    EXPECT_TRUE(player.Sample("hit", 0.25f));
    EXPECT_NEAR(X(), 10.5f, 1e-2f);
    EXPECT_FALSE(player.IsPlaying());
    player.Play("stand");
    Pass(0.2f);
    // A disabled player keeps its clip and its time, so it goes on from 0.2 s, and the 0.3 s in
    // between don't count.
    player.SetEnabled(false);
    Pass(0.3f);
    EXPECT_NEAR(X(), 0.2f, 1e-3f);
    EXPECT_TRUE(player.IsPlaying("stand"));
    player.SetEnabled(true);
    Pass(0.1f);
    EXPECT_NEAR(X(), 0.3f, 1e-3f);
}

TEST_F(AnimationTest, BeginsAnewAtEachActivation) {
    player.Play("hit");
    Pass(0.2f);
    player.Owner().SetActive(false);
    player.Owner().SetActive(true);
    EXPECT_FALSE(player.IsPlaying()) << "nobody says with which of many";
    EXPECT_TRUE(player.Play());
    EXPECT_TRUE(player.IsPlaying("stand"));

    // With a single clip there is no doubt which one is meant, so activation starts it. It was
    // added after the component, hence the switching off and on.
    auto& single = SceneObject::Create("Door").Add<ClipPlayer>();
    single.Add(Slide("open", 1, 0, 1), "open");
    single.Owner().SetActive(false);
    single.Owner().SetActive(true);
    EXPECT_TRUE(single.IsPlaying("open"));
}

TEST_F(AnimationTest, NodesKeepTheirMotionWhereverTheyAreHung) {
    // A rider's body hangs on its mount, which has an arm too.
    Node& mount = SceneObject::Create("Mount", &player.GetNode()).GetNode();
    Node& other = SceneObject::Create("Arm", &mount).GetNode();
    // The mount now has two children called "Arm", the other one first, and none hangs directly
    // below the player any more. "ride" is added after that, so it reaches the right arm just if
    // the player still knows the node from before instead of looking for the name again.
    arm->SetParent(&mount, false);
    mount.SetSiblingIndex(0);
    player.Add(Slide("ride", 1, 3, 4), "ride");
    player.Play("ride");
    Pass(0.5f);
    EXPECT_NEAR(X(), 3.5f, 1e-3f);
    EXPECT_EQ(other.LocalPosition().x, 0);
    DestroyNow(arm->Owner());
    Pass(0.1f);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(AnimationTest, WhatHangsOnABoneIsThereWheneverSomebodyLooks) {
    struct Watcher final : NodeWatcher {
        int moves = 0;
        void OnMoved() override { ++moves; }
    } watcher;
    Node& hand = SceneObject::Create("Hand", &*arm).GetNode();
    Node& sword = SceneObject::Create("Sword", &hand).GetNode();
    hand.SetLocalPosition({0, 1, 0});
    sword.SetLocalPosition({0, 0, 1});
    player.Play("stand");
    Pass(0.2f);
    EXPECT_NEAR(sword.Position().x, 0.2f, 1e-3f);
    sword.AddWatcher(watcher);
    Pass(0.1f);
    // Several steps of the clip make one call: after a move has been told, the next is told once
    // somebody has read the position.
    EXPECT_EQ(watcher.moves, 1) << "nobody has looked in between";
    player.GetNode().SetPosition({5, 0, 0});
    EXPECT_TRUE(Approximately(sword.Position(), Vec3(5.3f, 1, 1)));
    // The watcher is a local of this test and must be gone from the node before it ends.
    sword.RemoveWatcher(watcher);
    // What code writes holds until the next step of the clip.
    arm->SetLocalPosition({7, 0, 0});
    EXPECT_NEAR(sword.Position().x, 12, 1e-3f);
    Pass(0.1f);
    EXPECT_NEAR(sword.Position().x, 5.4f, 1e-3f);
    // Copies stand as it stands.
    EXPECT_NEAR(Instantiate(player.Owner()).GetNode().Child(0).LocalPosition().x, 0.4f, 1e-3f);
    // Letting go of the parent keeps the place in the world, so the local x turns from 0.4 to 5.4.
    // The arm and what hangs on it then outlive the player.
    arm->SetParent(nullptr);
    EXPECT_NEAR(sword.Position().x, 5.4f, 1e-3f);
    DestroyNow(player.Owner());
    EXPECT_NEAR(sword.Position().x, 5.4f, 1e-3f);
}

TEST_F(AnimationTest, AnAnimatorPlaysStatesByName) {
    auto& animator = SceneObject::Create("Panel").Add<Animator>();
    EXPECT_FALSE(animator.Play("open"));
    EXPECT_TRUE(log.Has("open"));
    // The animator has no clips itself; it passes the name on to a player below it, which it finds
    // even when that is hung there later.
    player.GetNode().SetParent(&animator.GetNode());
    EXPECT_TRUE(animator.Play("hit"));
    EXPECT_TRUE(player.IsPlaying("hit"));
}

TEST_F(AnimationTest, ACurveAnimationKeepsItsAuthoredTimesAtAnySpeed) {
    arm->SetLocalPosition({1, 0, 0});
    auto& curves = arm->Owner().Add<CurveAnimation>();
    curves.delay = 0.2f;
    curves.duration = 0.8f;
    curves.move.x = Curve::Line(0, 0, 1, 8);
    curves.size = Curve::Line(0, 1, 1, 3);
    Pass(0.1f);
    EXPECT_NEAR(X(), 1, 1e-3f);
    // 0.6 s less the delay of 0.2 is half of the duration of 0.8. The curve gives 4, which is
    // added to the x of 1 where the arm stood, and the size is halfway from 1 to 3.
    Pass(0.5f);
    EXPECT_NEAR(X(), 5, 1e-2f);
    EXPECT_NEAR(arm->LocalScale().y, 2, 1e-2f);
    for (int round = 0; round < 2; ++round) {
        // A pooled effect is used again.
        arm->Owner().SetActive(false);
        curves.speed = 2;
        arm->Owner().SetActive(true);
        // Delay and duration make 1 s together, which double speed halves. Each round must begin
        // at x = 1 again; if the last offset stayed, the second would end at 17 instead of 9.
        EXPECT_NEAR(curves.Life(), 0.5f, 1e-4f);
        EXPECT_NEAR(X(), 1, 1e-3f);
        Pass(0.5f);
        EXPECT_NEAR(X(), 9, 1e-2f);
    }
}
