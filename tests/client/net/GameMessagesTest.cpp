/*
 * Tests both directions of the client's game messages. The first fixture needs no link: it looks a
 * handler up by name, passes it a record built in place, and then checks the managers' state
 * together with one list of raised events and reported log lines. The second connects to a demo
 * server, runs Lua calls against the client's message classes, and compares what the server
 * received, turned into text. The managers are singletons, so a test reads its results from the
 * same instances that the handlers changed.
 */
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "client/features/items/EquipDataMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/social/TeamData.h"
#include "client/net/game/CommonNetMsgMgr.h"
#include "client/net/game/DailyMsgMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Combat.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/Equipment.h"
#include "client/net/records/Record.h"
#include "client/net/records/Scene.h"
#include "client/net/records/StageDungeons.h"
#include "client/net/records/Team.h"
#include "client/platform/EventLoggerMgr.h"
#include "engine/lua/Script.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

// What the game hears and what it reports, in order.
struct Listener : engine::Component, IEventLogger {
    // Raised events and reported lines go into the same list, so a test can check the order
    // between the two kinds as well as within each.
    std::vector<std::string> heard;
    // Optional probe that runs while the event is still being raised. It sees the state at that
    // moment, which a check after the handler has returned could not tell from state written
    // later.
    std::function<void(EventParameter&)> look;

    // The parameter is dereferenced only when a probe is set, so a test that sets one must listen
    // for events that carry a parameter.
    void Hear(GameEvent ge, EventParameter* parameter) {
        heard.emplace_back(GameEventName(ge));
        if (look) look(*parameter);
    }
    using IEventLogger::Event;
    // Id and label are joined by one blank even when the label is empty. A report without a label
    // therefore appears as the id with a trailing blank, as in "Zhuangbei ".
    void Event(const std::string& id, const std::string& label) override { heard.push_back(id + " " + label); }
    void Level_Begin(const std::string& id) override { heard.push_back("begin " + id); }
    void Level_Over(const std::string& id) override { heard.push_back("over " + id); }
};

class GameMessagesTest : public testing::Test, public ClientWorld {
protected:
    // Registers the listener as an event logger before a test runs, so reports are caught without
    // further setup. The role ID 7 is what the expected lines show as "accountId:7".
    GameMessagesTest() {
        listener = engine::SceneObject::Create("listener").Add<Listener>();
        EventLoggerMgr::Instance().loggerList.push_back({std::shared_ptr<void>(), listener.Get()});
        PlayerData::Instance().RoleID = 7;
    }

    // One method serves all the events; it tells them apart by the name of the event it is called
    // with. Events that a test doesn't list here stay out of the list, even if a handler raises
    // them.
    void Listen(std::initializer_list<GameEvent> events) {
        for (GameEvent event : events)
            CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&Listener::Hear>(listener.Get()), false);
    }
    // Calls the handler directly, with no link or tick in between, so its effects can be checked
    // on the next line. The handler gets a copy of the record, so a test can change its own record
    // and pass it again.
    template <class Record>
    void Get(const char* handler, const Record& record) {
        FindHandler(handler)->Handle(std::make_shared<Record>(record));
    }
    // Takes the list and leaves it empty, so each call returns only what was heard since the call
    // before.
    std::vector<std::string> Heard() { return std::exchange(listener->heard, {}); }

    engine::Ref<Listener> listener;
};

using Lines = std::vector<std::string>;

// Gives the role and the player the same server ID, replacing the 7 set by the fixture, so that
// messages carrying this ID concern the main player.
CPlayerObject& AddMainPlayer(int64_t serverId) {
    PlayerData::Instance().RoleID = serverId;
    auto& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    player.Init(1, 1, serverId, "", false, false);
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    return player;
}

