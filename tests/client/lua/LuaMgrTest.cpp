/*
 * Checks the life of the shared Lua environment and of the components whose scripts run in it.
 * LuaMgr creates the environment and runs the main script; each LuaBehaviour loads its own script
 * into a table of its own and forwards its hooks there. Owner and components together keep the
 * environment alive, and Dispose.lua runs when it ends. Scripts and settings must therefore be
 * written before the manager is first asked for.
 */
#include <gtest/gtest.h>

#include "client/core/tools/CommonTools.h"
#include "client/ui/lua/LuaBehaviour.h"
#include "client/ui/lua/LuaMgr.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

class LuaMgrTest : public testing::Test, public ClientWorld {
protected:
    LuaMgrTest() { Put("Lua/Dispose.lua", ""); }

    // The object is switched off before the component is added, so that it cannot wake before
    // LuaPath is set. Tests set injections in the same gap and then activate it themselves. Its
    // path in the scene is House.Door.
    engine::Ref<LuaBehaviour> Make(const std::string& path) {
        auto& object = engine::SceneObject::Create("Door", &engine::SceneObject::Create("House").GetNode());
        object.SetActive(false);
        auto& part = object.Add<LuaBehaviour>();
        part.LuaPath = path;
        return part;
    }
    template <class V>
    V Value(const std::string& expression) {
        // Only the first result is taken, and at() throws if the expression gives none.
        return LuaMgr::DoString("return " + expression).at(0).As<V>();
    }
};

}  // namespace

TEST_F(LuaMgrTest, RunsTheMainScriptAndItsFriends) {
    // The counter would show 2 if asking for the instance again ran the main script again. In
    // more.lua the dots hold the name that require passes to the script.
    Put("Lua/main.lua", "started = (started or 0) + 1 require 'Lua/more' owner = Orvex.CoreEntry.gLuaMgr");
    Put("Lua/more.lua", "more = ...");
    ASSERT_TRUE(LuaMgr::Instance());
    EXPECT_EQ(LuaMgr::Instance(), CoreEntry::gLuaMgr());
    EXPECT_EQ(Value<int>("started"), 1);
    EXPECT_EQ(Value<std::string>("more"), "Lua/more");
    EXPECT_TRUE(Value<bool>("owner == Orvex.CoreEntry.gLuaMgr"));
    // A nil between results keeps its place, so the size is 3.
    EXPECT_EQ(LuaMgr::DoString("return 1, nil, 3").size(), 3u);
    // An error in DoString goes to the caller as an exception, unlike the errors of the main
    // script, which are logged.
    EXPECT_THROW(LuaMgr::DoString("error('x')"), engine::lua::ScriptError);
    EXPECT_EQ(log.Count({"failed"}), 0) << log.All();
}

TEST_F(LuaMgrTest, FailingScriptsAreLoggedByNameAndTheClientRunsOn) {
    struct {
        const char* main;
        std::initializer_list<std::string_view> logged;
    } cases[] = {{nullptr, {"Lua/main"}},
                 {"require 'Lua/none'", {"no script 'Lua/none'"}},
                 {"\nConfigData.X.y = 1", {"Lua/main.lua:2", "ConfigData"}},
                 {"x = = 1", {"Lua/main.lua:1"}}};
    for (auto& broken : cases) {
        ClientFolders folders;
        engine::Resources::Current().SetFolder(folders.content.Path());
        engine::files::WriteText(folders.content.Path("Lua/Dispose.lua"), "");
        if (broken.main) engine::files::WriteText(folders.content.Path("Lua/main.lua"), broken.main);
        log.lines.clear();
        auto& owner = engine::SceneObject::Create("owner");
        owner.Add<LuaMgr>();
        EXPECT_EQ(log.Count(broken.logged), 1) << log.All();
        EXPECT_EQ(Value<int>("1 + 1"), 2);
        // With no component left, destroying the owner ends the environment, so the next case
        // starts with a new one and its own folder.
        DestroyNow(owner);
        EXPECT_EQ(LuaMgr::GetLuaEnv(), nullptr);
    }
}

