/*
 * Tests how quest messages change the quest list, its indexes and the marks of NPCs, and when a
 * run towards a quest's goal is held, taken up again, replaced or given up. QuestTest raises
 * server messages as events straight into the client and records the GE_CC_TaskUpdate events that
 * follow. RunTest adds a demo server with a link and lets game time pass. Several tests put
 * counters in place of Lua functions to see what the client starts. The static
 * TaskMgr::RunTaskType says which kind of quest the run is for, with 0 for no run, and most checks
 * turn on it.
 */
#include <gtest/gtest.h>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/NPCTools.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/states/BuffMgr.h"
#include "client/core/EventMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Quests.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"
#include "demo/GameServer.h"
#include "engine/ui/Button.h"
#include "tests/client/actors/Fighters.h"

using namespace Orvex;
using engine::Vec3;

namespace {

constexpr int elder = 20001, wolves = 2, daily = 31;
constexpr int ofMain = 1, ofDaily = 2;
// The values go into messages as plain numbers, so their order matters: 0, 1, 2. An NPC without a
// quest also answers 0, the same as offered.
enum State { offered, underWay, isMet };

// Stands in for the arrival of a message: the record is moved into a shared pointer of its own
// type and handed to the listeners, with no network between.
template <class Record>
void Get(GameEvent ge, Record record) {
    CoreEntry::gEventMgr()->TriggerEvent(ge, EventParameter::Get(std::make_shared<Record>(std::move(record))));
}
// Works for the add and the update message alike, as both have these fields. The change has one
// goal with default values, and the count beside the list is set to agree with it.
template <class Record>
Record Change(int quest, int state, int flag = 0) {
    Record change;
    change.id = static_cast<uint32_t>(quest);
    change.state = state;
    change.flag = flag;
    change.goalsList.resize(1);
    change.goalListCount = 1;
    return change;
}
void Add(int quest, int state, int flag = 0) { Get(GE_SC_QuestAdd, Change<MsgData_sQueryAdd>(quest, state, flag)); }
void Update(int quest, int state) { Get(GE_SC_QuestUpdate, Change<MsgData_sQueryUpdate>(quest, state)); }

// A client fed by raised events. Its two records run side by side: each update heard adds one
// entry to updates and one to marks.
class QuestTest : public testing::Test, public ClientWorld {
protected:
    QuestTest() {
        LuaMgr::Instance();
        CoreEntry::CoreInit();
        // A goal is written as an id and a number, so this daily quest wants three of 10002. The
        // row has to exist before a test adds quest 31.
        LuaMgr::DoString("t_dailytask[31] = {id = 31, questGoals = '10002,3'}");
        MapMgr::Instance().EnterMapId = 1001;
        CoreEntry::gEventMgr()->AddListener(GE_CC_TaskUpdate, EventFunction::Of<&QuestTest::Hear>(this), false);
    }
    // The mark is asked for while the event is still being handled, which shows that the manager
    // has changed its lists before it tells of the change.
    void Hear(GameEvent, EventParameter* told) {
        updates.push_back({told->intParameter, told->intParameter1, told->intParameter2});
        marks.push_back(tasks.CheckNpcWithTaskState(elder));
    }

    struct Told {
        int kind, quest, flag;
        bool operator==(const Told&) const = default;
    };
    std::vector<Told> updates;
    std::vector<int> marks;  // what the elder showed at each
    TaskMgr& tasks = TaskMgr::Instance();
};

/// The player in Willow Vale, with a link.
class RunTest : public testing::Test, public Battlefield {
protected:
    // The members are built before this body runs, so the server already has its port. The wait
    // lets the tests begin with the link up.
    RunTest() {
        MapMgr::Instance().EnterMapId = 1001;
        MapMgr::Instance().CurMapType = MapMgr::Map_Common;
        auto net = CoreEntry::netMgr();
        net->connect(NetMgr::game, "127.0.0.1", server.Port());
        WaitUntil([&] { return net->IsNetConnectted(); });
    }
    static int Count(const char* what) { return LuaMgr::DoString("return " + std::string(what)).at(0).As<int>(); }

