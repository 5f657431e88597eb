/*
 * Compares the game's ways to configuration data with the plain ones: typed rows and camp
 * relations with calls into the scripts, a scrambled script with the Lua library loading plain
 * text, and the rule look-up with a linear scan. Each benchmark first builds its data as Lua or
 * XML text, then passes both ways to Compare. The two sides read the same keys in the same order,
 * so that the ratio shows the look-up alone.
 */
#include <lua.hpp>

#include "bench/Compare.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/start/Program.h"
#include "engine/core/Log.h"
#include "engine/io/Files.h"
#include "engine/resource/Resources.h"

using namespace Orvex;

namespace {

constexpr int manyRows = 20000;

/// A configuration table as its script, and the getter for its rows.
std::string SkillTable() {
    // Row 7 becomes "[7] = {id = 7, name = 'Skill 7', cd = 7, ...},". Lua accepts the comma after
    // the last row. GetSkill returns nil for an id outside 1 to manyRows.
    std::string text = "t_skill = {\n";
    for (int id = 1; id <= manyRows; ++id) {
        std::string number = std::to_string(id);
        text += "[" + number + "] = {id = " + number + ", name = 'Skill " + number + "', cd = " + number +
                ", group_id = 3, subtype = 1, range = 4.5, faction_limit = 4, skill_action = '1001', e_type_1 = 1},\n";
    }
    return text + "}\nfunction GetSkill(id) return t_skill[id] end";
}

struct SkillRow {
    explicit SkillRow(const ConfigRow& row) : cd(row.Get<int>("cd")) {}
    int cd;
};

}  // namespace

/// A field of a row that is kept as a typed value, look-up included, against the same through the scripts. At most 0.1.
static void TypedField(benchmark::State& state) {
    engine::World world;
    engine::lua::Environment scripts;
    scripts.Run(SkillTable(), "@skills");
    TypedRows<SkillRow> typed("GetSkill");
    engine::lua::LuaFunction<GetLuaTable> getter("GetSkill");
    auto each = [](auto&& read) {
        int64_t sum = 0;
        // The product is reduced before 1 is added, so ids stay within 1 to 20,000: i = 3 gives
        // 23757 % 20000 + 1 = 3758. 7919 shares no factor with 20,000, so the 1,000 ids are all
        // different and jump about the table.
        for (int i = 0; i < 1000; ++i) sum += read(1 + i * 7919 % manyRows);
        benchmark::DoNotOptimize(sum);
    };
    auto readTyped = [&] { each([&](int id) { return typed.Find(id)->cd; }); };
    // Reads the rows once so that they are converted and kept before the measurement starts.
    readTyped();
    Compare(state, readTyped, [&] { each([&](int id) { return getter.Raw(id).Get<int>("cd"); }); });
}
BENCHMARK(TypedField)->UseManualTime()->MinTime(0.02);

/// Whether two camps are enemies, against asking the scripts. At most 0.1.
static void CampRelation(benchmark::State& state) {
    engine::World world;
    engine::lua::Environment scripts;
    scripts.Run(
        "local camps = {{faction1 = 1, faction2 = 2}, {faction1 = 2, faction2 = 1}} "
        "ConfigData = {CommonConfig = {GetCampCfg = function(id) return camps[id] end}}",
        "@camps");
    CommonDataConfig& common = ConfigDataMgr::Instance().Common();
    auto each = [](auto&& relation) {
        int sum = 0;
        // Goes through the four pairs (1, 1), (2, 1), (1, 2), (2, 2) again and again, so equal and
        // different camps are asked for equally often.
        for (int i = 0; i < 1000; ++i) sum += relation(1 + i % 2, 1 + i / 2 % 2);
        benchmark::DoNotOptimize(sum);
    };
    Compare(
        state, [&] { each([&](int a, int b) { return common.GetCampRelation(a, b); }); },
        [&] { each([&](int a, int b) { return common.GetCampConfig(a).Get<int>("faction" + std::to_string(b)); }); });
}
BENCHMARK(CampRelation)->UseManualTime()->MinTime(0.02);

/// Requiring a scrambled script with 20,000 rows, against the Lua library loading the plain text. At most 1.2.
static void LoadTables(benchmark::State& state) {
    std::string text = SkillTable();
    engine::World world;
    CommonTools::SetluaKey(0x5B);
    // Decoding plain text yields the scrambled form, because applying the same operation twice
    // gives the text back. The key has to be set before, and stay the same until the loader
    // decodes.
    engine::Bytes scrambled = CommonTools::ScriptDecode({text.begin(), text.end()});
    Compare(
        state,
        [&] {
            // A new environment for each run: require remembers loaded modules, so a second one in
            // the same environment would return without loading. Creating and closing the state is
            // part of both measurements.
            engine::lua::Environment scripts;
            scripts.AddLoader([&](const std::string&) { return CommonTools::ScriptDecode(scrambled); });
            scripts.Run("require 'skills'", "@main");
        },
        [&] {
            lua_State* lua = luaL_newstate();
            luaL_openlibs(lua);
            if (luaL_dostring(lua, text.c_str())) state.SkipWithError("the table doesn't load");
            lua_close(lua);
        });
}
BENCHMARK(LoadTables)->UseManualTime()->MinTime(0.02);

/// The rule for two skills among 2,000 rules, against a scan of them. At most 0.05.
static void ComposeRule(benchmark::State& state) {
    constexpr int manyRules = 2000;
    engine::log::SetConsole(false);  // the folder lacks all but this document
    engine::World world;
    RegisterTypes();
    std::string folder = engine::files::DataFolder() + "/bench-content", text = "<root>";
    std::vector<ComposeSkillDesc> rules;
    for (int i = 0; i < manyRules; ++i) {
        rules.push_back({i, i + 1, i + 2});
        text += "<r srcSkillID='" + std::to_string(i) + "' dstSkillID='" + std::to_string(i + 1) +
                "' composeSkillID='" + std::to_string(i + 2) + "'/>";
    }
    engine::files::WriteText(folder + "/Data/skill/ComposeSkillDesc.xml", text + "</root>");
    engine::Resources::Current().SetFolder(folder);
    GameDBMgr& db = engine::SceneObject::Create("db").Add<GameDBMgr>();
    // Some frames for the component to load its rules. That has to be finished here, as the folder
    // is deleted next. The check after it also protects the measured look-up, which uses the
    // result without testing for null.
    for (int i = 0; i < 4; ++i) world.Frame(0.02f);
    engine::files::Delete(folder);
    if (!db.GetComposeSkillDesc(5, 6)) state.SkipWithError("the rules don't load");
    auto each = [](auto&& find) {
        // Sources 0, 19, 38 up to 1881, each with an existing rule. The scan passes about 940
        // rules on average before it finds one.
        for (int i = 0; i < 100; ++i) benchmark::DoNotOptimize(find(i * 19 % manyRules));
    };
    Compare(
        state, [&] { each([&](int src) { return db.GetComposeSkillDesc(src, src + 1)->composeSkillID; }); },
        [&] {
            each([&](int src) {
                for (const ComposeSkillDesc& rule : rules)
                    if (rule.srcSkillID == src && rule.dstSkillID == src + 1) return rule.composeSkillID;
                return 0;
            });
        });
}
BENCHMARK(ComposeRule)->UseManualTime()->MinTime(0.02);

BENCHMARK_MAIN();
