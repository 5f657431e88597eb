/*
 * Checks the client's trial features, from dungeon countdowns and resource levels to bounties,
 * wave rates, treasures and leaving a map. Most tests hand a server message straight to the
 * managers through Tell, then read the manager's state. The resource level and leave tests connect
 * to a demo server instead, so they wait for each message to arrive. The managers are reached
 * through shared instances, so a test sets the map, role and Lua tables it depends on before it
 * sends or asks anything.
 */
#include <gtest/gtest.h>

#include <ctime>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/quests/DungeonData.h"
#include "client/features/quests/ResLevelData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/quests/TongJiMgr.h"
#include "client/features/quests/TreasureMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/ui/hud/FubenTimeDown.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "demo/GameServer.h"
#include "engine/ui/Text.h"
#include "tests/client/actors/Fighters.h"

using namespace Orvex;

namespace {

class TrialsTest : public testing::Test, public Battlefield {
protected:
    /// As the server's message of that event.
    template <class Record>
    void Tell(GameEvent ge, const Record& record) {
        // The record is copied into shared ownership and passed as its MsgData base, so the caller
        // may change and reuse its own record between calls, as the wave test does.
        Raise(ge, EventParameter::Get(std::static_pointer_cast<MsgData>(std::make_shared<Record>(record))));
    }
};

// The list may hold duplicates or be empty; count is taken from the list as given, so {10, 30, 10}
// is sent with a count of 3.
MsgData_sTongJiInfo Board(std::initializer_list<int32_t> boxes) {
    MsgData_sTongJiInfo board;
    board.id = 101;
    board.coolTime = 600;
    for (int32_t box : boxes) board.boxList.emplace_back().boxId = box;
    board.count = static_cast<uint32_t>(boxes.size());
    return board;
}

}  // namespace

TEST_F(TrialsTest, SecondsRunOutAndStayThere) {
    struct Case {
        double passed;
        int32_t left, leftRounded;
    };
    // Left drops the fraction of the time passed, while LeftRounded rounds it: after 10.9 seconds
    // the first gives 60 - 10 = 50, the second 60 - 11 = 49. After 70 seconds both stay at 0
    // instead of going negative.
    for (const Case& one : {Case{0, 60, 60}, {10.4, 50, 50}, {10.9, 50, 49}, {59.6, 1, 0}, {70, 0, 0}}) {
        // The extra 5 milliseconds put each case just past its mark, so cutting to whole
        // milliseconds cannot leave it short.
        const auto since = Countdown::Now() - std::chrono::milliseconds(static_cast<int64_t>(one.passed * 1000 + 5));
        EXPECT_EQ(Countdown::Left(60, since), one.left) << one.passed;
        EXPECT_EQ(Countdown::LeftRounded(60, since), one.leftRounded) << one.passed;
    }
}

TEST_F(TrialsTest, TheMainScreenCountsDownToTheFightOfADungeon) {
    auto panels = MainPanelMgr::Instance();
    panels->InitBase();
    // Releasing the panels first makes UIMain open anew for each map. The half second passed at
    // the end puts the later readings in the middle of a second, away from the moment the number
    // changes.
    auto enter = [&](int map) {
        panels->Release();
        MapMgr::Instance().EnterMapId = map;
        FubenMsgMgr::bLoadFirstUI = true;
        panels->Open("UIMain");
        Pass(0.5f);
    };
    auto count = [&] {
        return panels->GetPanel("UIMain")->GetNode().FindChild("Countdown/Count")->Owner().Get<engine::Text>()->text;
    };
    enter(1001);
    EXPECT_EQ(count(), "");
    enter(1005);
    for (const char* left : {"3", "2", "1", ""}) {
        EXPECT_EQ(count(), left);
        // While a digit is shown the fight must not have started. For the empty text *left is the
        // terminating zero, so that round demands nothing of bStart.
        EXPECT_FALSE(FubenTimeDown::instance->bStart && *left);
        Pass(1);
    }
    EXPECT_TRUE(FubenTimeDown::instance->bStart) << "monsters that waited for it may come";
}

