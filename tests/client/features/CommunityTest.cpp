/*
 * Checks what the client keeps of teams, guilds and friends, which events it raises and what it
 * asks the player. In the first fixture the test plays the server: Tell sends a record, waits for
 * a marker sent after it, and returns the events heard in between. QuestionTest adds the shipped
 * scripts and catches their dialogs, so a test can press yes or no. DemoCommunityTest uses the
 * demo server's own people instead, so requests are really answered and the tests wait for the
 * data to change. The data objects are singletons that the fixtures register for their messages
 * before they connect.
 */
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/social/FriendData.h"
#include "client/features/social/GuildData.h"
#include "client/features/social/TeamData.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Constants.h"
#include "client/net/records/Friends.h"
#include "client/net/records/Guild.h"
#include "client/net/records/GuildAlliance.h"
#include "client/net/records/Team.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "demo/People.h"
#include "demo/SceneWorld.h"
#include "engine/text/Format.h"
#include "engine/ui/Text.h"
#include "tests/client/net/NetFixture.h"

using namespace Orvex;

namespace {

constexpr int64_t own = 77;

/// What the game hears of teams, guilds and friends, in order.
struct Ear : engine::Component {
    std::string heard;
    std::map<GameEvent, std::function<void()>> deeds;  // what a listener does with the event
    // Counts Tell's markers, which are messages and not events, so they never appear in the text
    // above.
    int markers = 0;

    // Both ends belong to the range, which follows the order of the enumeration. An event put
    // between them is heard too and will show up in the expected texts.
    void Listen(GameEvent first, GameEvent last) {
        for (int event = first; event <= last; ++event)
            CoreEntry::gEventMgr()->AddListener(static_cast<GameEvent>(event), EventFunction::Of<&Ear::Hear>(this),
                                                false);
    }
    // Cuts off "GE_", so GE_TEAM_INFO is noted as "TEAM_INFO ". The name is written before the
    // deed runs, so an event whose deed throws is still noted.
    void Hear(GameEvent event, EventParameter*) {
        heard += std::string(GameEventName(event)).substr(3) + " ";
        if (auto deed = deeds.find(event); deed != deeds.end()) deed->second();
    }
    void OnMarker(const MsgDataPtr&) { ++markers; }
};

/// The test is the server.
class CommunityTest : public NetFixture {
protected:
    void SetUp() override {
        PlayerData::Instance().RoleID = own;
        team.RegisterNetMsg();
        guild.RegisterNetMsg();
        friends.RegisterNetMsg();
        ear.Listen(GE_TEAM_INFO, GE_TEAM_AUTO_SETTING);
        ear.Listen(GE_FRIEND_INFO, GE_FRIEND_ADD_APPLY);
        ear.Listen(GE_GUILD_LIST, GE_GUILD_TANHE);
        ASSERT_TRUE(Connect());
        // No test of this fixture creates a role, so this message can serve as the marker that
        // Tell waits for.
        net->bindMsgHandler(NetMsgDef::S_CREATEROLE, MsgHandler::Of<&Ear::OnMarker>(&ear));
    }

    /// The events that follow the message.
    template <class Record>
    std::string Tell(const Record& record) {
        // The link keeps the order of messages, so once the marker has arrived the record before
        // it has been handled. That is how a record without any event gives "" at once instead of
        // a timeout.
        ear.heard.clear();
        const int before = ear.markers;
        server.Send(record.Layout()->id, record);
        server.Send(NetMsgDef::S_CREATEROLE, MsgData_sCreateRole());
        EXPECT_TRUE(Wait([&] { return ear.markers > before; }));
        return ear.heard;
    }
    // Waits until enough requests have come and then wants exactly that many, so a surplus one
    // that is already there fails too. The count runs on through the whole test and doesn't start
    // again with each call.
    bool IsAsked(int16_t id, int count = 1) {
        return Wait([&] { return server.CountRequests(id) >= count; }) && server.CountRequests(id) == count;
    }

    TeamData& team = TeamData::Instance();
    GuildData& guild = GuildData::Instance();
    FriendData& friends = FriendData::Instance();
    Ear& ear = engine::SceneObject::Create("ear").Add<Ear>();
};

// Position 1 makes the first id the captain, so the list mustn't be empty. The count is a field of
// its own and has to agree with the list.
MsgData_sTeamInfo TeamOf(std::initializer_list<int64_t> members) {
    MsgData_sTeamInfo info;
    info.TeamID = 500;
    for (int64_t id : members) info.RoleList.emplace_back().RoleID = id;
    info.RoleList[0].TeamPos = 1;
    info.RoleListCount = static_cast<uint32_t>(info.RoleList.size());
    return info;
}

// Takes a pointer to the member that holds the id, so it serves lists of different records as long
// as their items are smart pointers.
std::string Ids(const auto& list, auto id) {
    std::string all;
    for (const auto& item : list) all += std::to_string(item.get()->*id) + " ";
    return all;
}

}  // namespace

