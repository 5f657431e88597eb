/*
 * Checks how values cross between Lua and described native types, and what scripts get when they
 * reach into native objects. Cage has members of many kinds, and the fixture puts one into the
 * global cage; a test typically does one half of the work in Lua and the other in C++. The
 * fixture's Run gives a script's result or the first line of its error as text, so successes and
 * mistakes are compared the same way. Globals set by one script stay for the later ones of the
 * same test.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "engine/core/Describe.h"
#include "engine/lua/Script.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Badge {
    int rank = 0;
    std::string text;
    Vec3 place{0};
    static void Describe(TypeBuilder<Badge>& type) {
        type.Name("Zoo.Badge")
            .Constructor<int, std::string>()
            .Field<&Badge::rank>()
            .Field<&Badge::text>()
            .Field<&Badge::place>();
    }
};

/// One that exists once; copying it would be a mistake that nobody sees.
struct Keeper {
    int visits = 0;
    static Keeper& Instance() {
        static Keeper keeper;
        return keeper;
    }
    static void Describe(TypeBuilder<Keeper>& type) {
        type.Name("Zoo.Keeper").Property<&Keeper::Instance>().Field<&Keeper::visits>();
    }
};

// Has a virtual function and data, so as Sparrow's first base it normally keeps Voice from lying
// at the start of the object. A pointer to the Sparrow and one to its Voice then differ, and the
// conversion has to allow for that.
struct Wings {
    virtual ~Wings() = default;
    int64_t span = 1;
};
/// Scripts reach it where it is, since it can't be copied.
struct Voice {
    Voice() = default;
    Voice(const Voice&) = delete;
    virtual ~Voice() = default;
    std::string song = "chirp";
    static void Describe(TypeBuilder<Voice>& type) { type.Name("Zoo.Voice").Field<&Voice::song>(); }
};
/// Known to scripts by its second base alone.
struct Sparrow : Wings, Voice {};

struct Cage : Component {
    bool open = false;
    int8_t small = 0;
    int number = 0;
    uint32_t color = 0;
    int64_t large = 0;
    float real = 0;
    std::string text;
    std::vector<uint8_t> bytes;
    Vec3 place{0};
    Color tint;
    std::vector<int> list;
    std::vector<Badge> badges;
    std::map<std::string, int> byName;
    std::unordered_map<int, std::vector<int>> byNumber;
    std::set<int> unique;
    std::pair<int, std::string> pair;
    std::optional<int> maybe;
    Badge badge;
    Badge hidden;
    std::shared_ptr<Badge> shared;
    std::vector<std::shared_ptr<Badge>> crew;
    std::map<int, std::shared_ptr<Badge>> places;
    Ref<SceneObject> object;
    Any any;
    std::function<void()> once;
    Delegate<void()> told;
    Sparrow sparrow;

    Badge Shown() const { return hidden; }
    // A script's write to a field of shown reaches hidden by way of this setter, since the getter
    // returns a copy.
    void Show(const Badge& value) { hidden = value; }
    Badge Fixed() const { return hidden; }
    std::string Which(int) { return "int"; }
    std::string WhichLong(int64_t) { return "long"; }
    std::string WhichReal(float) { return "float"; }
    std::string WhichText(const std::string&) { return "text"; }
    std::string Look() { return "nothing"; }
    std::string LookAt(const std::string&) { return "text"; }
    std::string LookAtBoth(const std::string&, SceneObject*) { return "text and object"; }
    std::string LookLong(const std::string&, SceneObject*, int) { return "text, object and number"; }
    Voice* Sing() { return &sparrow; }
    std::shared_ptr<Voice> Teach() { return std::make_shared<Sparrow>(); }
    int Alone(int value) { return value; }
    // Changes the caller's Badge through the reference, so a script sees rank 99 in the object it
    // passed.
    void Mark(Badge& value) { value.rank = 99; }
    void Take(SceneObject&, int) {}
    // A script receives the changed arguments after the returned text: Feed(1, 1.5) gives "fed", 2
    // and 3.0.
    std::string Feed(int& meals, float& weight) { return ++meals, weight *= 2, "fed"; }
    void Run() { once(), told(); }

    static void Describe(TypeBuilder<Cage>& type) {
        type.Name("Zoo.Cage")
            .Property<&Cage::open>()
            .Property<&Cage::small>()
            .Property<&Cage::number>()
            .Property<&Cage::color>()
            .Property<&Cage::large>()
            .Property<&Cage::real>()
            .Property<&Cage::text>()
            .Property<&Cage::bytes>()
            .Property<&Cage::place>()
            .Property<&Cage::tint>()
            .Property<&Cage::list>()
            .Property<&Cage::badges>()
            .Property<&Cage::byName>()
            .Property<&Cage::byNumber>()
            .Property<&Cage::unique>()
            .Property<&Cage::pair>()
            .Property<&Cage::maybe>()
            .Property<&Cage::badge>()
            .Property<&Cage::shared>()
            .Property<&Cage::crew>()
            .Property<&Cage::places>()
            .Property<&Cage::object>("held")
            .Property<&Cage::any>()
            .Property<&Cage::once>()
            .Property<&Cage::told>()
            .Property<&Cage::Shown, &Cage::Show>("shown")
            .Property<&Cage::Fixed>("fixed")
            .Method<&Cage::Which>()
            .Method<&Cage::WhichLong>("Which")
            .Method<&Cage::WhichReal>("Which")
            .Method<&Cage::WhichText>("Which")
            .Method<&Cage::LookLong, 1>("Look")
            .Method<&Cage::LookAtBoth>("Look")
            .Method<&Cage::LookAt>("Look")
            .Method<&Cage::Look>()
            .Method<&Cage::Sing>()
            .Method<&Cage::Teach>()
            .Method<&Cage::Alone>()
            .Method<&Cage::Mark>()
            .Method<&Cage::Take>()
            .Method<&Cage::Feed>()
            .Method<&Cage::Run>();
    }
};

class ScriptValuesTest : public testing::Test, public TestWorld {
protected:
    // The environment is a member and exists before this body runs, so the types registered here
    // are offered to it afterwards.
    ScriptValuesTest() {
        RegisterTypes<Cage, Badge, Keeper, SceneObject>();
        scripts.OfferTypes();
        scripts.Globals().Set("cage", &cage);
    }
    // Gives the script's result as text or, on an error, the first line of the message. With no
    // line break in it, find returns npos and the whole message stays.
    std::string Run(const std::string& text) {
        try {
            return scripts.Run(text, "@test").As<std::string>();
        } catch (const lua::ScriptError& e) {
            std::string what = e.what();
            return what.substr(0, what.find('\n'));
        }
    }
    lua::Environment scripts;
    Cage& cage = SceneObject::Create("cage").Add<Cage>();
};

}  // namespace

TEST_F(ScriptValuesTest, ValuesCrossBothWays) {
    struct {
        const char *field, *value, *seen;  // what the script writes, and how it reads that out of the object
    } cases[] = {
        {"open", "true", "cage.open"},
        {"small", "-5", "cage.small"},
        {"number", "2000000000", "cage.number"},
        {"number", "3.0", "cage.number"},
        {"color", "0xFF0000FF", "cage.color"},
        {"large", "1 << 62", "cage.large"},
        {"real", "0.5", "cage.real"},
        {"text", "'a\\0b'", "cage.text"},
        {"bytes", "'\\xFF\\0'", "cage.bytes"},
        {"place", "{x = 1, y = 2, z = 3}", "cage.place.x + cage.place.y * 10"},
        {"tint", "{r = 1, g = 0, b = 0, a = 1}", "cage.tint.r"},
        {"list", "{4, 5, 6}", "table.concat(cage.list, ' ') .. #cage.list"},
        {"byName", "{one = 1, two = 2}", "cage.byName.one + cage.byName.two"},
        {"byNumber", "{[7] = {1, 2}, [9] = {}}", "cage.byNumber[7][2] + #cage.byNumber[9]"},
        {"unique", "{3, 1, 3}", "table.concat(cage.unique, ' ')"},
        {"pair", "{8, 'x'}", "cage.pair[1] .. cage.pair[2]"},
        {"maybe", "5", "cage.maybe"},
        {"held", "cage.object", "cage.held == cage.object"},
        {"any", "'text'", "cage.any"},
    };
    // Follows the order of the cases. 0xFF0000FF is 4278190335, beyond a signed 32-bit int; place
    // gives 1 + 2 * 10 = 21.0; the list is joined and followed by its length 3, hence "4 5 63";
    // byNumber adds 2 and the length 0; the set drops the second 3 and sorts the rest.
    const char* expected[] = {"true", "-5",   "2000000000", "3",    "4278190335", "4611686018427387904",
                              "0.5",  "a\0b", "\xFF",       "21.0", "1.0",        "4 5 63",
                              "3",    "2",    "1 3",        "8x",   "5",          "true",
                              "text"};
    for (size_t i = 0; i < std::size(cases); ++i) {
        auto& c = cases[i];
        std::string result = Run(std::string("cage.") + c.field + " = " + c.value + " return tostring(" + c.seen + ")");
        EXPECT_EQ(result.substr(0, std::strlen(expected[i])), expected[i]) << c.field;
    }
    EXPECT_EQ(cage.byNumber.at(7), (std::vector{1, 2}));
    EXPECT_EQ(cage.unique, (std::set{1, 3}));
    EXPECT_EQ(Run("local n = 0 for k, v in pairs(cage.byName) do n = n + v end return n"), "3");
    EXPECT_EQ(Run("return next(cage.byName) and not next({}) and 'yes'"), "yes");
    EXPECT_EQ(Run("return table.concat({cage:Feed(1, 1.5)}, ' ')"), "fed 2 3.0");
}

TEST_F(ScriptValuesTest, AnObjectIsMadeOfNothingOrOfAllItsValues) {
    EXPECT_EQ(Run("local b = Zoo.Badge() return b.rank .. b.text"), "0");
    EXPECT_EQ(Run("local b = Zoo.Badge(7, 'x') return b.rank .. b.text"), "7x");
    for (const char* refused : {"Zoo.Badge('x', 7)", "Zoo.Badge(7.5, 'x')", "Zoo.Badge(nil, 'x')"})
        EXPECT_NE(Run(refused).find("Zoo.Badge: "), std::string::npos) << refused << ": " << Run(refused);
}

TEST_F(ScriptValuesTest, WritingIntoWhatAnObjectHoldsChangesTheObject) {
    cage.badges.resize(3);
    cage.list = {1, 2};
    // Indexes count from 1 in Lua, so the script's badges[2] is badges[1] in C++. The insert makes
    // the native vector longer.
    Run("cage.badge.rank = 5; cage.badges[2].text = 'b'; cage.list[2] = 7; table.insert(cage.list, 8)");
    EXPECT_EQ(cage.badge.rank, 5);
    EXPECT_EQ(cage.badges[1].text, "b");
    EXPECT_EQ(cage.list, (std::vector{1, 7, 8}));

    // These three globals refer into the cage and aren't copies: what C++ changes afterwards is
    // kept when a script writes another field.
    Run("kept = cage.badge; list = cage.badges; item = list[3]");
    cage.badge.text = "new";
    Run("kept.rank = 6; local b = Zoo.Badge() b.rank = 3 list[1] = b; item.rank = 4");
    EXPECT_EQ(cage.badge.rank, 6);
    EXPECT_EQ(cage.badge.text, "new") << "the rest stays as the object has it by now";
    EXPECT_EQ(cage.badges[0].rank, 3);
    EXPECT_EQ(cage.badges[2].rank, 4);

    // shown is read by value, changed and written back through Show. fixed has no setter, so the
    // same kind of write is an error.
    Run("cage.shown.rank = 8; cage.byName.three = 3; cage.pair[1] = 4");
    EXPECT_EQ(cage.hidden.rank, 8);
    EXPECT_EQ(cage.byName["three"], 3);
    EXPECT_EQ(cage.pair.first, 4);
    EXPECT_NE(Run("cage.fixed.rank = 9").find("Zoo.Cage.fixed: can't be written"), std::string::npos);
    EXPECT_EQ(Run("cage.badge.place.x = 5 return cage.badge.place.x"), "0.0") << "a position is a value";
    EXPECT_EQ(Run("local b = Zoo.Badge() cage:Mark(b) return b.rank"), "99");

    Run("Zoo.Keeper.Instance.visits = 2; cage.any = Zoo.Keeper.Instance");
    EXPECT_EQ(Keeper::Instance().visits, 2);
    EXPECT_EQ(cage.any.As<Keeper*>(), &Keeper::Instance());

    cage.any = std::make_shared<Vec3>(1, 2, 3);
    // A shared pointer in any gives its fields like the object itself: 1 + 3 * 10 = 31.
    Run("cage.number = cage.any.x + cage.any.z * 10");
    EXPECT_EQ(cage.number, 31);
}

TEST_F(ScriptValuesTest, AListIsReachedWhereItLies) {
    cage.list = {3, 1, 2};
    cage.badges.resize(3);
    for (int i = 0; i < 3; ++i) cage.badges[static_cast<size_t>(i)].rank = i + 1;
    Run("kept = cage.list ranks = cage.badges");
    // push_back may move the elements, so kept has to find the list through the cage and not hold
    // on to its old memory.
    cage.list.push_back(9);
    EXPECT_EQ(Run("return #kept .. kept[4] .. tostring(kept[5]) .. tostring(kept.x)"), "49nilnil") << "as it is by now";
    // Each row goes on from the list that the row before left, so their order matters. The pairs
    // loop walks the list as it was at the start: from 7 2 3 8 it meets 2 and then 3, removing the
    // second item both times, which leaves 7 8. Walking the live list would pass over the 3.
    // Assigning the list to itself must not empty it before it is read.
    struct {
        const char *change, *seen;  // by ipairs
    } cases[] = {
        {"table.sort(kept)", "1 2 3 9 "},
        {"table.remove(kept, 1)", "2 3 9 "},
        {"kept[#kept] = nil", "2 3 "},
        {"table.insert(kept, 1, 7)", "7 2 3 "},
        {"kept[#kept + 1] = 8", "7 2 3 8 "},
        {"cage.list = cage.list", "7 2 3 8 "},
        {"for i, n in pairs(kept) do if n < 5 then table.remove(kept, 2) end end", "7 8 "},
        {"for i = #kept, 1, -1 do kept[i] = nil end", ""},
    };
    for (auto& c : cases) {
        EXPECT_EQ(
            Run(std::string(c.change) + " local s = '' for _, n in ipairs(kept) do s = s .. n .. ' ' end return s"),
            c.seen)
            << c.change;
    }
    // Sorting moves the badges themselves: ranks 1, 2, 3 become 3, 2, 1, and ranks[1] then refers
    // to the one that now lies first.
    Run("table.sort(ranks, function(a, b) return a.rank > b.rank end) ranks[1].text = 'first'");
    EXPECT_EQ(cage.badges[0].rank, 3);
    EXPECT_EQ(cage.badges[0].text, "first");

    cage.list = {1, 2};
    cage.crew = {nullptr};
    // A refused write changes nothing, so the list stays 1, 2 even after {5, 'x'}, whose first
    // item fits. Index 3 would append but needs an int, 4 would leave a gap and 0 lies before the
    // start. crew holds a null item here, and assigning it to itself or to places is refused.
    for (const char* refused :
         {"kept[1] = 'x'", "kept[3] = 'x'", "kept[4] = 1", "kept[0] = 1", "kept.x = 1", "ranks[1] = 5",
          "cage.badges = {ranks[1], 5}", "cage.list = {5, 'x'}", "cage.crew = cage.crew", "cage.places = cage.crew"})
        EXPECT_NE(Run(refused).find("Zoo.Cage."), std::string::npos) << refused << ": " << Run(refused);
    EXPECT_EQ(cage.list, (std::vector{1, 2}));
    EXPECT_EQ(cage.badges.size(), 3u);
    // kept outlives the cage, so using it afterwards has to end in an error and not in freed
    // memory.
    DestroyNow(cage);
    EXPECT_NE(Run("return #kept").find("the object was destroyed"), std::string::npos);
}

TEST_F(ScriptValuesTest, WhatIsNativeCantBeTakenApart) {
    // Fills members that would otherwise be empty, so that the walk below gets to the objects
    // behind them.
    cage.list = {3, 1, 2};
    cage.badges.resize(1);
    cage.object = &cage.Owner();
    cage.shared = std::make_shared<Badge>();
    cage.once = [] {};
    // The names come from the type's own description, so a member newly described in Cage is
    // walked without a change here.
    std::string names;
    for (auto* fields : {&TypeOf<Cage>().fields, &TypeOf<Cage>().state})
        for (const Field& field : *fields) names += field.name + " ";
    for (const Property& property : TypeOf<Cage>().properties) names += property.name + " ";
    scripts.Globals().Set("names", names);
    // Walks the tables reachable from _G and the cage's members, and collects what would open
    // native objects up: a metatable that can be read, a pairs that doesn't return plain next, a
    // userdata used as a key. seen ends cycles and leaves out the metatable of strings, which Lua
    // shows by itself. The count above 150 keeps a walk that stopped early from passing with an
    // empty result.
    EXPECT_EQ(Run(R"(
        local seen, found, count = {[getmetatable('')] = true}, '', 0
        local function Walk(value, path)
            if value == nil or seen[value] then return end
            seen[value], count = true, count + 1
            local kind = type(value)
            if kind ~= 'string' and type(getmetatable(value)) == 'table' then found = found .. path .. ' ' end
            if kind ~= 'table' then return end
            if pairs(value) ~= next then found = found .. 'pairs of ' .. path .. ' ' end
            for key, item in pairs(value) do
                if type(key) == 'userdata' then found = found .. 'hidden in ' .. path .. ' ' end
                Walk(item, path .. '.' .. tostring(key))
            end
        end
        io, package.loaded.io = nil  -- Lua's own files do
        Walk(_G, '_G')
        for name in names:gmatch('%S+') do Walk(cage[name], 'cage.' .. name) end
        return count > 150 and found or 'only ' .. count
    )"),
              "");
    // A key past the end gives nil, even the largest integer, where adding 1 would overflow.
    // Concatenation keeps just the first result of the second next, the index 1.
    EXPECT_EQ(Run("return tostring(next(cage.list, math.maxinteger)) .. next(cage.list)"), "nil1");
}

TEST_F(ScriptValuesTest, AFinalizerFindsWhatIsGoneEmpty) {
    cage.badges.resize(1);
    // The later one is made, the earlier it is finalized.
    Run(R"(
        for _, make in ipairs {function() return cage.badges[1] end, function() return cage.once end} do
            local late = setmetatable({}, {__gc = function(late)
                told = (told or '') .. tostring(pcall(function() return late.kept.rank end)) ..
                       tostring(pcall(late.kept))
            end})
            late.kept = make()
            late = nil
        end
        collectgarbage()
    )");
    // Each of the two rounds adds two texts, and tostring uses just the first result of pcall,
    // false when the call failed. late is set to nil before collectgarbage(), or its finalizer
    // wouldn't run yet.
    EXPECT_EQ(Run("return told"), "falsefalsefalsefalse");
}

TEST_F(ScriptValuesTest, ANumberFindsTheFormForWhatItIs) {
    // A number goes by its Lua type first and then by its size: -2147483648 is the smallest int,
    // 3000000000 needs 64 bits, and 2.0 is a float though it has no fraction. '7' is text and
    // isn't turned into a number.
    for (auto [value, form] : {std::pair("7", "int"),
                               {"-2147483648", "int"},
                               {"3000000000", "long"},
                               {"2.0", "float"},
                               {"0.5", "float"},
                               {"1e30", "float"},
                               {"'7'", "text"}})
        EXPECT_EQ(Run(std::string("return cage:Which(") + value + ")"), form) << value;
    // With one form to choose from, a float without a fraction does for an int.
    EXPECT_EQ(Run("return cage:Alone(2.0)"), "2");
}

TEST_F(ScriptValuesTest, AFormForWhatWasGivenGoesBeforeOneThatLacksArguments) {
    // A nil that is written out counts as given: 'a' alone takes the form with one argument, while
    // 'a', nil takes the one with two.
    for (auto [arguments, form] : {std::pair("", "nothing"),
                                   {"'a'", "text"},
                                   {"'a', nil", "text and object"},
                                   {"'a', cage.object", "text and object"},
                                   {"'a', nil, 2", "text, object and number"}})
        EXPECT_EQ(Run(std::string("return cage:Look(") + arguments + ")"), form) << arguments;
}

TEST_F(ScriptValuesTest, AnObjectCanBeKnownByItsSecondBase) {
    // Both results are the Voice part of a Sparrow, a type that isn't registered. Sing points into
    // the cage, so the write below reaches it.
    EXPECT_EQ(Run("return cage:Sing().song .. cage:Teach().song"), "chirpchirp");
    Run("cage:Sing().song = 'tweet'");
    EXPECT_EQ(cage.sparrow.song, "tweet");
}

TEST_F(ScriptValuesTest, MistakesAreNamedAsTheAuthorWroteThem) {
    Run("gone = cage.object");
    SceneObject& other = SceneObject::Create("other");
    // The global is set while the object still exists, so the scripts hold on to one that is gone
    // by the time they use it.
    scripts.Globals().Set("other", &other);
    DestroyNow(other);
    // Arguments are counted as the script wrote them: after a colon 'x' is argument 1, but after a
    // dot the cage itself is the first and 1.5 is argument 2. A call on something that isn't an
    // object gets a hint at the colon.
    struct {
        const char *text, *error;
    } cases[] = {
        {"cage:Alone('x')", "test:1: Zoo.Cage.Alone: argument 1 should be a whole number, not \"x\""},
        {"cage.Alone(cage, 1.5)", "test:1: Zoo.Cage.Alone: argument 2 should be a whole number, not 1.5"},
        {"cage.Alone(5)", "test:1: Zoo.Cage.Alone: called on 5 (a colon missing?)"},
        {"cage:Take(other, 1)",
         "test:1: Zoo.Cage.Take: argument 1 should be SceneObject, not SceneObject that was destroyed"},
        {"cage:Take(nil, 1)", "test:1: Zoo.Cage.Take: argument 1 should be SceneObject, not nil"},
        {"cage.number = {}", "test:1: Zoo.Cage.number: the value should be a whole number, not table"},
        {"cage.list = {1, 'x'}",
         "test:1: Zoo.Cage.list: the value should be a list, each item a whole number, not table"},
        {"cage.maybe = 'x'", "test:1: Zoo.Cage.maybe: the value should be a whole number, not \"x\""},
        {"cage.once = 5", "test:1: Zoo.Cage.once: the value should be a function, not 5"},
        {"cage:Which(true, 1)", "test:1: Zoo.Cage.Which: no form takes (boolean, 1)"},
        {"return other.name", "the object was destroyed"},
        {"cage.wings = 1", "test:1: Zoo.Cage has no field \"wings\""},
    };
    for (auto& c : cases) EXPECT_NE(Run(c.text).find(c.error), std::string::npos) << c.text << "\n" << Run(c.text);
    EXPECT_EQ(Run("\xEF\xBB\xBFreturn 1"), "1") << "editors put a mark before the text";
    Run("print('wolf', 5, nil)");
    EXPECT_TRUE(log.Has("wolf\t5\tnil"));
}

TEST_F(ScriptValuesTest, ACallbackMayReplaceOrClearItselfWhileItRuns) {
    // Assigning to cage[name] replaces the function that is just running, and the collection may
    // free what is no longer held; text, name and left must survive that. Both names have four
    // letters, so #text is 104, followed by left: 1 in the first Run, 0 in the second.
    Run(R"(
        runs = ''
        local function again(name, left)
            return function()
                local text = ('x'):rep(100) .. name
                cage[name] = left > 0 and again(name, left - 1) or nil
                collectgarbage()
                runs = runs .. #text .. left .. ' '
            end
        end
        cage.once = again('once', 1)
        cage.told = again('told', 1))");
    cage.Run();
    cage.Run();
    EXPECT_EQ(Run("return runs"), "1041 1041 1040 1040 ");
    // With left at 0 the functions assigned nil, which empties both members.
    EXPECT_FALSE(cage.once || cage.told);
}
