/*
 * Checks arena duels, first the arithmetic of ArenaFight by itself and then whole duels through
 * ArenaMgr. For the latter the fixture joins a player to a demo server over a local link. Enter
 * sends the server's record with both fighters and the result, which is settled before a blow
 * falls; DoFight then plays the duel out, and the panel shown at the end has to agree with that
 * result.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "client/actors/autofight/PlayerAgent.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/spawn/ActorLoader.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/net/NetMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "demo/GameServer.h"
#include "tests/client/actors/Fighters.h"

using namespace Orvex;

namespace {

// Apart from the job both sides get equal values, so the outcome of a duel can't come from one
// being stronger.
MsgData_sResArenaMemVo Fighter(int64_t id, int32_t job = 1) {
    MsgData_sResArenaMemVo fighter;
    fighter.RoleID = id;
    fighter.Level = 10;
    fighter.Job = job;
    fighter.Atk = 1000;
    fighter.HP = 6000;
    fighter.Def = 100;
    fighter.DefCri = 100;
    fighter.SkillIDs = {1001, 1002};
    return fighter;
}

/// The real body of a player, whose opponent comes from the server.
class ArenaTest : public testing::Test, public Battlefield {
protected:
    static constexpr int64_t opponentID = 2002;

    ArenaTest() {
        engine::SceneObject* body = ActorLoader::CreateGameObject(101, false);
        // Entities that come with the body go at once, before Begin adds the player, so that one
        // entity is left on it.
        for (CEntity* before : body->GetAll<CEntity>()) engine::DestroyNow(*before);
        player = Begin(*body);
        // Clearing comes first, as it would otherwise take the player out again.
        CoreEntry::gActorMgr()->ClearActor();
        CoreEntry::gActorMgr()->AddActorObj(player.Get());
        CoreEntry::gActorMgr()->SetMainPlayer(player.Get());
        CoreEntry::SetGameStart(true);
        LuaMgr::DoString("t_consts[399].param = '20,20#23,20'");
        MainPanelMgr::Instance()->InitBase();
        net->connect(NetMgr::game, "127.0.0.1", server.Port());
        arena.ResigtNetMsg();
        // ASSERT_ returns from the function it stands in, which a constructor doesn't allow, hence
        // EXPECT_.
        EXPECT_TRUE(WaitUntil([&] { return net->IsNetConnectted(); }));
    }

    static CPlayerObject& Begin(engine::SceneObject& body) {
        auto& made = body.Add<CPlayerObject>();
        body.GetNode().SetPosition({20, 0, 20});
        made.Init(101, 101, playerID, "", false, false);
        made.mFaction = 1;
        return made;
    }

    // The player's own record goes first, the opponent's second. A failed wait ends this helper
    // but not the calling test, which runs on.
    void Enter(int32_t result, int32_t jobOfOpponent) {
        MsgData_sResEnterArena duel;
        duel.Result = result;
        duel.List = {Fighter(playerID), Fighter(opponentID, jobOfOpponent)};
        server.Send(NetMsgDef::S_ARENAENTER, duel);
        ASSERT_TRUE(WaitUntil([&] { return arena.IsArenaFight(); }));
    }
    // Looked up afresh on each call, since the tests recycle and recreate the opponent; null while
    // there is none.
    CActorObject* Opponent() const { return CoreEntry::gActorMgr()->GetPlayerActorByServerID(opponentID); }

    demo::GameServer server;
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    ArenaMgr& arena = ArenaMgr::Instance();
};

}  // namespace

TEST(ArenaFightTest, AHitComesOutOfBothRecordsAndTheConstants) {
    struct Case {
        const char* formula;
        std::function<void(MsgData_sResArenaMemVo& attacker, MsgData_sResArenaMemVo& defender)> change;
        double damage;
        bool isCritical;
    };
    // A critical hit adds 0.5 + CriValue - SubCri, but at least 0.2, both from the last group: 750
    // * (1 + 0.5 + 1 - 0.5) = 1500, and with SubCri 9 it is 750 * 1.2 = 900. DmgAdd and DmgSub are
    // percentages that multiply: 750 * 1.5 * 0.8 = 900. A DmgSub over 100 would turn the damage
    // negative, and an Atk that is no number would spread through the sum; both still end at a
    // finite 100.
    const Case cases[] = {
        {"0#0.5,0#0,0,3#0.5,0.2", [](auto&, auto&) {}, 750, false},
        {"0#0.5,0#0,0,3#0.5,0.2", [](auto& one, auto&) { one.SubDef = 900; }, 1000 - 500 / 101.0, false},
        {"0#x,0.25#0,0,3#0.5,0.2", [](auto&, auto&) {}, 350, false},  // its own default
        {"0#0.5#0,0,3#0.5,0.2", [](auto&, auto&) {}, 600, false},     // and those of the group
        {"", [](auto&, auto&) {}, 600, false},
        {"0#0.5,0#0,2,3#0.5,0.2", [](auto& one, auto& other) { one.CriValue = 1, other.SubCri = 0.5; }, 1500, true},
        {"0#0.5,0#0,2,3#0.5,0.2", [](auto&, auto& other) { other.SubCri = 9; }, 900, true},
        {"0#0.5,0#0,0,3#0.5,0.2", [](auto& one, auto& other) { one.DmgAdd = 50, other.DmgSub = 20; }, 900, false},
        {"0#0.5,0#0,0,3#0.5,0.2", [](auto& one, auto&) { one.Atk = 0; }, 5, false},  // half the level
        {"0#0.5,0#0,0,3#0.5,0.2", [](auto&, auto& other) { other.DmgSub = 200; }, 100, false},
        {"0#0.5,0#0,0,3#0.5,0.2", [](auto& one, auto&) { one.Atk = std::nan(""); }, 100, false},
    };
    for (const Case& one : cases) {
        auto attacker = Fighter(1), defender = Fighter(2);
        one.change(attacker, defender);
        const ArenaFight::Hit hit = ArenaFight("1,1", one.formula, 1).Strike(attacker, defender, 10);
        EXPECT_NEAR(hit.damage, one.damage, 0.001) << one.formula;
        EXPECT_EQ(hit.isCritical, one.isCritical) << one.formula;
    }
}

TEST(ArenaFightTest, TheWinnerCantFall) {
    const ArenaFight fight("1,1", "", 1.5f);
    // Fractions of a hit are cut off, so 60.9 takes 60. With false, a hit larger than what is left
    // yields no loss at all instead of a smaller one. With true, the factor applies before the
    // cut: 60.9 * 1.5 = 91.35, so 91.
    EXPECT_EQ(fight.Loss(100, 60.9, false), 60);
    EXPECT_EQ(fight.Loss(60, 60.9, false), 60);
    EXPECT_EQ(fight.Loss(59, 60.9, false), std::nullopt);
    EXPECT_EQ(fight.Loss(100, 60.9, true), 91);
    EXPECT_EQ(fight.Loss(59, 60.9, true), 59) << "no more than there is";
    EXPECT_EQ(ArenaFight("1,1", "", 0.5f).Loss(100, 60, true), 60) << "never less than the hit";
}

TEST_F(ArenaTest, ADuelEndsAsTheServerSays) {
    constexpr int32_t won = 0, lost = 1, ownJob = 1, archer = 2;
    for (auto [result, job] : {std::pair(won, ownJob), {lost, archer}}) {
        Enter(result, job);
        CActorObject* opponent = Opponent();
        ASSERT_TRUE(opponent) << "job " << job;
        EXPECT_TRUE(player->IsSkillAim(FACTION_ENEMY, *opponent)) << "of one camp, but foes";
        EXPECT_FALSE(player->IsSkillAim(FACTION_FRIEND, *opponent));
        // Counted before the fight starts, to be compared once the opponent has attacked.
        const int casts = server.CountRequests(NetMsgDef::C_CASTSKILL);
        arena.DoFight();
        // The player holds still: each cast is the opponent's.
        if (ActorAgent* own = player->PlayerAgent()) own->SetEnabled(false);
        // Without waiting for an attack, the unchanged count below would prove nothing.
        EXPECT_TRUE(RunUntil([&] { return opponent->curActorState() == AS_ATTACK; }));
        Pass(2);
        EXPECT_EQ(server.CountRequests(NetMsgDef::C_CASTSKILL), casts)
            << "the server isn't told of the opponent's casts";

        // The player has to strike again, or the opponent couldn't fall in the round that is won.
        if (ActorAgent* own = player->PlayerAgent()) own->SetEnabled(true);
        CActorObject& loser = result == won ? *opponent : *player;
        EXPECT_TRUE(RunUntil([&] { return loser.IsDeath(); }, 3000)) << "job " << job;
        EXPECT_FALSE((result == won ? static_cast<CActorObject&>(*player) : *opponent).IsDeath());
        EXPECT_EQ(MainPanelMgr::Instance()->CurPanelName(), result == won ? "UIArenaSuccess" : "UIArenaFail");
        // Makes room for the next round. If the fight flag stayed set, the wait in Enter would end
        // before the new record arrived.
        opponent->RecycleObj();
        arena.SetArenaFight(false);
        player->Recover(false);
    }
}

TEST_F(ArenaTest, AnOpponentWhomTheMapsLoadClearedComesBack) {
    Enter(0, 1);
    ASSERT_TRUE(Opponent());
    // Recycled and taken off the list by hand, which leaves the manager without an opponent while
    // the duel is still on.
    Opponent()->RecycleObj();
    CoreEntry::gActorMgr()->RemovePlayerActorByServerID(opponentID);
    MapMgr::Instance().IsLoading = true;
    Raise(GE_FRIST_UI_LOADED);
    EXPECT_FALSE(Opponent()) << "the load would clear it once more, and leave its body";
    MapMgr::Instance().IsLoading = false;
    Raise(GE_FRIST_UI_LOADED);
    EXPECT_TRUE(Opponent());
    EXPECT_EQ(MainPanelMgr::Instance()->CurPanelName(), "UIArenaFight");
}

// DoFight isn't called here: once the actors are cleared and the link is back, the result received
// in Enter is enough for the final panel.
TEST_F(ArenaTest, ADuelEndsWithItsLink) {
    Enter(0, 1);
    Raise(GE_OBJ_CLEAR);
    LuaMgr::DoString("Trials.OnLinkBack()");
    EXPECT_EQ(MainPanelMgr::Instance()->CurPanelName(), "UIArenaSuccess");
}

TEST_F(ArenaTest, WithoutAnOpponentTheResultComesAtOnce) {
    // With these tables empty there is nothing to build an opponent from; one that exists all the
    // same is removed below. DoFight must then show the result without a frame passing.
    LuaMgr::DoString("t_model, t_equip, t_playerinfo = {}, {}, {}");
    Enter(1, 1);
    if (CActorObject* opponent = Opponent()) CoreEntry::gActorMgr()->RemoveActor(*opponent);
    arena.DoFight();
    EXPECT_EQ(MainPanelMgr::Instance()->CurPanelName(), "UIArenaFail");
}

TEST_F(ArenaTest, EachEntryMoreIsPaid) {
    constexpr double purse = 100, price = 50;
    arena.SendReqArenaInfo();
    ASSERT_TRUE(WaitUntil([&] { return arena.MeArenaInfo != nullptr; }));
    const int entries = arena.MeArenaInfo->MaxChallengeTimes;
    arena.SendReqBuyCD();  // there is no pause to end
    for (int asked = 0; asked < 3; ++asked) arena.SendReqBuyTimes();
    // The gold is read after the third request has arrived. The purse pays for two entries, 100 -
    // 2 * 50 = 0, so the third adds nothing, and the call to end a pause mustn't have cost
    // anything either.
    ASSERT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_ARENABUYTIMES) == 3; }));
    server.ForEachLink([&](demo::GameLink& link) { EXPECT_EQ(link.Gained().gold, purse - 2 * price); });
    EXPECT_TRUE(WaitUntil([&] { return arena.MeArenaInfo->MaxChallengeTimes == entries + 2; }));
}