TEST_F(CommunityTest, ATeamFillsUpAndEnds) {
    EXPECT_EQ(Tell(TeamOf({own, 8})), "TEAM_INFO ");
    EXPECT_TRUE(team.IsInTeam(8));
    EXPECT_EQ(team.CaptainRoleID(), own);

    MsgData_sAutoTeamSetting matching;
    matching.Setting = 1;
    EXPECT_EQ(Tell(matching), "TEAM_AUTO_SETTING ");
    EXPECT_EQ(Tell(matching), "") << "as it was";

    MsgData_sTeamRobotMemberJoin robots;
    robots.TeamId = 500;
    for (int64_t id : {21, 22}) robots.RoleList.emplace_back().RoleID = id;
    robots.Size = 2;
    EXPECT_EQ(Tell(robots), "TEAM_JOIN ") << "once for all";
    EXPECT_TRUE(team.IsRobot(21) && team.IsInTeam(22));
    // An empty list means that the team has no robots left. For team 501 it is ignored, and for
    // the own team, 500, it takes out both 21 and 22.
    robots.RoleList.clear();
    robots.Size = 0;
    robots.TeamId = 501;
    EXPECT_EQ(Tell(robots), "") << "of another team";
    robots.TeamId = 500;
    // A listener that fails, and one that changes what is being walked.
    ear.deeds[GE_TEAM_EXIT] = [&] {
        // The members vanish during the first TEAM_EXIT and the listener throws as well. The
        // second robot must still be reported, so the walk may not depend on the list or on the
        // listeners.
        team.Members.clear();
        throw std::runtime_error("on purpose");
    };
    EXPECT_EQ(Tell(robots), "TEAM_EXIT TEAM_EXIT ");
    EXPECT_FALSE(team.IsRobot(21) || team.IsRobot(22));

    MsgData_sTeamJoinRequest request;
    request.RoleID = 9;
    EXPECT_EQ(Tell(request), "TEAM_JOIN_REQUEST ");
    EXPECT_EQ(Tell(request), "") << "it waits already";
    // With automatic consent the request of 10 is approved at once and never joins the queue,
    // which keeps just the 9 from before.
    team.AutoAgree = true;
    request.RoleID = 10;
    EXPECT_EQ(Tell(request), "TEAM_JOIN_REQUEST ");
    EXPECT_TRUE(IsAsked(NetMsgDef::C_TEAM_JOIN_APPROVE));
    EXPECT_EQ(Ids(team.JoinRequestInfos, &TeamData::RequestJoinInfo::RoleID), "9 ");

    // The target is changed to 3 so that its return to 1000 on leaving can be seen. The invitation
    // comes from another team and must outlive the exit, while the requests to join the old team
    // must not.
    team.TargetID = 3;
    MsgData_sTeamInviteRequest invitation;
    invitation.TeamID = 600;
    Tell(invitation);
    // This listener fails at the first event of the exit; TEAM_AUTO_SETTING must follow all the
    // same.
    ear.deeds[GE_TEAM_INFO] = [] { throw std::runtime_error("on purpose"); };
    MsgData_sTeamRoleExit exit;
    exit.RoleID = own;
    EXPECT_EQ(Tell(exit), "TEAM_INFO TEAM_AUTO_SETTING ");
    EXPECT_FALSE(team.AutoTeam());
    EXPECT_EQ(team.TargetID, 1000);
    EXPECT_TRUE(team.JoinRequestInfos.empty() && team.GetNextInviteJoinInfo()) << "invitations stay";

    // Matching is switched on again, and the news that 8 leads the team ends it, hence the second
    // event.
    Tell(matching);
    EXPECT_EQ(Tell(TeamOf({8, own})), "TEAM_INFO TEAM_AUTO_SETTING ") << "another is the captain";
}

