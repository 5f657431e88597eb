/*
 * Tests what a tap on the world does, depending on what lies under it: ground, monster, player,
 * npc, plant, statue or fire. The helpers put such things near the player under a camera that
 * looks straight down, so the ray of a tap meets the highest of them first. TapAt then gives the
 * place and raises the click event by itself, leaving the interface out. The results are read from
 * recorded events, the player's target and state, and the panels that open. The last test feeds a
 * real touch instead.
 */
#include <gtest/gtest.h>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/StatusObject.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/social/GuildData.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/input/Input.h"
#include "tests/client/ui/OpenField.h"

using namespace Orvex;
using engine::SceneObject;
using engine::Vec3;

namespace {

/// The player on an open field under a camera that looks straight down.
class TapsTest : public testing::Test, public OpenField {
protected:
    TapsTest() {
        MainPanelMgr::Instance()->InitBase();
        eye.GetNode().SetPosition({20, 40, 20});
        eye.GetNode().SetLocalEuler({90, 0, 0});
        SceneObject& ground = SceneObject::Create("ground");
        ground.layer = engine::LayerIndex("ground");
        // A box of 80 x 1 x 80 around this centre covers 0 to 80 both ways and has its top at
        // height 0, where the actors stand.
        ground.GetNode().SetPosition({40, -0.5f, 40});
        ground.Add<engine::BoxCollider>().SetSize({80, 1, 80});
        Frame();
    }

    void TapAt(Vec3 place) {
        // The mouse only gives the place. The frame has to come before the event, so that the new
        // place is known when the click is handled.
        engine::Input::FeedMouse(engine::Vec2(camera->WorldToScreen(place)));
        Frame();
        Raise(GE_TOUCH_CLICK_OUT_UI, EventParameter::Get());
    }
    void Tap(const SceneObject& thing) { TapAt(thing.GetNode().Position() + Vec3(0, 1, 0)); }

    /// With a body to touch, on a part of its own where the kind has it so.
    template <class Kind>
    Kind& Body(int64_t id, float ahead, const char* tag, const char* part = nullptr) {
        Kind& actor = Make<Kind>(id, ahead);
        // Without a part the actor's own object carries tag and collider. With one a child does,
        // and the tap has to find the actor from the child.
        SceneObject& touched = part ? SceneObject::Create(part, &actor.GetNode()) : actor.Owner();
        touched.tag = tag;
        touched.Add<engine::BoxCollider>().SetCenter({0, 0.5f, 0});
        return actor;
    }
    CMonsterObject& Wolf(int64_t id, float ahead) {
        auto& wolf = Body<CMonsterObject>(id, ahead, "monster");
        // Differs from the 14 that the player gets later, so a wolf can be selected and a guard
        // with 14 cannot.
        wolf.mFaction = 2;
        return wolf;
    }
    CCollectionObject& Moonleaf(int64_t id, float ahead) {
        SceneObject& plant = SceneObject::Create("plant");
        plant.tag = "collect";
        plant.Add<engine::BoxCollider>().SetCenter({0, 0.5f, 0});
        plant.GetNode().SetPosition({20, 0, 20 + ahead});
        auto& thing = plant.Add<CCollectionObject>();
        thing.Init(402, 30001, id, "", false, false);
        return thing;
    }

    // Hears the actions that taps set off. Count empties the record as well: the tests read 1 and
    // then 0 without a Take between them.
    Recorder& acts = Recorder::Of({GE_CC_MyTakeAction});
};

}  // namespace

TEST_F(TapsTest, OnTheGroundThePlayerWalksThere) {
    // Both are on beforehand, so that the tap can be seen to end them.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    TaskMgr::bRunAndTasking = true;
    TapAt({23, 0, 24});
    EXPECT_EQ(acts.Count(), 1);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_FALSE(TaskMgr::bRunAndTasking);
    Pass(3);
    EXPECT_LT(glm::distance(player->GetPosition(), Vec3(23, 0, 24)), 1.5f);

    // On its way by itself it goes on after the first tap, and follows the second.
    player->SetAutoPathFind(true);
    TapAt({20, 0, 20});
    EXPECT_EQ(acts.Count(), 0);
    TapAt({20, 0, 20});
    EXPECT_EQ(acts.Count(), 1);
}