// A new record of the message with one item in each list.
MsgDataPtr Sample(int16_t id) {
    // The result is dereferenced unchecked, so the ID must belong to a message that has a record.
    const RecordLayout& layout = *FindRecord(id);
    auto made = std::static_pointer_cast<MsgData>(layout.make());
    // The layout describes fields by their offset from the start of the record, so they are
    // reached through a byte pointer.
    auto* bytes = reinterpret_cast<uint8_t*>(made.get());
    // The field table has no count; an entry without a name ends it. Only lists are touched, and
    // one item in each makes a handler that loops over a list run its loop body at least once.
    for (const RecordField* field = layout.fields; field->name; ++field)
        if (field->shape == RecordField::List) field->item->renew(bytes + field->offset, 1);
    return made;
}

}  // namespace

// Runs the table's own handlers on sample records, which shows a row whose handler doesn't accept
// the record that its ID stands for.
TEST_F(GameMessagesTest, EveryMessageHasItsHandlerAndEachLogLineItsFields) {
    int bound = 0;
    for (const MessageHandler& row : HandlerTable()) {
        // Rows that bring their own bind function are neither called nor counted here.
        if (row.bind) continue;
        bound += row.id != 0;
        if (row.event != GE_NONE) Listen({row.event});
        // A row with ID 0 names no record that could be built, so it is called with this one
        // instead.
        MsgDataPtr message = row.id ? Sample(row.id) : std::make_shared<MsgData_sDelMail>();
        EXPECT_NO_THROW(row.Handle(message)) << row.name;
    }
    // Counts the rows that have an ID and no bind function of their own. Adding or removing such a
    // row means changing this number.
    EXPECT_EQ(bound, 214);
    EXPECT_TRUE(log.Has("OnEquipExtra i:0 uid:0 level:0")) << log.All();
}

// A missing message and a record of the wrong type must both end in an exception, before the
// handler reads fields that aren't there.
TEST_F(GameMessagesTest, AHandlerRefusesWhatItCantRead) {
    EXPECT_THROW(FindHandler("OnLogin")->Handle(nullptr), std::runtime_error);
    EXPECT_THROW(Get("OnLogin", MsgData_sTeamTargetData()), std::runtime_error);
    EXPECT_THROW(Get("OnTrainMagicKey", MsgData_sTeamTargetData()), std::runtime_error);
    // The type check must not hang on logging: the same call has to throw with the log switched
    // off too.
    LogMgr::EnableLog = false;
    EXPECT_THROW(Get("OnTrainMagicKey", MsgData_sTeamTargetData()), std::runtime_error);
}

// A result other than success is logged, but the load event is still raised and the data still
// counts as loaded, so whoever waits for the load goes on. The cleanup event takes that mark back.
TEST_F(GameMessagesTest, ARoleThatCouldNotBeLoadedStillEndsTheLoad) {
    Listen({GE_INIT_DATA_LOAD});
    MsgData_sHunmanDataLoaded loaded;
    loaded.Result = 3;
    Get("OnHunmanDataLoaded", loaded);
    EXPECT_TRUE(log.Has("Server hunman data load error,result:3"));
    EXPECT_TRUE(PlayerData::Instance().DataIsInited());
    EXPECT_EQ(Heard(), Lines{"GE_INIT_DATA_LOAD"});
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(PlayerData::Instance().DataIsInited());
}