TEST_F(CommunityTest, AGuildTakesMembersInAndPutsTheRoleOut) {
    MsgData_sQueryMyGuildInfo info;
    info.GuidId = 500;
    info.Pos = 1;
    info.Contribution = 90;
    // The listener throws away the data that was just stored and then fails. The three requests
    // that follow the news must go out nevertheless.
    ear.deeds[GE_GUILD_INFO] = [&] {
        guild.ClearData();
        throw std::runtime_error("on purpose");
    };
    EXPECT_EQ(Tell(info), "GUILD_INFO ");
    for (int16_t id : {NetMsgDef::C_GUILD_QUERY_MY_MEMBER, NetMsgDef::C_GUILD_AID_INFO, NetMsgDef::C_GUILD_PRAY_INFO})
        EXPECT_TRUE(IsAsked(id)) << id << ": whatever the listener does";
    ear.deeds.clear();
    // The same news once more, now undisturbed, so that the guild's data is there for the rest of
    // the test. It asks for the members a second time.
    Tell(info);
    EXPECT_EQ(PlayerData::Instance().GetCurrency(CurrencyType::CURRENCY_TYPE_GUILD_POINT), 90);

    // A state of being online that is neither 0 nor 1 counts as away, wherever it stands.
    struct Case {
        int64_t id;
        int8_t online, position;
        int32_t level;
    };
    MsgData_sQueryMyGuildMems members;
    for (const Case& c : {Case{1, 0, 5, 9}, {2, 2, 1, 5}, {own, 1, 1, 8}, {4, 1, 1, 6}, {5, 1, 4, 9}, {6, 3, 5, 7}}) {
        MsgData_sRespGuildMemsVo& member = members.GuildMemList.emplace_back();
        member.Gid = c.id;
        member.Online = c.online;
        member.Pos = c.position;
        member.Level = c.level;
    }
    members.Size = 6;
    EXPECT_EQ(Tell(members), "GUILD_MEMBER_LIST ");
    // Those online come first, then the higher position, then the lower level. So 5 leads with
    // position 4; 4 and 77 share position 1 and follow by levels 6 and 8; of those away, 6 and 1
    // share position 5 with levels 7 and 9, and 2 comes last.
    EXPECT_EQ(Ids(guild.MemberList, &MsgData_sRespGuildMemsVo::Gid), "5 4 77 6 1 2 ");
    EXPECT_EQ(guild.GetGuildMemberOnlines(), 3);

    MsgData_sQueryMyGuildApplys applicants;
    for (int64_t id : {11, 12, 13}) applicants.GuildApplysList.emplace_back().Gid = id;
    applicants.Size = 3;
    Tell(applicants);
    constexpr int asked = 2;  // with each news of the guild
    EXPECT_TRUE(IsAsked(NetMsgDef::C_GUILD_QUERY_MY_MEMBER, asked));
    MsgData_sVerifyGuildApply verdicts;
    verdicts.Size = 1;
    verdicts.GuildApplyList.resize(1);
    verdicts.GuildApplyList[0].MemGid = 11;
    // A negative result is a refusal. It settles the applicant but brings no new member, so the
    // members aren't asked for again.
    verdicts.GuildApplyList[0].Result = -1;
    Tell(verdicts);
    EXPECT_TRUE(IsAsked(NetMsgDef::C_GUILD_QUERY_MY_MEMBER, asked)) << "nobody came in";
    verdicts.GuildApplyList[0].MemGid = 12;
    verdicts.GuildApplyList[0].Result = 0;
    // The listener asks for the applicants anew while their verdict is being handled, and then
    // throws. The members must be asked for once more all the same, and the count must be right.
    ear.deeds[GE_GUILD_VERIFY_APPLY] = [&] {
        guild.SendQueryApplyListRequest();
        throw std::runtime_error("on purpose");
    };
    Tell(verdicts);
    EXPECT_TRUE(IsAsked(NetMsgDef::C_GUILD_QUERY_MY_MEMBER, asked + 1));
    // Three applied, 11 was refused and 12 taken in, so 13 alone is left.
    EXPECT_EQ(guild.GuildInfo->ApplyNum, 1);

    // The position 2 in the message is not for the new leader: the role's own position becomes 5.
    MsgData_sChangeLeader change;
    change.OldId = 1;
    change.NewId = own;
    change.Pos = 2;
    Tell(change);
    EXPECT_EQ(guild.MasterID(), own);
    EXPECT_EQ(guild.GuildInfo->Pos, 5);

    MsgData_sKickGuildMemeber kick;
    kick.MemGid = own;
    // The guild must already be gone when the event is raised, since listeners look at the data
    // right away.
    ear.deeds[GE_GUILD_KICK_MEMBER] = [&] { EXPECT_FALSE(guild.GuildInfo || guild.IsInGuild(own)); };
    EXPECT_EQ(Tell(kick), "GUILD_KICK_MEMBER ");
    EXPECT_EQ(guild.GuildID, 0);
}

TEST_F(CommunityTest, AGuildsActivitiesCountWhereTheyCan) {
    // A rise in level before the aid's own data has come must change nothing and still be told.
    // Once the level is known to be 4, the same message makes it 5.
    MsgData_sBackAidUpLevelInfo raised;
    EXPECT_EQ(Tell(raised), "GUILD_AID_LEVEL_UP ") << "before the aid itself is known";
    MsgData_sBackAidInfo aid;
    aid.AidLevel = 4;
    Tell(aid);
    Tell(raised);
    EXPECT_EQ(guild.AidInfo->AidLevel, 5);

    MsgData_sQueryMyGuildInfo info;
    info.GuidId = 500;
    // Skills are numbered from 1, so skill 3 lies at index 2, and one step takes its 30 to 31. The
    // numbers 0, 9 and -1 have no place in the list, yet their events still come.
    info.GuildSkillList[2].SkillId = 30;
    Tell(info);
    MsgData_sLevelUpMyGuildSkill skill;
    for (int32_t id : {0, 3, 9, -1}) {
        skill.Id = id;
        EXPECT_EQ(Tell(skill), "GUILD_LEVEL_UP_MY_SKIL ") << id;
    }
    EXPECT_EQ(guild.GetGuildSkill(3), 31);
    EXPECT_EQ(guild.GetGuildSkill(0) + guild.GetGuildSkill(9), 0);

    // The name goes into the list of prayers, so it has to be set before the role prays.
    PlayerData::Instance().Attr().mName = "Ann";
    MsgData_sUnionPray prayer;
    for (int32_t id : {2, 0, 4}) {
        prayer.PrayID = id;
        EXPECT_EQ(Tell(prayer), "GUILD_PRAY ") << id;
    }
    // Prayers count from 1 to 3, so 2 marks the middle place, while 0 and 4 mark nothing and add
    // no line to the list.
    EXPECT_EQ(guild.PrayState, (std::vector<int32_t>{0, 1, 0}));
    ASSERT_EQ(guild.PrayInfos.size(), 1u);
    EXPECT_EQ(guild.PrayInfos[0]->Name[0], 'A');
}

