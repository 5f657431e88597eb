/*
 * Logs roles in at a demo server and checks that the client's data singletons, Lua tables and
 * panels follow what the server answers. Most tests take the same path: a login, a request sent
 * from Lua or by a button, then a wait until the client's state fits a condition, often with gold
 * and request counts compared at the server's end. The data singletons outlive a role, so a test
 * that changes roles raises the cleanup event before the next login. The tests on the second
 * fixture never log in; they fill the singletons by hand or by raised events.
 */
#include "client/actors/entity/COtherPlayer.h"
#include "client/features/player/FashionData.h"
#include "client/features/player/FunctionData.h"
#include "client/features/player/MagicKeyDataMgr.h"
#include "client/features/player/NeiGonginDataMgr.h"
#include "client/features/player/OtherPlayerData.h"
#include "client/features/player/PerfusionMgr.h"
#include "client/features/player/PlayerUtil.h"
#include "client/features/player/RideData.h"
#include "client/features/player/ShenBingMgr.h"
#include "client/features/player/ShieldMgr.h"
#include "client/features/player/StoneData.h"
#include "client/features/player/TitleMgr.h"
#include "client/features/social/GuildData.h"
#include "client/features/social/TeamData.h"
#include "client/net/records/Appearance.h"
#include "client/net/records/Guild.h"
#include "client/net/records/OtherPlayer.h"
#include "client/net/records/Progression.h"
#include "client/net/records/Team.h"
#include "client/ui/preview/MagicKeyDrag.h"
#include "demo/Fights.h"
#include "demo/SceneWorld.h"
#include "engine/text/Format.h"
#include "tests/client/actors/Fighters.h"
#include "tests/client/net/ScriptsFixture.h"

using namespace Orvex;

namespace {

// Registers the new object with the actor manager as the main player, which is what sets its casts
// apart from those of any other actor in the scene.
CPlayerObject& AddMainPlayer() {
    auto& player = engine::SceneObject::Create("player").Add<CPlayerObject>();
    player.Init(1, 1, 0, "", false, false);
    CoreEntry::gActorMgr()->SetMainPlayer(&player);
    return player;
}

// Only tells that a cast happened: the event carries the actor's scene object, by which a listener
// can see whose cast it is. No skill runs and nothing is sent from here.
void CastAs(CActorObject& actor) {
    EventParameterPtr cast = EventParameter::Get(1001);
    cast->goParameter = actor.Owner();
    Raise(GE_NOTIFY_CAST_SKILL, cast);
}

/// Notes the events that it is told to hear, with their numbers.
struct Notes : engine::Component {
    // Holds the entries in the order of arrival, each ended by "; ". Tests compare the whole
    // string, so an extra, missing or reordered event fails them, and they clear it before a step
    // whose events they want alone.
    std::string heard;

    // Taking the array by reference lets the count be deduced, both from a named array and from a
    // braced list such as {GE_FLY_SKILL}. Listeners add up over several calls.
    template <size_t count>
    void Hear(const GameEvent (&events)[count]) {
        for (GameEvent event : events)
            CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&Notes::Note>(this), false);
    }
    // Drops the three characters of "GE_" from the name. An event without a parameter leaves no
    // numbers, so "PLAYER_INFO; " and "PLAYER_POWER 0 0; " also tell whether a parameter was given
    // at all.
    void Note(GameEvent event, EventParameter* parameter) {
        heard += std::string(GameEventName(event)).substr(3);
        if (parameter) heard += engine::Format(" {0} {1}", parameter->intParameter, parameter->longParameter);
        heard += "; ";
    }
};

/// The shipped scripts, and a login at the demo server.
class RoleDataTest : public ScriptsFixture {
protected:
    /// With a new role of that name.
    bool Login(const char* name) {
        // Only the numbered braces are filled in; the outer pair has to reach Lua as a table.
        LuaMgr::DoString(
            engine::Format("Login.Start({ip = '127.0.0.1', port = {0}, id = 1}, '{1}', print)", server.Port(), name));
        // The name and a level above zero show that the role's attributes have come, and the arena
        // request shows that the client has gone on to ask for more. Data with messages of their
        // own, such as rides or titles, may still be on the way, so tests wait for those
        // separately.
        return Wait([&] {
            return role.Attr().mName == name && role.Attr().Level() > 0 &&
                   server.CountRequests(NetMsgDef::C_ARENALIST) > 0;
        });
    }
    /// The same, and its first map has come.
    bool Enter(const char* name) {
        return Arrives([&] { return Login(name); });
    }
    /// Whether the request's answer makes the condition true.
    bool Ask(const char* request, const std::string& condition) {
        // A condition that already holds would let the wait below pass without any answer, so it
        // has to be false first. It is a Lua expression, as "return" is put before it, while the
        // request may be several statements.
        EXPECT_FALSE(Run("return " + condition)) << condition << " is so already";
        Run(request);
        return Wait([&] { return Run("return " + condition); });
    }

    // The singleton stays the same object through cleanups and logins, so this reference remains
    // good when the role changes.
    PlayerData& role = PlayerData::Instance();
};

}  // namespace

