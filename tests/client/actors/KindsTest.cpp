/*
 * Puts actors of several kinds into one loaded map scene and checks how they share models, who
 * gets hidden, and how pets, followers, robots and NPCs behave over time. The fixture sets up Lua,
 * the core, the role and the map before the main player enters at (20, 0, 20), and most tests then
 * place others ahead of that player along z. Tests drive the world with Frame, Pass and RunUntil
 * and judge it by the actors' state or by a Counter that listens to game events. What a test
 * leaves in a static or a Lua table isn't undone here.
 */
#include <gtest/gtest.h>

#include <set>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/CNpcObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/FollowPlayer.h"
#include "client/actors/entity/NPCTools.h"
#include "client/actors/entity/PlayerDisplayMgr.h"
#include "client/actors/entity/RobotManager.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/core/Tell.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/records/Progression.h"
#include "client/ui/hud/HPBarManager.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "client/world/cutscene/PlotAniMgr.h"
#include "engine/render/Renderer.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

constexpr int body = 101;  // the model that all have here

class KindsTest : public testing::Test, public ClientWorld {
protected:
    KindsTest() {
        LuaMgr::Instance();
        CoreEntry::CoreInit();
        // The same number as the player's serverID below; the pet test relies on it when it gives
        // its own pet the master 1.
        PlayerData::Instance().RoleID = 1;
        MapMgr::Instance().EnterMapId = 1001;
        SceneDataMgr::Instance().LoadSceneData(1001);
        Grid& grid = Grid::Instance();
        // The index runs row by row: in a grid 4 wide, i = 6 is the cell (2, 1). With every cell
        // open, the map's own obstacles can't stop an actor here.
        for (int i = 0; i < grid.width * grid.height; ++i) grid.At(i % grid.width, i / grid.width)->canWalk = true;
        player = Enter<CPlayerObject>({.serverID = 1, .modelID = body, .place = {.position = {20, 0, 20}}});
        CoreEntry::gActorMgr()->SetMainPlayer(player.Get());
        CoreEntry::gActorMgr()->AddActorObj(player.Get());
    }

    // Puts an actor of any kind `ahead` units along z from where the player entered, so 1.5 gives
    // z = 21.5. It also hands the actor to the actor manager, as the fixture does for the player.
    // Give each actor in a test its own serverID.
    template <class Kind>
    Kind& Make(int64_t serverID, float ahead, int configID = 0) {
        Kind& actor = *Enter<Kind>(
            {.serverID = serverID, .configID = configID, .modelID = body, .place = {.position = {20, 0, 20 + ahead}}});
        CoreEntry::gActorMgr()->AddActorObj(&actor);
        return actor;
    }
    // One enabled renderer is enough. An actor without skinned meshes counts as unseen, because
    // any_of is false on an empty range.
    static bool IsSeen(const CActorObject& actor) {
        return std::ranges::any_of(actor.m_allSkinnedMesh, [](const auto& r) { return r->Enabled(); });
    }

    engine::Ref<CPlayerObject> player;
};

/// Counts the events that it hears.
struct Counter : engine::Component {
    std::map<int, int> heard;
    void Hear(GameEvent ge, EventParameter*) { ++heard[ge]; }
    // Hangs one new counter on every listed event. Reading heard[ge] enters a zero for an event
    // that never came, so a check of heard.empty() must come before such reads.
    static Counter& Of(std::initializer_list<GameEvent> events) {
        auto& counter = engine::SceneObject::Create("counter").Add<Counter>();
        for (GameEvent ge : events)
            CoreEntry::gEventMgr()->AddListener(ge, EventFunction::Of<&Counter::Hear>(&counter), false);
        return counter;
    }
};

}  // namespace