TEST_F(CommunityTest, RelationsChangeBitByBit) {
    MsgData_sRelationList list;
    for (int64_t id : {1, 2, 3}) {
        MsgData_sRelationVO& relation = list.RelationList.emplace_back();
        relation.RoleID = id;
        relation.RelationFlag = 3;  // friend and enemy
        relation.Level = static_cast<int32_t>(10 * id);
        relation.OnlineStatus = id == 3 ? -1 : 0;
        // Three thousand million doesn't fit into a signed 32-bit number. If the times were
        // compared by a difference cut to 32 bits, the sign would turn and the order of the
        // enemies with it.
        relation.KillTime = id * 3'000'000'000;
    }
    list.RelationCount = 3;
    EXPECT_EQ(Tell(list), "FRIEND_INFO ");
    // Friends who are there come first, the higher level in front: 2 with level 20, then 1 with
    // 10. The status -1 puts 3 last in spite of its level 30. Enemies go by the latest kill
    // instead.
    EXPECT_EQ(Ids(friends.FriendList(), &MsgData_sRelationVO::RoleID), "2 1 3 ");
    EXPECT_EQ(Ids(friends.EnemyList(), &MsgData_sRelationVO::RoleID), "3 2 1 ");

    MsgData_sRemoveRelation removed;
    // Only the last of these is a relation here: 1 clears the lowest bit, so the flags go from 3
    // to 2 and the enemy stays. Types come from the message and may be anything; shifting by a
    // negative count or by 32 and more isn't defined in C++.
    for (int type : {0, 9, -1, 33, -128, 1}) {
        MsgData_sRemoveRelationVO& one = removed.RemoveList.emplace_back();
        one.RoleID = 2;
        one.RelationType = static_cast<int8_t>(type);
    }
    removed.RemoveCount = 6;
    EXPECT_EQ(Tell(removed), "FRIEND_REMOVE_RELATION ");
    EXPECT_TRUE(!friends.IsFriend(2) && friends.IsEnemy(2)) << "what is no type changes nothing";

    MsgData_sAddFriendApply apply;
    apply.RoleID = 5;
    EXPECT_EQ(Tell(apply), "FRIEND_ADD_APPLY ");
    // Role 5 is blocked while its application still waits. A new application must raise no event,
    // and refreshing the list must take the old one out.
    list.RelationList.resize(1);
    list.RelationList[0].RoleID = 5;
    list.RelationList[0].RelationFlag = 4;  // blocked
    list.RelationCount = 1;
    Tell(list);
    EXPECT_EQ(Tell(apply), "");
    friends.RefreshApplyList();
    EXPECT_TRUE(friends.AddApplyList.empty());
}

namespace {

/// The shipped scripts, which ask the player what others want. The test answers.
class QuestionTest : public CommunityTest {
protected:
    // The dialog is replaced by one that notes its words and keeps its two answers as the globals
    // Agree and Refuse. The question put in front returns nothing, so it asks nobody and just
    // counts how often the script goes through its questions.
    QuestionTest() {
        engine::Resources::Current().SetFolder("content");
        LuaMgr::Instance();
        LuaMgr::DoString(R"(
            asked, looks = '', 0
            function Common.ShowTipDlg(_, words, ok, cancel) asked, Agree, Refuse = asked .. words, ok, cancel end
            table.insert(Community.questions, 1, function() looks = looks + 1 end))");
    }
    // The invitations differ in the team and not in the leader's name, so a second one counts as
    // the same leader asking again.
    void Invite(int64_t by) {
        MsgData_sTeamInviteRequest invitation;
        invitation.TeamID = by;
        invitation.LeaderName = {'A', '&', 'B'};
        Tell(invitation);
    }
    // Reading empties the text, so the next call shows just the dialogs opened since. Two dialogs
    // would stand one after the other.
    static std::string Asked() {
        return LuaMgr::DoString("local all = asked asked = '' return all")[0].As<std::string>();
    }
    static int Looks() { return LuaMgr::DoString("local all = looks looks = 0 return all")[0].As<int>(); }
};

}  // namespace

