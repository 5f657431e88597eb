/*
 * Runs the shipped Lua panels against a demo server and checks what becomes of repeated taps,
 * refusals, lost links and answers that never come. The fixture fills the server and defines Lua
 * helpers; Login then brings in a role with money, items and a guild. The tests drive the panels
 * by chunks of Lua that share globals such as panel and told from one Run to the next, and they
 * watch the server by counting requests of a kind. Requests and answers cross a link, so what they
 * lead to is awaited, and some frames are run before a test states that nothing more was sent.
 */
#include "client/features/social/GuildData.h"
#include "client/features/social/MailDataMgr.h"
#include "client/net/records/Chat.h"
#include "demo/Fights.h"
#include "demo/People.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"
#include "engine/text/Format.h"
#include "tests/client/net/ScriptsFixture.h"

using namespace Orvex;

namespace {

/// The shipped panels, and a rich role at the demo server.
class PanelScriptsTest : public ScriptsFixture {
protected:
    PanelScriptsTest() {
        demo::AddFights(server, scene);
        demo::AddCommunity(server, scene);
        // The functions are globals, so later chunks can call them. Agree does nothing unless a
        // question is shown and can thus follow any press. Slot looks through bag positions 0 to
        // 39 and gives the position plus one, which is the name of the item's row: position 4
        // gives 5. For an item that isn't there it gives nil.
        Run(R"(
            local panels = Orvex.MainPanelMgr.Instance
            function Press(part, path) Panel.Part(part, path):GetComponent('Button').onClick:Invoke() end
            function Row(list, i) return Panel.Part(list, 'Viewport/Content/' .. i) end
            function Question() return panels:IsShow('UICommonTk') end
            function Agree()
                if Question() then Press(panels:GetPanel('UICommonTk'):GetEnvTable().box, 'Answers/OK') end
            end
            function Slot(id)  -- of the bag, from 1 on
                for pos = 0, 39 do
                    local item = ModelManager.BagDataModel:GetItemInfo(0, pos)
                    if item and item.ID == id then return pos + 1 end
                end
            end)");
    }
    /// `items` come into its bag besides what it begins with.
    bool Login(std::initializer_list<int> items = {}) {
        Run(engine::Format("Login.Start({ip = '127.0.0.1', port = {0}, id = 1}, 'ann', print)", server.Port()));
        // The request for the arena list serves as the sign that the client has got this far; only
        // then are money and items handed out over the link.
        if (!Wait([&] { return server.CountRequests(NetMsgDef::C_ARENALIST) > 0; })) return false;
        server.ForEachLink([&](demo::GameLink& link) {
            link.Earn(100000, 100000);
            for (int item : items) EXPECT_TRUE(server.Give(link, item, 1));
        });
        Run("Orvex.PlayerData.Instance.GuildData.SendCreateGuildRequest('Herons', '')");
        // Level and guild come back from the server at their own time. Waiting for both means a
        // test that starts after Login finds them in the client's data.
        return Wait([] { return PlayerData::Instance().Attr().Level() >= 10 && GuildData::Instance().GuildID != 0; });
    }
    /// The link is lost after the server has had what the script asks, the last of it that message, and goes on.
    bool LoseAnswers(const std::string& script, int16_t last) {
        // A silent server still counts what it is asked, but the client hears nothing of it. The
        // silence ends only after the link is cut, so the new link is answered again.
        server.Misbehave({.silent = true});
        Run(script);
        // The count must be exactly 1, so the test must not have sent a message of this kind
        // before, and the script must send it last.
        if (!Wait([&] { return server.CountRequests(last) == 1; })) return false;
        net->disconnect();
        server.Misbehave({});
        if (!Connect()) return false;
        MapMgr::Instance().CurMapType = MapMgr::Map_Common;
        NetReconnect::Current()->ReqReconnect();
        return true;
    }

    // Built on the base class's server, which therefore exists before it and outlives it.
    demo::SceneWorld scene{server, "content"};
};

}  // namespace