TEST_F(LuaMgrTest, ScrambledScriptsLieBelowBin) {
    Put("Data/CommonSetting.txt", "IS_Lua = 1");
    std::string text = "form = 'scrambled'";
    // Applying the same XOR twice gives back the text, so the loader can undo this with the same
    // step. Plain and scrambled scripts set form differently, which shows which of them ran.
    for (char& c : text) c = static_cast<char>(c ^ 0x5B);
    Put("Bin/Lua/main.lua", text);
    Put("Bin/Lua/Dispose.lua", "");
    Put("Lua/main.lua", "form = 'plain'");
    LuaMgr::Instance();
    EXPECT_EQ(Value<std::string>("form"), "scrambled");
}

TEST_F(LuaMgrTest, TheCollectorStepsAtMostOnceASecond) {
    Put("Lua/main.lua", "");
    LuaMgr::Instance();
    auto garbageGone = [&] {
        // Lua's automatic collection is stopped, so only the manager's own steps can free the
        // inner table. The outer one refers to it weakly, and its entry turns nil once it is
        // collected: not after 0.5 seconds, but after 1.1.
        LuaMgr::DoString("collectgarbage('stop') kept = setmetatable({{}}, {__mode = 'v'})");
        Pass(0.5f);
        return Value<bool>("kept[1] == nil");
    };
    EXPECT_FALSE(garbageGone());
    Pass(0.6f);
    EXPECT_TRUE(Value<bool>("kept[1] == nil"));
}

TEST_F(LuaMgrTest, ComponentsForwardTheirHooksToTheirScript) {
    Put("Lua/main.lua", "trace = ''");
    // Assignments in the script land in the component's own table, so the shared trace has to be
    // written through _G, while reading it needs no prefix.
    Put("UI/Main/Door.lua",
        "local function say(what) _G.trace = trace .. what .. ' ' end "
        "function Awake() say('awake:' .. self:GetPath() .. ':' .. key.name .. ':' .. House.name) end "
        "function OnEnable() say 'on' end function Start() say 'start' end function Update() say 'update' end "
        "function OnDisable() say 'off' end function OnDestroy() say 'gone' end "
        "self.mCellCallBack = function(go, i) say(go.name .. i) end");
    auto door = Make("UI\\Main/Door.lua");
    auto& key = engine::SceneObject::Create("Key");
    auto& house = door->GetNode().Parent()->Owner();
    // Names are trimmed, an empty name falls back to the object's own, here House, and an entry
    // without an object is passed over without an error. They are set before activation because
    // Awake already uses them.
    door->Injections = {{" key ", key}, {"", house}, {"nobody", {}}};
    door->Owner().SetActive(true);
    Frame();
    door->ScrollCellIndex(4);
    door->Owner().SetActive(false);
    DestroyNow(door->Owner());
    EXPECT_EQ(Value<std::string>("trace"), "awake:House.Door:Key:House on start update Door4 off gone ");
    // The hooks and injected names must not leak into the globals, where components would
    // overwrite each other's.
    EXPECT_TRUE(Value<bool>("Awake == nil and key == nil"));
    EXPECT_EQ(log.Count({"failed"}), 0) << log.All();
}

TEST_F(LuaMgrTest, AskingForTheTableOfASleepingComponentWakesItOnce) {
    Put("Lua/main.lua", "wakes = 0");
    Put("Door.lua", "function Awake() _G.wakes = wakes + 1 end size = 3");
    LuaMgr::Instance();
    auto door = Make("Door.lua"), second = Make("Door.lua"), blank = Make("  "), lost = Make("Nowhere.lua");
    // Asking for the table loads the script and runs Awake though the object stays inactive. The
    // later activation must not run it again, so wakes ends at 1.
    EXPECT_EQ(door->GetEnvTable().Get<int>("size"), 3);
    EXPECT_EQ(door->GetEnvTable().Get<int>("size"), 3);
    EXPECT_FALSE(door->Owner().IsActive());
    door->Owner().SetActive(true);
    EXPECT_EQ(Value<int>("wakes"), 1);
    EXPECT_FALSE(blank->GetEnvTable());
    EXPECT_FALSE(lost->GetEnvTable());
    EXPECT_EQ(log.Count({"luaScript is null. Path:Nowhere.lua"}), 1);
    second->GetEnvTable();
    // Numbers are given on waking. The component whose script was not found was asked before the
    // second and used up none, and the one with a blank path keeps -1.
    EXPECT_EQ(door->Index(), 0);
    EXPECT_EQ(second->Index(), 1);
    EXPECT_EQ(blank->Index(), -1);
}