TEST_F(QuestionTest, WhoFightsByHandIsAskedOnceTheFightIsOver) {
    auto& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    player.m_IsInFight = true;
    for (int64_t id : {1, 2, 3, 4}) Invite(id);
    // Sets the counter back after the invitations, so that only the looks of the next 3.5 seconds
    // count. Four waiting invitations must share one timer; with one each there would be far more
    // looks.
    Looks();
    Pass(3.5f);
    EXPECT_EQ(Asked(), "");
    EXPECT_LE(Looks(), 4) << "all wait together";

    // The cleanup drops the first four invitations and stops the waiting, which is why later only
    // 5 and 6 get an answer.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    Pass(2);
    EXPECT_EQ(Looks(), 0) << "nobody is there to be asked";
    Invite(5);
    Invite(6);
    player.m_IsInFight = false;
    Pass(1.5f);
    EXPECT_EQ(Asked(), "A&B invites you to a team. Join?");

    // A yes to one is a no to the other.
    LuaMgr::DoString("Agree()");
    // One yes sends two answers, consent for team 5 and refusal for team 6, and nothing is left to
    // ask. The guilds further down behave in the same way.
    EXPECT_TRUE(IsAsked(NetMsgDef::C_TEAM_INVITE_APPROVE, 2));
    LuaMgr::DoString("Community.Ask()");
    EXPECT_EQ(Asked(), "");
    for (const char* who : {"7,Ann,Wolves", "8,Bo,Bears"})
        LuaMgr::DoString(
            engine::Format("local id, names = ('{0}'):match('(%d),(.*)') "
                           "Common.Raise('GE_GUILD_BE_INVITED', "
                           "{longParameter = math.tointeger(id), stringParameter = names})",
                           who));
    LuaMgr::DoString("asked = '' Agree() Community.Ask()");
    EXPECT_TRUE(IsAsked(NetMsgDef::C_GUILD_INVITE_RES, 2));
    EXPECT_EQ(Asked(), "");

    // The mark for the fight was taken away above, so it can't be what holds this question back.
    // Being hurt by a player and striking back have to count as fighting too.
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_PK_HURT);
    CoreEntry::gAutoAIMgr()->StrikeBack(player);
    Invite(7);
    EXPECT_EQ(Asked(), "") << "who only runs is in the fight, too, and who strikes back by itself";
}

TEST_F(QuestionTest, WhoSaysNoHasTimeToBlockWhoAsks) {
    MsgData_sAddFriendApply apply;
    apply.RoleID = 1;
    apply.RoleName = {'B', 'o'};
    Invite(1);
    Tell(apply);
    // The second invitation waits behind Bo's application while the first is on the screen. The no
    // to the first answers it as well, which makes two refusals.
    Invite(2);
    Asked();
    LuaMgr::DoString("Refuse() Community.Ask()");
    EXPECT_TRUE(IsAsked(NetMsgDef::C_TEAM_INVITE_APPROVE, 2)) << "the same leader's other team";
    // After a no nothing from others is asked for a while: 28 seconds bring neither this
    // invitation nor Bo's application.
    Invite(3);
    Pass(28);
    EXPECT_EQ(Asked(), "");
    // A question of the scripts' own must get through during that pause, although it stands last
    // in the list. It returns nothing once it has been answered, or it would be asked again.
    LuaMgr::DoString(R"(
        table.insert(Community.questions, function()
            if not isOver then return 10315, {'The own drum'}, function() isOver = true end, true end
        end)
        Community.Ask())");
    EXPECT_EQ(Asked(), "The own drum invites you to a team. Join?");
    LuaMgr::DoString("Agree()");
    // Now 28 + 3 = 31 seconds have passed since the no, and Bo comes before the leader who had
    // already been refused.
    Pass(3);
    EXPECT_EQ(Asked(), "Bo wants to be your friend. Agree?") << "who asks on and on keeps nobody away";
    LuaMgr::DoString("Refuse()");
    Pass(31);
    EXPECT_EQ(Asked(), "A&B invites you to a team. Join?") << "nobody is refused unheard";
}

TEST_F(QuestionTest, ManyWhoWantToBeFriendsAreOneQuestion) {
    MsgData_sAddFriendApply apply;
    for (int64_t id : {1, 2, 3}) {
        apply.RoleID = id;
        apply.RoleName = {'B', static_cast<uint8_t>('0' + id)};
        Tell(apply);
    }
    Asked();
    // Consent to the first applicant ends the asking about those already there: the other two stay
    // in the list without a dialog. Somebody new opens one again.
    LuaMgr::DoString("Agree() Community.Ask()");
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(friends.AddApplyList.size(), 2u) << "for the panel";
    apply.RoleID = 4;
    apply.RoleName = {'B', '4'};
    Tell(apply);
    EXPECT_EQ(Asked(), "B4 wants to be your friend. Agree?");
}

TEST_F(QuestionTest, BothOthersOfATeamAreSeenOnTheMainScreen) {
    LuaMgr::DoString(
        "SceneObject.Instantiate(Orvex.CoreEntry.gResLoader:LoadResource('UI/Prefabs/UIMain/Team')).name = 'team'");
    // Names the members by the last digit of their ids, so the role itself, 77, would be R7. Rows
    // that aren't active are skipped, because the prefab may keep rows that it doesn't need.
    auto shown = [&](std::initializer_list<int64_t> members) {
        MsgData_sTeamInfo info = TeamOf(members);
        for (MsgData_sTeamRole& member : info.RoleList)
            member.RoleName = {'R', static_cast<uint8_t>('0' + member.RoleID % 10)};
        Tell(info);
        std::string names;
        const engine::Node* rows = world.Find("team")->GetNode().FindChild("Content");
        for (size_t i = 0; i < rows->ChildCount(); ++i)
            if (const engine::Node& row = rows->Child(i); row.Owner().IsActive())
                names += row.FindChild("Label")->Owner().Get<engine::Text>()->text + " ";
        return names;
    };
    EXPECT_EQ(shown({8, own, 9}), "R8 R9 ");
    // Alone in the team the role sees itself, though it is left out as soon as there are others.
    EXPECT_EQ(shown({own}), "R7 ");
}