TEST_F(TapsTest, WhereNobodyWalks) {
    auto isHeard = [&] {
        // A player that finds its way by itself lets a first tap pass, which would look like a
        // refusal here. So this is cleared before the tap.
        player->SetAutoPathFind(false);
        TapAt({24.5f, 0, 24.5f});
        return acts.Count() > 0;
    };
    EXPECT_TRUE(isHeard());
    // The stick, the arena and the wall are each undone before the next one, so that an unheard
    // tap has only one reason.
    CoreEntry::gJoystickMgr()->IsShow = false;
    EXPECT_FALSE(isHeard()) << "the stick is off";
    CoreEntry::gJoystickMgr()->IsShow = true;
    ArenaMgr::Instance().SetArenaFight(true);
    EXPECT_FALSE(isHeard()) << "in the arena";
    ArenaMgr::Instance().SetArenaFight(false);
    // The tap at 24.5 falls into this cell, which reaches from 24 to 25.
    Grid::Instance().At(24, 24)->canWalk = false;
    EXPECT_FALSE(isHeard()) << "a wall stands there";
    Grid::Instance().At(24, 24)->canWalk = true;
    auto cover = [](const char* layer) -> SceneObject& {
        SceneObject& cover = SceneObject::Create(layer);
        cover.layer = engine::LayerIndex(layer);
        // Hangs over the tapped place, so the ray from the camera meets it before the ground.
        cover.GetNode().SetPosition({24.5f, 2, 24.5f});
        cover.Add<engine::BoxCollider>();
        return cover;
    };
    cover("tree");
    EXPECT_TRUE(isHeard()) << "one taps through leaves";
    cover("Default");
    EXPECT_FALSE(isHeard()) << "other scenery is no ground";
}

TEST_F(TapsTest, WhoIsSelected) {
    CMonsterObject& wolf = Wolf(7, 3);
    Tap(wolf.Owner());
    EXPECT_EQ(player->m_SelectTargetObject, &wolf);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    // The fight is on but suspended, and the wolf is already the target, so the next tap is a
    // second one on the same monster.
    CoreEntry::gAutoAIMgr()->SetIsSuspend(true);
    player->SelectTarget(&wolf);
    Tap(wolf.Owner());
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight()) << "a second tap takes the fight over";

    PlayerData::Instance().Attr().Faction = 14;
    CMonsterObject& guard = Wolf(8, -3);
    guard.mFaction = 14;
    Tap(guard.Owner());
    EXPECT_EQ(player->m_SelectTargetObject, &wolf) << "not who is on the player's side";

    auto& other = Body<COtherPlayer>(9, 0.0f, "player", "body");
    SceneObject& own = SceneObject::Create("body", &player->GetNode());
    own.tag = "player";
    // The other player stands at the same place, and the own body hangs 3 higher, nearer to the
    // camera. The ray meets it first and has to go on to the other.
    own.GetNode().SetLocalPosition({0, 3, 0});
    own.Add<engine::BoxCollider>();
    Tap(other.Owner());
    EXPECT_EQ(player->m_SelectTargetObject, &other) << "though the player stands before it";
}

TEST_F(TapsTest, AnNpcTalksToWhoStandsNear) {
    auto& elder = Make<CNpcObject>(20001, 2.0f);
    elder.Owner().Add<engine::BoxCollider>().SetCenter({0, 0.5f, 0});
    auto isTalking = [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); };
    auto& other = Body<COtherPlayer>(9, 2.0f, "player", "body");
    // Lifted towards the camera so that the ray meets this body before the elder, who still has to
    // get the tap.
    other.GetNode().FindChild("body")->SetLocalPosition({0, 3, 0});
    Tap(elder.Owner());
    EXPECT_TRUE(isTalking()) << "though another player stands before him";
    EXPECT_EQ(elder.m_SelectTargetObject, &elder) << "marked";
    MainPanelMgr::Instance()->Close("NPCCommonTkPanel");
    // Too far away to talk, so the next tap has to set a path to the elder instead of opening the
    // panel.
    player->SetPosition({20, 0, 50});
    Frame();
    Frame();

    Tap(elder.Owner());
    EXPECT_FALSE(isTalking());
    EXPECT_LT(glm::distance(CrossScenePathFinder::Instance().TargetPosition, elder.GetPosition()), 3) << "goes there";
    // Changes the elder's entry in the Lua table while the test runs. The player then goes back
    // near him, so distance is not what keeps the panel shut.
    engine::lua::Environment::Current()->Run("t_npc[20001].open_dialog = 0", "@npc");
    acts.Take();
    player->SetPosition({20, 0, 20});
    Tap(elder.Owner());
    EXPECT_FALSE(isTalking()) << "has nothing to say";
}