// Goes through a role's whole life: it grows by one request after another, is cleaned up, makes
// way for a second role that must start from nothing, and comes back with what the server kept.
TEST_F(RoleDataTest, ARoleGrowsLeavesAndTheNextOneHasNothingOfIt) {
    ASSERT_TRUE(Login("ann")) << log.All();
    EXPECT_EQ(role.Attr().Level(), 1);
    EXPECT_EQ(role.GetCurrency(CurrencyType::CURRENCY_TYPE_UNBIND_GOLD), 100);
    EXPECT_EQ(RoleData::Instance().serverID, role.RoleID);
    // The ride data come after the login is complete, and a stage of 0 would also be read before
    // they are there, so the flag is awaited first.
    EXPECT_TRUE(Wait([&] { return RideData::Instance().IsDataInit; }));
    EXPECT_EQ(RideData::Instance().Stage, 0);
    EXPECT_TRUE(MagicKeyDrag::CacheModel.contains(501)) << "the panel can show the first mount at once";
    // At level 1 function 3 is still closed and is the next to open. Level 2 is reached further
    // down, and the next function is then 0.
    EXPECT_FALSE(FunctionData::Instance().IsFunctionOpen(3));
    EXPECT_TRUE(FunctionData::Instance().IsFunctionOpen(1)) << "as for everybody";
    EXPECT_EQ(FunctionData::Instance().NextOpenFunc(), 3);

    constexpr int moonleaf = 1004;
    // The life is taken first, so that a level which fails to restore it would show. The 7 gold
    // bring the 100 of a new role to 107, and of the four moonleaves one must be left once the
    // ride has been raised.
    server.ForEachLink([&](demo::GameLink& link) {
        link.Heal(-100);
        link.Earn(100, 7);
        EXPECT_EQ(link.life, demo::GameLink::fullLife) << "a new level restores it";
        EXPECT_TRUE(server.Give(link, moonleaf, 4));
    });
    // The first stage of the ride comes with the new level, in its own time; level and gold are
    // compared only after it has arrived.
    ASSERT_TRUE(Wait([&] { return RideData::Instance().Stage == 1; }));
    EXPECT_EQ(role.Attr().Level(), 2);
    EXPECT_EQ(role.GetCurrency(CurrencyType::CURRENCY_TYPE_UNBIND_GOLD), 107);
    EXPECT_EQ(FunctionData::Instance().NextOpenFunc(), 0);
    server.ForEachLink([&](demo::GameLink& link) {
        for (int wolf = 0; wolf < 25; ++wolf) server.TellKill(link, 10001);
    });

    // As the scene does.
    Run("Common.Hear('GE_SC_PLAYER_SHOW_CHANGED', function(event) "
        "Role:OnShowChanged(event.msgParameter.Type, event.msgParameter.Value) end)");
    struct Case {
        const char *request, *condition;
    };
    // The order matters, as each request starts from what the earlier ones left. The gold
    // conditions read 67, 37, 12, 27, 67 and 7 in turn, and the attack goes 45, 46, 48. The second
    // request for the shield is meant to be refused: its result is 1 and the level stays at 1. The
    // dress first gives model 121, then 101 once its state hides it.
    const Case cases[] = {
        {"Role.RideData:SendChangeRideStateRequest(1)", "Role.RideData.RideState == 1 and Role.BaseAttr.Speed == 8"},
        {"Role.RideData.SendChangeRideRequest(101)", "Role.RideData.RideID == 101"},
        {"Role.RideData.SendLevelUpRequest(1, 0)",
         "Role.RideData.StarProgress == 1 and Role.RideData.Power == 110 and "
         "ModelManager.BagDataModel:GetItemNumber(0, 1004) == 1"},
        {"Role.mShenBingMgr.Send_CS_MagicWeaponLevelUp(0)",
         "Role.ShenBingId == 1 and Role.BaseAttr.Attack == 45 and Role.UnbindGold == 67"},
        {"Role.mShieldMgr.Send_CS_PiFengLevelUp(0, 0)", "Role.mShieldMgr.info.level == 1 and Role.UnbindGold == 37"},
        {"Orvex.NetLogicGame.Instance:SendReqOpenNode(1)",
         "Role.NeiGonginDataMgr:GetID() == 1 and Role.BaseAttr.Attack == 46 and Role.BaseAttr.Defence == 20"},
        {"Common.Hear('GE_SC_PiFengLevelUp', function(event) refused = event.msgParameter.result end) "
         "Role.mShieldMgr.Send_CS_PiFengLevelUp(0, 0)",
         "refused == 1 and Role.UnbindGold == 12 and Role.mShieldMgr.info.level == 1"},
        {"Role.mTitleMgr:Send_CS_GuanZhiLevelUp(1)", "Role.mTitleMgr.info.val == 20"},
        {"Role.mTitleMgr:Send_CS_GuanZhiLevelUp(2)", "Role.mTitleMgr.info.id == 2 and Role.BaseAttr.Attack == 48"},
        {"Role.mTitleMgr.Send_CS_HuoYueReward(1)", "Role.mTitleMgr:IsRewardGet(1) and Role.UnbindGold == 27"},
        {"Role.FashionData.SendDressRequest(2, 1)", "Role.FashionDress == 2 and Role:GetDressModelID() == 121"},
        {"Role.FashionData.SendSetStateRequest(1)", "Role.FashionState == 1 and Role:GetDressModelID() == 101"},
        {"Role.StoneData.ReqInfo()", "Role.StoneData:IsOpen(0)"},
        {"Role.StoneData.ReqSlotOpen(2)", "Role.StoneData:IsOpen(2)"},
        {"Role.mPerfusionMgr.SendUseAttrDanRequest(6)", "Role.mPerfusionMgr:GetEnumTypeValue(6) == 1"},
        {"Role.mTitleMgr.Send_CS_HuoYueReward(2)", "Role.UnbindGold == 67"},
        {"Orvex.NetLogicGame.Instance:SendMakeMagicKey(6002, 1, 0, 0)",
         "Role.UnbindGold == 7 and ModelManager.BagDataModel:GetItemInfo(Orvex.BagType.TIEM_BAG_TYPE_MAGICKEY, 1) "
         "~= nil"},
        {"ask = Orvex.MsgData_cUseSkin() ask.wingId = 3 "
         "Common.Hear('GE_SC_PLAYER_SHOW_CHANGED', function(event) "
         "local change = event.msgParameter circle = change.Type == 47 and change.Value end) "
         "Orvex.CoreEntry.netMgr:send(Orvex.NetMsgDef.C_UseSkin, ask)",
         "circle == 2"},
        {"Role:SendSetPKRuleRequest(6)", "Role.CurPKMode == 6"},
    };
    server.ForEachLink([](demo::GameLink& link) { link.view.map = 1002; });  // where one can fight
    // The expectation doesn't stop the loop, so one failed case can make later ones fail too; the
    // first message is the one to read.
    for (const Case& c : cases) EXPECT_TRUE(Ask(c.request, c.condition)) << c.condition << log.All();
    EXPECT_EQ(FashionData::Instance().GetAllFashion(), std::vector<int32_t>{2});
    EXPECT_EQ(MagicKeyDataMgr::Instance().GetMasterMagicKey(), 6001);
    EXPECT_EQ(TitleMgr::Instance().GetCurLordText(2, true), "<color=#1fd7ff>[Clerk]</color>");

    // The own casts end the ride, those of a pet that fights beside the player don't.
    CPlayerObject& player = AddMainPlayer();
    // Counted before both casts: two are raised, but exactly one request may follow.
    const int rides = server.CountRequests(NetMsgDef::C_CHANGE_RIDE_STATE);
    CastAs(engine::SceneObject::Create("pet").Add<COtherPlayer>());
    CastAs(player);
    EXPECT_TRUE(Wait([] { return RideData::Instance().mRideState == 0; }));
    EXPECT_EQ(server.CountRequests(NetMsgDef::C_CHANGE_RIDE_STATE), rides + 1);

    // These three are set on the client alone. They would otherwise be zero already, and the
    // checks after the cleanup would prove nothing about them.
    role.Attr().SetUnitBit(5, true);
    role.Attr().HeroTitle = 3;
    Run("ModelManager.HeroTitleModel.IDWear = 3");
    // There is no wait after this, so each listener has to clear its data before the call returns.
    Raise(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(role.Attr().mName.empty());
    EXPECT_FALSE(role.Attr().GetUnitBit(5));
    EXPECT_EQ(role.Attr().HeroTitle, 0);
    EXPECT_EQ(RideData::Instance().mRideState, 0);
    EXPECT_TRUE(FashionData::Instance().GetAllFashion().empty());
    EXPECT_EQ(NeiGonginDataMgr::Instance().GetID(), 0);
    EXPECT_FALSE(ShieldMgr::Instance().info);
    EXPECT_FALSE(StoneData::Instance().IsOpen(2));
    EXPECT_TRUE(PerfusionMgr::Instance().typeValues.empty());
    EXPECT_TRUE(Run("return next(ModelManager.BagDataModel.items) == nil and ModelManager.HeroTitleModel.IDWear == 0"));

    // Read after the cleanup on purpose or not, this is still the first role's id: the lookup by
    // it at the end of the test finds that role. The cleanup must therefore leave RoleID as it is.
    const int64_t first = role.RoleID;
    ASSERT_TRUE(Login("bea")) << log.All();
    EXPECT_NE(role.RoleID, first);
    // Waits until the second role's own title and ride data are there, so that the zeros below are
    // its real values and not just data that have yet to come.
    EXPECT_TRUE(Wait([&] { return TitleMgr::Instance().info.id == 1 && RideData::Instance().IsDataInit; }));
    EXPECT_EQ(role.Attr().Level(), 1);
    EXPECT_EQ(role.ShenBingId, 0);
    EXPECT_EQ(role.Attr().FashionState, 0);
    EXPECT_FALSE(FunctionData::Instance().IsFunctionOpen(3));

    // Nothing of the first role is left on the client now, so whatever the checks below find has
    // come from the server.
    Raise(GE_CLEANUP_USER_DATA);
    ASSERT_TRUE(Login("ann")) << log.All();
    EXPECT_TRUE(Wait([&] { return Run("return Role.BaseAttr.Attack == 49 and Role.mTitleMgr.info.id == 2"); }));
    EXPECT_EQ(role.ShenBingId, 1);
    EXPECT_EQ(role.GetDressModelID(), 101) << "its robe is still hidden";
    // This entry belongs to the list of roles and not to the role in play. It has the weapon, but
    // 0 for the dress, since the dress is hidden.
    const MsgData_sLoginRole* choice = RoleMgr::Instance().GetRoleInfoByGuid(first);
    ASSERT_TRUE(choice);
    EXPECT_TRUE(choice->MagicWeapon == 1 && choice->FashionDress == 0) << "the choice of a role shows it so, too";
}

// A button that has sent its request may wait for the answer. If the link is lost meanwhile, that
// answer never comes, and the button has to work again after the reconnect.
TEST_F(RoleDataTest, PanelsNameTheirRowsAndOfferAStepAgainAfterALostLink) {
    ASSERT_TRUE(Enter("ann")) << log.All();
    ASSERT_TRUE(Wait([] { return TitleMgr::Instance().info.id == 1; }));
    // All names are Lua globals, so they last from one Run to the next. Row reads "panel" when it
    // is called and so follows when another panel is opened below.
    Run("panel = Panel.Open('UIGrowth') "
        "function Press(part) part:GetComponent('Button').onClick:Invoke() end "
        "function Row(i) return Panel.Part(panel.list, 'Viewport/Content/' .. i) end");
    Frame();
    Run("Press(Row(2))");
    // From here on the server counts requests but answers none, which leaves the first press open.
    server.Misbehave({.silent = true});
    // Compares for equality: a press that sends nothing runs out of time.
    auto isAsked = [&](int times) {
        return Wait([&] { return server.CountRequests(NetMsgDef::C_MagicWeaponLevelUp) == times; });
    };
    Run("Press(panel.raise)");
    EXPECT_TRUE(isAsked(1));
    Raise(GE_OBJ_CLEAR);  // as with each reconnect
    Run("Press(panel.raise)");
    EXPECT_TRUE(isAsked(2));

    Run("panel = Panel.Open('UIRole') panel.tabs.node:GetChild(1).object:GetComponent('Toggle').isOn = true");
    Frame();
    EXPECT_TRUE(Run("return Panel.Part(Row(2), 'Label'):GetComponent('Text').text ~= ''"));
}

TEST_F(RoleDataTest, TheLastLevelStaysWithItsBarFull) {
    constexpr int last = 60;
    ASSERT_TRUE(Enter("ann")) << log.All();
    double before = 0;
    // Earning exactly what the current level's row asks for lifts the role by one level a pass,
    // until the last one is reached.
    server.ForEachLink([&](demo::GameLink& link) {
        while (link.Gained().level < last) link.Earn(link.Rows().Number("t_levelup", link.Gained().level, "exp"), 0);
        before = link.Gained().InFights().attack;
        // The last bar holds 288,000. The first amount leaves it 100 short, the second would pass
        // it by 100, and the third is far more than it can take. None may add a level, so the
        // attack is the same after each.
        for (double exp : {287900, 200, 1000000}) link.Earn(exp, 0);
        EXPECT_EQ(link.Gained().InFights().attack, before);
    });
    Run("function Words(part) return Panel.Part(Panel.Open('UIRole').frame, part):GetComponent('Text').text end");
    EXPECT_TRUE(Wait([&] { return Run("return Words('Experience/Label') == '288,000 / 288,000'"); }));
    EXPECT_EQ(role.Attr().Level(), last);
    EXPECT_EQ(role.Attr().Attack(), before);
}

// Presses each button until there is nothing more to raise, then sends the same request past the
// button. The server has to refuse that one without taking gold.
TEST_F(RoleDataTest, WhatIsRaisedCostsItsPriceCountsAndEnds) {
    demo::SceneWorld scene(server, "content");
    demo::AddFights(server, scene);
    ASSERT_TRUE(Enter("ann")) << log.All();
    constexpr int gold = 1000000;
    // Earning the difference brings the gold to exactly one million, whatever the role had before,
    // so later sums can be compared exactly.
    server.ForEachLink([](demo::GameLink& link) { link.Earn(1e5, gold - link.Gained().gold); });
    ASSERT_TRUE(Wait([&] { return Run("return Role.UnbindGold == 1000000 and Role.BaseAttr.Level > 5"); }));
    // Words and CanPress look at the global "button", which each way sets anew. The old ShowTips
    // is kept under a global name and called from the new one, so tips still appear while
    // isRefused notes them.
    Run("attack, keys = Role.BaseAttr.Attack, Role.MagicKeyDataMgr "
        "function Words() return Panel.Part(button, 'Label'):GetComponent('Text').text end "
        "function CanPress() return button:GetComponent('Button').enabled end "
        "ShowTips = Common.ShowTips function Common.ShowTips(words) isRefused = true ShowTips(words) end");
    struct Way {
        const char *button, *price;
        int16_t step;
        int steps, gold;  // until it ends
        const char *request, *grown;
    };
    // The skill goes from level 1 to 10 in 9 steps for 540 gold; at the first price they would
    // cost 180, so the price has to rise on the way. The key goes from star 1 to 20 in 19 steps of
    // 20 gold, which is 380, and each star adds one attack.
    const Way ways[] = {
        {"Panel.Open('UISkill').raise", "Raise: 20 gold", NetMsgDef::C_SKILL_LEVEL_UP, 9, 540,
         "Role.SkillData.SendLevelUpRequest(1001)", "Role.SkillData:GetSkillLv(1001) == 10"},
        {"Panel.Open('UIMagicKey').polish", "Polish: 20 gold", NetMsgDef::C_MAGICKEYSTARLEVELUP, 19, 380,
         "Orvex.NetLogicGame.Instance:SendMagkicKeyStarLevelUp(next(keys.mMagicKeyInfo))",
         "keys:GetMasterMagicKeyStar() == 20 and Role.BaseAttr.Attack == attack + 19"},
    };
    // Sums up over the ways, as the gold isn't filled up in between: 540 after the first and 920
    // after the second, which leaves 999,080.
    int paid = 0;
    for (const Way& way : ways) {
        Run(std::string("button = ") + way.button);
        Frame();
        EXPECT_TRUE(Run(engine::Format("return Words() == '{0}'", way.price))) << way.button;
        // Each poll presses the button if it is enabled at that moment, so the loop goes at the
        // pace of the answers. It ends when the label shows the text for something fully raised.
        EXPECT_TRUE(Wait([&] {
            Run("if CanPress() then button:GetComponent('Button').onClick:Invoke() end");
            return Run("return Words() == Common.GetDoc(10984)");
        }));
        EXPECT_FALSE(Run("return CanPress()"));
        // More where taps wait for no answer: the server refuses those, as the gold below shows.
        EXPECT_GE(server.CountRequests(way.step), way.steps) << way.button;
        // The flag is cleared first, since a tip during the presses may have set it already.
        Run(std::string("isRefused = false ") + way.request);
        EXPECT_TRUE(Wait([&] { return Run("return isRefused"); })) << way.request;
        paid += way.gold;
        EXPECT_TRUE(Wait([&] { return Run(std::string("return ") + way.grown); })) << way.grown << log.All();
        server.ForEachLink([&](demo::GameLink& link) { EXPECT_EQ(link.Gained().gold, gold - paid) << way.button; });
    }
}

TEST_F(RoleDataTest, ASkillTellsWhatRaisingItAddsOnceItIsLearnt) {
    demo::SceneWorld scene(server, "content");
    demo::AddFights(server, scene);
    ASSERT_TRUE(Enter("ann")) << log.All();
    Run("panel = Panel.Open('UISkill') "
        "function Gain() local damage = Panel.Part(panel.page, 'Figures').node:GetChild(0).object "
        "return Panel.Part(damage, 'Change'):GetComponent('Text').text end");
    Frame();
    // This is the gain of the skill shown when the panel opens, which the role has learnt. It fits
    // the 105 percent that a blow of level 2 deals in the test of fights below.
    EXPECT_TRUE(Run("return Gain() == '+5 %'"));
    Run("Panel.Part(panel.list, 'Viewport/Content/3'):GetComponent('Button').onClick:Invoke()");
    EXPECT_TRUE(Run("return Gain() == ''"));
}

TEST_F(RoleDataTest, ASkillThatHitsNobodyTellsNoDamageAndCantBeRaised) {
    constexpr int archer = 2;
    demo::SceneWorld scene(server, "content");
    demo::AddFights(server, scene);
    ASSERT_TRUE(Enter("ann")) << log.All();
    // Changes the profession on the client only; the panel lists its skills by this value, while
    // the server still knows the role as it logged in.
    role.Attr().SetProf(archer);
    Run("panel = Panel.Open('UISkill') "
        "function Press(part) part:GetComponent('Button').onClick:Invoke() end "
        "function Words(part) return Panel.Part(part, 'Label'):GetComponent('Text').text end");
    Frame();
    Run("Press(Panel.Part(panel.list, 'Viewport/Content/5'))");
    EXPECT_TRUE(Run("return Words(Panel.Part(panel.page, 'Heading')) == t_skill[3006].name"));
    EXPECT_TRUE(Run("return Words(Panel.Part(panel.page, 'Figures').node:GetChild(0).object) == Common.GetDoc(10040)"));
    // This press must send nothing. The request after it goes out directly, and the count of one
    // below has room for that one alone. The gold stays at 100, so the server refuses it as well.
    Run("Press(panel.raise)");
    EXPECT_TRUE(Wait([&] { return Run("return Words(panel.raise) == Common.GetDoc(10984)"); }));
    Run("Role.SkillData.SendLevelUpRequest(3006)");
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_SKILL_LEVEL_UP) == 1; }));
    server.ForEachLink([](demo::GameLink& link) { EXPECT_EQ(link.Gained().gold, 100); });
}