// Sends three replies for the same slot. Results 0 and 2 store their level, 12 and then 13, and
// raise the event; result 1 does neither, so its level 99 must not show up.
TEST_F(GameMessagesTest, ASlotIsUpToDateBeforeItIsReported) {
    Listen({GE_EQUIP_POSLEVELUPUI});
    CommonNetMsgMgr::Instance().ResisterMsg();
    MsgData_sEquipPosLevelUp reply;
    reply.pos = 4;
    reply.level = 12;
    reply.starLevel = 3;
    Get("OnEquipPosLevelUp", reply);
    EXPECT_EQ(EquipDataMgr::Instance().GetEquipPosInfo(4)->level, 12);
    reply.result = 2;
    reply.level = 13;
    Get("OnEquipPosLevelUp", reply);
    reply.result = 1;  // refused
    reply.level = 99;
    Get("OnEquipPosLevelUp", reply);
    EXPECT_EQ(EquipDataMgr::Instance().GetEquipPosInfo(4)->level, 13);
    // The event stands before the report of the same reply. Result 0 is reported with the level
    // and result 2 with the star level, while the refused reply raises no event and leaves a
    // report with an empty label.
    EXPECT_EQ(Heard(),
              (Lines{"GE_EQUIP_POSLEVELUPUI",
                     "Zhuangbei Zhuangbei_Qianghua : accountId:7;  level:0;  Result:0;  EquipPos:4;   EquipLevel:12",
                     "GE_EQUIP_POSLEVELUPUI",
                     "Zhuangbei Zhuangbei_Shengxing : accountId:7;  level:0;  Result:2;  EquipPos:4;  EquipStar3",
                     "Zhuangbei "}));
}

TEST_F(GameMessagesTest, ATeamsTargetIsKnownToThoseWhoHearOfIt) {
    Listen({GE_TEAM_CHANGE_TARGET});
    // Runs inside the raising of the event, so it fails if the target is stored only afterwards.
    // The event carries no message, and listeners have to read the target from the team data. The
    // check of the heard list below makes sure that the probe ran at all.
    listener->look = [](EventParameter& parameter) {
        EXPECT_EQ(TeamData::Instance().TargetID, 1001);
        EXPECT_FALSE(parameter.msgParameter);
    };
    MsgData_sTeamTargetData target;
    target.teamTargetID = 1001;
    Get("OnTeamTargetData", target);
    EXPECT_EQ(Heard(), Lines{"GE_TEAM_CHANGE_TARGET"});
}

// Result 1 only marks a first entry: the dungeon type stays 0 and nothing is reported. Result 0
// sets type 2, takes the entry time and reports the start.
TEST_F(GameMessagesTest, ATrialIsCountedOnlyWhenItWasEntered) {
    FubenMsgMgr& dungeons = FubenMsgMgr::Instance();
    MsgData_sChallLingShouMuDi entered;
    entered.result = 1;
    Get("OnChallLingShouMuDi", entered);
    EXPECT_TRUE(dungeons.FirstEnter);
    EXPECT_EQ(dungeons.FbType, 0);
    entered.result = 0;
    entered.mLayer = 5;
    Get("OnChallLingShouMuDi", entered);  // its info hasn't come yet
    EXPECT_EQ(dungeons.FbType, 2);
    EXPECT_NE(dungeons.EnterTime(), 0);
    // The start above was reported with MaxLayer 0 because no info had come. Once this one is
    // stored, the next report takes 9 and 6 from it, since the scan result itself is passed with
    // default values.
    MsgData_sLingShouMuDiInfo info;
    info.mymaxlayer = 9;
    info.finishLayer = 6;
    Get("OnLingShouMuDiInfo", info);
    Get("OnScanLingShouMuDiResult", MsgData_sCanLingShouMuDiResult());
    EXPECT_EQ(Heard(), (Lines{"FabaoShilian FabaoShilian_Start : accountId:7;  level:0;  MaxLayer:0;  CurLayer:5",
                              "FabaoShilian FabaoShilian_Swap : accountId:7;  level:0;  MaxLayer:9;  SwapLayer:6"}));
    // Positions outside the list, here 0 and 4, give nothing instead of a neighbouring entry; 3 is
    // still inside.
    EXPECT_TRUE(dungeons.GetFabaoTopInfo(3));
    EXPECT_FALSE(dungeons.GetFabaoTopInfo(4));
    EXPECT_FALSE(dungeons.GetFabaoTopInfo(0));
}