    // Has to come before TapAuto, which looks for its button in this panel. The half second gives
    // the panel time to open.
    void OpenMain() {
        auto panels = MainPanelMgr::Instance();
        panels->InitBase();
        panels->Open("UIMain");
        Pass(0.5f);
    }
    // Calls the button's handler directly, without a pointer event. If the button is missing, the
    // assertion leaves this function, not the test that called it.
    static void TapAuto() {
        auto* button =
            MainPanelMgr::Instance()->GetPanel("UIMain")->GetNode().FindChild("RightBar/RightBarHolder/Auto");
        ASSERT_TRUE(button);
        button->Owner().Get<engine::Button>()->onClick();
    }

    demo::GameServer server;
};

}  // namespace

TEST_F(QuestTest, AQuestGoesFromItsOfferToTheEldersThanks) {
    auto fights = CoreEntry::gAutoAIMgr();
    LuaMgr::DoString("continued = 0 Common.AutoTaskContinue = function() continued = continued + 1 end");
    // This listener throws at each GE_SC_QuestWillUpdate. The updates below must reach the quest
    // list and the other listeners all the same.
    LuaMgr::DoString(
        "Orvex.CoreEntry.gEventMgr:AddListener(Orvex.GameEvent.GE_SC_QuestWillUpdate, "
        "function() error('on purpose') end, false)");
    constexpr int round = 3;
    // The round sits above the low 16 bits of the flag: 3 << 16 is 196608, and GetLayer gets the 3
    // back.
    Add(wolves, offered, round << 16);
    EXPECT_EQ(tasks.GetCurTypeTaskId(ofMain), wolves);
    EXPECT_EQ(TaskMgr::GetLayer(tasks.GetCurTaskMsg(wolves)->flag), round);

    // With a run for the main quest set, the change to underWay calls AutoTaskContinue once.
    // Without it the counter would not show that the run goes on.
    TaskMgr::RunTaskType = ofMain;
    Update(wolves, underWay);
    EXPECT_EQ(LuaMgr::DoString("return continued").at(0).As<int>(), 1);
    fights->SetAutoFight(true);
    Get(GE_SC_QuestUpdate, Change<MsgData_sQueryUpdate>(wolves, isMet, round << 16));
    EXPECT_FALSE(fights->AutoFight());

    MsgData_sFinishQuestResult finished;
    finished.id = wolves;
    // Result 1 leaves the quest as it is and tells nobody, so it has no entry in updates; 0
    // finishes it.
    finished.result = 1;
    Get(GE_SC_FinishQuestResult, finished);
    EXPECT_TRUE(tasks.GetCurTaskMsg(wolves)) << "it was refused";
    finished.result = 0;
    Get(GE_SC_FinishQuestResult, finished);
    // Once finished, the quest no longer counts as the current one of its kind, yet the elder
    // keeps its mark until the deletion arrives.
    EXPECT_EQ(tasks.GetCurTypeTaskId(ofMain), 0);
    MsgData_sQuestDele gone;
    gone.id = wolves;
    Get(GE_SC_QuestDel, gone);

    using enum TaskMgr::TaskEnum;
    auto number = [](TaskMgr::TaskEnum kind) { return static_cast<int>(kind); };
    // Only the finish carries the quest's flag. The add and the updates tell 0, though the first
    // and the last of them came with a round.
    EXPECT_EQ(updates, (std::vector<Told>{{number(add), wolves, 0},
                                          {number(update), wolves, 0},
                                          {number(update), wolves, 0},
                                          {number(finish), wolves, round << 16},
                                          {number(del), wolves, 0}}));
    // Adding 0 turns the enumerators into int, so that the vector is deduced as one of int like
    // marks.
    EXPECT_EQ(marks, (std::vector{offered + 0, underWay + 0, isMet + 0, isMet + 0, 0}))
        << "the mark goes with the quest";
}