TEST_F(QuestionTest, WhoHasBeatenThePlayerHasAWholeName) {
    Program::NameLayers();
    MainPanelMgr::Instance()->InitBase();
    LuaMgr::DoString("CommonPKReviveSimple('Ann&Bob')");
    const engine::Node* words = MainPanelMgr::Instance()->GetPanel("UIPKRevive")->GetNode().FindChild("Frame/Message");
    EXPECT_EQ(words->Owner().Get<engine::Text>()->text, "Ann&Bob has beaten you. Rise again?");
}

namespace {

/// The demo server's own people.
class DemoCommunityTest : public NetFixture {
protected:
    // The server must know its people and the client its handlers before the link is made. The
    // setup ends after the role has asked to enter the scene and the demo world has moved on a
    // little, so tests find it there.
    void SetUp() override {
        demo::AddCommunity(server, people);
        TeamData::Instance().RegisterNetMsg();
        GuildData::Instance().RegisterNetMsg();
        FriendData::Instance().RegisterNetMsg();
        ASSERT_TRUE(Connect());
        RoleMgr::Instance().RegisterNetMsg();
        PlayerData::Instance().RoleID = Play("Ann");
        ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_MAINPLAYERENTERSCEN) > 0; }));
        people.Pass(0.1f);
    }
    int64_t Traveller(const char* name) { return demo::People(server, people).Find(name).value().id; }
    /// The account's role, by a link of its own; without one it makes its first.
    int64_t Switch(const std::string& name, int64_t role = 0) {
        // Waits until the server has dropped the old link as well. Otherwise the role that left
        // might still count as present, and the tests about absent people would go wrong.
        net->disconnect();
        CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
        auto isEmpty = [&] {
            bool is = true;
            server.ForEachLink([&](demo::GameLink&) { is = false; });
            return is;
        };
        if (!Wait(isEmpty) || !Connect()) return 0;
        if (!role) return Play(name);
        // An existing role enters with three messages in this order, without waiting for an answer
        // to any of them. The returned id is therefore just the one asked for, and callers wait
        // for an effect of the login themselves.
        MsgData_cLogin login;
        std::ranges::copy(name, login.Account.begin());
        net->send(NetMsgDef::C_LOGIN, login);
        MsgData_cEnterGame enter;
        enter.SelectedRole = role;
        net->send(NetMsgDef::C_ENTERGAME, enter);
        net->send(NetMsgDef::C_MAINPLAYERENTERSCEN, MsgData_cMainPlayerEnterScene());
        return role;
    }

    demo::SceneWorld people{server, "content"};
};

}  // namespace

TEST_F(DemoCommunityTest, TheRoleFindsCompany) {
    TeamData& team = TeamData::Instance();
    const int64_t chen = Traveller("Chen"), self = PlayerData::Instance().RoleID;
    team.SendInviteRequest(chen, 0);
    ASSERT_TRUE(Wait([&] { return team.IsInTeam(chen); }));
    EXPECT_EQ(team.CaptainRoleID(), self);
    // Looks at the server's side of the link: the power shown in the team must be the one reckoned
    // there. The negative healing takes 100 points of life, which the team should hear of further
    // down.
    server.ForEachLink([&](demo::GameLink& link) {
        EXPECT_EQ(team.GetTeamRole(self)->Power, link.Gained().Power());
        link.Heal(-100);
    });
    // Asks the server directly who hears whom, and holds its lock meanwhile, because the test runs
    // beside the server.
    auto hears = [&](int64_t speaker, int32_t channel) {
        const auto lock = server.Lock();
        return server.Hears(self, speaker, channel);
    };
    EXPECT_TRUE(hears(chen, ChatChannel::CHAT_CHANNEL_TEAM));
    EXPECT_FALSE(hears(Traveller("Lan"), ChatChannel::CHAT_CHANNEL_TEAM) ||
                 hears(chen, ChatChannel::CHAT_CHANNEL_GUILD));
    // The demo world moves in steps of a second here, so that it can report the changed life to
    // the team.
    for (int second = 0; second < 2; ++second) people.Pass(1);
    EXPECT_TRUE(Wait([&] { return team.GetTeamRole(self)->HP == demo::GameLink::fullLife - 100; }));
    TeamData::SendFireRequest(chen);
    EXPECT_TRUE(Wait([&] { return !team.IsInTeam(chen); }));
    TeamData::SendQuitRequest();
    EXPECT_TRUE(Wait([&] { return team.TeamID == 0; }));

    GuildData& guild = GuildData::Instance();
    GuildData::SendCreateGuildRequest("Wolves", "hunt");
    ASSERT_TRUE(Wait([&] { return guild.IsInGuild(self); }));
    EXPECT_EQ(guild.GuildName, "Wolves");
    EXPECT_EQ(guild.MasterName(), "Ann");

    // The role has three potions.
    constexpr int32_t potion = 1001, might = 1, firstOfMight = 100;
    // Four potions are more than the role has, so this request must fail as a whole. Had anything
    // of it counted, the number below wouldn't be exactly 3.
    GuildData::SendContributeRequest(potion, 4);
    GuildData::SendContributeRequest(potion, 3);
    ASSERT_TRUE(Wait([&] { return guild.GetResNumber(potion) == 3; }));
    // Comes too early and must have no effect: when the guild has opened the skill, the role still
    // stands at its first step, 100.
    GuildData::SendLevelUpMySkillRequest(might);  // nobody can learn it yet
    GuildData::SendLevelUpGuildSkillRequest(might);
    ASSERT_TRUE(Wait([&] { return guild.GuildInfo->GuildSkillList[0].OpenFlag == 1; }));
    EXPECT_EQ(guild.GetGuildSkill(might), firstOfMight);
    // The prayer has to come before the lesson. The potions brought 3, too little for the 5 that
    // the lesson costs; with the 10 from the prayer it is enough, and 3 + 10 - 5 = 8 remain.
    GuildData::SendPrayOPRequest(1);
    GuildData::SendLevelUpMySkillRequest(might);
    EXPECT_TRUE(Wait([&] { return guild.GetGuildSkill(might) == firstOfMight + 1; }));
    EXPECT_EQ(guild.GuildInfo->Contribution, 3 + 10 - 5);
    GuildData::SendDismissGuildRequest();
    EXPECT_TRUE(Wait([&] { return guild.GuildID == 0; }));

    FriendData& friends = FriendData::Instance();
    FriendData::SendFindRequest("Chen");
    ASSERT_TRUE(Wait([&] { return friends.FindRole.ID == chen; }));
    FriendData::SendAddFriendRequest(chen);
    EXPECT_TRUE(Wait([&] { return friends.IsFriend(chen); }));
    // Blocking ends the friendship too, and from then on the server withholds even Chen's lines to
    // everybody.
    FriendData::SendAddBlackRequest(chen);
    EXPECT_TRUE(Wait([&] { return friends.IsInBlackList(chen) && !friends.IsFriend(chen); }));
    EXPECT_FALSE(hears(chen, ChatChannel::CHAT_CHANNEL_WORLD));
    {
        // The defeat is raised by hand, under the same lock as the questions about hearing. The
        // role then finds Chen among its enemies with one kill.
        const auto lock = server.Lock();
        people.onDefeat(chen, self);
    }
    EXPECT_TRUE(Wait([&] { return friends.IsEnemy(chen); }));
    EXPECT_EQ(friends.EnemyList()[0]->BeKillNum, 1);
}