// One pooled model goes through fourteen lives of six kinds. Each life ends with a target, a
// limit, a nav gate and perhaps a walk still pending, and the next one must start without them.
TEST_F(KindsTest, AModelForgetsWhoHadIt) {
    using Birth = CActorObject& (*)(engine::SceneObject&);
    struct Life {
        const char* kind;
        Birth begin;
    };
    const Arrival arrival{.serverID = 70, .configID = 20003, .modelID = body};
    // The lambdas below have to convert to plain function pointers, so they can't capture. They
    // reach the arrival through this static, which points to a local and is good only while the
    // test runs.
    static const Arrival* as;
    as = &arrival;
    const Life lives[] = {
        {"player", [](engine::SceneObject& m) -> CActorObject& { return Become<CPlayerObject>(m, *as); }},
        {"other", [](engine::SceneObject& m) -> CActorObject& { return Become<COtherPlayer>(m, *as); }},
        {"npc", [](engine::SceneObject& m) -> CActorObject& { return Become<CNpcObject>(m, *as); }},
        {"pet", [](engine::SceneObject& m) -> CActorObject& { return Become<CPetObject>(m, *as); }},
        {"monster", [](engine::SceneObject& m) -> CActorObject& { return Become<CMonsterObject>(m, *as); }},
        {"robot", [](engine::SceneObject& m) -> CActorObject& { return Become<CRobotPlayer>(m, *as); }},
    };
    engine::Ref<engine::SceneObject> model;
    size_t parts = 0;
    // Steps of 5 among 6 kinds visit the indices 0, 5, 4, 3, 2, 1 and then 0 again. Fourteen lives
    // thus bring every kind at least twice, and its second time always on a model that others have
    // used.
    for (int life = 0; life < 14; ++life) {
        const Life& now = lives[static_cast<size_t>(life * 5) % std::size(lives)];
        SCOPED_TRACE(std::to_string(life) + " " + now.kind);
        engine::SceneObject* taken = ActorLoader::CreateGameObject(body, false);
        // The first life sets the measure: later ones must get the same object with the same
        // number of nodes, so a weapon or effect left hanging on it would show.
        if (!model) model = taken, parts = taken->GetNode().All().size();
        ASSERT_EQ(taken, model.Get()) << "the pool hands out what came back last";
        EXPECT_EQ(taken->GetNode().All().size(), parts) << "something hangs on it";

        EXPECT_EQ(taken->tag, "Untagged");

        // Placed before the actor begins. The previous life was sent towards (30, 0, 30), so a
        // mover that survived would pull z away from 22 during the next 0.1 s.
        taken->GetNode().SetPosition({20, 0, 22});
        CActorObject& actor = now.begin(*taken);
        Pass(0.1f);
        EXPECT_EQ(taken->GetAll<CEntity>().size(), 1u);
        EXPECT_LE(taken->GetAll<IMoveBase>().size(), 1u);
        // The behaviour that makes a robot stroll must go with the robot; on a model reused as a
        // monster it would go on steering.
        EXPECT_EQ(taken->GetAll<RobotBehavior>().size(), now.kind == std::string("robot") ? 1u : 0u);
        EXPECT_NEAR(actor.GetPosition().z, 22, 0.01) << "somebody else's mover walks it";
        EXPECT_FALSE(actor.m_SelectTargetObject);
        EXPECT_FALSE(actor.m_limitParam);
        EXPECT_FALSE(actor.NavGate());
        EXPECT_TRUE(IsSeen(actor));

        // From here on the life is made as untidy as possible, with links in both directions
        // between actor and player, so that recycling has something to undo.
        CoreEntry::gActorMgr()->AddActorObj(&actor);
        player->SelectTarget(&actor);
        actor.m_SelectTargetObject = player.Get();
        actor.SetNavGate(true);
        actor.OnEnterLimit(std::make_shared<LimitParam>());
        if (auto* other = dynamic_cast<COtherPlayer*>(&actor)) other->HideModel();
        if (actor.m_move) actor.m_move->MovePosition({30, 0, 30});
        // The model has to be back in the pool before the next round asks for one. The player
        // outlives the actor, so its own selection must be dropped too.
        actor.RecycleObj();
        CoreEntry::gActorMgr()->ClearActor();
        EXPECT_FALSE(player->m_SelectTargetObject);
    }
}