TEST_F(PanelScriptsTest, ASecondTapBeforeTheAnswerAsksNothing) {
    ASSERT_TRUE(Login({5111, 1003, 1004, 1004, 1004})) << log.All();
    // The wrapper keeps the answers that the latest Ask waits for. CanAsk then asks with the same
    // answers through the unwrapped function, so it doesn't disturb `last`; whether its own
    // function gets called tells whether the wait is over.
    Run("local Ask, last = Panel.Ask, nil "
        "function Panel.Ask(call, answers, button) last = answers Ask(call, answers, button) end "
        "function CanAsk() "
        "  local can = last[1] == 'GE_BEGIN_LOADSCENE' "  // nobody waits for the map, which would close all panels
        "  Ask(function() can = true end, last) return can end");
    // `choose` is a chunk that runs once the panel is open. `button` is pasted between the
    // brackets of Press, so it holds either a part alone or a part and a path, as in "panel.box,
    // 'Answers/OK'".
    struct Case {
        const char *panel, *choose, *button;
        int16_t request;
    };
    // One role goes through all rows in this order, so each row finds the bag, the gold and the
    // mails as the rows before it left them. Moving a row can change what a later one has to work
    // with.
    const Case cases[] = {
        {"UIRoleSelect", "Press(Row(panel.list, 2)) panel.name:GetComponent('InputField').text = 'Bea'", "panel.enter",
         NetMsgDef::C_CREATEROLE},
        {"UIBag", "Press(Row(panel.slots, Slot(5112)))", "panel.use", NetMsgDef::C_SWAP_ITEM},
        {"UIBag", "Press(Row(panel.slots, Slot(1003)))", "panel.sell", NetMsgDef::C_SELL_ITEM},
        {"UIBag", "Press(Row(panel.slots, Slot(5101)))", "panel.sell", NetMsgDef::C_SELL_ITEM},
        {"UIBag", "", "panel.expand", NetMsgDef::C_EXPAND_BAG},
        {"UIBag", "", "panel.sort", NetMsgDef::C_PACK_ITEM},
        {"UIMail", "", "panel.take", NetMsgDef::C_GetMailItem},
        {"UIMail", "", "panel.delete", NetMsgDef::C_DelMail},
        {"UIForge", "", "panel.smelt", NetMsgDef::C_EQUIPPOSLEVELUP},
        {"UIForge", "", "panel.cultivate", NetMsgDef::C_EquipPeiYang},
        {"UIForge", "Press(Row(panel.list, 3))", "panel.smelt", NetMsgDef::C_EquipSmelt},
        {"UIGrowth", "Press(Row(panel.list, 2))", "panel.raise", NetMsgDef::C_MagicWeaponLevelUp},
        {"UIMagicKey", "", "panel.make", NetMsgDef::C_MAKEMAGICKEY},
        {"UIMagicKey", "", "panel.polish", NetMsgDef::C_MAGICKEYSTARLEVELUP},
        {"UIRide", "", "panel.feed", NetMsgDef::C_RIDE_LEVEL_UP},
        {"UITreasure", "", "panel.shelf.node:GetChild(0).object, 'Use'", NetMsgDef::C_UseSkin},
        {"UIZhenBaoGe", "", "panel.one", NetMsgDef::C_ZhenBaoGeSpeItem},
        {"UIArena", "", "panel.more", NetMsgDef::C_ARENABUYTIMES},
        {"UIArena", "", "panel.reward", NetMsgDef::C_ARENAREWARD},
        {"UITongJi", "", "panel.go", NetMsgDef::C_AcceptTongJi},
        {"UIResLevel", "", "panel.buy", NetMsgDef::C_RESLEVEL_BUY_},
        {"UIGuild", "Panel.Part(panel.frame, 'ToggleGroup/Tab3'):GetComponent('Toggle').isOn = true",
         "Row(Panel.Part(panel.frame, 'List'), 6)", NetMsgDef::C_GUILD_PRAY},
        {"UIRevive", "", "panel.box, 'Answers/OK'", NetMsgDef::C_REVIVE},
        {"UIMap", "", "Row(panel.maps, 4)", NetMsgDef::C_TELEPORT},
        {"DungeonPanel", "", "panel.frame, 'Enter'", NetMsgDef::C_EnterPersonalBoss},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.panel) + " " + c.button);
        // Some rows send the same message, as the two sales do, so the count is compared with the
        // one before the taps and not with zero.
        const int before = server.CountRequests(c.request);
        // Waits left over from the row before are dropped first, as they could swallow this row's
        // first tap.
        Run(engine::Format("Panel.EndWaits() panel = Panel.Open('{0}')", c.panel));
        Frame();
        Run(c.choose);
        // Three taps must make one request. The event after each has the panels drawn anew, which
        // must not make the button ready again before the answer.
        for (int tap = 0; tap < 3; ++tap) {
            Run(engine::Format("Press({0}) Agree()", c.button));
            Raise(GE_PLAYER_CURRENCY);  // after which panels show all anew
        }
        EXPECT_TRUE(Wait([&] { return server.CountRequests(c.request) > before; })) << log.All();
        // A second request might still be on its way when the first one is counted, so it gets 20
        // frames to arrive before the exact count.
        for (int i = 0; i < 20; ++i) Frame(0.01f);
        EXPECT_EQ(server.CountRequests(c.request), before + 1);
        for (int i = 0; i < 50 && !Run("return CanAsk()"); ++i) Pass(0.1f);  // far less than the longest wait
        EXPECT_TRUE(Run("return CanAsk()")) << "the answer has come";
    }
}