TEST_F(GameMessagesTest, AnActivityInTwoListsIsCountedOnce) {
    engine::lua::Environment scripts;
    // Stands in for the game's configuration tables. IDs from 50 up have no row, which is the case
    // of 88 below, and 14 is the one ID with ShowInMission set to 1.
    scripts.Run(
        "ConfigData = {DailyConfig = {GetDailyCfg = function(id) if id < 50 then"
        " return {ShowInMission = id == 14 and 1 or 0, hide = 1, type = 2, iconTypeIdx = 3, openMaxNum = 10} end end}}",
        "@config", scripts.Globals());
    DailyMsgMgr& daily = DailyMsgMgr::Instance();
    MsgData_sDailyActivyList list;
    list.list.resize(5);
    const int32_t ids[] = {14, 39, 0, 88, 17};
    for (size_t i = 0; i < 5; ++i) list.list[i].id = ids[i];
    // The count decides how much of the list is read: with 4, the entry 17 is ignored although the
    // vector holds it.
    list.count = 4;  // the last isn't part of it
    Get("OnDailyActivy", list);
    // The same message again must leave the sizes as they are: a new list takes the place of the
    // old one and is not added to it.
    Get("OnDailyActivy", list);
    EXPECT_EQ(daily.list.size(), 3u);
    // Of the IDs sent, 14 is the one that the configuration shows among the missions, so the
    // second list has a single entry.
    EXPECT_EQ(daily.dailyTaskList.size(), 1u);
    EXPECT_EQ(daily.GetActiveNum(2, 3), 2);
    EXPECT_EQ(daily.GetLessDailyNum(14), 10);  // no bounty board yet
    EXPECT_EQ(daily.GetLessDailyNum(15), 1);
    EXPECT_EQ(daily.GetLevelUpValue(50), "0.00");  // no row for the level
    list.count = 99;                               // more than there are
    // A count beyond the end of the vector is held to what is there. All five entries are now
    // read, so 17 joins and the size goes from 3 to 4.
    Get("OnDailyActivy", list);
    EXPECT_EQ(daily.list.size(), 4u);
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(daily.list.empty());
    EXPECT_EQ(daily.GetActiveNum(2, 3), 0);
}

// Whether a message is passed on depends on its caster and on the main player. Without a main
// player only the begin gets through. The main player's own casts raise just the cool-down event,
// and those of others raise begin and end but no cool-down.
TEST_F(GameMessagesTest, CastsOfOthersArePassedOnAndTheirCoolDownsDropped) {
    Listen({GE_SC_OTHER_CASTSKILL_BEGIN, GE_SC_OTHER_CASTSKILL_END, GE_SKILL_MAGICCOLLDOWN});
    MsgData_sCastBegan began;
    MsgData_sCastEnd ended;
    MsgData_sCooldown coolDown;
    // Sends begin, end and cool-down for one caster and returns what was heard of the three.
    auto cast = [&](int64_t caster) {
        began.CasterID = ended.CasterID = coolDown.CasterID = caster;
        Get("OnCastBegin", began);
        Get("OnCastEnd", ended);
        Get("OnSkillMagicCooldown", coolDown);
        return Heard();
    };
    EXPECT_EQ(cast(5), Lines{"GE_SC_OTHER_CASTSKILL_BEGIN"});  // there is no main player yet
    AddMainPlayer(5);
    EXPECT_EQ(cast(5), Lines{"GE_SKILL_MAGICCOLLDOWN"});
    EXPECT_EQ(cast(6), (Lines{"GE_SC_OTHER_CASTSKILL_BEGIN", "GE_SC_OTHER_CASTSKILL_END"}));
}

/// Requests as the server gets them.
class RequestsTest : public NetFixture {
protected:
    RequestsTest() { TaskMgr::Instance(); }  // before there is a link: it asks for the quests