// Follows a crowd through the two ways of refreshing: the plain one limits by number and distance,
// the one for wild maps does not.
TEST_F(KindsTest, OnlyTheNearestPlayersAreShownWhereTheyFight) {
    std::vector<COtherPlayer*> others;
    // They stand 1, 1.5, 2 and so on up to 6.5 units ahead. That is within the radius of 8 set
    // below, so at first the number alone decides, and the last two in the list are the farthest.
    for (int i = 0; i < 12; ++i) others.push_back(&Make<COtherPlayer>(100 + i, 1 + 0.5f * static_cast<float>(i)));
    auto shown = [&] { return std::ranges::count_if(others, [](auto* o) { return IsSeen(*o); }); };
    PlayerDisplayMgr& display = *CoreEntry::gPlayerDisplayerMgr();
    PlayerDisplayMgr::MAX_SHOW_NUM = 10;
    PlayerDisplayMgr::MAX_SHOW_RADUIS = 8;
    PlayerDisplayMgr::MAX_VISIBLE_RADUIS = 30;
    display.RefreshPlayers();
    EXPECT_EQ(shown(), 10);
    EXPECT_TRUE(others[11]->IsCulled() && others[10]->IsCulled() && !others[9]->IsCulled());
    EXPECT_TRUE(others[0]->IsShowSkill() && !others[11]->IsShowSkill());

    others[0]->HideSelf();  // by a skill
    // Made after the first refresh, so it hears just the second. A refresh that changes nobody's
    // state must not rebuild health bars or titles.
    Counter& counter = Counter::Of({GE_HPBAR_CREATE, GE_HPBAR_UPDATE, GE_CC_ChangeHeroTitle});
    display.RefreshPlayers();
    EXPECT_FALSE(IsSeen(*others[0]));
    EXPECT_TRUE(counter.heard.empty());

    // The second player goes to z = 29, 9 units away and so out of the radius of 8. The three
    // places fall to the indices 0, 2 and 3, and 0 is still hidden.
    PlayerDisplayMgr::MAX_SHOW_NUM = 3;
    others[1]->SetPosition({20, 0, 29});
    display.RefreshPlayers();
    EXPECT_EQ(shown(), 2) << "one of the three is hidden by a skill";
    EXPECT_TRUE(others[1]->IsCulled());
    CoreEntry::SetbModelShow(false);
    display.RefreshPlayers();
    EXPECT_EQ(shown(), 0);
    CoreEntry::SetbModelShow(true);
    // Here neither the number nor the distance counts: the player 9 units away is back, and so is
    // the one that a skill had hidden.
    display.RefreshPlayersInWildMap();
    EXPECT_EQ(shown(), 12);
    // Changes the type alone, to show that it exempts a player while models are switched off. It
    // is set back afterwards, since the later counts expect an ordinary player.
    others[4]->m_ActorType = AT_PVP_PLAYER;
    CoreEntry::SetbModelShow(false);
    display.RefreshPlayersInWildMap();
    EXPECT_EQ(shown(), 1) << "the opponent in a duel";
    others[4]->m_ActorType = AT_REMOTE_PLAYER;
    CoreEntry::SetbModelShow(true);
    display.RefreshPlayersInWildMap();
    // Two of the twelve are hidden for a reason of their own, which the refresh must respect: 12 -
    // 2 = 10.
    others[2]->HideModel();
    others[2]->OnStealthState(true, false);
    others[3]->HideModel();
    auto sheep = std::make_shared<SheepParam>();
    sheep->keepTime = 5000;
    others[3]->OnEnterSheep(sheep);
    display.RefreshPlayersInWildMap();
    EXPECT_EQ(shown(), 10) << "stealth and a sheep's shape go on";
    others[3]->HideModel();
    // A SheepParam with its default values ends the shape. That must not undo the HideModel just
    // before it.
    others[3]->OnEnterSheep(std::make_shared<SheepParam>());
    EXPECT_TRUE(others[3]->IsCulled() && !IsSeen(*others[3])) << "the shape's end shows nobody";
    others[3]->ShowModel();
    // Back in the sheep's shape, so that the count after the cut-scene is 10 again: the stealthy
    // one and the sheep are missing.
    others[3]->OnEnterSheep(sheep);
    Frame();  // it listens from then on
    Tell(GE_CC_StoryStart, 1);
    EXPECT_EQ(shown(), 0);
    // A player's leaving frees a place among those shown, which must not bring anybody back before
    // the scene has ended.
    Tell(GE_OTHERPLAYER_LEAVE, 0);
    EXPECT_EQ(shown(), 0) << "nobody comes back in the middle of a cut-scene";
    Tell(GE_CC_StoryEnd, 1);
    EXPECT_EQ(shown(), 10);
}