TEST_F(TrialsTest, EntriesOfResourceLevelsGoByWhatTheRoleHasDone) {
    // Each daliyNum is a different power of two, so the sum tells which levels were counted: 3 can
    // only be 10001 and 10002 together. Level 10003 asks for role level 30 and 20001 for power
    // 900, both above the 25 and 500 set below.
    LuaMgr::DoString(
        "t_zhiyuanfb = {"
        "  [10001] = {cond = 10, recom_power = 100, daliyNum = 1, samelevel = 1, open_cond = ''},"
        "  [10002] = {cond = 20, recom_power = 100, daliyNum = 2, samelevel = 2, open_cond = '10001'},"
        "  [10003] = {cond = 30, recom_power = 100, daliyNum = 4, samelevel = 3, open_cond = ''},"
        "  [20001] = {cond = 10, recom_power = 900, daliyNum = 8, samelevel = 1, open_cond = ''}}"
        "t_zhiyuanfbbox = {[1] = {level = 1}}");
    BaseAttr& role = PlayerData::Instance().Attr();
    demo::GameServer server;
    ResLevelData& levels = ResLevelData::Instance();
    levels.RegisterNetMsg();
    auto net = CoreEntry::netMgr();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));

    const auto now = static_cast<int32_t>(std::time(nullptr)), yesterday = now - 86400;
    struct Stage {
        int32_t id, evaluate, finished;
    };
    struct Case {
        const char* why;
        std::vector<Stage> stages;
        int32_t open;
    };
    // Level 10002 names 10001 in open_cond. With 10001 known but not cleared only its own 1
    // counts; cleared today both count, 1 + 2 = 3; cleared yesterday 10002 alone gives 2.
    const Case cases[] = {
        {"nothing is known", {}, 0},
        {"the first is free", {{10001, 0, 0}}, 1},
        {"what comes before has to be cleared", {{10001, 0, 0}, {10002, 0, 0}}, 1},
        {"and once it is, both count", {{10001, 3, now}, {10002, 0, 0}}, 3},
        {"on the next day the higher one alone", {{10001, 3, yesterday}, {10002, 0, 0}}, 2},
        {"without word of what comes before", {{10002, 0, 0}}, 2},
        {"above the role's level or power", {{10003, 0, 0}, {20001, 0, 0}}, 0},
        {"without a row", {{70001, 0, 0}}, 0},
    };
    for (const Case& one : cases) {
        MsgData_sZhiYuanFbData data;
        // The first field is read despite its spaces and gives chapter 1 the values 2 and 1
        // checked below. The total of 2 shows that neither the "x" nor the last field adds to it.
        std::ranges::copy(std::string(" 18 ,x,1"), data.EnterNumList.begin());
        for (const Stage& stage : one.stages) {
            MsgData_sStagevo& sent = data.StageList.emplace_back();
            sent.ID = stage.id;
            sent.Evaluate = stage.evaluate;
            sent.FinishTime = stage.finished;
        }
        data.StageListCount = static_cast<uint32_t>(data.StageList.size());
        // The cleanup comes before the send, as IsInit has to be false again for the wait below to
        // mean that this case's data has arrived. Level and power are set after it, so they hold
        // when the counts are read.
        Raise(GE_CLEANUP_USER_DATA);
        role.SetLevel(25);
        role.SetPower(500);
        server.Send(NetMsgDef::S_RESLEVEL_INIT, data);
        ASSERT_TRUE(WaitUntil([&] { return levels.IsInit(); }));
        EXPECT_EQ(levels.GetCfgAllNum(), one.open) << one.why;
        EXPECT_EQ(levels.GetChapterNumber(1), 2);
        EXPECT_EQ(levels.GetChapterBuyNumber(1), 1);
        EXPECT_EQ(levels.GetAllNum(), 2) << "what is no number has no chapter";
    }
    levels.SubChapterNumber(9999, 1);
    levels.SubChapterNumber(30001, 1);
    EXPECT_EQ(levels.GetAllNum(), 2) << "unknown chapters";
}

TEST_F(TrialsTest, EachBoardHasItsOwnChests) {
    TongJiMgr& bounties = TongJiMgr::Instance();
    MsgData_sAcceptTongJiResult accepted;
    Tell(GE_SC_AcceptTongJiResult, accepted);
    EXPECT_FALSE(bounties.info) << "before the board there is nothing to accept";

    // The second 10 is dropped from boxIds, and the next board replaces the ids of this one
    // instead of adding to them.
    Tell(GE_SC_TongJiInfo, Board({10, 30, 10}));
    EXPECT_EQ(bounties.boxIds, (std::vector<int32_t>{10, 30}));
    Tell(GE_SC_TongJiInfo, Board({30}));
    EXPECT_FALSE(bounties.IsHaveBoxId(10)) << "those of yesterday, or of another role";
    MsgData_sGetTongJiBoxResult opened;
    // The result message is left at its defaults, so the 50 can only come from curGetBoxId, which
    // has to be set before the answer is handled. The opened chest joins both boxIds and the
    // board's own list, next to the 30.
    bounties.curGetBoxId = 50;
    Tell(GE_SC_GetTongJiBoxResult, opened);
    EXPECT_TRUE(bounties.IsHaveBoxId(50));
    EXPECT_EQ(bounties.info->boxList.size(), 2u);

    MsgData_sGiveupTongJiResult givenUp;
    bounties.info->state = 2;
    Tell(GE_SC_GiveupTongJiResult, givenUp);
    EXPECT_EQ(bounties.info->state, 2) << "a fulfilled one stays so";
}