TEST_F(PanelScriptsTest, EachTapRaisesASkillUntilTheGoldIsGone) {
    ASSERT_TRUE(Login()) << log.All();
    // Tips still appear, but the words of the latest one are kept in `told` for the checks below.
    Run("panel = Panel.Open('UISkill') skills = Orvex.PlayerData.Instance.SkillData "
        "ShowTips = Common.ShowTips Common.ShowTips = function(words) told = words ShowTips(words) end");
    Frame();
    // Earn adds, so the difference is passed, which may be negative; the role ends up with 75
    // gold.
    server.ForEachLink([](demo::GameLink& link) { link.Earn(0, 75 - link.Gained().gold); });
    ASSERT_TRUE(Wait([] { return Run("return Orvex.PlayerData.Instance.UnbindGold == 75"); }));
    // The first two raises cost 20 + 30 = 50 and leave 25 gold. The third costs 40, so 15 are
    // missing, which is the number in the tip. All five taps still reach the server, as raising a
    // skill doesn't wait for the answer before.
    Run("for tap = 1, 5 do Press(panel.raise) end");  // for 20, 30, 40
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_SKILL_LEVEL_UP) == 5; }));
    EXPECT_TRUE(Wait([] { return Run("return told == Common.GetDoc(10974, '15')"); })) << log.All();
    EXPECT_TRUE(Run("return skills:GetSkillLv(1001) == 3 and Orvex.PlayerData.Instance.UnbindGold == 25"));
}

TEST_F(PanelScriptsTest, ARefusalIsAnAnswer) {
    ASSERT_TRUE(Login()) << log.All();
    Pass(2);  // until the greetings are over, which are tips like a refusal
    // Each pair is a request and the event that would answer it if it were granted.
    for (auto [call, answer] :
         {std::pair("Orvex.BagData.Instance:SendExpandBagRequest(0, 1, 0)", "GE_BAG_SIZE"),
          {"Orvex.NetLogicGame.Instance:SendReqTreasureAddTime(1, 2)", "GE_TreasureTodayAddedTimer"}}) {
        // Only the numbered places are filled in; the outer braces stay and make the Lua table of
        // answers. CanAsk is defined first, so it can be called as soon as the request is out.
        Run(
            engine::Format("function CanAsk() local can = false Panel.Ask(function() can = true end, {'{1}'}) "
                           "return can end Panel.Ask(function() {0} end, {'{1}'})",
                           call, answer));
        // The wait has to be seen before its end is: otherwise the check below would also pass for
        // a request that nobody waited for.
        EXPECT_FALSE(Run("return CanAsk()")) << call;
        for (int i = 0; i < 50 && !Run("return CanAsk()"); ++i) Pass(0.1f);  // far less than the longest wait
        EXPECT_TRUE(Run("return CanAsk()")) << call;
    }
}

