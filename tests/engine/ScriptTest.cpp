/*
 * Checks what scripts can do with described native types and what native code can do with scripts,
 * from single members and error positions to held functions, scopes, required scripts and
 * callbacks. The fixture registers Beast and Note, opens an environment and puts one Beast into
 * the global beast, so that a test can change it from Lua and read it back in C++, or the reverse.
 * Some tests close or replace the environment, and the optional that holds it allows that.
 */
#include "engine/lua/Script.h"

#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

enum class Mood { Calm, Wild = 5 };

struct Beast : Component {
    int64_t id = 0;
    Mood mood = Mood::Calm;
    Vec3 home{0};
    std::function<int(int)> onHit;
    static inline int count = 3;
    int strength = 7;

    int Strength() const { return strength; }
    void SetStrength(int value) { strength = value; }
    std::string Call(const std::string& name, int times) { return name + std::to_string(times); }
    // Shares the script name Call with the method above; the number of arguments picks between
    // them, so one argument comes here.
    std::string CallOne(const std::string& name) { return name + "!"; }
    void Fail() { throw std::runtime_error("it bites"); }
    int Hit(int force) { return onHit ? onHit(force) : -1; }
    Beast* Friend() { return friendly.Get(); }
    static int Double(int x) { return 2 * x; }
    Ref<Beast> friendly;

    static void Describe(TypeBuilder<Beast>& type) {
        type.Name("Zoo.Beast")
            .Base<Component>()
            .Field<&Beast::id>()
            .Field<&Beast::mood>()
            .Field<&Beast::home>()
            .Field<&Beast::onHit>()
            .Property<&Beast::count>()
            .Field<&Beast::friendly>()
            .Property<&Beast::Strength, &Beast::SetStrength>("strength")
            .Method<&Beast::Call>()
            .Method<&Beast::CallOne>("Call")
            .Method<&Beast::Fail>()
            .Method<&Beast::Hit>()
            .Method<&Beast::Double>()
            .Constant("WILD", 5);
    }
};

struct Note {
    std::string text;
    static void Describe(TypeBuilder<Note>& type) { type.Name("Zoo.Note").Field<&Note::text>(); }
};

class ScriptTest : public testing::Test, public TestWorld {
protected:
    ScriptTest() {
        RegisterTypes<Beast, Note>();
        environment.emplace();
        beast = SceneObject::Create("b").Add<Beast>();
        environment->Globals().Set("beast", beast);
    }
    template <class V>
    V Run(const std::string& text) {
        return environment->Run(text, "@test").As<V>();
    }
    std::optional<lua::Environment> environment;
    Ref<Beast> beast;
};

}  // namespace

TEST_F(ScriptTest, ScriptsUseOneMemberOfEachForm) {
    // Has more bits than a double can hold exactly and is negative as a signed number, so id
    // survives only if it crosses as a whole 64-bit integer.
    beast->id = static_cast<int64_t>(0xFEDCBA9876543210u);
    EXPECT_EQ(Run<int64_t>("return beast.id"), beast->id);
    Run<int>("beast.id = beast.id - 1; beast.mood = Zoo.Beast.WILD; beast.home = {x = 1, z = 3}");
    EXPECT_EQ(beast->id, static_cast<int64_t>(0xFEDCBA987654320Fu));
    EXPECT_EQ(beast->mood, Mood::Wild);
    EXPECT_EQ(beast->home, Vec3(1, 0, 3));
    EXPECT_EQ(Run<int>("beast.strength = beast.strength + 1; return beast.strength"), 8);
    EXPECT_EQ(Run<std::string>("return beast:Call('a', 2) .. beast:Call('b')"), "a2b!");
    // count is static, so the 4 written here outlives this test.
    EXPECT_EQ(Run<int>("Zoo.Beast.count = 4; return Zoo.Beast.Double(Zoo.Beast.count)"), 8);
    EXPECT_EQ(Run<int>("return beast:Double(4)"), 8) << "on an object, though it needs none";
    // 4.0 has no fraction and passes as the int 4, so the script's function returns 40.
    EXPECT_EQ(Run<int>("beast.onHit = function(f) return f * 10 end; return beast:Hit(4.0)"), 40);
    EXPECT_EQ(Run<std::string>("local n = Zoo.Note(); n.text = 'hi'; return n.text"), "hi");
    EXPECT_EQ(Run<std::string>("return beast.object and 'has' or 'none'"), "has");
}

