/*
 * Feeds small Lua tables to the client's configuration getters and compares what comes back as C++
 * values. A test writes globals through the fixture's script environment, then asks the managers
 * reached from ConfigDataMgr, or row types made straight from a ConfigRow. The order of writing
 * and asking is part of what is tested: some getters keep the outcome of their first call, others
 * look again. The remaining checks cover conversion of loosely written numbers, fallbacks between
 * tables, and the split between an empty result and a ScriptError.
 */
#include <gtest/gtest.h>

#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/SkillDataConfig.h"
#include "engine/ui/Text.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

// ClientWorld is a base and scripts a member, so the world is built before the Lua environment and
// outlives it.
class TablesTest : public testing::Test, public ClientWorld {
protected:
    void Run(const std::string& text) { scripts.Run(text, "@test"); }
    ConfigDataMgr& Config() { return ConfigDataMgr::Instance(); }
    engine::lua::Environment scripts;
};

}  // namespace

TEST_F(TablesTest, LateGettersAreFoundOnceTheyExistAndEarlyOnesAreNot) {
    EXPECT_FALSE(LuaDataConfig::Instance().GetRowData("t_title", 5));
    // This early question matters for the later one: it is asked while TaskConfig does not exist,
    // and its failure is remembered.
    EXPECT_FALSE(Config().Task().GetMainConfig(1));
    EXPECT_EQ(&Config().Common(), &Config().Common());
    Run("t_title = {[5] = {name = 'Hunter'}} ConfigData = {"
        "CommonConfig = {GetCommonCfg = function(name, id) return _G[name][id] end},"
        "TaskConfig = {GetMainTask = function(id) return {id = id} end}}");
    EXPECT_EQ(LuaDataConfig::Instance().GetRowData("t_title", 5).Get<std::string>("name"), "Hunter");
    // The table exists but has no key 6, so Lua returns nil and the row is empty. A missing table
    // is different: below, _G['t_none'] is nil, and indexing it raises an error that arrives as a
    // ScriptError.
    EXPECT_FALSE(LuaDataConfig::Instance().GetRowData("t_title", 6));
    // GetMainTask would now return {id = 1}, yet the row stays empty because the getter was
    // already looked for in vain. GetRowData, asked just as early, does find its function.
    EXPECT_FALSE(Config().Task().GetMainConfig(1));
    EXPECT_THROW(LuaDataConfig::Instance().GetRowData("t_none", 5), engine::lua::ScriptError);
}

TEST_F(TablesTest, ColumnsReadAsPeopleWriteThem) {
    Run("row = {skill_action = '1001', speed = 2.9, low = -1.5, size = '0.5', name = 7, text = 'x',"
        "steps = {1, '2', 'odd', 3.7}}");
    ConfigRow row = scripts.Globals().Get<ConfigRow>("row");
    EXPECT_EQ(row.Get<int>("skill_action"), 1001);
    // Fractions are cut toward zero: 2.9 gives 2 and -1.5 gives -1, where rounding down would give
    // -2.
    EXPECT_EQ(row.Get<int>("speed"), 2);
    EXPECT_EQ(row.Get<int>("low"), -1);
    EXPECT_EQ(row.Get<float>("size"), 0.5f);
    EXPECT_EQ(row.Get<std::string>("name"), "7");
    // Text that is no number yields the caller's default, here 5, without throwing.
    EXPECT_EQ(row.Get<int>("text", 5), 5);
    // List items convert one by one: '2' becomes 2, 3.7 becomes 3, and 'odd' is dropped without
    // leaving a gap. The log names it as item 3, counting from 1 as Lua does.
    EXPECT_EQ(row.Get<std::vector<int>>("steps"), (std::vector{1, 2, 3}));
    EXPECT_EQ(log.Count({"Item 3 of a script's list is left out", "odd"}), 1) << log.All();
}