TEST_F(QuestTest, WhatIsMetFirstLeavesTheHuntForTheOtherGoing) {
    constexpr int ofBounty = 4, bounty = 101;
    LuaMgr::DoString(
        "went = '' Quests.Run = function() went = went .. 'quest ' end "
        "Quests.RunBounty = function() went = went .. 'bounty ' end");
    auto meetBounty = [](int state) {
        // The 1 is the mode that enters or changes the task; with 0 the task is taken out of
        // otherQuestList.
        EventParameterPtr change = EventParameter::Get(1);
        change->objParameter = std::make_shared<OtherTaskData>(OtherTaskData{ofBounty, bounty, state});
        CoreEntry::gEventMgr()->TriggerEvent(GE_CC_OtherQuestIdChange, change);
    };
    auto meetQuest = [](int state) { Update(wolves, state); };
    Add(wolves, underWay);
    struct Case {
        int run;
        std::function<void(int)> meet;
        const char* next;
    };
    // A run for one kind goes on when the other kind is met. A met main quest is run again itself,
    // while a met bounty starts neither function. With no run, nothing is started.
    const Case cases[] = {
        {ofMain, meetBounty, "quest "}, {ofMain, meetQuest, "quest "}, {ofBounty, meetQuest, "bounty "},
        {ofBounty, meetBounty, ""},     {0, meetBounty, ""},           {0, meetQuest, ""}};
    for (const Case& c : cases) {
        // Both go back under way before went is emptied, so that calls caused by this reset are
        // not counted for the case.
        meetBounty(underWay);
        meetQuest(underWay);
        LuaMgr::DoString("went = ''");
        TaskMgr::RunTaskType = c.run;
        c.meet(isMet);
        EXPECT_EQ(LuaMgr::DoString("return went").at(0).As<std::string>(), c.next) << "run " << c.run;
    }
}

// The player's own action ends the run in both rounds, but the fight ends just where it belonged
// to a run. With run 0 the fight was started for itself and goes on.
TEST_F(QuestTest, TheOwnHandEndsARunWithItsFight) {
    auto fights = CoreEntry::gAutoAIMgr();
    for (int run : {0, ofMain}) {
        TaskMgr::RunTaskType = run;
        fights->SetAutoFight(true);
        CoreEntry::gEventMgr()->TriggerEvent(GE_CC_MyTakeAction);
        EXPECT_EQ(fights->AutoFight(), run == 0) << "run " << run;
        EXPECT_EQ(TaskMgr::RunTaskType, 0);
    }
}

TEST_F(QuestTest, AQuestHasAsManyGoalsAsItsLastChange) {
    // The sizes go from 5 down to 0 and up to 1, so goals left over from an earlier change, or a
    // list that can't grow again, would be noticed.
    for (size_t goals : {5, 0, 1}) {
        auto change = Change<MsgData_sQueryUpdate>(wolves, underWay);
        change.goalsList.resize(goals);
        // The mark is put on the last goal, so a list cut short or filled with defaults fails as
        // well. An empty list has no last goal to touch.
        if (goals > 0) change.goalsList.back().curCount = 7;
        Get(GE_SC_QuestUpdate, change);
        const auto& kept = tasks.GetCurTaskMsg(wolves)->goalsList;
        ASSERT_EQ(kept.size(), goals);
        EXPECT_TRUE(goals == 0 || kept.back().curCount == 7);
    }
}

TEST_F(QuestTest, AListFromTheServerMakesTheIndexesAnew) {
    Add(daily, underWay);
    MsgData_sQueryQuestResult list;
    list.questList.resize(1);
    list.questList[0].id = wolves;
    list.questList[0].state = underWay;
    list.questList[0].goalsList[0].goalId = 10001;
    list.questListCount = 1;
    Get(GE_SC_QueryQuestResult, list);
    // The list names just one quest, but the daily one added before is kept beside it.
    EXPECT_EQ(tasks.questList.size(), 2u);
    // The index leads from a goal's id to the quests that want it, here from 10001 to the one
    // quest.
    EXPECT_EQ(tasks.taskingList[10001], std::vector{wolves});
    EXPECT_EQ(tasks.CheckNpcWithTaskId(elder, underWay), wolves);
    EXPECT_TRUE(tasks.IsHaveExpTask());

    TaskMgr::RunTaskType = ofDaily;
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(tasks.questList.empty() && tasks.npcList.empty() && TaskMgr::RunTaskType == 0);
}