TEST_F(ScriptTest, WrongUseIsAnErrorOfTheScriptsLine) {
    // Gives the message of the error, or a text that none of the searches below can match.
    auto error = [&](const char* text) -> std::string {
        try {
            environment->Run(text, "@test");
        } catch (const lua::ScriptError& e) {
            return e.what();
        }
        return "none";
    };
    EXPECT_NE(error("\n\nbeast:Fail()").find("test:3: it bites"), std::string::npos) << error("\n\nbeast:Fail()");
    EXPECT_NE(error("beast.strength = 'x'").find("test:1:"), std::string::npos);
    EXPECT_NE(error("beast.id = 1.5").find("test:1:"), std::string::npos);
    EXPECT_NE(error("beast.Call('x', 1)").find("test:1:"), std::string::npos);
    EXPECT_NE(error("beast.wings = 2").find("no field \"wings\""), std::string::npos);
    EXPECT_NE(error("x = = 1").find("test:1:"), std::string::npos);
}

TEST_F(ScriptTest, ADestroyedObjectReadsAsNilAndUsingItNamesTheLine) {
    auto& other = SceneObject::Create("o").Add<Beast>();
    beast->friendly = other;
    // kept stays a global of the scripts, so it still refers to the other beast after that is
    // destroyed.
    EXPECT_TRUE(Run<bool>("kept = beast.friendly; return kept == beast.friendly"));
    Destroy(other.Owner());
    Frame();
    EXPECT_TRUE(Run<bool>("return beast.friendly == nil"));
    // Holds the function by name, with -7 as the answer when the call can't give one: at first Use
    // doesn't exist, later it raises an error.
    lua::LuaFunction<int()> use("Use", -7);
    EXPECT_EQ(use(), -7);
    Run<int>("function Use()\n return kept.id end");
    EXPECT_EQ(use(), -7);
    EXPECT_EQ(log.Count({"Use", "test:2", "destroyed"}), 1) << log.All();
}

TEST_F(ScriptTest, HeldFunctionsDoNothingAfterTheEnvironmentIsClosed) {
    Run<int>("Common = {Answer = function(a) return a + 1 end}");
    lua::LuaFunction<int(int)> answer("Common.Answer");
    EXPECT_EQ(answer(41), 42);
    lua::Table globals = environment->Globals();
    // Closes the environment while Ask is still running inside it; Ask nevertheless gets to its
    // return and yields 5.
    beast->onHit = [&](int) { return environment->Close(), 1; };
    Run<int>("function Ask() beast:Hit(1); return 5 end");
    EXPECT_EQ(lua::LuaFunction<int()>("Ask")(), 5);
    EXPECT_FALSE(globals);
    // Without an environment the call yields 0. A new one that defines the same name makes the
    // held function work again: 41 + 2 = 43.
    EXPECT_EQ(answer(41), 0);
    environment.reset();
    environment.emplace();
    environment->Run("Common = {Answer = function(a) return a + 2 end}", "@again");
    EXPECT_EQ(answer(41), 43);
}

TEST_F(ScriptTest, TablesReadAbsentFieldsAsNothing) {
    auto row =
        lua::Table(environment->Run("return {id = 3.0, name = 'n', half = 0.5, on = true, list = {4, 5}}", "@t"));
    EXPECT_EQ(row.Get<int>("id"), 3);
    EXPECT_EQ(row.Get<int>("none"), 0);
    EXPECT_EQ(row.Get<std::string>("none"), "");
    EXPECT_EQ(row.Get<std::string>("name"), "n");
    EXPECT_EQ(row.Get<float>("half"), 0.5f);
    EXPECT_TRUE(row.Get<bool>("on"));
    EXPECT_EQ(row.Get<std::vector<int>>("list"), (std::vector{4, 5}));
    EXPECT_FALSE(row.Get<lua::Table>("id"));
    auto derived =
        lua::Table(environment->Run("return setmetatable({}, {__index = function(t, k) return k .. k end})", "@t"));
    EXPECT_EQ(derived.Get<std::string>("ab"), "abab");
    // An error inside __index counts as an absent field, even when turning the error value into
    // text raises another error.
    for (const char* raised : {"'no'", "setmetatable({}, {__tostring = error})"}) {
        auto broken = lua::Table(environment->Run(
            "return setmetatable({}, {__index = function() error(" + std::string(raised) + ") end})", "@t"));
        EXPECT_EQ(broken.Get<int>("ab"), 0);
    }
}

TEST_F(ScriptTest, ScopesSeeTheGlobalsAndKeepTheirOwnNames) {
    Run<int>("shared = 5");
    lua::Table scope = environment->NewScope();
    // A scope reads through to the globals, shared + 1 = 6, while own and Get are stored in it
    // alone.
    environment->Run("own = shared + 1; function Get() return own end", "@scope", scope);
    EXPECT_EQ(scope.Get<int>("own"), 6);
    EXPECT_TRUE(Run<bool>("return own == nil and Get == nil"));
}