// Makes crit and dodge certain, so that the damage of a blow can be computed exactly and each
// ordinary bite has to miss.
TEST_F(RoleDataTest, LevelsCritAndDodgeDecideFights) {
    constexpr int cut = 1001, secondOfChain = 3000002, youngWolf = 10001, always = 1000;  // of a thousand
    demo::SceneWorld scene(server, "content");
    demo::AddFights(server, scene);
    ASSERT_TRUE(Login("ann")) << log.All();
    // The result is used unchecked, so the scene must have at least one being of this kind.
    const int64_t wolf = std::ranges::find(scene.Beings(), youngWolf, &demo::SceneWorld::Being::config)->id;
    int attack = 0;
    server.ForEachLink([&](demo::GameLink& link) {
        // The attack is read after the strengthening, as that is what the blows are reckoned with,
        // and cut to a whole number as damage is.
        link.Strengthen(demo::Source::Rank, {.crit = always, .dodge = always});
        attack = static_cast<int>(link.Gained().InFights().attack);
    });
    // Puts the role one unit in front of the wolf with full life. It is called before each try,
    // since the wolf can move and bite in between.
    auto meet = [&] {
        server.ForEachLink([&](demo::GameLink& link) {
            const demo::SceneWorld::Being& foe = *scene.Find(wolf);
            link.view.isThere = true;
            link.view.map = foe.map;
            link.view.x = foe.x;
            link.view.z = foe.z - 1;
            link.Heal(demo::GameLink::fullLife);
        });
    };
    // Gives the damage of one successful cast. The wolf gets far more life than a blow takes, so
    // it survives and the loss can be read off. If no cast hits within the wait, the result is 0.
    auto blow = [&](int skill) {
        constexpr int whole = 10000;
        scene.Find(wolf)->life = whole;
        MsgData_cCastMagic cast;
        cast.SkillID = skill;
        cast.TargetID = wolf;
        // Tries again until the wolf has lost life. Place and aim are taken anew each time, and
        // the inner wait makes sure that the cast has reached the server before the scene's time
        // goes on.
        Wait([&] {
            meet();
            cast.SelfPosX = static_cast<float>(scene.Find(wolf)->x);
            cast.SelfPosY = static_cast<float>(scene.Find(wolf)->z) - 1;
            const int casts = server.CountRequests(NetMsgDef::C_CASTSKILL);
            net->send(NetMsgDef::C_CASTSKILL, cast);
            Wait([&] { return server.CountRequests(NetMsgDef::C_CASTSKILL) > casts; });
            scene.Pass(0.5f);  // its blow falls before the next one is asked for: they would count together
            return scene.Find(wolf)->life < whole;
        });
        return whole - scene.Find(wolf)->life;
    };
    EXPECT_EQ(blow(cut), 2 * attack) << "each hit is critical";
    EXPECT_TRUE(Ask("Role.SkillData.SendLevelUpRequest(1001)", "Role.SkillData:GetSkillLv(1001) == 2"));
    // The second skill of the chain must gain from the raised level of the first. The division
    // comes before the doubling and drops the fraction: an attack of 50 gives 5250 / 100 = 52 and
    // so 104, not 105.
    for (int skill : {cut, secondOfChain}) EXPECT_EQ(blow(skill), 2 * (attack * 105 / 100)) << skill;

    // What isn't critical misses.
    const int bites = scene.Find(wolf)->casts + 20;
    int plain = 0;
    // Ends after 20 more bites, or after 100 seconds of scene time if the wolf doesn't bite.
    for (int i = 0; i < 1000 && scene.Find(wolf)->casts < bites; ++i) {
        meet();
        scene.Pass(0.1f);
        server.ForEachLink([&](demo::GameLink& link) {
            // Since the life was full before this step, the difference is what the step cost. Only
            // a loss equal to the softened usual attack counts as a plain hit; a critical one
            // costs something else.
            const double usual = link.Gained().InFights().Soften(scene.Book().OfMonster(youngWolf).attack);
            plain += demo::GameLink::fullLife - link.life == static_cast<int>(usual);
        });
    }
    // Without this the zero below could just mean that the wolf never attacked.
    EXPECT_EQ(scene.Find(wolf)->casts, bites);
    EXPECT_EQ(plain, 0);
}