TEST_F(KindsTest, APetEasesIntoItsSpeedAndAGoodOneStaysVisible) {
    CPetObject& fox = Make<CPetObject>(50, 1, 1);
    fox.InitSpeed(4);
    fox.m_BaseAttr->SetSpeed(6);
    // The speed in force is still 4 while the attribute says 6. UpdateAttr starts the change:
    // after 0.2 s the speed lies strictly between the two, and after another second it is exactly
    // 6.
    fox.UpdateAttr({});
    Pass(0.2f);
    EXPECT_GT(fox.GetSpeed(), 4);
    EXPECT_LT(fox.GetSpeed(), 6);
    Pass(1);
    EXPECT_FLOAT_EQ(fox.GetSpeed(), 6);

    // Differs from the fox in its configID, 2 instead of 1, and that decides whether HideSelf
    // takes effect.
    CPetObject& sheep = Make<CPetObject>(51, 2, 2);
    for (CPetObject* pet : {&fox, &sheep}) pet->HideSelf();
    EXPECT_FALSE(IsSeen(fox));
    EXPECT_TRUE(IsSeen(sheep));
}

TEST_F(KindsTest, AFollowerTrailsItsMasterInEachOfItsLives) {
    Counter& counter = Counter::Of({GE_MAGICKEY_INFO_CREATE, GE_MAGICKEY_INFO_DESTORY});
    auto& follower = engine::SceneObject::Create("gourd").Add<FollowPlayer>();
    auto distance = [&] { return glm::distance(follower.GetNode().Position(), player->GetPosition()); };
    // A frame without a master must pass quietly. This is checked first, before the reads below
    // enter zeros into the counter.
    Frame();
    EXPECT_TRUE(counter.heard.empty()) << "no master yet";
    for (int life = 1; life <= 2; ++life) {
        // The master is given anew in every round, because the follower was switched off at the
        // end of the round before.
        follower.Master = player.Get();
        Pass(1);
        EXPECT_EQ(counter.heard[GE_MAGICKEY_INFO_CREATE], life);
        EXPECT_LT(distance(), 2.8f);
        // Four units are more than the 2.8 at which it may trail, so it has to move, but not
        // within the first 0.08 s.
        player->SetPosition(player->GetPosition() + engine::Vec3(4, 0, 0));
        float away = distance();
        Pass(0.08f);
        EXPECT_FLOAT_EQ(distance(), away) << "it waits a moment";
        Pass(2);
        EXPECT_LT(distance(), 2.8f);
        // At 40 units it doesn't run but is put next to its master, hence less than 1 unit after
        // 0.2 s.
        player->SetPosition(player->GetPosition() + engine::Vec3(40, 0, 0));
        Pass(0.2f);
        EXPECT_LT(distance(), 1) << "too far to run";
        // Switching the object off ends this life and must send exactly one destroy event, so the
        // count equals the round's number.
        follower.Owner().SetActive(false);
        EXPECT_EQ(counter.heard[GE_MAGICKEY_INFO_DESTORY], life);
        follower.Owner().SetActive(true);
    }
}

TEST_F(KindsTest, ScriptsNeedNotKnowWhatIsStatic) {
    CMonsterObject& wolf = Make<CMonsterObject>(30, 2);
    wolf.mBelongType = 3;  // of another guild
    wolf.mBelongID = 9;
    engine::lua::Table globals = engine::lua::Environment::Current()->Globals();
    globals.Set("player", player);
    globals.Set("wolf", engine::Ref<CMonsterObject>(wolf));
    // CheckBelong is called with a colon on an instance and with a dot on the class table; both
    // ways must reach the same C++ function. The booleans go through tostring because table.concat
    // takes just strings and numbers. The answers stand in the order of the calls: the wolf
    // doesn't belong, the player itself does.
    LuaMgr::DoString(
        "local scripts = Orvex.CPlayerObject "
        "answers = table.concat({tostring(player:CheckBelong(wolf)), tostring(scripts.CheckBelong(player)), "
        "tostring(player:IsInCoolDownTime(1001)), tostring(player:IsInDungeon()), tostring(player.gEventMgr ~= nil), "
        "player:RecursiveFindChild(player.node, 'DM_R_Hand').object.name}, ' ')");
    EXPECT_EQ(engine::lua::Environment::Current()->Find("answers").As<std::string>(),
              "false true false false true DM_R_Hand");
}