TEST_F(TablesTest, AGetterSaysFalseForNoRowAndIsNamedWhenItFails) {
    // Three outcomes in one getter: id 2 raises an error, id 1 returns a string where a row is
    // due, and another id such as 5 returns false, which counts as no row just as nil does.
    Run("ConfigData = {CommonConfig = {GetCommonCfg = function(name, id) "
        "if id == 2 then error('torn') end return id == 1 and 'no row' end}}");
    EXPECT_FALSE(LuaDataConfig::Instance().GetRowData("t_title", 5));
    for (auto [id, start] :
         {std::pair{1, "ConfigData.CommonConfig.GetCommonCfg(t_title, 1)"}, {2, "called with 2: "}}) {
        try {
            LuaDataConfig::Instance().GetRowData("t_title", id);
            // Reached when the getter fails to throw. ADD_FAILURE records that and the loop goes
            // on to the next case.
            ADD_FAILURE();
        } catch (const engine::lua::ScriptError& e) {
            EXPECT_TRUE(std::string(e.what()).starts_with(start)) << e.what();
        }
    }
}

TEST_F(TablesTest, ItemsFallBackToEquipmentAndWingsToTheirLaterRows) {
    Run("ConfigData = {ItemConfig = {BagInitSize = 40, StorageInitSize = 20,"
        "  GetItemCfg = function(id) return id == 1 and {name = 'Apple', link_param = 7} or nil end,"
        "  GetPacketCostCfg = function(slot) return {autoTime = slot * 10} end,"
        "  GetStorageCostCfg = function(slot) return slot < 3 and {autoTime = slot} or nil end},"
        "RoleConfig = {GetEquipCfg = function(id) return id == 2 and {name = 'Sword', link_param = 9} or nil end,"
        "  GetNewWingSkinCfg = function(id) return id == 3 and {modelID = 33} or nil end,"
        "  GetNewWingCfg = function(id) return id == 1007 and {modelID = 77} or nil end,"
        "  GetFashionsCfg = function(id) return {vmesh2 = 20, vmesh2_light3 = 23} end},"
        "EquipConfig = {GetEquipstarupCfg = function(id) return {fashions_effectlv = id} end}}");
    ItemDataConfig& items = Config().BagItem();
    EXPECT_EQ(items.GetItemName(1), "Apple");
    // Item 2 has no row in GetItemCfg, so the name comes from GetEquipCfg. Item 3 is in neither
    // and gives an empty name.
    EXPECT_EQ(items.GetItemName(2), "Sword");
    EXPECT_EQ(items.GetItemName(3), "");
    EXPECT_EQ(items.GetWingIdFromItem(1), 7);
    // The fallback to equipment does not hold for wings: row 2 has link_param 9 there, but the
    // answer is 0.
    EXPECT_EQ(items.GetWingIdFromItem(2), 0);
    EXPECT_EQ(items.GetWingModelID(3), 33);
    // No skin row exists for 7, so the later wing table is asked, where 7 is found under 1007. For
    // 8 both tables are silent and the model is 0.
    EXPECT_EQ(items.GetWingModelID(7), 77);
    EXPECT_EQ(items.GetWingModelID(8), 0);
    EXPECT_EQ(items.GetFashionModelID(1, 2, 0), 20);
    // The second argument picks the column vmesh2; a third argument of 3 leads on to
    // vmesh2_light3, while 0 stays with the plain column.
    EXPECT_EQ(items.GetFashionModelID(1, 2, 3), 23);
    // Positions count from 0, and the first slot past the initial size is slot 1. Bag 0 at 41 is
    // 41 - 40 + 1 = 2, so autoTime is 20 and the result 20 * 60 = 1200 seconds. Bags 2, 18 and 19
    // count from the storage size 20: position 25 is slot 6, which has no cost row and gives 0.
    for (auto [bag, pos, seconds] :
         {std::tuple{0, 40, 600}, {0, 41, 1200}, {2, 20, 60}, {18, 21, 120}, {19, 25, 0}, {3, 40, 0}})
        EXPECT_EQ(items.GetOpenNeedTime(bag, pos), seconds) << bag << " " << pos;
    // Qualities outside the known range, such as -1 and 5, get the same white as quality 0.
    for (auto [quality, color] : {std::pair{-1, "ffffff"}, {0, "ffffff"}, {2, "b57fff"}, {4, "ff0000"}, {5, "ffffff"}})
        EXPECT_EQ(items.GetQualityColor(quality), color) << quality;
}