TEST_F(RoleDataTest, TheShopSellsAsManyPotionsAsTheGoldPays) {
    ASSERT_TRUE(Login("ann")) << log.All();
    Run("function Potions() return ModelManager.BagDataModel:GetItemNumber(0, 1001) end");
    ASSERT_TRUE(Wait([&] { return Run("return Potions() == 3"); }));
    struct Case {
        double gold;
        int sold;
    };
    int potions = 3;
    // A potion costs one gold and 99 are asked for each time, so 17 gold buy 17 and 500 buy all
    // 99. Three billion lies beyond 32 bits and must not turn into a small or negative sum. The
    // potions go 3, 20, 119, 218.
    for (const Case& c : {Case{0, 0}, {17, 17}, {500, 99}, {3e9, 99}}) {
        server.ForEachLink([&](demo::GameLink& link) { link.Earn(0, c.gold - link.Gained().gold); });
        const size_t requests = server.Requests().size();
        Run("ModelManager.ShopModel:SendShoppingRequest(1, 99)");
        // In the first case nothing is sold and the number of potions is right from the start, so
        // the arrival of the request has to be awaited by itself.
        ASSERT_TRUE(Wait([&] { return server.Requests().size() > requests; }));
        potions += c.sold;
        EXPECT_TRUE(Wait([&] { return Run(engine::Format("return Potions() == {0}", potions)); })) << c.gold;
        server.ForEachLink([&](demo::GameLink& link) { EXPECT_EQ(link.Gained().gold, c.gold - c.sold); });
    }
}

