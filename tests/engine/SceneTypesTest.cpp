/*
 * Lets Lua scripts build and change a scene, then checks the outcome both through what the scripts
 * return and through the native world. The fixture registers the core types and a small component
 * before it starts the environment, and the tests look their objects up by name on either side.
 */
#include "engine/core/SceneTypes.h"

#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/lua/Script.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Lamp : Component {
    float light = 0.5f;
    static void Describe(TypeBuilder<Lamp>& type) { type.Name("Lamp").Base<Component>().Field<&Lamp::light>(); }
};

class SceneTypesTest : public testing::Test, public TestWorld {
protected:
    // The environment sits in an optional so that it is constructed here, after the types are
    // registered, and not before the constructor's body.
    SceneTypesTest() {
        RegisterCoreTypes();
        RegisterTypes<Lamp>();
        scripts.emplace();
    }
    std::optional<lua::Environment> scripts;
};

}  // namespace

TEST_F(SceneTypesTest, ScriptsBuildAndChangeTheTree) {
    SceneObject::Create("House").tag = "home";
    auto result = scripts->RunAll(R"(
        local house = SceneObject.Find('House')
        local lamp = SceneObject.Create('Lamp', house.node)
        lamp:AddComponent('Lamp').light = 2
        lamp.node.localPosition = {x = 1, y = 2, z = 3}
        house.node.position = {x = 10}
        local copy = SceneObject.Instantiate(lamp, house.node)
        copy.name, copy.layer = 'Second', 5
        copy:SetActive(false)
        SceneObject.Destroy(lamp)
        return house.tag, house.node.childCount, house.node:Find('Second').position.x,
            house:GetComponentInChildren('Lamp').light, copy.active, house:GetComponent('Lamp') == nil,
            copy.node.parent == house.node, house.node:GetChild(7) == nil)",
                                  "@test");
    ASSERT_EQ(result.size(), 8u) << log.All();
    EXPECT_EQ(result[0].As<std::string>(), "home");
    // Destroying the lamp takes effect with the next frame: the house still counts lamp and copy
    // here, and one child after Frame() below.
    EXPECT_EQ(result[1].As<int>(), 2);
    // The copy keeps the lamp's local x of 1 under a house at x = 10, hence 11.
    EXPECT_EQ(result[2].As<float>(), 11);
    EXPECT_EQ(result[3].As<float>(), 2);
    EXPECT_FALSE(result[4].As<bool>(true));
    for (size_t i = 5; i < 8; ++i) EXPECT_TRUE(result[i].As<bool>()) << i;
    Frame();
    EXPECT_EQ(world.Find("House")->GetNode().ChildCount(), 1u);
    EXPECT_THROW(scripts->Run("SceneObject.Find('House'):GetComponent('Unheard')", "@test"), lua::ScriptError);
}

TEST_F(SceneTypesTest, ElementsHaveARectangle) {
    SceneObject::CreateElement("Bar");
    scripts->Run(
        "local rect = SceneObject.Find('Bar').node rect.sizeDelta = {x = 30, y = 4} rect.anchoredPosition = {x = "
        "5}",
        "@test");
    EXPECT_EQ(world.Find("Bar")->GetRect()->Size(), Vec2(30, 4));
    // The script gave no y, which counts as 0.
    EXPECT_EQ(world.Find("Bar")->GetRect()->AnchoredPosition(), Vec2(5, 0));
}