TEST_F(TablesTest, MountsWithoutARowAreSkins) {
    Run("ConfigData = {HorseConfig = {GetHorseCfg = function(id) return id == 1 and {name = 'Bay', model2 = 12, "
        "modelui3 = 5} or nil end,"
        "  GetHorseSkinCfg = function(id) return id == 9 and {name = 'White', sound = 4, model3 = 6} or nil end},"
        "RoleConfig = {GetModel = function(id) return {skl = 'run' .. id, sklui = 'show' .. id} end}}");
    RideDataConfig& rides = Config().Ride();
    // Set before the questions below, since the model column depends on it: with 2, GetModelID
    // reads model2.
    rides.playerProf = 2;
    EXPECT_EQ(rides.GetModelID(1), 12);
    // Goes through two tables: modelui3 of ride 1 is 5, and sklui of model 5 is 'show5'. Ride 9
    // has no horse row, so its skin row supplies model3 = 6, and skl of model 6 is 'run6'.
    EXPECT_EQ(rides.GetRideSkin(1, true), "show5");
    EXPECT_EQ(rides.GetRideSkin(9, false), "run6");
    EXPECT_EQ(rides.GetRideName(9), "White");
    EXPECT_EQ(rides.GetRideSound(9), 4);
    EXPECT_EQ(rides.GetRideSound(1), 0);
}

TEST_F(TablesTest, SingleValuesAreAskedForOnce) {
    // Asked before the scripts define anything, so both answers are 0, and these two objects keep
    // that 0 after the tables appear.
    EXPECT_EQ(Config().HeroConfig().GetHeroTalkCount(), 0);
    EXPECT_EQ(Config().Ride().AutoMountDistance(), 0);
    Run("ConfigData = {HeroConfig = {GetHeroTalkCount = function() return 3 end},"
        "ConstsConfig = {NameToValue = {mountDistance = {val1 = 6}}, GetConsts = function(id) return {fval = id / 2} "
        "end}}");
    EXPECT_EQ(Config().HeroConfig().GetHeroTalkCount(), 0);
    EXPECT_EQ(Config().Ride().AutoMountDistance(), 0);
    // A fresh object reads the value anew, so what is remembered belongs to the object. The loop
    // below makes a new one per pass for the same reason.
    EXPECT_EQ(RideDataConfig().AutoMountDistance(), 6);
    for (const char* written : {"'6'", "6.5"}) {
        Run("ConfigData.ConstsConfig.NameToValue.mountDistance.val1 = " + std::string(written));
        EXPECT_EQ(RideDataConfig().AutoMountDistance(), 6) << written;
    }
    EXPECT_EQ(Config().Consts().GetValue<float>(5, "fval"), 2.5f);
    // An unknown name ends in 0 without reaching GetConsts, where 'none' / 2 would raise a Lua
    // error.
    EXPECT_EQ(Config().Consts().GetValue<int>("none", "fval"), 0);
}

TEST_F(TablesTest, GettersGiveNumbersAsPeopleWriteThem) {
    for (auto [written, number] : {std::pair{"'7'", 7}, {"7.5", 7}, {"false", 0}, {"nil", 0}}) {
        Run("ConfigData = {ItemConfig = {GetShopIdByItem = function() return " + std::string(written) + " end}}");
        EXPECT_EQ(ShopDataConfig().GetShopIDFromItem(1), number) << written;
    }
    // False and nil read as 0, but a table cannot stand for a number and is reported as a
    // ScriptError.
    Run("ConfigData = {ItemConfig = {GetShopIdByItem = function() return {} end}}");
    EXPECT_THROW(ShopDataConfig().GetShopIDFromItem(1), engine::lua::ScriptError);
}

