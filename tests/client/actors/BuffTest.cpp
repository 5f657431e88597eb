/*
 * Checks how buffs are added, updated, removed and timed out, and what they do to the actor that
 * carries them: its state, its size, its place and the visible effect. The tests go through
 * BuffMgr as the server's messages would, let time pass and then look at the actor's buffList and
 * at whether it obeys an order to run. A removal is often completed only by the next frame, hence
 * the single frames before many checks. The last test mixes everything at random and asks whether
 * anybody stays held.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/movement/IMoveHandler.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/AttackState.h"
#include "client/actors/states/Buff.h"
#include "client/actors/states/BuffMgr.h"
#include "client/net/records/Scene.h"
#include "engine/math/Random.h"
#include "tests/client/actors/Fighters.h"
#include "tests/support/client/GridMap.h"

using namespace Orvex;
using engine::Vec3;

namespace {

class BuffTest : public testing::Test, public Fighters {
protected:
    BuffMgr& Buffs() { return *CoreEntry::gBuffMgr(); }
    // Life is in milliseconds, and 0 means until it is removed. The instance tells two buffs of
    // the same type apart, and updates and removals refer to it.
    static BuffData Data(int64_t instance, int type, int life, int64_t target = 1) {
        return {.TargetID = target, .buffType = type, .BufferInstanceID = instance, .Life = life, .Count = 1};
    }
    // Looks through the whole world, so it is false only when no actor has an effect left.
    bool HasEffect() { return world.FindWithTag("effect of a buff") != nullptr; }
};

}  // namespace

// A buff ends in the first frame that reaches its life: 50 ms take 100 frames of 0.5 ms, or two of
// 33.3 ms, which is 66.6 ms. Fractions of a millisecond have to be carried along; if each frame
// were cut to whole milliseconds, the shortest one would never use up any life.
TEST_F(BuffTest, LivesEndToTheMillisecondAtAnyFrameRate) {
    CMonsterObject& monster = Monster();
    for (float frame : {0.0005f, 0.001f, 0.0333f}) {
        Buffs().AddBuff(Data(1, 2, 50), &monster);
        EXPECT_TRUE(HasEffect());
        float passed = 0;
        // The limit of one second keeps a buff that doesn't end from hanging the test.
        while (!monster.buffList.empty() && passed < 1) {
            world.Frame(frame);
            passed += frame;
        }
        EXPECT_NEAR(passed, std::ceil(0.05f / frame) * frame, frame / 2);
        EXPECT_FALSE(HasEffect());
    }
    Buffs().AddBuff(Data(2, 2, 0), &monster);
    Pass(5);
    EXPECT_TRUE(HasEffect()) << "until it is removed";
    Buffs().RemoveBuff(2, &monster);
    Frame();
    EXPECT_FALSE(HasEffect());
}

// Buffs may arrive before their actor does and are kept until then. The second message for
// instance 1 replaces the first, the update sets its life to 7000, instance 2 is removed while
// waiting, and instance 3 is forgotten because its target leaves the scene. Only instance 1 is
// left to hand over.
TEST_F(BuffTest, BuffsWaitForTheirActor) {
    Buffs().AddBuff(Data(1, 2, 9000), nullptr);
    Buffs().AddBuff(Data(1, 2, 8000), nullptr);
    Buffs().AddBuff(Data(2, 2, 9000), nullptr);
    Buffs().AddBuff(Data(3, 2, 9000, 5), nullptr);
    Buffs().RemoveBuff(2, nullptr);
    Buffs().UpdateBuff({.BufferInstanceID = 1, .Life = 7000, .Count = 3});
    Frame();
    auto leave = std::make_shared<MsgData_sSceneObjectLeaveNotify>();
    leave->ObjectID = 5;
    CoreEntry::gEventMgr()->TriggerEvent(GE_OBJ_LEAVE_SCENE, EventParameter::Get(leave));
    CMonsterObject &monster = Monster(), &other = Monster(5);
    CoreEntry::gActorMgr()->AddActorObj(&monster);
    CoreEntry::gActorMgr()->AddActorObj(&other);
    // The waiting buffs are handed over within this time, not at the moment the actor is
    // registered.
    Pass(0.24f);
    ASSERT_EQ(monster.buffList.size(), 1u);
    EXPECT_EQ(monster.buffList[0]->mLife, 7000);
    EXPECT_TRUE(other.buffList.empty());
    // Now the actor is there, so the update reaches its buff directly. The new life of 100 ms is
    // over before the 0.12 seconds are.
    Buffs().UpdateBuff({.BufferInstanceID = 1, .Life = 100, .Count = 4});
    EXPECT_EQ(monster.buffList[0]->mCount, 4);
    Pass(0.12f);
    EXPECT_TRUE(monster.buffList.empty());
}

// The second size buff meets an actor that is already enlarged. If it took that size of 2 as the
// original, the actor would never return to 1.5. The first buff ends after one second, and the
// size has to stay until the second one ends too.
TEST_F(BuffTest, AfterTheLastSizeTheActorIsAsLargeAsBefore) {
    CMonsterObject& monster = Monster();
    monster.GetNode().SetLocalScale(Vec3(1.5f));
    Buffs().AddBuff(Data(1, 1, 1000), &monster);
    Buffs().AddBuff(Data(2, 1, 2000), &monster);
    EXPECT_EQ(monster.GetNode().LocalScale(), Vec3(2));
    Pass(1.5f);
    EXPECT_EQ(monster.GetNode().LocalScale(), Vec3(2));
    Pass(1);
    EXPECT_EQ(monster.GetNode().LocalScale(), Vec3(1.5f));
    EXPECT_FALSE(HasEffect());
}

// The state that a buff imposes must also block orders, and its removal must undo both long before
// the five seconds are over. The last two types hold nobody and only have to leave without a
// trace.
TEST_F(BuffTest, WhoLosesABuffEarlyIsFree) {
    struct Case {
        int buff;
        ACTOR_STATE state;
    };
    for (const Case& c : {Case{4, AS_DIZZY},
                          {7, AS_SHEEP},
                          {9, AS_FEAR},
                          {102, AS_LIMIT},
                          {104, AS_LIMIT},
                          {106, AS_LIMIT},
                          {108, AS_LIMIT},
                          {109, AS_LIMIT},
                          {103, AS_STAND},
                          {200, AS_STAND}}) {
        CMonsterObject& monster = Monster();
        Buffs().AddBuff(Data(1, c.buff, 5000), &monster);
        Pass(0.1f);
        EXPECT_EQ(monster.curActorState(), c.state) << c.buff;
        if (c.state != AS_STAND) EXPECT_FALSE(monster.ChangeState(AS_RUN)) << c.buff;
        Buffs().RemoveBuff(1, &monster);
        Frame();
        EXPECT_EQ(monster.curActorState(), AS_STAND) << c.buff;
        EXPECT_TRUE(monster.ChangeState(AS_RUN)) << c.buff;
        EXPECT_FALSE(HasEffect()) << c.buff;
        // The next case makes a monster with the same ID, so this one has to be gone at once.
        engine::DestroyNow(monster.Owner());
    }
}

// The answer joins three checks: one buff is held, its description was found and gives "aura", and
// the request for a state has made the player run.
TEST_F(BuffTest, ScriptsGiveBuffsAndAskForStates) {
    CPlayerObject& player = Make<CPlayerObject>(1, AT_LOCAL_PLAYER);
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    auto said = scripts.Run(R"(
        local player = Orvex.CoreEntry.gActorMgr.MainPlayer
        local data = Orvex.BuffData()
        data.buffType, data.BufferInstanceID, data.Life = 2, 7, 500
        player:Addbuff(data, player, true)
        local held = player:GetBufflist()
        local request = Orvex.StateParameter()
        request.state = Orvex.ACTOR_STATE.AS_RUN
        player:RequestChangeState(request)
        return #held .. held[1].desc.buff_param3 .. tostring(player:GetCurState() == Orvex.ACTOR_STATE.AS_RUN))",
                            "@");
    EXPECT_EQ(said.As<std::string>(), "1auratrue");
}

// The new life counts from the update: 0.2 + 1.0 gives an end at 1.2 seconds. At 1.1 the actor is
// still held, long after the first end at 0.4, and at 1.3 it is free. Type 11 shows in the disarm
// flag, not in a state, so either one counts as held.
TEST_F(BuffTest, WhatTheServerProlongsHoldsItsActorForLonger) {
    for (int type : {4, 7, 9, 11, 102, 109}) {
        CMonsterObject& monster = Monster();
        auto isHeld = [&] { return monster.m_bDisarmState || monster.curActorState() != AS_STAND; };
        Buffs().AddBuff(Data(1, type, 400), &monster);
        Pass(0.2f);
        Buffs().UpdateBuff({.BufferInstanceID = 1, .Life = 1000, .Count = 1});
        Pass(0.9f);
        EXPECT_TRUE(isHeld()) << type;
        Pass(0.2f);
        EXPECT_FALSE(isHeld()) << type;
        engine::DestroyNow(monster.Owner());
    }
}

// Removing the buff doesn't lift the disarm at once. With a life of 500 ms it runs to its own end:
// still there at 0.4 seconds, gone at 0.6. Without a life there is no such end, so it is lifted
// within a tenth of a second after the removal.
TEST_F(BuffTest, ADisarmEndsWithItsTimeOrItsEndlessBuff) {
    constexpr int disarm = 11;
    CMonsterObject& monster = Monster();
    for (int life : {500, 0}) {
        Buffs().AddBuff(Data(1, disarm, life), &monster);
        Pass(0.2f);
        Buffs().RemoveBuff(1, &monster);
        EXPECT_TRUE(monster.m_bDisarmState);
        Pass(life ? 0.2f : 0.1f);
        EXPECT_EQ(monster.m_bDisarmState, life > 0);
        Pass(0.2f);
        EXPECT_FALSE(monster.m_bDisarmState);
    }
}

TEST_F(BuffTest, FearLetsThePlayerFinishItsCast) {
    CPlayerObject& player = Make<CPlayerObject>(1, AT_LOCAL_PLAYER);
    player.RequestChangeState({.state = AS_ATTACK, .skillID = Slow});
    Buffs().AddBuff(Data(1, 9, 1500), &player);
    EXPECT_TRUE(player.State<AttackState>()->m_curSkillBase);
    Pass(1);
    EXPECT_FALSE(player.TestCanDo(Tap)) << "no other skill while it is afraid";
    Pass(0.6f);
    EXPECT_TRUE(player.TestCanDo(Tap));
}

// Half of the slide's second covers about 1.5 units. After the removal the place has to stay
// exactly the same, so no leftover speed may move the monster on.
TEST_F(BuffTest, WhoIsFreedSlidesNoFarther) {
    GridMap map(*this, std::vector<std::string>(10, "....."));
    CMonsterObject& monster = Monster();
    const Vec3 start(3, ground, 8);
    monster.GetNode().SetPosition(start);
    Buffs().AddBuff(Data(1, 109, 1000), &monster);
    Pass(0.5f);
    Buffs().RemoveBuff(1, &monster);
    Frame();
    const Vec3 place = monster.GetPosition();
    EXPECT_NEAR(glm::distance(place, start), 1.5f, 0.3f);
    Pass(0.3f);
    EXPECT_EQ(monster.GetPosition(), place);
}

// The script clears the monster's buffs while its death is still being announced, so code that
// goes on to the second-life buff must cope with it being gone. The log is searched because such a
// failure may be caught and only reported there.
TEST_F(BuffTest, ADeathReachesNoSecondLifeThatAnotherListenerTookAway) {
    constexpr int secondLife = 3;
    CMonsterObject &monster = Monster(), &attacker = Monster(2);
    scripts.Globals().Set("monster", engine::Ref<CMonsterObject>(monster));
    scripts.Run(
        "Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_EVENT_DIE, function() monster:ClearBuff() end, true)",
        "@");
    Buffs().AddBuff(Data(1, secondLife, 0), &monster);
    monster.SetTarget(&attacker);
    // With one point of life left the light hit is deadly.
    monster.m_BaseAttr->SetCurHP(1);
    Hit(monster, attacker, Tap);
    EXPECT_TRUE(monster.buffList.empty());
    EXPECT_EQ(log.Count({"is dropped"}), 0);
}

// Add and remove come twice without a frame in between, so the second buff meets a namesake whose
// removal may still be pending. The removal has to hit the new one as well, or an endless buff
// would stay.
TEST_F(BuffTest, ABuffThatCameAgainInTheSameFrameCanBeRemoved) {
    CMonsterObject& monster = Monster();
    for (int i = 0; i < 2; ++i) {
        Buffs().AddBuff(Data(1, 2, 0), &monster);
        Buffs().RemoveBuff(1, &monster);
    }
    Frame();
    EXPECT_TRUE(monster.buffList.empty());
}

// The two types differ in what a hit does: under 101 the monster stays dizzy, while 106 gives way
// and lets it show the hit.
TEST_F(BuffTest, AHitFreesWhoIsHeldUntilThen) {
    CMonsterObject &monster = Monster(), &attacker = Monster(2);
    Buffs().AddBuff(Data(1, 101, 5000), &monster);
    Hit(monster, attacker, Tap);
    EXPECT_EQ(monster.curActorState(), AS_DIZZY);
    Buffs().RemoveBuff(1, &monster);
    Frame();
    Buffs().AddBuff(Data(2, 106, 5000), &monster);
    Hit(monster, attacker, Tap);
    EXPECT_EQ(monster.curActorState(), AS_BEHIT);
}

// When the first limit ends the monster stands again, but the second must go on refusing orders
// until its three seconds are over.
TEST_F(BuffTest, AnotherLimitOutlivesTheFirst) {
    CMonsterObject& monster = Monster();
    Buffs().AddBuff(Data(1, 102, 1000), &monster);
    Buffs().AddBuff(Data(2, 104, 3000), &monster);
    Pass(1.2f);
    EXPECT_EQ(monster.curActorState(), AS_STAND);
    EXPECT_FALSE(monster.ChangeState(AS_RUN)) << "still rooted";
    Pass(2);
    EXPECT_TRUE(monster.ChangeState(AS_RUN));
}

/// Whatever happens to actors, once all effects are over the living ones obey, and nothing is left of the rest.
TEST_F(BuffTest, NobodyIsHeldForeverByAnyMixOfEffects) {
    std::vector<ActorRef> actors;
    int64_t nextID = 0, instance = 0;
    auto enter = [&] {
        // IDs run through 1 to 20 and then come round again, so a newcomer can meet what was left
        // under an old ID. The remainder by 3 picks the kind of actor.
        int64_t id = ++nextID % 20 + 1;
        if (id % 3 == 0)
            actors.push_back(Make<CPlayerObject>(id, AT_LOCAL_PLAYER));
        else if (id % 3 == 1)
            actors.push_back(Make<COtherPlayer>(id, AT_REMOTE_PLAYER));
        else
            actors.push_back(Monster(id));
    };
    for (int i = 0; i < 4; ++i) enter();
    // The upper bound of RandomInt is exclusive, which gives 0 to 3. There must therefore be
    // exactly four actors whenever this is called.
    auto any = [&]() -> CActorObject& { return *actors[static_cast<size_t>(engine::RandomInt(0, 4))]; };
    for (int step = 0; step < 6000; ++step) {
        CActorObject& actor = any();
        switch (engine::RandomInt(0, 14)) {
            case 0:
            case 1:
                Hit(actor, any(), engine::RandomInt(Tap, Slow));
                break;
            case 2:
            case 3:
            case 4: {
                // Half of the buffs come from types 1 to 14, the others from 101 to 109. No life
                // is 0, so each of them runs out in the end.
                int type = engine::RandomInt(0, 2) ? engine::RandomInt(1, 15) : engine::RandomInt(101, 110);
                Buffs().AddBuff(Data(++instance, type, engine::RandomInt(1, 1500)), &actor);
                break;
            }
            case 5:
                if (!actor.buffList.empty()) Buffs().RemoveBuff(actor.buffList.front()->mBuffId, &actor);
                break;
            case 6:
                if (!actor.buffList.empty()) actor.buffList.back()->ReplaceBuff();
                break;
            case 7:
                actor.RequestChangeState({.state = AS_ATTACK, .skillID = engine::RandomInt(1, 8)});
                break;
            case 8:
                // Actors whose mover takes positions from outside are sent to a random place; the
                // others get a direction.
                if (auto* led = dynamic_cast<IMoveHandler*>(actor.m_move.Get()))
                    led->OnMoveTo({0, 0}, {engine::RandomFloat(-50, 50), engine::RandomFloat(-50, 50)});
                else
                    actor.MoveToDir({engine::RandomFloat(-1, 1), 0, 1});
                break;
            case 9:
                if (engine::RandomInt(0, 4) == 0) actor.ChangeState(AS_DEATH);
                break;
            case 10:
            case 11:
                if (actor.IsDeath()) actor.RequestChangeState({.state = AS_STAND, .skillID = 1});
                break;
            case 12:
                if (engine::RandomInt(0, 5) == 0) {
                    // The old actor is destroyed, its empty reference dropped, and a new one
                    // enters in the same step, which keeps the number at four.
                    actor.ClearBuff();
                    engine::DestroyNow(actor.Owner());
                    std::erase_if(actors, [](auto& ref) { return !ref; });
                    enter();
                }
                break;
            default:
                actor.BuffOnStealth();
        }
        Frame(0.033f);
    }
    // Far longer than the 1.5 seconds a buff can last, so what is still held now would be held for
    // good.
    Pass(8);
    for (ActorRef& actor : actors) {
        // The dead may keep their buffs. They are revived here and get three more seconds to lose
        // what remains.
        EXPECT_TRUE(actor->buffList.empty() || actor->IsDeath());
        if (actor->IsDeath()) actor->RequestChangeState({.state = AS_STAND, .skillID = 1});
    }
    Pass(3);
    for (ActorRef& actor : actors) {
        EXPECT_TRUE(actor->ChangeState(AS_RUN)) << actor->curActorState();
        // Being allowed to run isn't enough: the actor must really be running, on the ground and
        // at its normal size, so that no lift or enlargement is left over.
        EXPECT_TRUE(actor->curActorState() == AS_RUN || actor->curActorState() == AS_RUN_ATTACK);
        EXPECT_NEAR(Height(*actor), 0, 0.1f);
        EXPECT_EQ(actor->GetNode().LocalScale(), Vec3(1));
    }
    EXPECT_FALSE(HasEffect());
}