// The map entered decides: the end of a bounty stops the automatic fight on map 1001, but on the
// dungeon map 1005 it goes on.
TEST_F(TrialsTest, ABountyEndsTheFightButNotADungeons) {
    Tell(GE_SC_TongJiInfo, Board({}));
    auto fights = CoreEntry::gAutoAIMgr();
    for (auto [map, goesOn] : {std::pair{1001, false}, {1005, true}}) {
        MapMgr::Instance().EnterMapId = map;
        fights->SetAutoFight(true);
        Tell(GE_SC_FinishTongJi, MsgData_sFinishTongJi());
        EXPECT_EQ(fights->AutoFight(), goesOn) << map;
    }
}

TEST_F(TrialsTest, WavesBeyondTheFiveHaveNoRate) {
    PlayerData::Instance();
    SecretDuplDataMgr& secret = SecretDuplDataMgr::Instance();
    secret.ResisterMsg();
    MsgData_sSimpleSecrectDuplTrace trace;
    trace.wave = 2;
    trace.value = 4;
    Tell(GE_SimpleSecrectDuplTrace, trace);
    EXPECT_TRUE(secret.rates.empty()) << "before the dungeon was entered";
    Tell(GE_ResEnterSimpleSecrectDupl, MsgData_sResEnterSimpleSecrectDupl());
    // Waves count from 1, so wave 2 fills index 1. The waves 6, 0 and -3 lie outside the five
    // entries and must leave both lists alone, though the last of them is still kept as the
    // current wave.
    for (int32_t wave : {2, 2, 6, 0, -3}) {
        trace.wave = wave;
        Tell(GE_SimpleSecrectDuplTrace, trace);
    }
    EXPECT_EQ(secret.rates, (std::vector<int32_t>{1, 4, 1, 1, 1}));
    EXPECT_EQ(secret.preRates, (std::vector<int32_t>{1, 4, 1, 1, 1}));
    EXPECT_EQ(secret.wave, -3);
}

TEST_F(TrialsTest, TreasuresAreHandedInByWhoIsUpToTheMap) {
    // The bag is replaced by a stub that holds three of item 1001 and none of any other, so only
    // treasure 1 can ever be handed in. The ids in zhenbaoID are split at '#', and the repeated 1
    // is dropped.
    LuaMgr::DoString(
        "t_zhenbaoMap = {[7] = {id = 7, zhenbaoID = '1#2#1', unlockLvl = 5}} "
        "t_zhenbao[1], t_zhenbao[2] = {imgUrl = 1001, maxSubmit = 2}, {imgUrl = 1002, maxSubmit = 2} "
        "ModelManager.BagDataModel.GetItemNumber = function(_, bag, id) return id == 1001 and 3 or 0 end");
    TreasureMgr& treasures = TreasureMgr::Instance();
    EXPECT_EQ(treasures.GetCurMapInfo(7), (std::vector<int32_t>{1, 2}));
    EXPECT_FALSE(treasures.GetCurMapInfo(8));
    PlayerData::Instance().Attr().SetLevel(5);
    EXPECT_FALSE(treasures.IsHaveSubmitItem(7)) << "before the server's word";
    // Handing in takes both room below maxSubmit and the unlock level: 1 of 2 at level 5 is
    // allowed, level 4 is too low, and 2 of 2 is full.
    for (auto [handedIn, level, can] : {std::tuple(1, 5, true), {1, 4, false}, {2, 5, false}}) {
        MsgData_sZhenBaoGe state;
        state.list.resize(1);
        state.list[0].id = 1;
        state.list[0].submitNum = handedIn;
        Tell(GE_SC_ZhenBaoGe, state);
        PlayerData::Instance().Attr().SetLevel(level);
        EXPECT_EQ(treasures.IsHaveSubmitItem(7), can) << handedIn << " at level " << level;
    }
}

TEST_F(TrialsTest, TheWishToLeaveOutlivesTheLinkButNotTheMap) {
    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    net->connect(NetMgr::game, "127.0.0.1", server.Port());
    ASSERT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));
    MapMgr::Instance().CurMapType = MapMgr::Map_Common;
    MapMgr::Instance().EnterMapId = 1005;
    int last = 0;
    // Each script is followed by a marker request on the same connection. Requests arrive in
    // order, so once the marker is counted the script's own requests have arrived too, and one
    // that was not sent can be told from one still on its way. The parameter times is the running
    // total, not the number for this script.
    auto asks = [&](const char* script, int times) {
        LuaMgr::DoString(script);
        LuaMgr::DoString("Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_TongJiInfo)");  // the last to arrive
        ++last;
        return WaitUntil([&] { return server.CountRequests(NetMsgDef::C_TongJiInfo) == last; }) &&
               server.CountRequests(NetMsgDef::C_QuitPersonalBoss) == times;
    };
    EXPECT_TRUE(asks("Trials.OnLinkBack()", 0));
    EXPECT_TRUE(asks("Trials.Leave()", 1));
    // Leave asked once; the link coming back asks again, which makes 2. After the scene load
    // begins the wish is forgotten and the total stays there.
    EXPECT_TRUE(asks("Trials.OnLinkBack()", 2));
    Raise(GE_BEGIN_LOADSCENE);
    EXPECT_TRUE(asks("Trials.OnLinkBack()", 2));
}