    // The records that arrive after the script, as text.
    Lines Sent(const std::string& script, size_t count) {
        // Requests that arrived earlier, such as those of a previous call in the same test, are
        // left out of the result.
        const size_t before = server.Requests().size();
        scripts.Run("local hub, trials = Orvex.NetLogicGame.Instance, Orvex.FubenMsgMgr.Instance " + script, "@test");
        // Waits for at least the given number. Any surplus that has arrived by then is returned
        // too, so an unexpected extra request makes the comparison fail.
        EXPECT_TRUE(Wait([&] { return server.Requests().size() >= before + count; }));
        Lines sent;
        for (size_t i = before; i < server.Requests().size(); ++i) sent.push_back(Text(server.Requests()[i]));
        return sent;
    }
    static std::string Text(const demo::Request& request) {
        const RecordLayout* layout = FindRecord(request.id);
        // A message without a record has no fields to print, so its ID alone stands for it, as
        // "3562" does in the table below.
        if (!layout) return std::to_string(request.id);
        auto record = std::static_pointer_cast<MsgData>(layout->make());
        NetReadBuffer buffer;
        buffer.Init(request.body, 0, static_cast<int32_t>(request.body.size()));
        record->unpack(buffer);
        // The layout must use up the whole body. Bytes left over would mean that sender and record
        // disagree about the fields.
        EXPECT_EQ(buffer.Left(), 0);
        // Puts the ID in place of the record's name at the front, giving for instance "3070 {cID:
        // 9}". Items inside lists keep their names.
        return std::to_string(request.id) + RecordText(*record).substr(std::string(layout->name).size());
    }

    engine::lua::Environment scripts;
};