TEST_F(QuestTest, ARunKnowsWhomItIsFor) {
    struct Case {
        int type, quest, state, monster, target;
    };
    // Sets the place of the goal once for all the cases: position 3, 4, 5 in map 1002.
    tasks.ChangeToUnTaskPos({3, 4, 5}, 1002, ofMain);
    // A hunt yields its monster and target state 0; a met quest or a talk yields no monster and
    // state 1. Gathering yields neither. In the last case the quest is there but no run is set, so
    // everything is 0.
    for (const Case& c : {Case{ofMain, wolves, underWay, 10001, 0},
                          {ofMain, wolves, isMet, 0, 1},
                          {ofMain, 1, underWay, 0, 1},  // to talk
                          {ofMain, 3, underWay, 0, 0},  // to gather
                          {ofDaily, daily, underWay, 10002, 0},
                          {0, wolves, underWay, 0, 0}}) {
        Add(c.quest, c.state);
        TaskMgr::RunTaskType = c.type;
        EXPECT_EQ(tasks.GetCurTargetMonsterId(), c.monster) << c.quest;
        // The stored position is given out just where there is a monster to hunt; the other cases
        // get the zero vector although the position is still set.
        EXPECT_EQ(tasks.GetCurTargetPos(), c.monster ? Vec3(3, 4, 5) : Vec3(0)) << c.quest;
        EXPECT_EQ(tasks.GetCurTargetState(), c.target) << c.quest;
        EXPECT_EQ(tasks.GetCurAutoTaskState(), c.type ? c.state : 0) << c.quest;
    }
    // Steering by hand clears the running flag, but the map that was set as the goal is kept.
    CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_DOWN);
    EXPECT_FALSE(TaskMgr::bRunAndTasking);
    EXPECT_EQ(tasks.GetTaskToMapID(), 1002);
}

TEST_F(QuestTest, LinkTextsHaveNamesInTheirPlaces) {
    struct Case {
        const char *text, *name, *result;
    };
    // Every % and every s is taken out of the text, not just the pair, and the rest from # on is
    // cut off. The name is put in whole: Ask loses its s, Boss keeps both.
    for (const Case& c : {Case{"Go to %s#20001", "Mira", "Go to Mira"},
                          {"Ask %s's sister", "Boss", "Ak Boss' iter"},
                          {"50% off %s%", "Tea", "50 off Tea"},
                          {"找%s谈谈", "长老", "找长老谈谈"}})
        EXPECT_EQ(TaskMgr::GetFinishLinkStr(c.text, c.name), c.result);
    EXPECT_EQ(TaskMgr::GetFinishLinkId("Talk to the elder#20001"), elder);
    // The id is read from behind the #, so a text without one can't give an id and throws.
    EXPECT_THROW(TaskMgr::GetFinishLinkId("Talk to the elder"), std::exception);
    EXPECT_EQ(TaskMgr::GetUnFinishLink("Beat %s#x", "10001,5"), "Beat 10001 x5");
    // Each %s becomes an entry with its number, counted from 0. A piece with an s in it ends
    // before that letter: lost leaves lo, last leaves la.
    EXPECT_EQ(TaskMgr::GetFinishLinkStrs("Go#lost%sHome#%slast"),
              (std::vector<std::string>{"Go", "lo", "0", "Home", "1", "la"}));
}