TEST_F(ScriptTest, RequiredScriptsComeFromTheLoader) {
    // Covers three outcomes: a script that receives its own name as its argument, no script at
    // all, and one that doesn't compile. Both failures reach the caller as a ScriptError.
    environment->AddLoader([](const std::string& name) -> std::optional<std::vector<uint8_t>> {
        std::string text = name == "Lua/main" ? "started = ..." : "return )";
        if (name == "Lua/none") return std::nullopt;
        return std::vector<uint8_t>(text.begin(), text.end());
    });
    EXPECT_EQ(Run<std::string>("require 'Lua/main' return started"), "Lua/main");
    EXPECT_THROW(Run<int>("require 'Lua/none'"), lua::ScriptError);
    EXPECT_THROW(Run<int>("require 'Lua/bad'"), lua::ScriptError);
}

TEST_F(ScriptTest, ScriptDelegatesAreEqualByTheirFunction) {
    using Listener = Delegate<void(int)>;
    Run<int>("function f() end function g() end");
    auto take = [&](const char* name) { return environment->Globals().Get<Listener>(name); };
    // The two sides are taken separately, so equality has to rest on the Lua function behind them.
    EXPECT_TRUE(take("f") == take("f"));
    EXPECT_FALSE(take("f") == take("g"));
    EXPECT_TRUE((Listener::Of<&Beast::SetStrength>(beast.Get()) == Listener::Of<&Beast::SetStrength>(beast.Get())));
    EXPECT_FALSE(take("f") == (Listener::Of<&Beast::SetStrength>(beast.Get())));

    // Wolf isn't registered; scripts treat it as the Beast it derives from, and a delegate
    // compares equal whichever of the two types it was bound through.
    struct Wolf : Beast {};
    auto& wolf = SceneObject::Create("w").Add<Wolf>();
    Beast& same = wolf;
    EXPECT_TRUE(Listener::Of<&Wolf::SetStrength>(&wolf) == Listener::Of<&Beast::SetStrength>(&same));
    environment->Globals().Set("wolf", Ref<Wolf>(wolf));
    EXPECT_EQ(Run<int>("wolf.strength = 9 return wolf.strength"), 9) << "it has at least what its base offers";
}

TEST_F(ScriptTest, NativeCallbacksCanBeHandedToScripts) {
    std::string said;
    Run<int>("function Ask(yes, no) return yes('ok', 2) + (no == nil and 1 or 0) end");
    std::function<int(const std::string&, int)> yes = [&](const std::string& text, int n) { return said = text, n; };
    // The empty function arrives as nil and adds 1 to the 2 that yes returns.
    EXPECT_EQ((lua::LuaFunction<int(decltype(yes), std::function<void()>)>("Ask")(yes, nullptr)), 3);
    EXPECT_EQ(said, "ok");
}

TEST_F(ScriptTest, AnEnvironmentMayEndInsideACallThatItRuns) {
    // Ends the environment from inside its own call. The table that Ask returns would belong to
    // it, so the caller gets an empty value, with nothing in the log.
    beast->onHit = [&](int force) { return environment.reset(), force; };
    Run<int>("function Ask() local hit = beast:Hit(2) kept = {hit, #{1, 2, 3}} return kept end");
    lua::Value result = lua::LuaFunction<lua::Value()>("Ask")();
    EXPECT_FALSE(result);
    EXPECT_EQ(lua::Environment::Current(), nullptr);
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(ScriptTest, AScriptThatIsAskedForAValueChangesNothing) {
    Run<int>(
        "function Write() beast.id = 1 return {} end "
        "function Act() beast:Hit(1) return {} end "
        "function Row() return setmetatable({}, {__index = Write}) end "
        "function Ask() return {beast.Double(beast.strength)} end");
    // A function asked for a lua::Table may neither write a field nor call a method on an object.
    // Act is refused although Hit, with no onHit set, would merely return -1.
    for (const char* getter : {"Write", "Act"}) EXPECT_FALSE(lua::LuaFunction<lua::Table()>(getter)()) << getter;
    // The rule also covers the __index that runs when a field of the result is read later.
    EXPECT_FALSE(lua::LuaFunction<lua::Table()>("Row")().Get<lua::Table>("item"));
    EXPECT_EQ(beast->id, 0);
    // Reading a field and calling a static function are allowed: 2 * 7 = 14.
    EXPECT_EQ(lua::LuaFunction<lua::Table()>("Ask")().At<int>(1), 14);
    lua::LuaFunction<void()>("Write")();
    EXPECT_EQ(beast->id, 1);
}