TEST_F(PanelScriptsTest, TapsWaitUntilTheRoleHasRisenInRank) {
    ASSERT_TRUE(Login()) << log.All();
    Run("panel = Panel.Open('UIGrowth')");
    Frame();
    server.Misbehave({.silent = true});
    // The event makes the client send the request for the next rank. The same event also counts as
    // an answer, yet the wait that begins with this request must outlast it, as the Ask below
    // shows.
    Run("Orvex.PlayerData.Instance.mTitleMgr.SendType = 1 "  // the vitality was put in
        "Common.Raise('GE_CC_PlayerTitleUpdate', {intParameter = 2, msgParameter = Orvex.MsgData_sGuanZhiLevelUp()})");
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_GuanZhiLevelUp) == 1; }));
    Run("isFree = false Panel.Ask(function() isFree = true end, {'GE_CC_PlayerTitleUpdate'})");
    EXPECT_FALSE(Run("return isFree"));
}

TEST_F(PanelScriptsTest, AButtonRestsUntilNoAnswerCanCome) {
    ASSERT_TRUE(Login()) << log.All();
    Run("panel = Panel.Open('UIBag') function IsOn() return panel.sort:GetComponent('Button').enabled end");
    Frame();
    server.Misbehave({.silent = true});
    struct Case {
        const char* what;
        std::function<void()> happens;
    };
    // Four ways for a wait to end although the silent server never answers.
    const Case cases[] = {
        {"a refusal", [] { Run("Common.ShowTips('No.')"); }},
        {"a new link", [] { Raise(GE_OBJ_CLEAR); }},
        {"the next role", [] { Raise(GE_CLEANUP_USER_DATA); }},
        {"nothing",
         [this] {
             // Sixteen seconds in frames of one second, which is past the longest wait.
             for (int i = 0; i < 16; ++i) Frame(1);
         }},
    };
    int asked = 0;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        Run("Press(panel.sort)");
        EXPECT_TRUE(Run("return IsOn()")) << "an answer that comes soon is none to look at";
        Pass(0.5f);
        // The panel is opened anew and told to enable its button while the request is still open.
        // The wait must hold all the same, so the press that follows asks nothing.
        Run("Orvex.MainPanelMgr.Instance:Close('UIBag') Panel.Open('UIBag') Panel.Enable(panel.sort, nil, true)");
        EXPECT_TRUE(Run("Press(panel.sort) return not IsOn()")) << "whatever becomes of the panel";
        c.happens();
        EXPECT_TRUE(Run("return IsOn()"));
        // Two presses were made in this round, but only the first may have reached the server.
        EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_PACK_ITEM) == asked + 1; }));
        ++asked;
    }
    // The Ask in the middle waits for another event, so it runs at once and shows its tip while
    // the sort request is open. That tip must not free the sort button, so its second press sends
    // nothing.
    Run("Press(panel.sort) Panel.Ask(function() Common.ShowTips('You lack gold.') end, {'GE_BAG_SIZE'}) "
        "Press(panel.sort)");
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_PACK_ITEM) > asked; }));
    for (int i = 0; i < 20; ++i) Frame(0.01f);
    EXPECT_EQ(server.CountRequests(NetMsgDef::C_PACK_ITEM), asked + 1) << "what another button says answers nothing";
}

TEST_F(PanelScriptsTest, WhatTheServerDidWhenTheLinkWasLostIsShownWithTheNextOne) {
    ASSERT_TRUE(Login({5101, 1003})) << log.All();
    // The request to raise the skill goes last, since LoseAnswers waits for it. Slot(1003) - 1
    // turns the row back into a bag position, and `gold` is kept as a global to be compared after
    // the new link.
    ASSERT_TRUE(
        LoseAnswers("Orvex.NetLogicGame.Instance:SendReqDelMail {3} "
                    "gold = Orvex.PlayerData.Instance.UnbindGold Orvex.BagData.SendSellItemRequest(0, Slot(1003) - 1)"
                    "Orvex.PlayerData.Instance.SkillData.SendLevelUpRequest(1001)",
                    NetMsgDef::C_SKILL_LEVEL_UP));
    EXPECT_TRUE(Wait([] { return Run("return Orvex.PlayerData.Instance.SkillData:GetSkillLv(1001) == 2"); }));
    EXPECT_TRUE(Run("return not Slot(1003)")) << "else the next sale takes something else";
    EXPECT_TRUE(Run("return Orvex.PlayerData.Instance.UnbindGold ~= gold"));
    EXPECT_TRUE(Wait([] { return Run("return #Orvex.PlayerData.Instance.MailDataMgr:GetMail() == 2"); }))
        << "one was deleted";
    // The server tells of the coat again with the new link. If its attributes were added to those
    // already known, there would be 12 instead of 6.
    EXPECT_TRUE(
        Run("return #Orvex.PlayerData.Instance.EquipMgr:EquipAttrInfo("
            "ModelManager.BagDataModel:GetItemInfo(0, Slot(5101) - 1).UID).NewSuperitems == 6"))
        << "told again, attributes don't count twice";
}