TEST_F(RequestsTest, EachArgumentReachesItsField) {
    ASSERT_TRUE(Connect());
    struct Case {
        const char* call;
        const char* request;
    };
    // The arguments of a call mostly differ, so a swapped pair shows: SendReqItemCompose(1, 2, 3,
    // 4) must give Pos 4 and Count 3. Some calls take arguments that aren't sent, as
    // SendReqBreakSkill does with its last three, and others fill in fields themselves, such as
    // counts, text sizes or the target 1000.
    const Case cases[] = {
        {"hub:SendReqMoveTo(1, 2, 3, 4)", "3004 {SrcX: 1, SrcY: 2, DestX: 3, DestY: 4}"},
        {"hub:SendReqMoveStop(1, 2, -3)", "3006 {StopX: 1, StopY: 2, Dir: -3}"},
        {"hub:SendReqChangeDir(1.5)", "3036 {Dir: 1.500000}"},
        {"hub:SendReqRevive(1, 2)", "3077 {ReviveType: 1, MoneyType: 2}"},
        {"hub:SendReqPickUpItem({5, 6})", "3076 {DataSize: 2, IDs: [5, 6]}"},
        {"hub:SendReqPickUpItem({})", "3076 {DataSize: 0, IDs: []}"},
        {"hub:SendReqCastSkill(1, 2, 3, 4, 5, 6, 7, {8})",
         "3050 {SkillID: 1, Level: 0, TargetID: 2, PosX: 3.000000, PosY: 4.000000, SelfPosX: 5.000000, "
         "SelfPosY: 6.000000, Dir: 7.000000, TargetCount: 1, TargetList: [8]}"},
        {"hub:SendReqBreakSkill(1, 2, 3, 4)", "3056 {SkillID: 1}"},
        {"hub:SendReqMagicKeyDecompose({{UID = 5}, {UID = 6}})",
         "3655 {count: 2, items: [MsgData_cMagicKey {id: 5}, MsgData_cMagicKey {id: 6}]}"},
        {"hub:SendMakeMagicKey(1, 2, 3, 4)", "3623 {MakeOrder: 1, MakeCount: 2, bindFlag: 3, IsVIP: 4}"},
        {"hub:SendTrainMagicKey(1, 2)",
         "3626 {guid: 1, count: 1, items: [MsgData_cTrainMagicKeyItem {TrainDanguid: 2, TrainDanNum: 1}]}"},
        {"hub:SendRequestMagicKeySkillLingWu(1, 2, {4, 3})",
         "3879 {magickId: 1, itemID: 2, count: 2, items: [MsgData_cSuoList {indexNum: 4}, "
         "MsgData_cSuoList {indexNum: 3}]}"},
        {"hub:SendReqMagicKeyGodInset(1, 2, 3)", "3708 {guid: 1, magicGuid: 2, type: 3}"},
        {"hub:SendReqStoneInset(1, 2, 3)", "3610 {Pos: 1, Guid: 2, Type: 3}"},
        {"hub:SendReqStoneLvUp(1)", "3157 {ID: 1, AutoBuy: 0}"},
        {"hub:SendReqItemCompose(1, 2, 3, 4)", "3204 {ID: 1, Type: 2, Pos: 4, Count: 3}"},
        {"hub:SendReqHongyanFight(1, 2)", "3755 {ID: 1, State: 2}"},
        {"hub:SendReqPersonalBossLoading()", "3562"},
        {"hub:SendReqGetMailItem({3, 2})",
         "2034 {count: 2, items: [MsgData_cMailReqItemVo {id: 3}, MsgData_cMailReqItemVo {id: 2}]}"},
        {"hub:SendReqEnterSimpleSecrectDupl(1, 2, 3)", "3628 {id: 1, itemId: 2, enterType: 3}"},
        {"hub:SendReqJiHuoSecrectDupl(1, 2)", "3643 {stepid: 1, id: 2}"},
        {"hub:SendReqSecretDungeonSweep(1, 2)", "3967 {id: 1, num: 2}"},
        {"hub:SendCreateRoom(4)", "2156 {dungeonIndex: 4, gloryLevelLimit: 0, attrLimit: 0, autoStart: 1}"},
        {"hub:SendUpdateTeamLimit(1, 2)", "2909 {teamTargetID: 1000, powerLimit: 1, gloryLevelLimit: 2}"},
        {"hub:SendEnterTeamDungeonRequest(1, 2)", "2246 {Prepare: 1, Type: 2}"},
        {"hub:SendReqTreasureAddTime(1, 2)", "3676 {id: 1, count: 2}"},
        {"hub:SendQueryMonsterByPosition(1, 2)", "4939 {x: 1, y: 2}"},
        {"hub:SendEquipPosLevelUp(1, 2, 3)", "3690 {pos: 1, keepLvl: 2, autobuy: 3}"},
        {"hub:SendEquipInherit(1, 2, 3)", "3148 {srcid: 1, tarid: 2, autoBuy: 3}"},
        {"hub:SendReqStaticTrigger(9)", "3070 {cID: 9}"},
        {"trials:Send_CS_ChallLingShouMuDi(2)", "3423 {layer: 2}"},
        {"trials:Send_CS_EnterDungeonQuest(1, 2)", "4933 {type: 2}"},
        {"trials:Send_CS_HunLingXianYuGetAward()", "3749 {}"},
        {"hub:SendGetServerList(1, 'ip', 'data')", "1906 {Platform: 1, serverid: 1, ipadd: \"ip\", data: \"data\"}"},
        {"hub:SendReqGetRechargeorder(1, 2, 3, 'pid', 'name')",
         "2915 {ItemID: 1, ItemNum: 2, ServerID: 3, PidSize: 3, ServerNameSize: 4, Pid: \"pid\", "
         "ServerName: \"name\"}"},
    };
    for (const Case& c : cases) EXPECT_EQ(Sent(c.call, 1), Lines{c.request});
}

TEST_F(RequestsTest, AScriptsMistakeIsToldAndNeverSentInSilence) {
    ASSERT_TRUE(Connect());
    // With 130 targets the request still goes out, but holds only the first 127, and one log line
    // names the skill and the full number.
    const std::string cast =
        "local many = {} for i = 1, 130 do many[i] = i end hub:SendReqCastSkill(7, 2, 3, 4, 5, 6, 7, many)";
    EXPECT_NE(Sent(cast, 1).at(0).find("TargetCount: 127, TargetList: [1, 2, "), std::string::npos);
    EXPECT_EQ(log.Count({"skill 7 hits 130 targets"}), 1) << log.All();
    // The second item has no UID, so nothing of the list is sent, not even the valid first item.
    // pcall keeps the error text in a global, and the script goes on to a second request, which
    // must be the only one to arrive.
    EXPECT_EQ(Sent("fault = select(2, pcall(hub.SendReqMagicKeyDecompose, hub, {{UID = 5}, {}})) "
                   "hub:SendReqStaticTrigger(9)",
                   1),
              Lines{"3070 {cID: 9}"});
    EXPECT_NE(scripts.Globals().Get<std::string>("fault").find("SendReqMagicKeyDecompose: item 2 has no UID"),
              std::string::npos);
}