TEST_F(QuestTest, TheNearestThingOfTheFirstKindIsGathered) {
    constexpr int moonleaf = 30001, crystal = 30002, quest = 3;
    std::vector<int64_t> asked;
    struct Ear : engine::Component {
        std::vector<int64_t>* asked = nullptr;
        void Hear(GameEvent, EventParameter* told) { asked->push_back(told->longParameter); }
    };
    auto& ear = engine::SceneObject::Create("ear").Add<Ear>();
    ear.asked = &asked;
    CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT, EventFunction::Of<&Ear::Hear>(&ear), false);

    // Puts a thing on the x axis and registers it with the entity manager, which is what makes it
    // a candidate for gathering.
    auto place = [](int64_t id, int kind, float x) {
        auto& thing = engine::SceneObject::Create("thing").Add<CCollectionObject>();
        thing.Init(kind, kind, id, "", false, false);
        thing.GetNode().SetPosition({x, 0, 0});
        CoreEntry::gEntityMgr()->AddCollection(thing);
    };
    // Seen from the origin, thing 2 is 20 away and thing 1 is 30, so the nearest is neither the
    // first one added nor the one with the greater x.
    place(1, moonleaf, 30);
    place(2, moonleaf, -20);
    tasks.LuaToCSharpWithCollectId(moonleaf, quest);
    tasks.LuaToCSharpWithCollectId(crystal, quest + 1);
    EXPECT_EQ(tasks.CheckCollectMsg(quest), moonleaf);
    EXPECT_EQ(tasks.CheckCollectMsg(quest + 1), 0) << "there is none";
    TaskMgr::Send_CS_CollectData(moonleaf);
    // No crystal was placed, so this sends no event, and asked holds just the 2 from the call
    // before.
    TaskMgr::Send_CS_CollectData(crystal);
    EXPECT_EQ(asked, std::vector<int64_t>{2});
}

TEST_F(QuestTest, OtherFeaturesAndScriptsTellOfTheirTasks) {
    constexpr int bounty = 4;
    // The script builds the same event a C++ feature would: a mode, and data with kind 4, id 501
    // and state 1. Tell(0) sends equal data, so the mode alone decides between entering and
    // removing.
    LuaMgr::DoString(
        "function Tell(mode) local event = Orvex.EventParameter.Get(mode) "
        "event.objParameter = Orvex.OtherTaskData(4, 501, 1) "
        "Orvex.CoreEntry.gEventMgr:TriggerEvent(Orvex.GameEvent.GE_CC_OtherQuestIdChange, event) end Tell(1)");
    ASSERT_TRUE(tasks.otherQuestList.contains(bounty));
    EXPECT_EQ(tasks.otherQuestList[bounty].id, 501);
    LuaMgr::DoString("Tell(0)");
    EXPECT_TRUE(tasks.otherQuestList.empty());
}

TEST_F(RunTest, WhoeverStandsOnARunTakesItsStepUpAgain) {
    LuaMgr::DoString("runs = 0 Quests.Run = function() runs = runs + 1 end");
    // Gives back a function to be called later. The event is captured by value, since the
    // parameter is gone by then.
    auto raise = [](GameEvent event) { return [event] { CoreEntry::gEventMgr()->TriggerEvent(event); }; };
    auto stun = [this] {
        // The life has to outlast the ten seconds below, so that it is ClearBuff that ends the
        // stun.
        CoreEntry::gBuffMgr()->AddBuff(
            {.TargetID = playerID, .buffType = 2, .BufferInstanceID = 1, .Life = 60000, .Count = 1}, player.Get());
    };
    auto fight = [](bool isOn) { return [isOn] { CoreEntry::gAutoAIMgr()->SetAutoFight(isOn); }; };
    struct Case {
        const char* why;
        std::function<void()> begin, end;
    };
    const Case cases[] = {{"a stun", stun, [this] { player->ClearBuff(); }},
                          {"a death", [this] { player->ChangeState(AS_DEATH); }, [this] { player->DoRevive(); }},
                          {"a film", raise(GE_VIDEO_STARTS_PLAYING), raise(GE_VIDEO_PLAYBACK_COMPLETED)},
                          {"a fight", fight(true), fight(false)}};
    for (const Case& c : cases) {
        TaskMgr::RunTaskType = ofMain;
        c.begin();
        // Emptied after the hindrance has begun, so that a step taken up before it doesn't count.
        // The counter in place of Quests.Run moves nobody, so the player keeps standing and more
        // than one call may follow; the check is for at least one.
        LuaMgr::DoString("runs = 0");
        Pass(10);
        EXPECT_EQ(Count("runs"), 0) << c.why << " holds it";
        c.end();
        Pass(5);
        EXPECT_GT(Count("runs"), 0) << c.why;
    }
    // The same stand without a run: nothing may be started, however long the player stays.
    TaskMgr::RunTaskType = 0;
    LuaMgr::DoString("runs = 0");
    Pass(10);
    EXPECT_EQ(Count("runs"), 0);
}