TEST_F(DemoCommunityTest, WhoIsAwayIsAskedLaterAndNobodyByWhomTheyBlock) {
    struct Ear : engine::Component {
        std::string notices;
        void OnNotice(const MsgDataPtr& message) {
            constexpr int32_t newMail = 2;  // the last of what everybody hears at the login
            const int32_t id = dynamic_cast<MsgData_sChatSysNotice&>(*message).ID;
            if (id > newMail) notices += std::to_string(id) + " ";
        }
    };
    auto& heard = engine::SceneObject::Create("ear").Add<Ear>();
    // Catches the numbers of the notices and goes on through all changes of the role, so the text
    // holds those of Ann and Cleo one after the other.
    net->AddHandler(NetMsgDef::S_CHAT_SYSTEM_NOTICE, MsgHandler::Of<&Ear::OnNotice>(&heard));

    // Ann's id is read first, as Switch raises the cleanup event and another role follows.
    const int64_t ann = PlayerData::Instance().RoleID, bob = Switch("Bob");
    FriendData::SendAddBlackRequest(ann);
    ASSERT_TRUE(Wait([&] { return FriendData::Instance().IsInBlackList(ann); }));
    // Only a member can invite to a guild, so each asker founds one first. The notices so far are
    // part of its name, which makes Cleo's differ from Ann's. Three wishes follow, for team, guild
    // and friendship, and so three notices.
    auto ask = [&] {
        GuildData::SendCreateGuildRequest("Guild " + heard.notices, "hunt");
        TeamData::Instance().SendInviteRequest(bob, 0);
        GuildData::SendInviteRequest(bob);
        FriendData::SendAddFriendRequest(bob);
    };
    Switch("Ann", ann);
    ask();
    // Notice 3 answers somebody whom Bob has blocked. Cleo, whom he hasn't blocked, gets 4 below:
    // he is away and will be asked later.
    EXPECT_TRUE(Wait([&] { return heard.notices == "3 3 3 "; })) << heard.notices;
    ASSERT_NE(Switch("Cleo"), 0);
    ask();
    EXPECT_TRUE(Wait([&] { return heard.notices == "3 3 3 4 4 4 "; })) << heard.notices;

    Switch("Bob", bob);
    FriendData& friends = FriendData::Instance();
    ASSERT_TRUE(Wait([&] { return !friends.AddApplyList.empty(); }));
    // One application and one invitation waited for Bob, both from Cleo; nothing of Ann's was kept
    // for him.
    EXPECT_EQ(friends.AddApplyList.size(), 1u);
    TeamData& team = TeamData::Instance();
    ASSERT_TRUE(team.GetNextInviteJoinInfo());
    EXPECT_EQ(team.GetNextInviteJoinInfo()->LeaderName, "Cleo");
    team.RemoveFirstInviteJoinInfo();
    EXPECT_FALSE(team.GetNextInviteJoinInfo());
}