TEST_F(PanelScriptsTest, WhatWasPaidAsTheLinkFellSilentIsThereWithTheNextOne) {
    ASSERT_TRUE(Login()) << log.All();
    // `buy` is a Lua statement, and `count` a Lua expression that must be greater once the
    // purchase is known.
    struct Purchase {
        std::string buy, count;
    };
    const Purchase all[] = {
        {"Orvex.BagData.Instance:SendExpandBagRequest(0, 45, 0)", "Orvex.BagData.Instance:GetBagInfo(0).Size"},
        {"Orvex.ResLevelData.Instance.SendBuyNumberRequest(1)", "Orvex.ResLevelData.Instance:GetChapterBuyNumber(1)"},
        {"Orvex.NetLogicGame.Instance:SendReqTreasureAddTime(1, 1)", "Orvex.TreasureFuBenDataMgr.Instance.addedTimer"},
        {"Role.GuildData.SendPrayOPRequest(1)", "Role.GuildData.PrayState[1]"},
        {"Orvex.ArenaMgr.Instance.SendReqBuyTimes()", "Orvex.ArenaMgr.Instance.MeArenaInfo.MaxChallengeTimes"},
    };
    // One of the counts reads a field of MeArenaInfo, which would be an error in Lua while that is
    // still nil.
    ASSERT_TRUE(Wait([] { return Run("return Orvex.ArenaMgr.Instance.MeArenaInfo ~= nil"); }));
    std::string buyAll = "before = {} ";
    // Each count is read just before its own purchase, all in one chunk. The arena's purchase must
    // stay the last row, as LoseAnswers waits for its message.
    for (const Purchase& one : all) buyAll += "before[#before + 1] = " + one.count + " " + one.buy + " ";
    ASSERT_TRUE(LoseAnswers(buyAll, NetMsgDef::C_ARENABUYTIMES));
    for (const Purchase& one : all) {
        EXPECT_TRUE(Wait([&] { return Run("return " + one.count + " > before[1]"); })) << one.buy;
        // Taking the first value off keeps before[1] in step with the row the loop is at.
        Run("table.remove(before, 1)");
    }
}

TEST_F(PanelScriptsTest, AQuestionEndsWithTheLinkUnlessItHasOneAnswer) {
    ASSERT_TRUE(Arrives([&] { return Login(); })) << log.All();
    for (const std::string no : {"", "No"}) {
        Run(engine::Format("Common.ShowTipDlg('', '', nil, nil, 'Yes', '{0}')", no));
        Pass(1);
        EXPECT_TRUE(Run("return Question()"));
        net->disconnect();
        Pass(1);
        // A question without a second label has to survive the lost link, while one that could be
        // refused has to go.
        EXPECT_EQ(Run("return Question()"), no.empty());
        // Clears away a question that is still there, so that the next round begins without one,
        // and with a link again.
        Run("Agree()");
        ASSERT_TRUE(Connect());
    }
}

TEST_F(PanelScriptsTest, StaminaCostsMoreThanItsSweepsBring) {
    // Buying 40 stamina and spending it on sweeps must not pay for itself, or gold could be made
    // without end. A layer that gives 100 gold for 10 stamina would bring 400 for 40, so the price
    // would have to be above 400.
    EXPECT_TRUE(
        Run("local bought = 40 for _, layer in pairs(t_secretdupl) do "
            "if layer.gold / layer.tili * bought >= t_constsbyname.staminaPrice.val1 then return false end end "
            "return true"));
}

TEST_F(PanelScriptsTest, WhoCannotPayForAGuildsBonusIsTold) {
    ASSERT_TRUE(Login()) << log.All();
    Run("ShowTips = Common.ShowTips Common.ShowTips = function(words) told = words ShowTips(words) end "
        "Orvex.PlayerData.Instance.GuildData.SendAidBapRequest()");
    EXPECT_TRUE(Wait([] { return Run("return told == t_sysnotice[5].text"); }));
}