TEST_F(KindsTest, RobotsStrollOnMapsWithPlacesForThem) {
    ModuleMgr::MM().Initialize();
    // The robots are expected as soon as the event returns, without a frame in between.
    CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE);
    const auto robots = CoreEntry::gActorMgr()->GetAllRobotActors();
    ASSERT_GE(robots.size(), 2u);
    ASSERT_LE(robots.size(), 3u) << "the map has three places";
    for (const ActorRef& robot : robots) {
        EXPECT_FALSE(robot->m_BaseAttr->mName.empty());
        EXPECT_FALSE(robot->IsCanAttack(*player));
        EXPECT_EQ(robot->serverID, 0);
    }
    auto places = [&] {
        std::vector<engine::Vec3> all;
        for (const ActorRef& robot : robots) all.push_back(robot->GetPosition());
        return all;
    };
    const auto before = places();
    // Comparing the whole list means that one robot's step is enough.
    EXPECT_TRUE(RunUntil([&] { return places() != before; }, 10000));

    // Villagers stand where they go.
    float apart = 0;
    std::set<const CActorObject*> travellers;
    // A robot has arrived if it stands within 2 units of a route point after having been more than
    // 3 away from its nearest one. Without that memory, a robot that begins beside a point would
    // count at once.
    auto arrives = [&](const ActorRef& robot) {
        auto distance = [&](engine::Vec3 point) { return IMoveBase::XZDistance(robot->GetPosition(), point); };
        // The projection makes min return the nearest route point instead of the smallest vector.
        // The distance is kept outside: any_of stops at the first robot that has arrived, so the
        // check after the wait sees that robot's value.
        apart = distance(std::ranges::min(ModuleMgr::MM().GRobotMgr->RoutePosition(), {}, distance));
        if (apart > 3) travellers.insert(robot.Get());
        return apart < 2 && travellers.contains(robot.Get()) && robot->curActorState() == AS_STAND;
    };
    ASSERT_TRUE(RunUntil([&] { return std::ranges::any_of(robots, arrives); }, 10000));
    EXPECT_GT(apart, 1.3f);
    for (const ActorRef& robot : robots) robot->RecycleObj();
    // Twenty entries follow each other with no recycling in between, and still no robot may be
    // found where there isn't room for it.
    for (int entries = 0; entries < 20; ++entries) CoreEntry::gEventMgr()->TriggerEvent(GE_AFTER_LOADSCENE);
    for (const ActorRef& robot : CoreEntry::gActorMgr()->GetAllRobotActors())
        if (robot) EXPECT_TRUE(ModuleMgr::MM().GRobotMgr->HasRoom(robot->GetPosition()));
}

TEST_F(KindsTest, AnActivityNpcAsksWhetherToEnter) {
    // Replaces the dialog by a function that stores its text in the global `asked`, and sets the
    // NPC's required level to 3. Until the dialog is called the global is unset, which the test
    // reads as an empty string.
    LuaMgr::DoString("function Common.ShowTipDlg(title, text) asked = text end t_npc[20003].level = 3");
    auto asked = [] { return engine::lua::Environment::Current()->Find("asked").As<std::string>(); };
    NPCTools::Instance().OpenNpcTk(20003, 0);
    EXPECT_EQ(asked(), "") << "the role's level is too low";
    PlayerData::Instance().Attr().SetLevel(5);
    NPCTools::Instance().OpenNpcTk(20003, 0);
    EXPECT_NE(asked(), "");
    // The point is 1.4 units beside the player and 5 above, with a range of 1. bInArea accepts it,
    // so it neither counts the height nor holds strictly to the range; bInAreaEx refuses it.
    EXPECT_TRUE(NPCTools::bInArea({21.4f, 5, 20}, 1));
    EXPECT_FALSE(NPCTools::bInAreaEx({21.4f, 5, 20}, 1));
}