TEST_F(TablesTest, WholeTablesAreReadOnce) {
    CommonDataConfig& common = Config().Common();
    // An empty result from before the scripts ran is not kept; the table is still read later.
    EXPECT_TRUE(common.FuncOpen().empty());
    Run("ConfigData = {CommonConfig = {FuncOpen = {[3] = {defaultOpen = true}, [4] = {level = 8}, x = {}}, FuncOrder = "
        "{4, 3},"
        "  GetCampCfg = function(id) asked = (asked or 0) + 1 if id == 3 then error('no') end"
        "    return id == 1 and {faction2 = 2} or nil end}}"
        "t_submittoken = {[7] = {eventname = 'login', token = 'b'}, [2] = {eventname = 'login', token = 'a'}}");
    // IsDefaultOpen does not read the table by itself. It stays false until GetLevelOpen has
    // loaded the rows, after which the same question gives true.
    EXPECT_FALSE(common.IsDefaultOpen(3));
    EXPECT_EQ(common.GetLevelOpen(4).Get<int>("level"), 8);
    EXPECT_TRUE(common.IsDefaultOpen(3));
    EXPECT_FALSE(common.IsDefaultOpen(4));
    // The key 'x' is no number, so its row is left out and two of three remain.
    EXPECT_EQ(common.FuncOpen().size(), 2u);
    EXPECT_EQ(common.FuncOpenOrder(), (std::vector{4, 3}));
    // Two rows carry the event 'login'; the one with the lower key, 2, wins over 7. The name must
    // match in case.
    EXPECT_EQ(common.GetEventTokenConfig("login").Get<std::string>("token"), "a");
    EXPECT_FALSE(common.GetEventTokenConfig("Login"));

    for (int i = 0; i < 3; ++i) EXPECT_EQ(common.GetCampRelation(1, 2), 2);
    // The script counts its calls: three questions about camp 1 reached it once. This has to be
    // checked before the camps below raise the count.
    EXPECT_EQ(scripts.Globals().Get<int>("asked"), 1);
    EXPECT_EQ(common.GetCampRelation(2, 1), 0);
    // An error inside GetCampCfg ends as 0 here, while GetRowData passes such errors on.
    EXPECT_EQ(common.GetCampRelation(3, 1), 0);
}

TEST_F(TablesTest, TypedRowsAreMadeOnceARowExists) {
    struct Monster {
        explicit Monster(const ConfigRow& row) : hp(row.Get<int>("hp")), name(row.Get<std::string>("name")) {}
        int hp;
        std::string name;
    };
    // Takes the name of a Lua function that need not exist yet. Neither the missing function nor a
    // nil row is remembered, so Find succeeds as soon as rows[1] is there.
    TypedRows<Monster> monsters("GetMonster");
    EXPECT_EQ(monsters.Find(1), nullptr);
    Run("rows = {} function GetMonster(id) return rows[id] end");
    EXPECT_EQ(monsters.Find(1), nullptr);
    Run("rows[1] = {hp = 60, name = 'Wolf'}");
    const Monster* wolf = monsters.Find(1);
    ASSERT_TRUE(wolf);
    EXPECT_EQ(wolf->hp, 60);
    EXPECT_EQ(wolf->name, "Wolf");
    // The same pointer comes back, so the Monster is built once and kept by the rows.
    EXPECT_EQ(monsters.Find(1), wolf);
}

