/*
 * Checks how actors move between states: hits and knock-backs, attacks, stuns, transformations,
 * death, revival and gathering. A test puts an actor into a state by a request or a hit, lets
 * frames pass, and looks at its state, clip and position shortly before and shortly after the
 * expected change. Events are counted only after a test has subscribed to them, and the counts add
 * up over the whole test. The first test stands apart and checks the bending of a motion curve as
 * plain arithmetic, without a world.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/states/AnimationCurveBase.h"
#include "client/actors/states/AnimationCurveData.h"
#include "client/actors/states/AttackState.h"
#include "client/actors/states/BehitState.h"
#include "client/actors/states/DeathState.h"
#include "client/actors/states/GravityMotionBase.h"
#include "tests/client/actors/Fighters.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using engine::Vec3;

namespace {

class StatesTest : public testing::Test, public Fighters {
protected:
    int heard[NUM_EVENTS]{};
    // Call this before the action that raises the event, since earlier ones are not counted.
    void Hear(GameEvent ge) {
        CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&StatesTest::Count>(this), false);
    }
    void Count(GameEvent ge, EventParameter*) { ++heard[ge]; }
};

}  // namespace

// A recorded path is scaled and turned so that it leads from the start to a goal, while its height
// stays as recorded. The clip runs 2 backwards in two seconds: for a goal 4 away its steps double,
// and for a goal 2 to the side the same way is turned onto x.
TEST(KnockBackTest, TheClipsWayIsStretchedAndTurnedToItsGoal) {
    // Keys lie at 0, 1 and 2 s, with a hop of 0.5 in the middle that shows whether the height has
    // been left alone.
    auto clip = [](std::vector<float> z, int keyIndex = 0) {
        CurveData data{.strAnimationName = "hit", .keyIndex = keyIndex};
        for (size_t i = 0; i < z.size(); ++i) {
            auto time = static_cast<float>(i);
            data.x.AddKey({time, 0});
            data.y.AddKey({time, i == 1 ? 0.5f : 0});
            data.z.AddKey({time, z[i]});
        }
        return data;
    };
    struct Case {
        const char* what;
        CurveData clip;
        Vec3 goal, half, end;
    };
    for (const Case& c : {
             Case{"its own end", clip({0, -1, -2}), {5, 0, -2}, {5, 0.5f, -1}, {5, 0, -2}},
             Case{"twice as far", clip({0, -1, -2}), {5, 0, -4}, {5, 0.5f, -2}, {5, 0, -4}},
             Case{"to the side", clip({0, -1, -2}), {7, 0, 0}, {6, 0.5f, 0}, {7, 0, 0}},
             Case{"a fixed first part", clip({0, -1, -2}, 1), {5, 0, -2}, {5, 0.5f, -1}, {5, 0, -3}},
             Case{"nearer than its fixed part", clip({0, -1, -2}, 1), {5, 0, -1}, {5, 0.5f, -0.5f}, {5, 0, -1}},
             Case{"no way at all", clip({0, 0, 0}), {5, 0, -4}, {5, 0.5f, 0}, {5, 0, 0}},
         }) {
        auto path = BendToGoal(c.clip, {5, 0, 0}, engine::noRotation, c.goal);
        ASSERT_TRUE(path) << c.what;
        auto at = [&](float time) { return Vec3(path->x.At(time), path->y.At(time), path->z.At(time)); };
        EXPECT_LT(glm::distance(at(1), c.half), 1e-4f) << c.what;
        EXPECT_LT(glm::distance(at(2), c.end), 1e-4f) << c.what;
    }
    // A fourth key on z alone leaves the three curves with different numbers of keys, and no path
    // is given for such a clip.
    CurveData broken = clip({0, -1, -2});
    broken.z.AddKey({3, -3});
    EXPECT_FALSE(BendToGoal(broken, Vec3(0), engine::noRotation, {0, 0, 1}));
}

// The curve lasts 1 s and runs to -1; the 2 given at the start stretches that to -2. A push of 1
// along x in the middle is kept and not pulled back, so the motion has to be added to the current
// place and not written over it.
TEST_F(StatesTest, AKnockBackEndsWithItsCurvesWhoeverStandsInTheWay) {
    CMonsterObject& monster = Monster();
    CurveData clip{.strAnimationName = "hit006"};
    for (engine::Curve* curve : {&clip.x, &clip.y, &clip.z})
        curve->SetKeys({{0, 0}, {1, curve == &clip.z ? -1.0f : 0}});
    monster.Owner().Add<AnimationCurveData>().AddCurveData(clip);
    monster.UseCurveData1("hit006", 2, false);
    Pass(0.5f);
    monster.GetNode().SetPosition(monster.GetPosition() + Vec3(1, 0, 0));  // somebody pushes
    Pass(0.6f);
    EXPECT_FALSE(monster.m_animationCurveBase->IsMoving());
    EXPECT_NEAR(monster.GetPosition().x, 4, 0.05f);
    EXPECT_NEAR(monster.GetPosition().z, -2, 0.1f);
    // If the finished motion still wrote positions, the monster would be drawn back from here or
    // down from the height of 5.
    monster.GetNode().SetPosition({9, 5, 9});
    Pass(0.1f);
    EXPECT_EQ(monster.GetPosition(), Vec3(9, 5, 9)) << "nothing holds it any more";
}

// The hit state covers flight, landing and getting up. Running is refused in the air, the landing
// clip starts on the ground while the state is still the same, and only after that clip does the
// monster stand.
TEST_F(StatesTest, WhoIsLaunchedLandsAndGetsUp) {
    CMonsterObject &monster = Monster(), &attacker = Monster(2);
    Hit(monster, attacker, Launch);
    EXPECT_EQ(monster.curActorState(), AS_BEHIT);
    float highest = 0;
    for (int i = 0; i < 30; ++i) {
        Frame();
        highest = std::max(highest, Height(monster));
    }
    // The upward speed is about 4.83, and its square, 23.3, divided by 16 gives 1.46.
    EXPECT_NEAR(highest, 1.46f, 0.05f);  // (5 sin 75°)² / 16
    EXPECT_FALSE(monster.ChangeState(AS_RUN)) << "in the air";
    EXPECT_TRUE(RunUntil([&] { return monster.IsPlayingAction("hit012"); }, 100));
    EXPECT_NEAR(Height(monster), 0, 0.02f);
    EXPECT_EQ(monster.curActorState(), AS_BEHIT);
    Pass(0.7f);
    EXPECT_EQ(monster.curActorState(), AS_STAND);
    EXPECT_TRUE(monster.ChangeState(AS_RUN));
}

// Three further hits are borne in the air, each starting the clip hit013 again. The fourth changes
// to hit006 and brings the monster to the ground at once.
TEST_F(StatesTest, AFourthHitInTheAirEndsTheFlight) {
    CMonsterObject &monster = Monster(), &attacker = Monster(2);
    Hit(monster, attacker, Launch);
    Pass(0.1f);
    for (int i = 0; i < 3; ++i) {
        Hit(monster, attacker, Tap);
        EXPECT_TRUE(monster.IsPlayingAction("hit013")) << i;
        Pass(0.1f);
    }
    EXPECT_GT(Height(monster), 0.5f);
    Hit(monster, attacker, Tap);
    EXPECT_TRUE(monster.IsPlayingAction("hit006"));
    EXPECT_NEAR(Height(monster), 0, 0.01f) << "without a curve for that clip it is put down";
    Pass(0.5f);
    EXPECT_EQ(monster.curActorState(), AS_STAND);
}

// A slide without distance or without a positive speed is refused with 0. Otherwise the result is
// the time it takes: 3 at a speed of 10 needs 0.3 s, so the monster is near 1.4 after 0.14 s and
// stays at 3 after that.
TEST_F(StatesTest, TheServersKnockBackSlidesAndStops) {
    CMonsterObject &monster = Monster(), &attacker = Monster(2);
    auto* hit = monster.State<BehitState>();
    EXPECT_EQ(hit->OnBehitMove(0, 1, {}, {0, 0, 1}, 10), 0);
    for (float speed : {0.0f, -10.0f}) EXPECT_EQ(hit->OnBehitMove(3, 1, {}, {0, 0, 1}, speed), 0);
    // The slide is carried by the hit state, so the monster has to enter it before the move
    // begins.
    monster.RequestChangeState({.state = AS_BEHIT, .IsHitBack = true, .AttackActor = attacker});
    EXPECT_EQ(hit->OnBehitMove(3, 0.3f, {}, {0, 0, 1}, 10), 0.3f);
    Pass(0.14f);
    EXPECT_NEAR(monster.GetPosition().z, 1.4f, 0.25f);
    Pass(0.3f);
    EXPECT_NEAR(monster.GetPosition().z, 3, 1e-3f);
}

// The same request is put to the attack twice, at once and 0.52 s later, when the slow skill lets
// more through. Death and a knock-back pass both times, an ordinary hit neither time, and a run
// only later. A monster may follow one attack with another at once, where the player has to wait.
TEST_F(StatesTest, WhatAnAttackLetsPass) {
    struct Case {
        const char* what;
        ActorType kind;
        int skill;
        StateParameter asked;
        bool passes, passesLater;
    };
    for (const Case& c : {
             Case{"death", AT_MONSTER, Slow, {.state = AS_DEATH}, true, true},
             Case{"a run", AT_MONSTER, Slow, {.state = AS_RUN}, false, true},
             Case{"a monster's next attack", AT_MONSTER, Slow, {.state = AS_ATTACK, .skillID = Tap}, true, true},
             Case{"the player's next attack", AT_LOCAL_PLAYER, Slow, {.state = AS_ATTACK, .skillID = Tap}, false, true},
             Case{"a hit", AT_MONSTER, Slow, {.state = AS_BEHIT, .skillID = Tap}, false, false},
             Case{"a knock-back", AT_MONSTER, Slow, {.state = AS_BEHIT, .IsHitBack = true}, true, true},
             Case{"a run from a skill without a look", AT_MONSTER, 6, {.state = AS_RUN}, true, true},
             Case{"a death in an unknown skill", AT_MONSTER, 99, {.state = AS_DEATH}, true, true},
         }) {
        CMonsterObject& actor = Monster();
        // The object stays a monster; its type alone decides which rule for the next attack
        // applies.
        actor.m_ActorType = c.kind;
        actor.EnterState({.state = AS_STAND});
        actor.RequestChangeState({.state = AS_ATTACK, .skillID = c.skill});
        auto* attack = actor.State<AttackState>();
        EXPECT_EQ(attack->CanChangeState(c.asked), c.passes) << c.what;
        Pass(0.52f);
        EXPECT_EQ(attack->CanChangeState(c.asked), c.passesLater) << c.what;
        // Removed at once, so that the next case does not meet the actor of this one.
        engine::DestroyNow(actor.Owner());
    }
}

// A hit may interrupt the clip of the stun but not the stun itself. The clip hit001 plays and
// gives way to hit014 again, and the end still comes 2000 ms after the start: at 1.9 s the monster
// is stunned, at 2.1 s it stands.
TEST_F(StatesTest, AHitPlaysWithinTheStun) {
    CMonsterObject &monster = Monster(), &attacker = Monster(2);
    monster.OnEnterDizzy({.keepTime = 2000});
    Pass(0.5f);
    EXPECT_TRUE(world.FindWithTag("effect of a buff"));
    Hit(monster, attacker, Tap);
    EXPECT_EQ(monster.curActorState(), AS_DIZZY);
    EXPECT_TRUE(monster.IsPlayingAction("hit001"));
    Pass(0.4f);
    EXPECT_TRUE(monster.IsPlayingAction("hit014"));
    Pass(1);
    EXPECT_EQ(monster.curActorState(), AS_DIZZY);
    Pass(0.2f);
    EXPECT_EQ(monster.curActorState(), AS_STAND);
    EXPECT_FALSE(world.FindWithTag("effect of a buff"));
    // The second stun is cut short by death, which has to remove the effect just as the normal end
    // does.
    monster.OnEnterDizzy({.keepTime = 2000});
    monster.ChangeState(AS_DEATH);
    EXPECT_FALSE(world.FindWithTag("effect of a buff")) << "no stars over a corpse";
}

// A renewal starts the full 3 s again and does not add them to what is left. Renewed at 2 s, the
// state still holds 2.9 s later and is over after 3.1 s, whereas adding would have kept it for 4
// s.
TEST_F(StatesTest, ARenewedSheepStaysOneForLonger) {
    CMonsterObject& monster = Monster();
    auto sheep = std::make_shared<SheepParam>();
    sheep->keepTime = 3000;
    sheep->iState = 1;
    monster.OnEnterSheep(sheep);
    Pass(2);
    EXPECT_FALSE(monster.ChangeState(AS_RUN));
    // The sheep may walk, though the change to the running state is refused.
    EXPECT_TRUE(monster.CanMove());
    monster.OnResetTimerState(AS_SHEEP);
    Pass(2.9f);
    EXPECT_EQ(monster.curActorState(), AS_SHEEP);
    Pass(0.2f);
    EXPECT_EQ(monster.curActorState(), AS_STAND);
    EXPECT_TRUE(monster.ChangeState(AS_RUN));
}

TEST_F(StatesTest, ABodySinksAndIsThenFinished) {
    for (GameEvent ge : {GE_MONSTER_DEATH, GE_TASK_KILL_MONSTER, GE_SUMMON_DEATH}) Hear(ge);
    CMonsterObject& monster = Monster();
    monster.ChangeState(AS_DEATH);
    EXPECT_FALSE(monster.ChangeState(AS_DEATH));
    EXPECT_EQ(heard[GE_MONSTER_DEATH], 1);
    EXPECT_EQ(heard[GE_TASK_KILL_MONSTER], 1);
    Pass(1.4f);
    EXPECT_NEAR(Height(monster), 0, 1e-3f);
    Pass(0.6f);
    EXPECT_NEAR(Height(monster), -1.5f, 0.2f);
    EXPECT_FALSE(monster.mActorState()->IsDeathEnd());
    Pass(0.6f);
    EXPECT_TRUE(monster.mActorState()->IsDeathEnd());

    CMonsterObject& revived = Monster(2);
    revived.ChangeState(AS_DEATH);
    // Waits until the body has begun to sink, so that standing up has to lift it back.
    Pass(2);
    EXPECT_TRUE(revived.RequestChangeState({.state = AS_STAND, .skillID = 1}));
    EXPECT_NEAR(Height(revived), 0, 1e-3f) << "back where it lay";
    Pass(2);
    EXPECT_NEAR(Height(revived), 0, 1e-3f) << "sinks no more";
    EXPECT_TRUE(revived.State<DeathState>()->IsDeathEnd());

    CMonsterObject& summoned = Monster(3);
    summoned.m_bSummonMonster = true;
    summoned.ChangeState(AS_DEATH);
    EXPECT_EQ(heard[GE_SUMMON_DEATH], 1);
    // The two kills counted are the first monster and the revived one. A summoned monster raises
    // its own event, does not count towards the task and plays no death clip.
    EXPECT_EQ(heard[GE_TASK_KILL_MONSTER], 2);
    EXPECT_FALSE(summoned.IsPlayingAction("die001"));
}

// For the player the death state is finished at once, but the event follows later. Revived after
// 0.5 s, the player must not receive it even 2 s on; the second death is left alone and the event
// is there after 1.1 s.
TEST_F(StatesTest, ARevivedPlayerIsNotToldOfItsDeath) {
    Hear(GE_PLAYER_DEATH);
    CPlayerObject& player = Make<CPlayerObject>(1, AT_LOCAL_PLAYER);
    player.ChangeState(AS_DEATH);
    EXPECT_TRUE(player.mActorState()->IsDeathEnd());
    Pass(0.5f);
    player.ForceToRevive();
    Pass(2);
    EXPECT_EQ(heard[GE_PLAYER_DEATH], 0);
    player.RequestChangeState({.state = AS_ATTACK, .skillID = Tap});
    player.ChangeState(AS_DEATH);
    Pass(1.1f);
    EXPECT_EQ(heard[GE_PLAYER_DEATH], 1);
    EXPECT_TRUE(player.RequestChangeState({.state = AS_STAND, .skillID = 1})) << "killed while it attacked";
    EXPECT_EQ(player.curActorState(), AS_STAND);
}

// The collect request goes out once the player is near enough: 5 away is too far, 2.9 will do. The
// player is set down beside the plant by hand, which saves the walk. The later parts show that
// arriving there sends nothing if the errand was dropped or replaced.
TEST_F(StatesTest, ThePlayerGathersWhatItRunsTo) {
    Hear(GE_CS_SEND_COLLECT);
    // An open field of 20 by 20 cells; the run needs a grid to find its way.
    GridMap field(*this, std::vector<std::string>(20, std::string(20, '.')));
    CPlayerObject& player = Make<CPlayerObject>(1, AT_LOCAL_PLAYER);
    auto& plant = engine::SceneObject::Create("plant").Add<CCollectionObject>();
    plant.Init(1, 1, 77, "", false, false);
    const Vec3 place = player.GetPosition(), beside = place + Vec3(0, 0, 2.1f);
    plant.GetNode().SetPosition(place + Vec3(0, 0, 5));

    player.RequestChangeState({.state = AS_RUN_TO_COLLECT, .EntityObj = plant});
    Pass(0.2f);
    EXPECT_TRUE(player.AutoPathFind());
    EXPECT_EQ(heard[GE_CS_SEND_COLLECT], 0) << "too far away";
    player.GetNode().SetPosition(beside);
    Pass(0.1f);
    EXPECT_EQ(heard[GE_CS_SEND_COLLECT], 1);
    EXPECT_EQ(player.curActorState(), AS_COLLECT);
    EXPECT_TRUE(player.IsPlayingAction("open"));
    // Gathering takes between 1.7 and 2 s from here, and then the player stands again by itself.
    Pass(1.7f);
    EXPECT_EQ(player.curActorState(), AS_COLLECT);
    Pass(0.3f);
    EXPECT_EQ(player.curActorState(), AS_STAND);

    player.GetNode().SetPosition(place);
    player.RequestChangeState({.state = AS_RUN_TO_COLLECT, .EntityObj = plant});
    player.ChangeState(AS_STAND);
    Frame();
    player.GetNode().SetPosition(beside);
    Pass(0.2f);
    EXPECT_EQ(heard[GE_CS_SEND_COLLECT], 1) << "it has thought better of it";

    player.GetNode().SetPosition(place);
    player.RequestChangeState({.state = AS_RUN_TO_COLLECT, .EntityObj = plant});
    // The new order to walk has to cancel the errand, although the player then comes within reach
    // of the plant.
    player.MoveToPos(place + Vec3(9, 0, 0), true);
    player.GetNode().SetPosition(beside);
    Pass(0.2f);
    EXPECT_EQ(heard[GE_CS_SEND_COLLECT], 1) << "it was sent elsewhere, and only comes by";

    player.GetNode().SetPosition(place);
    Grid& grid = Grid::Instance();
    // Blocks the plant's own cell, so no path can be found and the player must give up and stand,
    // not wait in the running state.
    grid.SetCanWalk(*grid.GetNodeByPosition(plant.GetPosition()), false);
    player.RequestChangeState({.state = AS_RUN_TO_COLLECT, .EntityObj = plant});
    Pass(0.1f);
    EXPECT_EQ(player.curActorState(), AS_STAND) << "no way leads there";
}