TEST_F(DemoCommunityTest, AGuildHearsWhoComesAndGoes) {
    GuildData& guild = GuildData::Instance();
    const int64_t ann = PlayerData::Instance().RoleID;
    GuildData::SendCreateGuildRequest("Wolves", "hunt");
    ASSERT_TRUE(Wait([&] { return guild.IsInGuild(ann); }));
    const int64_t id = guild.GuildID;
    // Lets applicants in without a verdict. Ann has to wait until the server has the request,
    // because she leaves next and couldn't agree to Bob herself.
    guild.SendSetAutoVerifyRequest(1, 1);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_GUILD_SET_AUTO_VERIFY) == 1; }));

    PlayerData::Instance().RoleID = Switch("Bob");
    GuildData::SendApplyGuildRequest(id, 1);
    ASSERT_TRUE(Wait([&] { return guild.GuildID == id; }));
    engine::TcpSocket socket;  // Ann's
    // A bare connection without a login. The loop gives its link Ann's role on the server and
    // takes it away again, so she comes and goes while the client stays Bob. The socket lives
    // outside the loop, as its end would remove the link.
    socket.Connect("127.0.0.1", server.Port(), 5);
    for (int8_t isOnline : {1, 0}) {
        // The server may not have accepted the socket yet, so this is tried until one link besides
        // Bob's is found. Setting the role again on a later try does no harm.
        ASSERT_TRUE(Wait([&] {
            int others = 0;
            server.ForEachLink([&](demo::GameLink& link) {
                if (link.role == PlayerData::Instance().RoleID) return;
                link.role = isOnline ? ann : 0;
                ++others;
            });
            return others == 1;
        }));
        for (int second = 0; second < 2; ++second) people.Pass(1);
        EXPECT_TRUE(Wait([&] { return guild.GetMemberInfo(ann) && guild.GetMemberInfo(ann)->Online == isOnline; }));
    }
}

TEST_F(DemoCommunityTest, AfterALostLinkTheRoleGoesOnAsItWasAndHearsWhatItMissed) {
    const int64_t ann = PlayerData::Instance().RoleID;
    // Does nothing when Ann has no link, and then the expectations inside aren't checked either.
    // The last use therefore counts its calls.
    auto withAnn = [&](const std::function<void(demo::GameLink&)>& call) {
        server.ForEachLink([&](demo::GameLink& link) {
            if (link.role == ann) call(link);
        });
    };
    PlayerData::Instance().SendSetPKRuleRequest(PK_MODE_ALL);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_SET_PK_RULE) == 1; }));
    // The map is changed on the server alone, to one where the second request for the same mode is
    // granted.
    withAnn([](demo::GameLink& link) {
        EXPECT_EQ(link.pkMode, PK_MODE_PEACE) << "the first map allows no other";
        link.view.map = 1002;
    });
    PlayerData::Instance().SendSetPKRuleRequest(PK_MODE_ALL);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_SET_PK_RULE) == 2; }));
    constexpr int32_t wings = 19, heron = 2;
    withAnn([](demo::GameLink& link) {
        link.Show(wings, heron);
        link.Heal(-100);
    });
    ASSERT_TRUE(Wait([] { return !RoleMgr::Instance().Cookie.empty(); }));
    // A copy is needed, because Bob logs in with the same client next and the shared cookie may
    // then be his.
    const engine::Bytes cookie = RoleMgr::Instance().Cookie;
    net->disconnect();
    ASSERT_TRUE(Connect());

    // Bob asks while Ann has no link, so his application has to wait at the server until she is
    // back.
    const int64_t bob = Play("Bob");
    FriendData::SendAddFriendRequest(ann);
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_FRIEND_ADD_RECOMMEND) == 1; }));
    net->disconnect();
    ASSERT_TRUE(Connect());

    // Gives the client back what belongs to Ann before it asks to go on, since Bob played in
    // between. The application that then arrives shows that the server took the link for hers.
    RoleMgr::Instance().Cookie = cookie;
    RoleMgr::Instance().AccountIDBytes = {'A', 'n', 'n'};
    MapMgr::Instance().CurMapType = MapMgr::Map_Common;
    NetReconnect::Current()->ReqReconnect();
    EXPECT_TRUE(Wait([&] { return FriendData::Instance().GetAddApplyInfo(bob) != nullptr; }));
    int seen = 0;
    // Life and mode were changed on a link that is long gone, so the server must have carried them
    // over to the new one.
    withAnn([&](demo::GameLink& link) {
        ++seen;
        EXPECT_EQ(link.life, demo::GameLink::fullLife - 100);
        EXPECT_EQ(link.pkMode, PK_MODE_ALL);
        EXPECT_TRUE(link.HasPKMode());
    });
    EXPECT_EQ(seen, 1);
    people.Pass(0.1f);
    // Held to the end of the test, because the reference below points into the demo world's own
    // data.
    const auto lock = server.Lock();
    const MsgData_sSceneObjectEnterHuman& looks = people.Find(ann)->looks;  // as others see it
    EXPECT_EQ(looks.Wing, heron);
    EXPECT_EQ(looks.CurHp, demo::GameLink::fullLife - 100);
    EXPECT_EQ(looks.MaxHp, demo::GameLink::fullLife);
}
