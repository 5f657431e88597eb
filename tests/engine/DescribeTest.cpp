/*
 * Checks that a type described once in C++ can be used from scripts and copied by its description.
 * Door lists its members in Describe; the fixture registers the types, offers them to a script
 * environment and sets one door as a global. Most checks then evaluate a script expression as text
 * and compare it, while the rest read the type's constants or copy the door.
 */
#include "engine/core/Describe.h"

#include <gtest/gtest.h>

#include "engine/core/SceneObject.h"
#include "engine/core/Tree.h"
#include "engine/lua/Script.h"
#include "engine/text/Format.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

// The negative start, the gap before 100 and the large flag below test that values are found
// wherever they lie, not just in an unbroken run from 0.
enum class Gate : int8_t { Lost = -2, Open, Shut, Barred = 100 };
enum Key : uint32_t { Key_None, Key_Last = 255, Key_Flag = 1u << 20 };

template <class T, int size>
struct Box {
    T content{};
};

class Door final : public Component {
public:
    int width = 1;
    inline static int count = 3;
    static constexpr int limit = 9;
    std::string visitor;

    std::string Knock() { return "knock"; }
    std::string Knock(int times) const { return "knock " + std::to_string(times); }
    static std::string Knock(const std::string& who) { return who + " knocks"; }
    static std::string Knock(const std::string& who, const std::string& at) { return who + " knocks at " + at; }
    std::string Paint(const std::string& what, int coats, float gloss, bool dry, const std::string& colour,
                      Component* by) {
        return Format("{0} {1} {2} {3} {4} {5}", what, coats, gloss, dry ? "dry" : "wet", colour, by ? "by" : "alone");
    }
    // A Field travels with a copy of the component, a Property does not. The values after Paint
    // are the defaults of its last five parameters, so only the first must be given.
    static void Describe(TypeBuilder<Door>& type) {
        type.Name("Door")
            .Field<&Door::width>()
            .Field<&Door::m_box>("box")
            .Property<&Door::visitor>()
            .Property<&Door::count>()
            .Property<&Door::limit>()
            .Method<Overload<>(&Door::Knock)>()
            .Method<Overload<int>(&Door::Knock)>()
            .Method<Overload<const std::string&>(&Door::Knock)>()
            .Method<Overload<const std::string&, const std::string&>(&Door::Knock)>()
            .Method<&Door::Paint, 2, 0.5f, true, "red", nullptr>()
            .Constants<Gate>("Gate");
    }

private:
    Box<int, 2> m_box;
};

struct DescribeTest : testing::Test, TestWorld {
    // The types must be registered before they are offered, so the environment is made here and
    // not with the members.
    DescribeTest() {
        RegisterTypes<Door, Key>();
        scripts.emplace();
        scripts->OfferTypes();
        scripts->Globals().Set("door", &door);
    }
    std::string Run(const std::string& text) {
        return scripts->Run("return tostring(" + text + ")", "@t").As<std::string>();
    }
    Door& door = SceneObject::Create("door").Add<Door>();
    std::optional<lua::Environment> scripts;
};

}  // namespace

TEST_F(DescribeTest, MembersAreKnownByTheirOwnNames) {
    EXPECT_EQ(Run("door.width + Door.count + door.limit"), "13");
    // The number and type of the arguments pick the overload, and static ones are called on the
    // type.
    EXPECT_EQ(Run("door:Knock() .. door:Knock(2) .. Door.Knock('Ann')"), "knockknock 2Ann knocks");
    scripts->Run("door.visitor, Door.count = 'Bob', 4", "@t");
    EXPECT_EQ(door.visitor + std::to_string(Door::count), "Bob4");
    // The count is static and would carry the 4 into other tests.
    Door::count = 3;
    EXPECT_THROW(scripts->Run("door.limit = 1", "@t"), std::exception);
}

TEST_F(DescribeTest, MissingArgumentsTakeTheirDefaults) {
    EXPECT_EQ(Run("door:Paint('frame')"), "frame 2 0.5 dry red alone");
    // A nil in the middle takes the default as well, while false is a value of its own and gives
    // wet.
    EXPECT_EQ(Run("door:Paint('frame', 3, nil, false)"), "frame 3 0.5 wet red alone");
    EXPECT_EQ(Run("door:Paint('frame', 1, 1.5, true, 'blue', door)"), "frame 1 1.5 dry blue by");
}

TEST_F(DescribeTest, EnumerationsListThemselves) {
    // The values -2, -1, 0 and 100 joined as text; Open and Shut count on from Lost.
    EXPECT_EQ(Run("Door.GateLost .. Door.GateOpen .. Door.GateShut .. Door.GateBarred"), "-2-10100");
    const TypeInfo& keys = TypeOf<Key>();
    ASSERT_EQ(keys.constants.size(), 3u);
    EXPECT_EQ(keys.constants[2].name, "Key_Flag");
    EXPECT_EQ(keys.constants[2].value, 1 << 20);
}

TEST_F(DescribeTest, ACopyKeepsFieldsAndLeavesStateBehind) {
    door.width = 5;
    door.visitor = "Bob";
    Door& copy = *Instantiate(door.Owner()).Get<Door>();
    EXPECT_EQ(copy.width, 5);
    // The visitor is described as a Property, so the copy starts with an empty one.
    EXPECT_EQ(copy.visitor, "");
}