TEST_F(PanelScriptsTest, ARowThatIsShownAgainIsStillClickedOnce) {
    // The same part is given a handler three times, as happens when a row is filled anew. Handlers
    // that piled up would make one press count 3.
    Run("panel = Panel.Open('UIBag') clicks = 0 part = panel.worn.node:GetChild(0).object "
        "for i = 1, 3 do Panel.OnlyClick(part, nil, function() clicks = clicks + 1 end) end Press(part)");
    EXPECT_TRUE(Run("return clicks == 1"));
}

TEST_F(PanelScriptsTest, NamesStayOnTheMap) {
    ASSERT_TRUE(Login()) << log.All();
    Run("panel = Panel.Open('UIMap') ground, names = panel.ground.node.size.x, panel.names.node");
    // Without names the loop below would have nothing to object to, so their number is checked
    // first.
    EXPECT_TRUE(Run("return names.childCount > 5"));
    // A name is centred on its x, so it needs half its width to either side: on ground 600 wide, a
    // name of 80 has to lie between 40 and 560.
    EXPECT_TRUE(Run(
        "for i = 0, names.childCount - 1 do local name = names:GetChild(i) "
        "local half = name.object:GetComponent('Text').preferredWidth / 2 "
        "local x = name.anchoredPosition.x if x < half or x > ground - half then return false end end return true"));
}

TEST_F(PanelScriptsTest, SellingAsksForWhatCannotBeHadAgain) {
    constexpr int coat = 5101, tooth = 1003, feather = 1005;
    ASSERT_TRUE(Login({coat, tooth, feather})) << log.All();
    for (auto [item, asks] : {std::pair(coat, true), {feather, true}, {tooth, false}}) {
        Run("panel = Panel.Open('UIBag')");
        Frame();
        Run(engine::Format("Press(Row(panel.slots, Slot({0}))) Press(panel.sell)", item));
        EXPECT_EQ(Run("return Question()"), asks) << item;
        // Closes the question without an answer, so the coat and the feather are not sold.
        Run("Orvex.MainPanelMgr.Instance:Close('UICommonTk')");
    }
    // Only the tooth was sold without a question, hence a single request.
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_SELL_ITEM) == 1; }));
}

TEST_F(PanelScriptsTest, AListStaysWhereItIsAndTheNextMailIsChosen) {
    ASSERT_TRUE(Login()) << log.All();
    MsgData_sGetMailResult all;
    // The ids run from 1001 to 1100 and the times fall as they rise, so with the newest on top row
    // 98 holds mail 1098.
    for (int i = 1; i <= 100; ++i) {
        MsgData_sMailVo& mail = all.items.emplace_back();
        mail.id = i + 1000;
        mail.read = 1;
        mail.sendTime = -i;
        mail.mailTxtId = 3;
    }
    all.count = 100;
    Run("Orvex.PlayerData.Instance.MailDataMgr:ReSet() panel = Panel.Open('UIMail') "
        "content = Panel.Part(panel.list, 'Viewport/Content').node "
        "function Place() return content.anchoredPosition.y end");
    server.Send(NetMsgDef::S_GetMailResult, all);
    ASSERT_TRUE(Wait([] { return Run("return content.size.y > 4000"); }));
    std::atomic<int64_t> last = 0;
    // Takes over the deletion, as the server itself didn't hand out these mails, and confirms
    // whichever id was asked for.
    server.On(NetMsgDef::C_DelMail, [&last](demo::GameLink& link, const demo::Request& request) {
        MsgData_sDelMail reply;
        reply.count = 1;
        reply.items.emplace_back().id = last = demo::Unpacked<MsgData_cDelMail>(request).items.at(0).id;
        link.Send(NetMsgDef::S_DelMail, reply);
    });
    // Gives the id that the server was asked to delete. It is stored before the reply goes out, so
    // it is there once the client's list has become shorter.
    auto deleted = [&] {
        const size_t count = MailDataMgr::Instance().GetMail().size();
        Run("Press(panel.delete)");
        EXPECT_TRUE(Wait([&] { return MailDataMgr::Instance().GetMail().size() < count; }));
        return last.load();
    };
    Run("panel.list:GetComponent('ScrollView').normalizedPosition = {x = 0, y = 0}");
    Frame();
    Run("place = Place() Press(Row(panel.list, 98))");
    EXPECT_EQ(deleted(), 1098);
    // A list that jumped back to its top would be off by far more than 100, as its content is over
    // 4000 high.
    EXPECT_TRUE(Run("return Place() > place - 100")) << "the end has come nearer by one row";
    EXPECT_TRUE(Run("return Row(panel.list, 99).active")) << "what is in sight there is shown";
    EXPECT_EQ(deleted(), 1099);
    EXPECT_EQ(deleted(), 1100);
    // After 1098 the choice moves on to 1099 and 1100. Then nothing is left behind it, so it falls
    // back to the mail before, which is 1097.
    EXPECT_EQ(deleted(), 1097) << "behind the last one there is none";
}