TEST_F(RunTest, WhoGoesElsewhereHasGivenTheRunUp) {
    LuaMgr::DoString("Login.role = {name = 'Ann'}");
    constexpr int lair = 1005;
    // The event carries no map, so the id has to be set before it is raised.
    auto enter = [](int map) {
        MapMgr::Instance().EnterMapId = map;
        CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH);
    };
    struct Case {
        const char* why;
        std::function<void()> go;
        int run;
    };
    // A portal may be part of the way, so arriving in 1002 keeps the run. The dungeon, a journey
    // to another map and a place followed from the chat are goals of their own and end it.
    for (const Case& c : {Case{"a portal", [&] { enter(1002); }, ofMain},
                          {"a dungeon", [&] { enter(lair); }, 0},
                          {"a far map", [] { LuaMgr::DoString("Travel.To(1004)"); }, 0},
                          {"a place in the chat", [] { LuaMgr::DoString("Chat.Follow('4,0,1001,50,50,0')"); }, 0}}) {
        TaskMgr::RunTaskType = ofMain;
        c.go();
        EXPECT_EQ(TaskMgr::RunTaskType, c.run) << c.why;
    }
}

TEST_F(RunTest, WhoIsOnTheWayIntoAFarMapAsksForItOnce) {
    // The quest is offered by the elder in 1001, so from 1004 the run needs a teleport, which is a
    // request to the server.
    MapMgr::Instance().EnterMapId = 1004;
    Add(wolves, offered);
    LuaMgr::DoString("Login.role = {name = 'Ann'} Quests.Run()");
    Pass(10);  // the map may still have to be downloaded
    EXPECT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_TELEPORT) > 0; }));
    // A player who stands on a run has his step taken up again, and here he stands for ten
    // seconds. The open request must keep that from sending a second one.
    EXPECT_EQ(server.CountRequests(NetMsgDef::C_TELEPORT), 1);
    LuaMgr::DoString("Quests.OnLinkBack()");
    EXPECT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_TELEPORT) == 2; })) << "it may have been lost";
    // The arrival on the elder's map is part of the way, so the run is still set after it.
    MapMgr::Instance().EnterMapId = 1001;
    CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH);
    EXPECT_EQ(TaskMgr::RunTaskType, ofMain);
}

TEST_F(RunTest, WhoFindsNoLeafWaitsForTheNext) {
    constexpr int leaves = 3, moonleaf = 30001;
    Add(leaves, underWay);
    // A spot without a leaf in the scene, so the run can't start gathering and the player is left
    // standing.
    player->GetNode().SetPosition({62, 0, 39});
    LuaMgr::DoString("Quests.Run()");
    Pass(10);
    EXPECT_EQ(player->curActorState(), AS_STAND) << "others were first";
    DamageParam bite;
    bite.attackActor = Monster(1, {62, 0, 41});
    bite.behitActor = player.Get();
    bite.Damage = 1;
    CoreEntry::gSkillMgr()->OnSkillDamage(bite);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight()) << "it strikes back";
    // The fight would hold the run, so it has to stop before the new leaf can be gathered.
    AutoFightAIMgr::Stop();
    auto& leaf = engine::SceneObject::Create("leaf").Add<CCollectionObject>();
    leaf.Init(moonleaf, moonleaf, 7, "", false, false);
    leaf.GetNode().SetPosition({62, 0, 40});
    CoreEntry::gEntityMgr()->AddCollection(leaf);
    // Looks every tenth of a second, for five seconds at the most, so that the collecting state
    // isn't passed over in one long step.
    for (int i = 0; i < 50 && player->curActorState() != AS_COLLECT; ++i) Pass(0.1f);
    EXPECT_EQ(player->curActorState(), AS_COLLECT);
}