TEST_F(KindsTest, AnNpcTalksOnceUnlessAQuestEndsWithAScene) {
    Counter& counter = Counter::Of({GE_CC_OPENTONPCMSG, GE_CC_StoryStart});
    Make<CNpcObject>(30, 2, 20001);
    MainPanelMgr::Instance()->InitBase();
    // The second call comes while the panel is still open and must not send the message again.
    for (int i = 0; i < 2; ++i) NPCTools::Instance().OpenNpcTk(20001, 0);
    EXPECT_EQ(counter.heard[GE_CC_OPENTONPCMSG], 1);
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"));
    // Closed so that a later talk can open it and be counted.
    MainPanelMgr::Instance()->Close("NPCCommonTkPanel");

    // The player hands a quest in, and sees its cut-scene the first time.
    LuaMgr::DoString(
        "t_animation[1] = {id = 1, time = 1, animationtype = 1, questid = 1, quest = 3,"
        " animation = 'Story/WolfQuest'}");
    // Enters quest 1, which the animation row above names, under this NPC. The next call then
    // plays the scene instead of opening the talk, and the call after that talks again, which
    // takes the count from 1 to 2.
    TaskMgr::Instance().npcList[20001][1] = 2;
    NPCTools::Instance().OpenNpcTk(20001, 0);
    EXPECT_EQ(counter.heard[GE_CC_StoryStart], 1);
    EXPECT_EQ(counter.heard[GE_CC_OPENTONPCMSG], 1);
    NPCTools::Instance().OpenNpcTk(20001, 0);
    EXPECT_EQ(counter.heard[GE_CC_OPENTONPCMSG], 2);
}

TEST_F(KindsTest, OnlyThePlayersOwnPetTalksAndNotAfterItsLife) {
    auto& bars = HPBarManager::Instance();
    bars.RegisterGameEventListener();
    MainPanelMgr::Instance()->InitBase();
    // Takes a model from the pool, where it may already carry the component, hence GetOrAdd. The
    // master is set before Init so that it is known when the pet enters.
    auto make = [&](int64_t id, int64_t master) {
        auto* pet = ActorLoader::CreateGameObject(body, false);
        auto& actor = pet->GetOrAdd<CPetObject>();
        actor.SetMaster(master);
        actor.Init(body, 1, id, "", false, false);
        return &actor;
    };
    // A tip exists as long as its pet does, but counts as talking only while its root is active.
    auto talking = [&] {
        return std::ranges::count_if(world.All<TalkTipPet>(),
                                     [](auto* tip) { return tip->RootRT->Owner().IsActive(); });
    };
    CPetObject* own = make(41, 1);
    make(42, 2);
    ASSERT_EQ(world.All<TalkTipPet>().size(), 1u);
    EXPECT_EQ(talking(), 0);
    // A tenth of a second beyond the gap brings the first words; a tenth beyond the duration,
    // further down, takes them away.
    Pass(static_cast<float>(bars.TalkGap()) + 0.1f);
    ASSERT_EQ(talking(), 1);
    const TalkTipPet& tip = *world.All<TalkTipPet>().front();
    EXPECT_NE(tip.ContentText->text, "");
    // The bubble grows by 18 for each byte of the text plus 32 for the edges: 10 bytes give 212.
    EXPECT_FLOAT_EQ(tip.RootRT->Size().x, 18.0f * static_cast<float>(tip.ContentText->text.size()) + 32);
    Pass(static_cast<float>(bars.TalkDuration()) + 0.1f);
    EXPECT_EQ(talking(), 0);

    // The bubble must go with the life, and the same ID must get a new one when it returns.
    // Loading a scene clears it even though the pet wasn't recycled.
    own->RecycleObj();
    EXPECT_TRUE(world.All<TalkTipPet>().empty());
    make(41, 1);
    EXPECT_EQ(world.All<TalkTipPet>().size(), 1u);
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    EXPECT_TRUE(world.All<TalkTipPet>().empty());
}
