/*
 * Runs the shipped settings, scripts and tables through the client's own managers and checks that
 * they load without errors and agree with each other. A TEST_P here runs twice, on the plain files
 * and on a scrambled copy that the fixture's constructor writes before the test body asks a
 * manager for anything. The bodies start LuaMgr before they look at tables, since the rows are
 * reached through Lua. The consistency tests let a Lua snippet gather what is wrong into a string
 * and compare it with the empty one, so a failure prints the faulty rows themselves. The dialog
 * tests drive real panels, and one of them also needs a demo server to talk to.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <regex>
#include <set>

#include "client/assets/settings/UpSetting.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/Keys.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/settings/SettingMgr.h"
#include "client/net/NetMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UITips.h"
#include "demo/GameServer.h"
#include "engine/text/Format.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// The shipped settings, scripts and tables, as they are or as a release scrambles them.
class ContentTest : public testing::TestWithParam<bool>, public ClientWorld {
protected:
    // The parameter is read here rather than in each test, so the files are already replaced when
    // the body creates the first manager.
    ContentTest() {
        if (GetParam()) Scramble();
    }

    // Writes a copy of the content in which each byte of scripts and data is XORed with one key
    // byte. The given settings are appended to CommonSetting.txt, and as the later of two equal
    // keys wins there, they override the shipped lines.
    void Scramble(const std::string& settings = "IS_Lua = 1") {
        // Only the lowest byte of the key takes part. XOR with the same byte a second time gives
        // the old text back, so one key serves both directions.
        auto key = static_cast<char>(Keys::Read("content/keys").luaKey);
        for (const std::string& file : engine::files::List("content")) {
            bool isScript = file.starts_with("Lua/"), isText = isScript || file.starts_with("Data/");
            // Files under UI/ are copied unchanged, files under Lua/ and Data/ are scrambled, and
            // the rest is skipped.
            if (!isText && !file.starts_with("UI/")) continue;
            std::string text = engine::files::ReadText("content/" + file).value();
            if (!isText) {
                Put(file, text);
                continue;
            }
            // The line break in front keeps the first added setting from running into a last line
            // that has none. It has to be added before the XOR, or the addition would be
            // unreadable after decoding.
            if (file == "Data/CommonSetting.txt") text += "\n" + settings;
            for (char& c : text) c = static_cast<char>(c ^ key);
            // Scripts move as well as change: Lua/Text/English.lua is written to
            // Bin/Lua/Text/English.lua, while data files keep their path.
            Put(isScript ? "Bin/" + file : file, text);
        }
        std::string keys = engine::files::ReadText("content/keys").value();
        // 14 is the length of "textEncode = 0". If the keys file spells this line differently,
        // find returns npos and replace throws, so the test can't go on with the switch still off.
        keys.replace(keys.find("textEncode = 0"), 14, "textEncode = 1");
        Put("keys", keys);
    }
};

}  // namespace

// The expected values are literals shared by both runs, so a difference between the plain and the
// scrambled form shows up as a failure of one of them.
TEST_P(ContentTest, TheSameAnswersInBothForms) {
    LuaMgr::Instance();
    // GameDBMgr is a component, and GameDBMgr::instance() below finds the one added here.
    engine::SceneObject::Create("db").Add<GameDBMgr>();
    // Without its first letter the pattern matches both "Error" and "error".
    EXPECT_EQ(log.Count({"rror"}), 0) << log.All();

    EXPECT_EQ(UpSetting::Instance().GetStringValue("resversion"), "1.0.0");
    EXPECT_EQ(CommonSetting::Instance().GetFloatValue("HEART_BEAT_GAP"), 5);
    EXPECT_EQ(LocalizeDocument::GetDoc(1304, "12"), "You need level 12 for this.");
    // The parameters come in one string and are split at '&': "Mei&7" fills two places of the
    // text.
    EXPECT_EQ(LocalizeDocument::GetDoc(1410, "Mei&7"), "Mei · 7");
    // Without parameters GetDoc returns the text with its placeholder still in it, ready for
    // engine::Format.
    EXPECT_EQ(engine::Format(LocalizeDocument::GetDoc(1304), 12), "You need level 12 for this.");
    EXPECT_GT(SettingMgr::Instance().ActorDisplayNum(), 0);

    ConfigDataMgr& config = ConfigDataMgr::Instance();
    EXPECT_EQ(config.BagItem().GetItemName(1001), "Small potion");
    EXPECT_EQ(config.BagItem().GetOpenNeedTime(0, 40), 30 * 60);
    EXPECT_EQ(config.Shop().GetShopIDFromItem(1001), 1);
    EXPECT_EQ(config.Common().GetCampRelation(1, 2), 2);
    EXPECT_EQ(config.Ride().GetRideSkin(1, false), "Models/Horse");
    EXPECT_EQ(config.Ride().AutoMountDistance(), 20);
    EXPECT_EQ(config.Consts().GetValue<float>(427, "fval"), 1.5f);
    EXPECT_EQ(config.Guild().GetTitleName(5), "Leader");
    EXPECT_EQ(config.Task().GetMainConfig(2).Get<std::string>("name"), "Wolves at the fence");
    EXPECT_EQ(LuaDataConfig::Instance().GetRowData("t_title", 2).Get<std::string>("name"), "Wolf hunter");

    GameDBMgr& db = *GameDBMgr::instance();
    EXPECT_EQ(db.GetSkillClassDisplayDesc(1002)->prepareStageDataList.size(), 1u);
    EXPECT_EQ(db.GetComposeSkillDesc(1001, 1001)->composeSkillID, 3000002);
    EXPECT_EQ(db.GetChangeSkillID(1001, 1), 1003);
    EXPECT_EQ(db.GetSkillBehitDisplayDesc(2, 1)->behitType, BT_HITBACK);
    // An ASSERT, because the next two lines follow the pointer and would crash on null.
    ASSERT_TRUE(db.GetPortalConfigInfo(1001));
    EXPECT_EQ(db.GetPortalConfigInfo(1001)->entityList.at(0).configID, 40001);
    EXPECT_EQ(db.GetPortalConfigInfo(1001)->entityList.at(0).position.z, 20);
    EXPECT_EQ(db.GetEnityConfigInfo(1001)->size(), 6u);
    // GetWayPoints has no map parameter and answers for the map loaded last, so loading comes
    // first.
    db.loadWayPoints(1001);
    EXPECT_EQ(db.GetWayPoints().size(), 3u);
}

// Bool() yields false and then true. The lambda turns them into the suffixes Plain and Scrambled
// in the names of the tests.
INSTANTIATE_TEST_SUITE_P(Forms, ContentTest, testing::Bool(),
                         [](const auto& form) { return form.param ? "Scrambled" : "Plain"; });

TEST_P(ContentTest, QuestionsAreShownAndAnswered) {
    LuaMgr::Instance();
    Program::NameLayers();
    auto panels = MainPanelMgr::Instance();
    panels->InitBase();
    std::string answers;
    // Each answer is a pair of an object and a callback. The callbacks only append a word, so the
    // string at the end shows which ran, how often and in what order.
    auto ask = [&](const std::string& cancel) {
        UITips::ShowTipsDialog("Notice", "Leave?", "Yes",
                               {&world.Module<engine::Resources>(), [&] { answers += "yes "; }}, cancel,
                               {&world.Module<engine::Resources>(), [&] { answers += "no "; }});
    };
    // Looks the part up anew at each call, which needs the dialog to exist already. So the first
    // ask has to come before the first part.
    auto part = [&](const std::string& path) -> engine::SceneObject& {
        return panels->GetDialog("UICommonTk")->GetNode().FindChild("Frame/" + path)->Owner();
    };
    // Calls the handler directly and so passes by the CanvasGroup. That is why the blocking of
    // touches is checked separately below.
    auto press = [&](const std::string& button) { part("Answers/" + button).Get<engine::Button>()->onClick(); };
    ask("No");
    ASSERT_TRUE(panels->IsShow("UICommonTk")) << log.All();
    EXPECT_FALSE(part("Answers").Get<engine::CanvasGroup>()->blocksRaycasts) << "the end of a double tap is no answer";
    Pass(0.5f);
    EXPECT_TRUE(part("Answers").Get<engine::CanvasGroup>()->blocksRaycasts);
    EXPECT_EQ(part("Message").Get<engine::Text>()->text, "Leave?");
    press("Cancel");
    EXPECT_FALSE(panels->IsShow("UICommonTk"));
    // An empty caption for the second answer leaves a dialog with one button.
    ask("");
    EXPECT_FALSE(part("Answers/Cancel").IsActive());
    press("OK");
    EXPECT_EQ(answers, "no yes ");

    UITips::ShowTips("first");
    UITips::ShowTips("second");
    Frame();
    // The second tip takes the place of the first at once instead of waiting behind it.
    EXPECT_EQ(world.Find("TipLine(Clone)/Box/Label")->Get<engine::Text>()->text, "second");
    Pass(3);
    EXPECT_EQ(world.Find("TipLine(Clone)"), nullptr);
    EXPECT_EQ(log.Count({"rror"}), 0) << log.All();
}

// Hiding the dialogs or losing the connection must not lose a question. It comes back when the
// main panel opens or the connection is restored, until an answer has really reached the server.
TEST_P(ContentTest, AQuestionOfAnotherPlayerIsAskedUntilItIsAnswered) {
    LuaMgr::Instance();
    Program::NameLayers();
    auto panels = MainPanelMgr::Instance();
    panels->InitBase();
    demo::GameServer server;
    auto net = CoreEntry::netMgr();
    auto connect = [&] {
        net->connect(NetMgr::game, "127.0.0.1", server.Port());
        return WaitUntil([&] { return net->IsNetConnectted(); });
    };
    auto part = [&](const std::string& path) -> engine::SceneObject& {
        return panels->GetDialog("UICommonTk")->GetNode().FindChild("Frame/" + path)->Owner();
    };
    // Returns an empty string while no dialog is shown, so a single comparison tells both whether
    // something is asked and what.
    auto asked = [&] {
        return panels->IsShow("UICommonTk") ? part("Message").Get<engine::Text>()->text : std::string();
    };
    auto agree = [&] { part("Answers/OK").Get<engine::Button>()->onClick(); };
    const std::string first = "Ann invites you to the guild Wolf & Co. Join?",
                      second = "Bo wants to be your friend. Agree?";
    ASSERT_TRUE(connect());
    // The string is split at the comma into the player and the guild. The '&' in the guild's name
    // must survive, although it separates parameters elsewhere.
    LuaMgr::DoString("Common.Raise('GE_GUILD_BE_INVITED', {longParameter = 7, stringParameter = 'Ann,Wolf & Co'})");
    // A question is a function that returns the number of its text, the parameters and what to do
    // on agreement, or nothing once it is settled. Here agreeing sets isFriend, which ends the
    // question. It is added while the first one is open and must not push that aside.
    LuaMgr::DoString(
        "table.insert(Community.questions, function() "
        "  if not isFriend then return 10318, {'Bo'}, function() isFriend = true end end end) Community.Ask()");
    EXPECT_EQ(asked(), first) << log.All();
    panels->HideAllDialog();
    EXPECT_EQ(asked(), "");
    LuaMgr::DoString("Common.Raise('GE_UI_OPEN', {stringParameter = 'UIMain'})");
    EXPECT_EQ(asked(), first);

    // Agreeing while disconnected closes the dialog but settles nothing, so the same question is
    // asked again after the reconnect.
    net->disconnect();
    agree();
    EXPECT_EQ(asked(), "") << "nobody would hear the answer";
    ASSERT_TRUE(connect());
    LuaMgr::DoString("Common.ReconnectSwitchLine()");
    EXPECT_EQ(asked(), first);
    agree();
    // Exactly one reply arrives: the one given offline was neither sent nor kept for later.
    EXPECT_TRUE(WaitUntil([&] { return server.CountRequests(NetMsgDef::C_GUILD_INVITE_RES) == 1; }));
    EXPECT_EQ(asked(), second);
    agree();
    EXPECT_EQ(asked(), "");
}

TEST_P(ContentTest, BothLanguagesHaveTheSameTexts) {
    LuaMgr::Instance();
    // Compares the numbers in both directions, since one loop alone would overlook texts that only
    // the other language has. The result lists the numbers without a partner.
    auto missing = LuaMgr::DoString(
        "local a, b, missing = require 'Lua/Text/English', require 'Lua/Text/Chinese', '' "
        "for id in pairs(a) do if not b[id] then missing = missing .. id .. ' ' end end "
        "for id in pairs(b) do if not a[id] then missing = missing .. id .. ' ' end end return missing");
    EXPECT_EQ(missing.at(0).As<std::string>(), "");
}

// A script goes on quietly with the later one.
TEST(TextNumbersTest, EachTextHasOneOfItsOwn) {
    for (const char* language : {"English", "Chinese"}) {
        const std::string text = engine::files::ReadText(engine::Format("content/Lua/Text/{0}.lua", language)).value();
        // Finds the numbers at the start of a line in the source text. A loaded Lua table could
        // not show a repeated number, because it holds just the later text.
        const std::regex row(R"(\n *\[(\d+)\] =)");
        std::set<std::string> known;
        for (std::sregex_iterator it(text.begin(), text.end(), row), end; it != end; ++it)
            EXPECT_TRUE(known.insert((*it)[1]).second) << language << " has two texts " << (*it)[1];
        // Guards the pattern itself: if the layout of the files changed and nothing matched, no
        // repetition could be found either.
        EXPECT_GT(known.size(), 500u);
    }
}

TEST_P(ContentTest, InChineseTheTablesSpeakChinese) {
    if (GetParam()) return;  // once is enough
    // The plain run is the one that gets here, and its constructor has not scrambled anything, so
    // this call is free to choose its own settings.
    Scramble("IS_Lua = 1\nLanguage = Chinese");
    LuaMgr::Instance();
    EXPECT_EQ(ConfigDataMgr::Instance().BagItem().GetItemName(1001), "小药水");
    // Collects the Chinese side of ChineseNames as a set and reports the words of the tables that
    // are not in it, each with its place. The callback returns the words as it got them, so
    // nothing is changed by looking.
    auto missing = LuaMgr::DoString(
        "local known, missing = {}, '' "
        "for _, words in pairs(require 'Lua/Text/ChineseNames') do known[words] = true end "
        "Translate.Each(function(words, place) "
        "  if not known[words] then missing = missing .. ('\\n%s: %s'):format(place, words) end return words end) "
        "return missing");
    EXPECT_EQ(missing.at(0).As<std::string>(), "")
        << "Add a line for each to content/Lua/Text/ChineseNames.lua: the words as they stand in the table, and the "
           "same in Chinese, ['Wolf tooth'] = '狼牙',";
}

TEST_P(ContentTest, RowsReferToRowsThatExist) {
    LuaMgr::Instance();
    engine::SceneObject::Create("db").Add<GameDBMgr>();
    // An empty or zero reference counts as none; others must exist in the target table. A column
    // that no row has is reported too, so a misspelled column name can't pass unnoticed. For
    // quests the kind selects the table of the goal: 1 for t_npc, 2 for t_monster, 4 for
    // t_collection. A further kind needs an entry in goals, as indexing the missing one raises a
    // Lua error.
    auto wrong = LuaMgr::DoString(
        "local wrong = {} "
        "local function check(name, column, target) local isKnown = false "
        "  for id, row in pairs(_G[name]) do local to = row[column] isKnown = isKnown or to ~= nil "
        "    if to and to ~= 0 and not _G[target][tonumber(to)] then "
        "      wrong[#wrong + 1] = name .. '[' .. id .. '].' .. column end end "
        "  if not isKnown then wrong[#wrong + 1] = 'No row of ' .. name .. ' has ' .. column end end "
        "check('t_monster', 'modelId', 't_model') check('t_monster', 'default_skill_id', 't_skill') "
        "check('t_collection', 'modelId', 't_model') check('t_npc', 'look', 't_model') "
        "check('t_playerinfo', 'model', 't_model') check('t_playerinfo', 'dress', 't_equip') check('t_playerinfo', "
        "'arm', 't_equip') "
        "check('t_skill', 'effect_1', 't_effect') check('t_skill', 'skill_action', 't_skillaction') "
        "check('t_maintask', 'npc', 't_npc') check('t_maintask', 'finishNpc', 't_npc') check('t_horse', 'model1', "
        "'t_model') check('t_maintask', 'next', 't_maintask') check('t_shenbing', 'model', 't_model') "
        "check('t_huoyue', 'monster', 't_monster') check('t_guanzhi', 'next_id', 't_guanzhi') "
        "for id, row in pairs(t_maintask) do local goals = {t_npc, t_monster, [4] = t_collection} "
        "  if not goals[row.kind][Quests.Goal(row)] then wrong[#wrong + 1] = 'goal of quest ' .. id end end "
        "return table.concat(wrong, ' ')");
    EXPECT_EQ(wrong.at(0).As<std::string>(), "");
    engine::lua::Table(LuaMgr::GetLuaEnv()->Find("t_skill")).ForEach([](auto&, const engine::lua::Value& row) {
        int display = ConfigRow(row).Get<int>("skillDisplayID");
        EXPECT_TRUE(GameDBMgr::instance()->GetSkillClassDisplayDesc(display)) << display;
    });
    // Indexed by the type of the set, so the order must follow the values of the enum.
    const char* tables[] = {"t_monster", "t_npc", "t_collection", "t_portal"};
    for (auto& set : *GameDBMgr::instance()->GetEnityConfigInfo(1001)) {
        // Types from ECT_BIRTH on have no table in the list above, and without this check the
        // index would run past its end.
        if (set.type >= ECT_BIRTH) continue;
        for (auto& entity : set.entityList)
            EXPECT_TRUE(LuaDataConfig::Instance().GetRowData(tables[set.type], entity.configID)) << entity.configID;
    }
}

TEST_P(ContentTest, EachSkillButtonHasSomethingToLearn) {
    LuaMgr::Instance();
    // Sorts and joins the button numbers of each profession, so skills on the buttons 3, 5, 2 and
    // 4 give "2345". A button without a skill would give a shorter string, one with two skills a
    // digit twice.
    auto buttons = LuaMgr::DoString(
        "local all = {} "
        "for job, skills in ipairs(ConfigData.SkillConfig.SkillList) do local its = {} "
        "  for i, skill in ipairs(skills) do its[i] = t_skillgroup[skill.group_id].bindSkillButtonID end "
        "  table.sort(its) all[job] = table.concat(its) end return all");
    EXPECT_EQ(buttons.at(0).As<std::vector<std::string>>(), (std::vector<std::string>(4, "2345")))
        << "by t_skillgroup, for each profession";
}

TEST_P(ContentTest, RowsNameFilesThatExist) {
    LuaMgr::Instance();
    // Appending nil does nothing in Lua, so rows without a model or sound file add no path. Of a
    // map's res only the part after the last slash is kept and looked for under Scenes/.
    auto paths = LuaMgr::DoString(
        "local paths = {} "
        "for _, row in pairs(t_model) do paths[#paths + 1] = row.skl end "
        "for _, row in pairs(t_audio) do paths[#paths + 1] = row.fileName_0 end "
        "for _, row in pairs(t_map) do paths[#paths + 1] = 'Scenes/' .. row.res:match('[^/]*$') end return paths");
    auto files = engine::files::List("content");
    // The tables name files without an extension. The added dot demands the whole name:
    // Models/Horse is not satisfied by a file Models/Horse2 with some extension.
    for (const std::string& path : paths.at(0).As<std::vector<std::string>>())
        EXPECT_TRUE(std::any_of(files.begin(), files.end(), [&](auto& file) { return file.starts_with(path + "."); }))
            << path;
}