TEST_F(TablesTest, TextsArePlaceholdersUntilTheScriptsKnowThem) {
    EXPECT_EQ(LocalizeDocument::GetDoc(12), "doc_12_");
    EXPECT_EQ(LocalizeDocument::GetDoc(12, "a&b"), "doc_12_a&b");
    Run("Common = {GetDoc = function(id, param) return id .. ':' .. param end}");
    EXPECT_EQ(LocalizeDocument::GetDoc(12, "a&b"), "12:a&b");

    auto label = [](int id) -> engine::Ref<engine::Text> {
        auto& element = engine::SceneObject::CreateElement("label");
        // Held inactive while the text and the ID are set, so that activation finds both in place
        // and the label is filled from the right document.
        element.SetActive(false);
        auto& text = element.Add<engine::Text>();
        text.text = "as it was";
        element.Add<LocalizeDocument>().ID = id;
        element.SetActive(true);
        return text;
    };
    // An ID of 0 means no document, and the text already there stays.
    EXPECT_EQ(label(0)->text, "as it was");
    auto filled = label(1409);
    EXPECT_EQ(filled->text, "1409:");
    // The going of a label has the function looked for anew.
    Run("Common.GetDoc = function(id) return 'new ' .. id end");
    // The function found first is still in use, so replacing Common.GetDoc shows no effect yet.
    EXPECT_EQ(LocalizeDocument::GetDoc(1), "1:");
    DestroyNow(filled->Owner());
    EXPECT_EQ(LocalizeDocument::GetDoc(1), "new 1");
}

TEST_F(TablesTest, SkillsAreReadAsTypedRowsAndByProfession) {
    Run("local function Rows(rows) return function(id) return rows[id] end end "
        "ConfigData = {SkillConfig = {InitSkillData = function() ready = true end,"
        "  GetSkillTable = Rows {[1] = {id = 1, group_id = 0, skill_action = '7', min_dis = 2.5, e_type_2 = 1,"
        "    effect_2 = 9, stop_casting = true}, [2] = {id = 2, group_id = 4}},"
        "  GetPassiveSkillTable = Rows {[1] = {group_id = 3}},"
        "  GetSkillActionTable = Rows {[7] = {animation = 'attack001'}},"
        "  GetSkilllimitTable = Rows {[1] = {limit_levels = '1#2#3#4#10#x#30#40'}, [2] = {limit_levels = '1#2'}},"
        "  NormalAttack = {{{id = 11}, {id = 12}}, {{id = 21}}}, SkillList = {{{group_id = 5}}}}}");
    SkillDataConfig& skills = Config().Skill();
    // Asking for Skill() has run InitSkillData, which set this global.
    EXPECT_TRUE(scripts.Find("ready"));
    const SkillRow* skill = SkillRow::Find(1);
    ASSERT_TRUE(skill);
    EXPECT_EQ(skill, SkillRow::Find(1));
    EXPECT_EQ(skill->min_dis, 2.5f);
    // Script columns count from 1 and the array from 0, so effect_2 lands in effect[1].
    EXPECT_EQ(skill->effect[1], 9);
    EXPECT_TRUE(skill->stop_casting);
    // Follows skill_action, written as the string '7', to row 7 of the action table. Skill 2 has
    // no action and gives null.
    EXPECT_EQ(SkillActionRow::Of(1)->animation, "attack001");
    EXPECT_FALSE(SkillRow::Find(3) || SkillActionRow::Of(2) || BuffRow::Find(1));

    // The group 0 in the skill's own row counts as none, so the passive table is asked next.
    EXPECT_EQ(skills.GetSkillGroup(1), 3) << "that of the passive skill";
    EXPECT_EQ(skills.GetSkillGroup(2), 4);
    EXPECT_EQ(*skills.GetNormalAttack(1), (std::vector{11, 12}));
    EXPECT_EQ(*skills.GetSkillList(1), std::vector{5});
    EXPECT_EQ(skills.GetNormalAttack(3), nullptr);
    // The first four fields are skipped and 'x' is dropped, leaving 10, 30, 40. A row with fewer
    // than five fields gives an empty list, and a missing row gives four ones.
    EXPECT_EQ(skills.GetSkillLockLevel(1), (std::vector{10, 30, 40}));
    EXPECT_EQ(skills.GetSkillLockLevel(2), std::vector<int>());
    EXPECT_EQ(skills.GetSkillLockLevel(3), (std::vector{1, 1, 1, 1}));
}