TEST_F(RoleDataTest, ThePanelSaysWhatTheRoleCanWear) {
    ASSERT_TRUE(Login("ann")) << log.All();
    ASSERT_TRUE(Wait([] { return !FashionData::Instance().GetAllFashion().empty(); }));
    Run("panel = Panel.Open('UIRole') panel.tabs.node:Find('Clothes').object:GetComponent('Toggle').isOn = true "
        "function Words(row, part) "
        "  return Panel.Part(panel.list, 'Viewport/Content/' .. row .. '/' .. part):GetComponent('Text').text end");
    // The rows don't follow the ids of the table: the first shows fashion 2, which the role has.
    // The second has no such name and carries general texts.
    EXPECT_TRUE(Run("return Words(1, 'Label') == t_fashion[2].name and Words(1, 'Note') == Common.GetDoc(10222)"));
    EXPECT_TRUE(Run("return Words(2, 'Label') == Common.GetDoc(10985) and Words(2, 'Note') == Common.GetDoc(10986)"));
}

// Plays a store that reports purchases at bad moments: twice at once, as the link breaks, without
// a link, after a change of role and repeatedly. Each order may add its 60 diamonds just once, and
// to the role that made it.
TEST_F(RoleDataTest, EachPurchaseIsPaidOnceHoweverTheLinkFares) {
    constexpr int package = 1, diamonds = 60;  // of the shop
    int orders = 0;
    // Takes the role's id at the moment of the order and a new number each time, so an order stays
    // bound to its role even when it is told later.
    auto order = [&] { return engine::Format("JQ_1_{0}_1_{1}", role.RoleID, ++orders); };
    auto tell = [](const std::string& which) {
        EventParameterPtr bought = EventParameter::Get(1);
        bought->intParameter1 = package;
        bought->stringParameter = which;
        CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_PAY, bought);
    };
    auto buy = [&] { tell(order()); };
    // After the login it marks the data as ready and raises the event for loaded data, on which
    // receipts that are still open get sent again.
    auto enter = [&](const char* name = "ann") {
        if (!Login(name)) return false;
        role.SetDataInited();
        Raise(GE_INIT_DATA_LOAD);
        return true;
    };
    // Diamonds alone aren't enough: the stored receipts must be empty too, so nothing is left that
    // could be paid a second time.
    auto has = [&](int count) {
        return Wait([&] {
            return role.GetCurrency(CurrencyType::CURRENCY_TYPE_UNBIND_MONEY) == count * diamonds &&
                   PlayerUtil::GetString("receipts", "").empty();
        });
    };
    ASSERT_TRUE(enter()) << log.All();
    buy();
    buy();
    EXPECT_TRUE(has(2)) << "also within one second" << log.All();

    // The link breaks on the third purchase's verification, and the fourth is made while there is
    // no link. Both have to outlast the cleanup and be paid at the next login, for 4 * 60 = 240
    // diamonds.
    server.Misbehave({.cutAt = NetMsgDef::C_IAPVerify});
    buy();
    EXPECT_TRUE(Wait([&] { return !net->IsNetConnectted(); }));
    buy();
    server.Misbehave({});
    Raise(GE_CLEANUP_USER_DATA);
    ASSERT_TRUE(enter()) << log.All();
    EXPECT_TRUE(has(4)) << log.All();
    // Loading again with no receipt open must change nothing.
    Raise(GE_INIT_DATA_LOAD);
    EXPECT_TRUE(has(4));

    // Ordered by the first role but told while the second one is in. The second gets no diamonds
    // and has no open receipt; the first gets its fifth payment on coming back.
    const std::string late = order();
    Raise(GE_CLEANUP_USER_DATA);
    ASSERT_TRUE(enter("bea")) << log.All();
    tell(late);
    EXPECT_TRUE(has(0)) << "the store answers once another role is there";
    Raise(GE_CLEANUP_USER_DATA);
    ASSERT_TRUE(enter()) << log.All();
    EXPECT_TRUE(has(5)) << log.All();
    tell(late);
    tell(late);
    // Five payments were true before the repeats, so checking for them would pass too early. A
    // fresh purchase comes after the repeats, and a total of six shows that they added nothing.
    buy();
    EXPECT_TRUE(has(6)) << "what a store tells again isn't paid again" << log.All();
}