TEST_F(TapsTest, OneThingIsGatheredAtATime) {
    Recorder& requests = Recorder::Of({GE_CS_SEND_COLLECT});
    // The first is within reach, and gathering begins with the tap. The second is not, so the
    // player has to walk there before it can begin.
    CCollectionObject &near = Moonleaf(7, 1.5f), &far = Moonleaf(8, 9);
    Tap(near.Owner());
    EXPECT_EQ(requests.Count(), 1);
    EXPECT_EQ(player->curActorState(), AS_COLLECT);
    EXPECT_EQ(player->collectTime, 2);
    Tap(near.Owner());
    EXPECT_EQ(requests.Count(), 0) << "while it is still being picked";
    // Gathering takes 2 s, so after 2.2 s it is over and a tap counts again.
    Pass(2.2f);
    Tap(near.Owner());
    EXPECT_EQ(requests.Count(), 1);
    // Leaving the state breaks the gathering off. Only 0.3 s of the 2 have passed at the next tap,
    // so it counts because of the break and not because the time is up.
    player->ChangeState(AS_STAND);
    Pass(0.3f);
    Tap(near.Owner());
    EXPECT_EQ(requests.Count(), 1) << "it was broken off";
    Pass(2.2f);

    Tap(far.Owner());
    EXPECT_NE(player->curActorState(), AS_COLLECT);
    EXPECT_TRUE(RunUntil([&] { return player->curActorState() == AS_COLLECT; }));
    // The walk and the gathering after it make one request together, not one each.
    EXPECT_EQ(requests.Count(), 1);
    Pass(2.2f);

    GuildData::Instance().GuildID = 5;
    // The banner carries the same guild number as the player, 5, and so may not be gathered.
    far.m_OwnType = Belong_Guild;
    far.m_OwnID = 5;
    Tap(far.Owner());
    EXPECT_EQ(requests.Count(), 0) << "the own guild's banner";
}

TEST_F(TapsTest, AGatheringEndsWithItsMap) {
    auto* scripts = engine::lua::Environment::Current();
    // The progress would take 2000 ms, but the map changes at once and only 0.5 s pass before the
    // check. The variable isOver is a Lua global, so the second script can see that the first
    // one's callback has run early.
    scripts->Run("Common.ShowSliderProgress('', 2000, function() isOver = true end)", "@gathering");
    ASSERT_TRUE(engine::Resources::Current().LoadScene("Map1002"));
    Pass(0.5f);
    scripts->Run("assert(isOver)", "@gathering");
}

TEST_F(TapsTest, StatuesAndFiresTellOfTaps) {
    Recorder& told = Recorder::Of({GE_CLICK_STATUS, GE_TOUCH_BONFIRE});
    SceneObject& statue = SceneObject::Create("statue");
    statue.GetNode().SetPosition({20, 0, 23});
    statue.Add<StatusObject>().ConfigID = 4;
    SceneObject& figure = SceneObject::Create("figure", &statue.GetNode());
    figure.GetNode().SetLocalPosition({0, 0, 0});
    // The figure has the tag of a player, yet the tap has to reach the StatusObject on its parent
    // and report that one's number, 4.
    figure.tag = "player";
    figure.Add<engine::BoxCollider>();
    Tap(statue);
    SceneObject& fire = SceneObject::Create("fire");
    fire.GetNode().SetPosition({20, 0, 17});
    fire.tag = "bonfire";
    fire.Add<engine::BoxCollider>();
    // Empties the record, so that the count of 0 speaks of the fire alone.
    acts.Take();
    Tap(fire);
    EXPECT_EQ(acts.Count(), 0);
    EXPECT_EQ(told.Take(), (std::vector<Recorder::Note>{{GE_CLICK_STATUS, 4}, {GE_TOUCH_BONFIRE, 0}}));
}

TEST_F(TapsTest, ADeadPlayerIsAskedWhetherToRise) {
    player->EnterState({.state = AS_DEATH});
    // Closed first, so that only the tap can bring it up.
    MainPanelMgr::Instance()->Close("UIRevive");
    TapAt({24, 0, 24});
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UIRevive"));
}

// Where no area of the interface covers the world, as during a talk.
TEST_F(TapsTest, AFingerOnTheBareWorldCountsOnce) {
    const engine::Vec2 at(camera->WorldToScreen({24, 0, 24}));
    Pass(1.2f);
    // Goes in as a touch and not through TapAt, so nothing raises the click event by hand. The
    // press is what counts; the release 0.2 s later may add nothing.
    engine::Input::FeedTouch(1, engine::TouchPhase::Began, at);
    Frame();
    EXPECT_EQ(acts.Count(), 1);
    Pass(0.2f);
    engine::Input::FeedTouch(1, engine::TouchPhase::Ended, at);
    Frame();
    EXPECT_EQ(acts.Count(), 0);
}
