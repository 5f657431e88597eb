/*
 * Tests actors on the Fighters fixture, which makes them, lets them hit each other and lets time
 * pass. The first test runs a table of requests for another state against kinds, current states
 * and limits. The second loads a monster whose behaviour is set in its model file, and the third
 * follows the registry as actors are added, removed and ended.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/features/player/PlayerData.h"
#include "tests/client/actors/Fighters.h"

using namespace Orvex;

namespace {

class ActorTest : public testing::Test, public Fighters {
protected:
    // Picks the class that belongs to a kind; AT_MONSTER and AT_BOSS both fall to the default. It
    // hides the template of the same name in Fighters, which therefore has to be called with its
    // class name.
    CActorObject& Make(ActorType type) {
        switch (type) {
            case AT_LOCAL_PLAYER:
                return Fighters::Make<CPlayerObject>(7, type);
            case AT_REMOTE_PLAYER:
            case AT_PVP_PLAYER:
                return Fighters::Make<COtherPlayer>(7, type);
            default:
                return Fighters::Make<CMonsterObject>(7, type);
        }
    }
};

}  // namespace

TEST_F(ActorTest, RequestsPassByKindStateAndLimit) {
    // The limits are the values of iState that the cases try, with names that say what each one
    // forbids or allows.
    constexpr int none = 0, noUsualAttack = 5, rooted = 4, onlyUsualAttacks = 7, noSkill = 10;
    constexpr int special = Tap, usual = Push, unknown = 99;  // skills
    struct Case {
        ActorType kind;
        ACTOR_STATE current;
        int limit;
        ACTOR_STATE asked;
        int skill;
        bool granted;
        ACTOR_STATE now;
    };
    // The rows above the gap have no limit and show what the kind and the current state permit;
    // those below add a limit. The last two columns are checked separately because they can
    // differ: a monster asked for AS_STORY_STAND grants it, yet stays in AS_STAND.
    const Case cases[] = {
        {AT_MONSTER, AS_STAND, none, AS_RUN, 0, true, AS_RUN},
        {AT_MONSTER, AS_STAND, none, AS_BEHIT, Tap, true, AS_BEHIT},
        {AT_BOSS, AS_STAND, none, AS_BEHIT, Tap, false, AS_STAND},
        {AT_BOSS, AS_NONE, none, AS_BEHIT, Tap, true, AS_BEHIT},
        {AT_LOCAL_PLAYER, AS_STAND, none, AS_BEHIT, Tap, false, AS_STAND},
        {AT_LOCAL_PLAYER, AS_NONE, none, AS_BEHIT, Tap, false, AS_NONE},
        {AT_REMOTE_PLAYER, AS_RUN, none, AS_BEHIT, Tap, false, AS_RUN},
        {AT_PVP_PLAYER, AS_STAND, none, AS_BEHIT, Tap, true, AS_BEHIT},
        {AT_LOCAL_PLAYER, AS_ATTACK, none, AS_STAND, 0, true, AS_STAND_ATTACK},
        {AT_REMOTE_PLAYER, AS_ATTACK, none, AS_RUN, 0, true, AS_RUN_ATTACK},
        {AT_MONSTER, AS_ATTACK, none, AS_RUN, 0, true, AS_RUN},
        {AT_MONSTER, AS_DIZZY, none, AS_RUN, 0, false, AS_DIZZY},
        {AT_BOSS, AS_DIZZY, none, AS_DEATH, 0, true, AS_DEATH},
        {AT_MONSTER, AS_STONE, none, AS_DEATH, 0, false, AS_STONE},
        {AT_MONSTER, AS_DEATH, none, AS_STAND, 0, false, AS_DEATH},
        {AT_LOCAL_PLAYER, AS_DEATH, none, AS_STAND, 1, true, AS_STAND},   // revived
        {AT_MONSTER, AS_STAND, none, AS_STORY_STAND, 0, true, AS_STAND},  // a state that the kind lacks

        {AT_MONSTER, AS_STAND, rooted, AS_RUN, 0, false, AS_STAND},
        {AT_MONSTER, AS_STAND, rooted, AS_ATTACK, special, true, AS_ATTACK},
        {AT_REMOTE_PLAYER, AS_STAND, rooted, AS_RUN_TO_ATTACK, special, true, AS_RUN_TO_ATTACK},
        {AT_MONSTER, AS_STAND, noUsualAttack, AS_ATTACK, usual, false, AS_STAND},
        {AT_MONSTER, AS_STAND, noUsualAttack, AS_ATTACK, special, true, AS_ATTACK},
        {AT_MONSTER, AS_STAND, onlyUsualAttacks, AS_ATTACK, usual, true, AS_ATTACK},
        {AT_LOCAL_PLAYER, AS_STAND, onlyUsualAttacks, AS_ATTACK, special, false, AS_STAND},
        {AT_MONSTER, AS_STAND, noSkill, AS_ATTACK, usual, false, AS_STAND},
        {AT_MONSTER, AS_STAND, noSkill, AS_ATTACK, unknown, true, AS_ATTACK},
        {AT_MONSTER, AS_RUN, noSkill, AS_STAND, 0, true, AS_STAND},
        {AT_BOSS, AS_RUN, noSkill, AS_DEATH, 0, true, AS_DEATH},
    };
    for (const Case& c : cases) {
        // Each case runs twice and must end the same way, wherever the limit is kept.
        for (bool isRunning : {true, false}) {  // a running limit, or one of those that are held
            // All cases share the same two checks, so a failure could not be told apart without
            // this text.
            SCOPED_TRACE(testing::Message() << "kind " << c.kind << ", state " << c.current << ", limit " << c.limit
                                            << ", asks for " << c.asked << " with skill " << c.skill);
            // A new actor for each run, so no state or limit is carried over from the one before.
            CActorObject& actor = Make(c.kind);
            // AS_NONE is what an actor without its state component reports, so that component is
            // destroyed. Other states are entered directly, past the rules under test.
            if (c.current == AS_NONE)
                engine::DestroyNow(*actor.mActorState());
            else
                actor.EnterState({.state = c.current});
            auto limit = std::make_shared<LimitParam>();
            limit->iState = c.limit;
            // In the list the limit stands last, behind a null entry and a default one, so the
            // search has to get past both.
            if (isRunning)
                actor.m_limitParam = limit;
            else
                actor.actorLimitList = {nullptr, std::make_shared<LimitParam>(), limit};
            EXPECT_EQ(actor.RequestChangeState({.state = c.asked, .skillID = c.skill}), c.granted);
            EXPECT_EQ(actor.curActorState(), c.now);
        }
    }
    CNpcObject& npc = Fighters::Make<CNpcObject>(8, AT_NPC);
    EXPECT_TRUE(npc.ChangeState(AS_RUN)) << "it has no states at all";
    EXPECT_EQ(npc.curActorState(), AS_NONE);
}

TEST_F(ActorTest, AModelSaysHowItsMonsterBehaves) {
    // The two flags come from the file alone; the test never sets them in code. The children named
    // upper and base are the parts that are looked at below.
    Put("Models/Turret.json", R"({"name": "Turret", "children": [{"name": "upper"}, {"name": "base"}], "components": [
        {"type": "Orvex.CMonsterObject", "IsVip": true, "m_IsUpperAndBasePart": true}]})");
    engine::SceneObject& model = engine::Instantiate(CoreEntry::gResLoader()->LoadResource("Models/Turret")->Root());
    auto& turret = *model.Get<CMonsterObject>();
    turret.Init(1, 1, 9, "", true, false);
    turret.m_ActorType = AT_MONSTER;
    turret.FaceTo({5, 0, 0});
    // Looking along x is a turn of 90 degrees about y. The upper part makes it, while the base
    // stays at 0.
    EXPECT_NEAR(turret.upperPart->Euler().y, 90, 0.1);
    EXPECT_NEAR(turret.basePart->Euler().y, 0, 0.1);

    CMonsterObject& wolf = Monster(2);
    // The second check comes 4 seconds after the first hit but 2 after the second, so it passes
    // only if each hit starts the 3 seconds anew.
    for (int hit = 0; hit < 2; ++hit) {
        Hit(turret, wolf, Tap);
        Pass(2);
        EXPECT_TRUE(turret.IsUnderAttackAsVip) << "for 3 seconds after the last hit";
    }
    // Makes 3.2 seconds since the last hit, just past the limit.
    Pass(1.2f);
    EXPECT_FALSE(turret.IsUnderAttackAsVip);
}

TEST_F(ActorTest, TheRegistryFindsActorsByTheirIds) {
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    PlayerData::Instance().RoleID = 5;
    auto& player = Fighters::Make<CPlayerObject>(5, AT_LOCAL_PLAYER);
    // Two monsters share the id 6, so the order among equals can be tested.
    CMonsterObject &first = Monster(6), &second = Monster(6), &third = Monster(7);
    actors.SetMainPlayer(&player);
    // The first monster is added twice: five calls, but the registry is to hold four actors.
    for (CActorObject* actor : std::initializer_list<CActorObject*>{&player, &first, &second, &third, &first})
        actors.AddActorObj(actor);
    EXPECT_EQ(actors.GetAllActors().size(), 4u);
    EXPECT_EQ(actors.GetActorByServerID(5), &player);
    EXPECT_EQ(actors.GetActorByConfigID(0), &player);
    EXPECT_EQ(actors.GetActorByServerID(6), &first) << "the one that was added first";
    // The entity id tells apart what the server id can't: it finds the second monster although the
    // first has the same server id.
    EXPECT_EQ(actors.GetActorByEntityID(second.m_nEntity), &second);

    // Takes out one actor, not all with this id, so the second monster comes to light.
    EXPECT_TRUE(actors.RemoveActorByServerID(6));
    EXPECT_EQ(actors.GetActorByServerID(6), &second);
    // Ending the model's life has to take the actor out of the registry without a call to remove
    // it, so the removal below finds nothing.
    engine::EndLife(second.Owner());
    EXPECT_EQ(actors.GetActorByServerID(6), nullptr) << "its model went back to the pool";
    EXPECT_FALSE(actors.RemoveActorByServerID(6));
    // Clearing forgets the listed actors, but the main player is held apart from them and stays.
    actors.ClearActor();
    EXPECT_EQ(actors.GetActorByServerID(7), nullptr);
    EXPECT_EQ(actors.MainPlayer(), &player);
}