TEST_F(RoleDataTest, APieceJoinsASetIsCultivatedAndShownAsItIs) {
    ASSERT_TRUE(Login("ann")) << log.All();
    // At and Piece give an empty table where nothing is found, so a condition can read a field
    // without an error. Panel.Open is replaced by one that only keeps what it is told to show, and
    // Tap clears this first, so an old result can't pass for a new one.
    Run("Bag, Pieces, Hub = ModelManager.BagDataModel, Orvex.EquipDataMgr, Orvex.NetLogicGame.Instance "
        "function At(bag, pos) return Bag:GetItemInfo(bag, pos) or {} end "
        "function Piece(item) return Pieces.Instance:EquipAttrInfo(item.UID) or {} end "
        "Panel.Open = function() return {Show = function(about) shown = about end} end "
        "function Tap(link) shown = nil Chat.Follow(link:match('param=(.-)>')) return shown end");
    ASSERT_TRUE(Wait([&] { return Run("return At(1, 0).ID == 5201"); }));
    constexpr int seal = 1006;
    server.ForEachLink([&](demo::GameLink& link) { EXPECT_TRUE(server.Give(link, seal, 1)); });
    struct Case {
        const char *request, *condition;
    };
    // Runs in order on the same pieces. An empty request only checks or waits. A chat link carries
    // the state of a piece along, and where that part is unreadable or absent, the item is still
    // shown by its id. The last case uses up the piece that earlier ones cultivated, so it can't
    // move up.
    const Case cases[] = {
        {"", "At(0, 2).ID == 1006"},
        {"Pieces.Send_CS_EquipGroup(At(1, 0).UID, At(0, 2).UID)", "Bag:GetEquipCurGroupNum(1) == 1"},
        {"Pieces.Send_CS_EquipGroupLvlUp(At(1, 0).UID, 0)", "Piece(At(1, 0)).group2Level == 1"},
        {"Hub:SendEquipPosLevelUp(0, 0, 0)", "Role.BaseAttr.Attack == 41"},
        {"Hub:SendEquipPeiYang(At(0, 1).UID)", "#Pieces.Instance.PeiYangitems == 6"},
        {"offer = Pieces.Instance.PeiYangitems[1] Hub:SendEquipPeiYangSet(At(0, 1).UID)",
         "Piece(At(0, 1)):GetEquipNewSuperVO(offer.id).wash == offer.wash"},
        {"link = Bag:GetChatDataItemInfoString(1, 0)", "Tap(link).equip.groupId == 1 and shown.slot.level == 1"},
        {"link = Bag:GetChatDataItemInfoString(0, 1)", "#Tap(link).equip.NewSuperitems == 6 and not shown.slot"},
        {"link = Bag:GetChatDataItemInfoString(0, 0)", "Tap(link).id == 1001 and not shown.equip"},
        {"", "Tap('param=2,5201,AAAA>').id == 5201 and not shown.equip"},
        {"", "Tap('param=2,5201>').id == 5201"},
        {"Pieces.Send_CS_EquipGroupPeel(At(1, 0).UID)", "Bag:GetEquipCurGroupNum(1) == 0"},
        {"Pieces.Send_CS_EquipSmelt(0, At(0, 1).UID, 1)", "not At(0, 1).ID"},
    };
    for (auto& c : cases) {
        Run(c.request);
        EXPECT_TRUE(Wait([&] { return Run(std::string("return ") + c.condition); })) << c.condition << log.All();
    }
    // Costs of 50, 15 and 10 and two gains of 50 turn the 100 gold of the start into 125.
    EXPECT_EQ(role.GetCurrency(CurrencyType::CURRENCY_TYPE_UNBIND_GOLD), 100 - 50 - 15 - 10 + 2 * 50);
}