TEST_F(PanelScriptsTest, AMailOffersWhatFoundNoRoom) {
    ASSERT_TRUE(Login()) << log.All();
    server.ForEachLink([&](demo::GameLink& link) {
        // Give returns false once the bag has no room left, and that ends the loop.
        while (server.Give(link, 5111, 1)) {
        }
    });
    Run(R"(
        panel = Panel.Open('UIMail')
        function Offers()
            local slots, count = Panel.Part(panel.page, 'Items').node, 0
            for i = 0, slots.childCount - 1 do count = count + (slots:GetChild(i).object.active and 1 or 0) end
            return count
        end)");
    Frame();
    Run("Press(Row(panel.list, 2))");
    ASSERT_TRUE(Wait([] { return Run("return Offers() == 2"); }));
    // Even a full bag takes what can be added to a stack it already holds, so one of the two items
    // is taken and the mail goes on offering the other.
    Run("Press(panel.take)");
    EXPECT_TRUE(Wait([] { return Run("return Offers() == 1"); })) << "the small potions lie with the others";
}

TEST_F(PanelScriptsTest, LargeNumbersLoseNoMoreThanAMillion) {
    // The first part is pasted in as Lua, so it may be a sum or bring a second argument. Numbers
    // are cut and not rounded up: 999999999 is cut to whole ten thousands and gives 999990 k, and
    // 1999999700 gives 1999 m. With `true` the m begins earlier, as 10000000 is already 10 m.
    for (auto [number, words] : {std::pair("999999", "999,999"),
                                 {"1000000", "1000 k"},
                                 {"999999999", "999990 k"},
                                 {"2000000000 - 300", "1999 m"},
                                 {"2001000000", "2001 m"},
                                 {"99999, true", "99,999"},
                                 {"2000000, true", "2000 k"},
                                 {"10000000, true", "10 m"}})
        EXPECT_TRUE(Run(engine::Format("return Panel.ShortNumber({0}) == '{1}'", number, words))) << number;
}

TEST_F(PanelScriptsTest, ANewRoleNeedsAFittingNameAndAnAnswer) {
    ASSERT_TRUE(Login()) << log.All();
    const int before = server.CountRequests(NetMsgDef::C_CREATEROLE);
    Raise(GE_BEGIN_LOADSCENE_CREATE_ROLE);
    Run("panel = Panel.Open('UIRoleSelect')");
    Frame();
    // Eleven of these characters are refused before anything is sent and ten are accepted. In
    // UTF-8 each takes three bytes, so the name that fits is 30 bytes long.
    Run("Press(Row(panel.list, 2)) field = panel.name:GetComponent('InputField') "
        "ShowTips = Common.ShowTips Common.ShowTips = function(words) told = words ShowTips(words) end "
        "field.text = ('木'):rep(11) Press(panel.enter)");
    EXPECT_TRUE(Run("return told == Common.GetDoc(10325)"));
    server.Misbehave({.silent = true});
    Run("field.text = ('木'):rep(10) Press(panel.enter)");
    EXPECT_TRUE(Wait([&] { return server.CountRequests(NetMsgDef::C_CREATEROLE) == before + 1; }));
    // No answer comes within these sixteen seconds, so the panel has to give up waiting and ask
    // the player.
    for (int i = 0; i < 16; ++i) Frame(1);
    EXPECT_TRUE(Run("return Question()")) << "a server that hangs leads back to the login";
}