TEST_F(LuaMgrTest, ErrorsOfAComponentsScriptNameTheirPlace) {
    Put("Lua/main.lua", "");
    Put("UI/Bad.lua", "function Awake()\n error('no key') end");
    Put("UI/Worse.lua", "\n\nlocal x = nothing.at.all");
    LuaMgr::Instance();
    Make("UI/Bad.lua")->Owner().SetActive(true);
    Make("UI/Worse.lua")->Owner().SetActive(true);
    EXPECT_EQ(log.Count({"Lua.UI.Bad.Awake", "Lua.UI.Bad:2", "no key"}), 1) << log.All();
    EXPECT_EQ(log.Count({"UI/Worse.lua", "House.Door", "Lua.UI.Worse:3"}), 1) << log.All();
}

// The door holds the environment while there is no owner; after the door is gone the second owner
// holds it.
TEST_F(LuaMgrTest, ANewOwnerKeepsTheEnvironmentOfTheLast) {
    Put("Lua/main.lua", "");
    Put("Door.lua", "");
    auto& first = engine::SceneObject::Create("first");
    first.Add<LuaMgr>();
    auto door = Make("Door.lua");
    door->Owner().SetActive(true);
    DestroyNow(first);
    engine::SceneObject::Create("second").Add<LuaMgr>();
    DestroyNow(door->Owner());
    EXPECT_TRUE(LuaMgr::GetLuaEnv());
}

TEST_F(LuaMgrTest, TheEnvironmentLivesAsLongAsItsLastComponent) {
    Put("Lua/main.lua", "");
    Put("Lua/Dispose.lua", "Orvex.LogMgr.Log('farewell')");
    Put("Door.lua", "function OnDestroy() Orvex.LogMgr.Log('door gone') end");
    auto& owner = engine::SceneObject::Create("owner");
    owner.Add<LuaMgr>();
    auto first = Make("Door.lua"), second = Make("Door.lua"), blank = Make("");
    for (auto& door : {first, second, blank}) door->Owner().SetActive(true);
    DestroyNow(owner);
    DestroyNow(blank->Owner());
    DestroyNow(first->Owner());
    ASSERT_TRUE(LuaMgr::GetLuaEnv());
    EXPECT_EQ(log.Count({"farewell"}), 0);
    // Its own script ends it, and runs to its end.
    second->GetEnvTable().Set("Leave", engine::lua::Value());
    // The script gets its own object, so that it can destroy the last component that keeps the
    // environment alive while its function is still running.
    engine::lua::Table(second->GetEnvTable()).Set("object", &second->Owner());
    // Run with the component's table, the chunk defines Leave there and not among the globals.
    // Returning 5 proves that the call outlasts the destruction it asked for; the environment is
    // gone after the next frame.
    LuaMgr::GetLuaEnv()->Run("function Leave() SceneObject.Destroy(object) return 5 end", "@test",
                             second->GetEnvTable());
    EXPECT_EQ((second->GetEnvTable().Get<engine::lua::Function<int()>>("Leave")()), 5);
    Frame();
    EXPECT_EQ(LuaMgr::GetLuaEnv(), nullptr);
    EXPECT_EQ(log.Count({"farewell"}), 1) << log.All();
    // One from each of the two scripted doors; the blank one has no script to say it.
    EXPECT_EQ(log.Count({"door gone"}), 2);
}