TEST_F(RoleDataTest, AnotherPlayerIsLookedAt) {
    demo::SceneWorld scene(server, "content");
    ASSERT_TRUE(Login("ann")) << log.All();
    auto archer = std::ranges::find_if(scene.Beings(), [](auto& being) { return being.looks.Prof == 2; });
    OtherPlayerData& other = OtherPlayerData::Instance();
    other.SendInfoQueryRequest(archer->id, INFO_TYPE_BASIC | INFO_TYPE_MOUNT | INFO_TYPE_EQUIP_POS);
    // The answer can't have been handled yet, so the profession must read as 0 until then.
    EXPECT_EQ(other.Prof(), 0);
    // The result is used without a check while the answer is still on its way, so the call has to
    // give a valid object even for a position not yet known.
    ASSERT_TRUE(Wait([&] { return other.GetOtherEquipPosInfo(2)->level == 5; })) << log.All();
    EXPECT_EQ(other.Prof(), 2);
    EXPECT_EQ(other.RideID(), 1);
    EXPECT_EQ(other.GetEquipID(2), 5102);
    EXPECT_EQ(other.GetEquipID(7), 0);
    EXPECT_EQ(other.GetWeaponModelID(), 152);
    // The new query has to drop the old player's data at once, not when its answer comes, or a
    // panel would show the wrong player meanwhile.
    other.SendInfoQueryRequest(1, INFO_TYPE_BASIC);
    EXPECT_FALSE(other.BasicInfo) << "nothing of the one before";
    // Asked before the scene goes.
    ASSERT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_OTHER_PLAYER_INFO) == 2; }));

    // The highest bits of the level are memberships.
    auto basic = std::make_shared<MsgData_sOtherHumanBSInfoRet>();
    // The top hex digit A is binary 1010, so bits 31 and 29 are set and bit 30 isn't. This gives
    // the memberships true, false, true, and the low bits leave level 7. With bit 31 set the
    // number is negative as it arrives.
    basic->VIPLevel = static_cast<int32_t>(0xA0000007);
    server.Send(NetMsgDef::S_OTHER_PLAYER_BASE, *basic);
    ASSERT_TRUE(Wait([&] { return other.BasicInfo != nullptr; }));
    EXPECT_EQ(other.BasicInfo->VIPLevel, 7);
    EXPECT_EQ(other.VIPState, (std::vector<bool>{true, false, true}));
}

TEST_F(RoleDataTest, ARankCanRiseBeforeItIsKnown) {
    TitleMgr& title = TitleMgr::Instance();
    // Raises the answer by hand. There is no login in this test, so no rank has been told by the
    // server.
    auto tell = [](int val) {
        auto up = std::make_shared<MsgData_sGuanZhiLevelUp>();
        up->val = val;
        Raise(GE_SC_GuanZhiLevelUp, EventParameter::Get(up));
    };
    // The first answer takes 20 from the 50 and leaves 30. The second takes its full 5, not the
    // difference from 20, and leaves 25. The rank's id stays 0, as no rank was known to rise from.
    title.curContValue = 50;
    title.Send_CS_GuanZhiLevelUp(1);
    tell(20);
    EXPECT_EQ(title.info.val, 20);
    EXPECT_EQ(title.curContValue, 30);
    title.Send_CS_GuanZhiLevelUp(2);
    tell(5);
    EXPECT_EQ(title.info.id, 0);
    EXPECT_EQ(title.curContValue, 25);
}

TEST_F(RoleDataTest, SizesAreToldInTheGreatestFittingUnit) {
    struct Case {
        int64_t size;
        const char* text;
    };
    // A unit is used from 0.6 of it upwards. That is 614.4 bytes for a KB, so 614 stays in bytes
    // and 615 becomes 0.6 KB, and 629,145.6 bytes for an MB. A whole result shows no decimals, and
    // the last size needs 64 bits.
    for (const Case& c : {Case{0, "0 Byte"},
                          {614, "614 Byte"},
                          {615, "0.6 KB"},
                          {1536, "1.5 KB"},
                          {629146, "0.6 MB"},
                          {int64_t{5} << 30, "5 GB"}})
        EXPECT_EQ(ShenBingMgr::ParseUnitOfByte(c.size), c.text);
    // The maker gives back a function that keeps its own counter, starting with the given number.
    EXPECT_TRUE(Run("local next = Role.mShenBingMgr.SerialMaker('id', 7) return next() == 'id7' and next() == 'id8'"));
}

TEST_F(RoleDataTest, EachChangeHasItsEvent) {
    constexpr GameEvent events[] = {GE_PLAYER_VIP, GE_PLAYER_HP,         GE_PLAYER_POWER, GE_PLAYER_INFO,
                                    GE_PLAYER_LV,  GE_PLAYER_CURRENCY,   GE_PLAYER_EXP,   GE_PLAYER_JINGJIE_LV,
                                    GE_FLY_ATTR,   GE_PALYER_JINGJIE_EXP};
    auto& notes = engine::SceneObject::Create("notes").Add<Notes>();
    notes.Hear(events);
    using Changes = std::vector<std::pair<EStatType, double>>;
    // Applies the changes as one list and gives back only what this list has caused. It calls the
    // role directly, so no server is involved.
    auto update = [&](const Changes& changes) {
        std::vector<MsgData_sClientAttr> list;
        for (auto [type, value] : changes) {
            MsgData_sClientAttr& change = list.emplace_back();
            change.AttrType = static_cast<int8_t>(type);
            change.AttrValue = value;
        }
        notes.heard.clear();
        role.OnUpdateAttr(list);
        return notes.heard;
    };
    // The events come in an order of their own, not in that of the list, and the level's own event
    // is missing, as there was no level before.
    EXPECT_EQ(update({{EStatType::eaLevel, 4}, {EStatType::eaExp, 9}, {EStatType::eaPower, 5e9}}),
              "PLAYER_POWER 0 0; PLAYER_INFO; PLAYER_EXP 0 0; ")
        << "a first level is no rise";
    struct Case {
        Changes changes;
        const char* heard;
    };
    // The numbers are the values before the change: level 5 tells the old level 4 and the old
    // experience 9, and the power tells its old five billion in the long parameter. Half a point
    // of life is no whole change, and a rise that is undone within one list tells nothing either.
    const Case cases[] = {
        {{{EStatType::eaLevel, 5}}, "PLAYER_INFO; PLAYER_LV 4 0; PLAYER_EXP 4 9; "},
        {{{EStatType::eaPower, 1}}, "PLAYER_POWER 0 5000000000; "},
        {{{EStatType::eaHp, 0.5}}, ""},
        {{{EStatType::eaHp, 1}, {EStatType::eaHp, 0}}, ""},
        {{{EStatType::eaUnBindGold, 3}}, "PLAYER_CURRENCY; "},
        {{{EStatType::eaGloryLevel, 1}}, "PLAYER_JINGJIE_LV 0 0; PALYER_JINGJIE_EXP 0 0; "},
    };
    for (const Case& c : cases) EXPECT_EQ(update(c.changes), c.heard);
    // None of the changes above has told FLY_ATTR. Once the main player has entered a scene, a
    // gain in attack does.
    Raise(GE_SC_MAINPLAYER_ENTER_SCENE);
    EXPECT_EQ(update({{EStatType::eaAtk, 12}}), "FLY_ATTR 0 0; ");
}