// The player stands at x 0.5 on map 7. A target at x 4 on the same map is 3.5 away and isn't asked
// for; the same place on map 8 is, and so is x 5 on map 7, 4.5 away. Three calls thus give two
// requests.
TEST_F(RequestsTest, ATeleportIsAskedForFromFourUnitsOn) {
    ASSERT_TRUE(Connect());
    AddMainPlayer(5).Owner().GetNode().SetPosition({0.5f, 3, 0});
    MapMgr::Instance().EnterMapId = 7;
    EXPECT_EQ(Sent("hub:SendTeleportRequest(1, 7, 4, 0) hub:SendTeleportRequest(1, 8, 4, 0) "
                   "hub:SendTeleportRequest(1, 7, 5, 0)",
                   2),
              (Lines{"3200 {Type: 1, MapID: 8, X: 4, Y: 0}", "3200 {Type: 1, MapID: 7, X: 5, Y: 0}"}));
    EXPECT_TRUE(MoveMsgHub::bFly);
    // The result ends the flying state and sends a move to where the player stands, in
    // thousandths: 0.5 becomes 500. The source lies 1000 less on both axes.
    EXPECT_EQ(Sent("hub:OnTeleportResult(Orvex.MsgData_sTeleportResult())", 1),
              Lines{"3004 {SrcX: -500, SrcY: -1000, DestX: 500, DestY: 0}"});
    EXPECT_FALSE(MoveMsgHub::bFly);
}

// Both calls take the same arguments. The first sends Exts, Sign and Token as they are, the second
// decodes them from Base64, so "dG8=" travels as "to" and TokenSize drops from 4 to 2.
TEST_F(RequestsTest, ALoginCarriesItsTextsPlainOrDecoded) {
    ASSERT_TRUE(Connect());
    const std::string plain =
        "1001 {Account: \"a\", Platform: \"b\", GameName: \"c\", ServerID: 1, ClientTime: 2, IsAdult: 3, ";
    const std::string rest = "Mac: \"m\", Version: \"v\", Channel: \"p\", BundelID: \"i\", ";
    EXPECT_EQ(Sent("hub:SendReqcLogin('a', 'b', 'c', 1, 2, 3, 'aGk=', 'eW8=', 'm', 'v', 'p', 'i', 'dG8=')", 1),
              Lines{plain + "Exts: \"aGk=\", Sign: \"eW8=\", " + rest + "TokenSize: 4, Token: \"dG8=\"}"});
    EXPECT_EQ(
        Sent("hub:SendReqcLoginGameCenter('a', 'b', 'c', 1, 2, 3, 'aGk=', 'eW8=', 'm', 'v', 'p', 'i', 'dG8=')", 1),
        Lines{plain + "Exts: \"hi\", Sign: \"yo\", " + rest + "TokenSize: 2, Token: \"to\"}"});
    // Longer than its field, and no Base64.
    EXPECT_EQ(
        Sent("hub:SendReqcLoginGameCenter('a', 'b', 'c', 1, 2, 3, ('aGVs'):rep(40), '?', 'm', 'v', 'p', 'i', '')", 1),
        Lines{plain + "Exts: \"\", Sign: \"\", " + rest + "TokenSize: 0, Token: \"\"}"});
    // Both texts are sent empty rather than cut short, but only the one that is too long leaves
    // this line in the log.
    EXPECT_EQ(log.Count({"协议参数超过长度"}), 1);
}