TEST_F(RunTest, ATalkEndsOnceTheServerKnowsTheAnswer) {
    OpenMain();
    Add(wolves, offered);
    TaskMgr::RunTaskType = ofMain;
    // Opening the talk sets the run to 0, and the quest's change to underWay both closes the panel
    // and sets the run again. The update stands for the server's answer.
    NPCTools::Instance().OpenNpcTk(elder, 0);
    Pass(0.5f);
    auto isTalking = [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); };
    EXPECT_TRUE(isTalking());
    EXPECT_EQ(TaskMgr::RunTaskType, 0) << "the player reads";
    Update(wolves, underWay);
    Pass(0.5f);
    EXPECT_FALSE(isTalking());
    EXPECT_EQ(TaskMgr::RunTaskType, ofMain);
}

TEST_F(RunTest, AutoTakesThePlaceOfARun) {
    // The scene's data and the mover are set up before Quests.Run, as this test needs a player who
    // really walks.
    SceneDataMgr::Instance().LoadSceneData(1001);
    UseMover<MainPlayerMove>(*player);
    player->GetNode().SetPosition({48, 0, 41});
    OpenMain();
    Add(wolves, offered);
    LuaMgr::DoString("Quests.Run()");
    // Short enough that the player is still on his way when the button is tapped; the check below
    // makes sure of it.
    Pass(0.2f);
    EXPECT_TRUE(player->AutoPathFind());
    TapAuto();
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_FALSE(player->AutoPathFind());
    EXPECT_EQ(TaskMgr::RunTaskType, 0);
}

TEST_F(RunTest, AutoSaysThatNobodyIsNear) {
    OpenMain();
    LuaMgr::DoString("told = 0 Common.ShowTips = function() told = told + 1 end");
    TapAuto();
    Pass(4);
    EXPECT_EQ(Count("told"), 1);
    TapAuto();
    // No time passes between the second tap and the third, so the four seconds that follow belong
    // to a scene with a monster in it, and the tip must not come again.
    Monster(1, 3.0f);
    TapAuto();
    Pass(4);
    EXPECT_EQ(Count("told"), 1) << "there is a fight";
}

TEST_F(RunTest, WhoHasFulfilledABountyLeavesItsMonsters) {
    constexpr int ofBounty = 4, greyWolves = 102;
    const Vec3 village{48, 0, 48};
    // The player starts about 26 away from the village (19 on x, 18 on z), so a target within 3 of
    // it means that the way leads back and not to more wolves.
    player->GetNode().SetPosition({29, 0, 66});
    TaskMgr::RunTaskType = ofBounty;
    EventParameterPtr change = EventParameter::Get(1);
    change->objParameter = std::make_shared<OtherTaskData>(OtherTaskData{ofBounty, greyWolves, isMet});
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_OtherQuestIdChange, change);
    EXPECT_LT(glm::distance(CrossScenePathFinder::Instance().TargetPosition, village), 3);
}

TEST_F(QuestTest, TheListAfterALostLinkLeavesOutWhatIsFinished) {
    Add(1, isMet);
    // Announces a new link. The old quests stay in use for now, and the next list takes their
    // place: quest 1, which it doesn't name, is gone afterwards.
    LuaMgr::DoString("Quests.OnLinkBack()");
    EXPECT_EQ(tasks.GetCurTypeTaskId(ofMain), 1) << "a run goes on until the list is there";
    MsgData_sQueryQuestResult list;
    list.questList.resize(1);
    list.questList[0].id = wolves;
    list.questListCount = 1;
    Get(GE_SC_QueryQuestResult, list);
    EXPECT_EQ(tasks.questList.size(), 1u);
    EXPECT_EQ(tasks.GetCurTypeTaskId(ofMain), wolves);
    EXPECT_EQ(tasks.CheckNpcWithTaskState(elder), offered);
}