namespace {

// Joins the test framework with Battlefield, whose helpers make the actors. The tests on it bring
// their own data instead of logging in.
class RoleFightsTest : public testing::Test, public Battlefield {};

}  // namespace

TEST_F(RoleFightsTest, TheRuleTellsWhoCanBeAttacked) {
    constexpr int own = 5, none = 0;  // teams, guilds and camps
    struct Case {
        PKModeType mode;
        PKStateType state;
        int team, guild, camp;
        bool isAllowed;
    };
    // Camp mode spares the own camp and those without one, but not the protected. Mode all spares
    // the new and the protected, yet not friends. Evil takes a gray player even from the own team,
    // team and guild spare just their own members, and ally spares both. The last three modes
    // allow nobody, not even a red player.
    const Case cases[] = {
        {PK_MODE_CAMP, PK_STATE_PROTECTED, none, none, 6, true},
        {PK_MODE_CAMP, PK_STATE_NONE, none, none, own, false},
        {PK_MODE_CAMP, PK_STATE_NONE, none, none, none, false},
        {PK_MODE_ALL, PK_STATE_NONE, own, own, own, true},
        {PK_MODE_ALL, PK_STATE_NEW, none, none, 6, false},
        {PK_MODE_ALL, PK_STATE_PROTECTED, none, none, 6, false},
        {PK_MODE_EVIL, PK_STATE_GRAY, own, own, own, true},
        {PK_MODE_EVIL, PK_STATE_NONE, none, none, 6, false},
        {PK_MODE_TEAM, PK_STATE_NONE, own, none, none, false},
        {PK_MODE_TEAM, PK_STATE_NONE, none, own, none, true},
        {PK_MODE_GUILD, PK_STATE_NONE, own, none, none, true},
        {PK_MODE_GUILD, PK_STATE_RED, none, own, none, false},
        {PK_MODE_ALLY, PK_STATE_NONE, own, none, none, false},
        {PK_MODE_ALLY, PK_STATE_NONE, none, own, none, false},
        {PK_MODE_ALLY, PK_STATE_NONE, none, none, none, true},
        {PK_MODE_PEACE, PK_STATE_RED, none, none, 6, false},
        {PK_MODE_SERVER, PK_STATE_RED, none, none, 6, false},
        {PK_MODE_CUSTOM, PK_STATE_RED, none, none, 6, false},
    };
    PlayerData& role = PlayerData::Instance();
    TeamData& team = TeamData::Instance();
    GuildData& guild = GuildData::Instance();
    team.TeamID = guild.GuildID = role.Attr().Faction = own;
    auto& other = Make<COtherPlayer>(7, 3);
    for (const Case& c : cases) {
        role.CurPKMode = c.mode;
        other.ChangePKStatus(c.state);
        team.Members.clear();
        guild.MemberList.clear();
        // Membership is decided by the lists, through the other player's server id. They are
        // emptied for each case, so that no member is left over from the one before.
        if (c.team) team.Members.emplace_back(std::make_shared<MsgData_sTeamRole>())->RoleID = other.serverID;
        if (c.guild) guild.MemberList.emplace_back(std::make_shared<MsgData_sRespGuildMemsVo>())->Gid = other.serverID;
        other.mFaction = c.camp;
        EXPECT_EQ(role.IsCanAttack(other), c.isAllowed)
            << c.mode << ' ' << c.state << ' ' << c.team << c.guild << c.camp;
    }
}

TEST_F(RoleFightsTest, TheBestMagicKeyHelpsThePlayerAlone) {
    // Keys 1 to 4 of a guid each; the third lies among the common things, the fourth is unknown.
    LuaMgr::DoString(
        "for id, skill in ipairs {1001, 1002, 9004} do t_magickey[id] = {id = id, baseSkillID = skill, model2 = 7} end "
        "local items = ModelManager.BagDataModel.items "
        "items[8] = {[0] = {UID = 101, Bag = 8}, {UID = 102, Bag = 8}, {UID = 104, Bag = 8}} "
        "items[0] = {[0] = {UID = 103, Bag = 0}}");
    MagicKeyDataMgr& keys = MagicKeyDataMgr::Instance();
    // Must come before the event below, as the manager hears nothing until its listeners are
    // registered.
    keys.ResisterMsg();
    auto message = std::make_shared<MsgData_sUpdateMagicKeyInfo>();
    for (int id = 1; id <= 4; ++id) {
        MsgData_sMagickeyinfo& key = message->items.emplace_back();
        key.guid = 100 + id;
        key.magickeyID = id;
        key.starCount = 11;
    }
    // All four keys have 11 stars, so stars don't decide. Key 3 isn't in the bag for keys and key
    // 4 has no row, which leaves 1 and 2, and the first wins.
    Raise(GE_SC_UPDATEMAGICKEYINFO, EventParameter::Get(message));
    EXPECT_EQ(keys.GetMasterMagicKey(), 1);
    // The rows set only model2, so the expected 7 also shows that 11 stars choose the second
    // model.
    EXPECT_EQ(keys.GetMagickeyModelByStar(1, keys.GetMasterMagicKeyStar()), 7);
    EXPECT_EQ(keys.GetUseMagicKeySkillID(), 1002);

    // A monster that turns to who hits it.
    auto& notes = engine::SceneObject::Create("notes").Add<Notes>();
    notes.Hear({GE_NOTIFY_CAST_SKILL});
    auto& other = Make<COtherPlayer>(7, 3);
    CMonsterObject& wolf = Monster(8, 2);
    // The same hit is given twice and only the attacker differs. The key's skill may join in for
    // the main player's hit, but not for another player's.
    wolf.EnterState({.state = AS_BEHIT, .skillID = 1001, .AttackActor = other});
    EXPECT_EQ(notes.heard, "") << "somebody else's fight";
    wolf.EnterState({.state = AS_BEHIT, .skillID = 1001, .AttackActor = *player});
    EXPECT_EQ(notes.heard, "NOTIFY_CAST_SKILL 1002 0; ");

    // The listener for casts stays, so the exact text below also shows that using the key's skill
    // tells no cast here.
    notes.Hear({GE_FLY_SKILL});
    notes.heard.clear();
    EventParameterPtr use = EventParameter::Get(5001);
    use->objParameter = player.Get();
    Raise(GE_UseMagicKeySkill, use);
    EXPECT_EQ(notes.heard, "FLY_SKILL 63 0; ");
}
