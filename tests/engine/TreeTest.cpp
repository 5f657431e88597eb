#include "engine/core/Tree.h"

#include <gtest/gtest.h>

#include <map>

#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/resource/Palette.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Link {
    std::string name;
    Ref<SceneObject> value;
    static void Describe(TypeBuilder<Link>& type) { type.Field<&Link::name>().Field<&Link::value>(); }
};

struct Lamp : Component {
    float power = 1;
    std::string label;
    Vec3 way{0};
    Color color;
    Ref<Lamp> twin;
    Ref<Node> spot;
    std::vector<Link> links;
    std::vector<int> numbers;

    static void Describe(TypeBuilder<Lamp>& type) {
        type.Name("Test.Lamp")
            .Base<Component>()
            .Field<&Lamp::power>()
            .Field<&Lamp::label>()
            .Field<&Lamp::way>()
            .Field<&Lamp::color>()
            .Field<&Lamp::twin>()
            .Field<&Lamp::spot>()
            .Field<&Lamp::links>()
            .Field<&Lamp::numbers>();
    }
    void OnCreated() override { labelWhenCreated = label; }
    std::string labelWhenCreated;
};

class TreeTest : public testing::Test, public TestWorld {
protected:
    TreeTest() {
        RegisterTypes<Lamp>();
        NameLayers({"Default", "ground", "UI"});
    }
    ~TreeTest() override { NameLayers({"Default"}); }
};

constexpr const char* hall = R"({
  "name": "Hall", "layer": "ground", "tag": "house", "position": [1, 2, 3],
  "components": [{"type": "Test.Lamp", "power": 2.5, "label": "big", "way": [0, 1, 0], "color": "FF000080",
                  "twin": "Side", "spot": "Side/Spot", "links": [{"name": "s", "value": "Side"}], "numbers": [1, 2]}],
  "children": [
    {"name": "Side", "active": false, "components": [{"type": "Test.Lamp", "enabled": false, "twin": ""}],
     "children": [{"name": "Spot", "rect": {"size": [30, 40], "at": [5, 6]}}]}
  ]
})";

}  // namespace

TEST_F(TreeTest, ACopyKeepsFieldsAndItsReferencesLeadInside) {
    auto original = ReadTemplate("Hall", hall, {});
    ASSERT_EQ(log.lines.size(), 0u) << log.All();
    EXPECT_EQ(world.Roots().size(), 0u);
    EXPECT_EQ(original->Root().Get<Lamp>()->labelWhenCreated, "");

    SceneObject& copy = Instantiate(original->Root());
    Lamp& lamp = *copy.Get<Lamp>();
    EXPECT_EQ(copy.Name(), "Hall(Clone)");
    EXPECT_EQ(copy.tag, "house");
    EXPECT_EQ(lamp.labelWhenCreated, "big");
    EXPECT_EQ(lamp.color.Packed(), 0xFF000080u);
    EXPECT_EQ(lamp.numbers, (std::vector{1, 2}));
    SceneObject& side = copy.GetNode().Child(0).Owner();
    EXPECT_EQ(side.layer, 1);
    EXPECT_FALSE(side.IsActive());
    EXPECT_EQ(&lamp.twin->Owner(), &side);
    EXPECT_EQ(&lamp.twin->twin->Owner(), &copy);
    EXPECT_EQ(lamp.spot->AsRect()->SizeDelta(), Vec2(30, 40));
    EXPECT_EQ(lamp.links.at(0).value.Get(), &side);

    lamp.label = "changed";
    side.SetActive(true);
    EXPECT_EQ(original->Root().Get<Lamp>()->label, "big");
    EXPECT_FALSE(original->Root().GetNode().Child(0).Owner().IsActive());
}

TEST_F(TreeTest, WhatIsWrongInASceneIsNamedAndTheRestLoads) {
    BuildScene("Scenes/Town", R"({"objects": [
        {"name": "A", "layer": "nowhere", "components": [
            {"type": "No.Such"},
            {"type": "Test.Lamp", "power": "strong", "label": "kept", "twin": "B/Missing", "glow": 1,
             "numbers": [1, 5000000000, 3],
             "links": [{"name": "x", "value": "B"}, {"name": "y", "value": "Nowhere"}, {"name": "z", "value": "B/C"}]}]},
        7, {"name": 8},
        {"name": "B", "position": "here", "colour": "red", "rect": {"width": 5}, "components": [
            {"type": 9}, "none", {"type": "Test.Lamp", "enabled": "yes", "twin": "A"}],
         "set": {"D": {"power": 1}, "C": {"power": 1}}, "children": [[], {"name": "C", "tag": 10}]}]})",
               {});
    ASSERT_NE(world.Find("B"), nullptr);
    EXPECT_EQ(world.Find("A")->Get<Lamp>()->label, "kept");
    EXPECT_EQ(&world.Find("B")->Get<Lamp>()->twin->Owner(), world.Find("A"));
    const Lamp& kept = *world.Find("A")->Get<Lamp>();
    EXPECT_EQ(kept.numbers, (std::vector{1, 3}));
    ASSERT_EQ(kept.links.size(), 2u);
    EXPECT_EQ(kept.links[1].name, "z");
    EXPECT_EQ(log.Count({"A/Test.Lamp.links", "item 2", "Nowhere"}), 1) << log.All();
    EXPECT_EQ(log.Count({"B.colour", "no such key"}), 1);
    EXPECT_EQ(log.Count({"B.width", "no such key"}), 1);
    EXPECT_EQ(log.Count({"Scenes/Town", "A.layer", "nowhere"}), 1);
    EXPECT_EQ(log.Count({"Scenes/Town", "A", "No.Such"}), 1);
    EXPECT_EQ(log.Count({"A/Test.Lamp.power", "a number was expected"}), 1);
    EXPECT_EQ(log.Count({"A/Test.Lamp.twin", "B/Missing"}), 1);
    EXPECT_EQ(log.Count({"A/Test.Lamp.glow"}), 1);
    EXPECT_EQ(log.Count({"A/Test.Lamp.numbers", "out of range"}), 1);
    EXPECT_EQ(log.Count({"B.position"}), 1);
    EXPECT_EQ(log.Count({"B.components"}), 1);
    EXPECT_EQ(log.Count({"B.enabled", "true or false"}), 1);
    EXPECT_EQ(log.Count({"B/C.tag", "a text"}), 1);
    EXPECT_EQ(log.Count({"B.set", "no part \"D\""}), 1);
    EXPECT_EQ(log.Count({"B.set", "\"C\" has the field"}), 1);
    EXPECT_TRUE(world.Find("B/C"));
    EXPECT_THROW(BuildScene("x", "{ not a scene", {}), std::runtime_error);
}

TEST_F(TreeTest, ColoursHaveNamesAndElementsHangAtOneCorner) {
    auto palette = std::make_shared<Palette>("UI/Colors", "soft = AEBAD6\nshade = 06091199");
    AssetFinder assets = [&](const std::string&, const std::type_info& kind) -> AssetPtr<Asset> {
        return kind == typeid(Palette) ? palette : nullptr;
    };
    auto made = ReadTemplate("Sign", R"({"name": "Sign", "rect": {"anchor": [0, 1], "at": [16, -8]},
        "components": [{"type": "Test.Lamp", "color": "shade"}, {"type": "Test.Lamp", "color": "loud"}]})",
                             assets);
    const SceneObject& sign = made->Root();
    EXPECT_EQ(sign.Get<Lamp>()->color.Packed(), 0x06091199u);
    EXPECT_EQ(log.Count({"Sign/Test.Lamp.color", "loud"}), 1) << log.All();
    for (Vec2 place : {sign.GetRect()->AnchorMin(), sign.GetRect()->AnchorMax(), sign.GetRect()->Pivot()})
        EXPECT_EQ(place, Vec2(0, 1));
    EXPECT_THROW(Palette("Bad", "soft = pale"), std::runtime_error);
}

TEST_F(TreeTest, HooksOfANewSceneFindAllOfIt) {
    struct Seeker : Component {
        void OnCreated() override { found = World::Current().Find("Last"); }
        Ref<SceneObject> found;
    };
    BuildScene("S", R"({"objects": [{"name": "First", "components": [{"type": ")" + TypeOf<Seeker>().name + R"("}]},
                                    {"name": "Last"}]})",
               {});
    EXPECT_TRUE(world.Find("First")->Get<Seeker>()->found);
}

TEST_F(TreeTest, ATemplateCanStandInsideAnother) {
    auto inner = ReadTemplate("Hall", hall, {});
    AssetFinder assets = [&](const std::string& path, const std::type_info&) -> AssetPtr<Asset> {
        return path == "Prefabs/Hall" ? inner : nullptr;
    };
    auto outer = ReadTemplate("Street", R"({"name": "Street", "children": [
        {"name": "First", "template": "Prefabs/Hall", "position": [7, 0, 0]}, {"template": "Prefabs/None"}]})",
                              assets);
    SceneObject& street = Instantiate(outer->Root());
    Node* first = street.GetNode().FindChild("First");
    ASSERT_NE(first, nullptr);
    EXPECT_EQ(first->Position().x, 7);
    EXPECT_EQ(first->Owner().Get<Lamp>()->twin->Owner().Name(), "Side");
    EXPECT_EQ(log.Count({"Prefabs/None"}), 1) << log.All();
}

TEST_F(TreeTest, WhatStandsBesideATemplateChangesItsParts) {
    std::map<std::string, AssetPtr<Asset>> files;
    AssetFinder assets = [&](const std::string& path, const std::type_info&) { return files[path]; };
    files["Button"] = ReadTemplate("Button", R"({"name": "Button", "components": [{"type": "Test.Lamp", "power": 2}],
        "children": [{"name": "Label", "components": [{"type": "Test.Lamp", "label": "OK", "power": 3}],
                      "children": [{"name": "Icon"}, {"name": "Far", "layer": "ground"}]}]})",
                                   assets);
    files["Dialog"] = ReadTemplate("Dialog", R"({"name": "Dialog", "layer": "UI", "children": [
        {"name": "Yes", "template": "Button", "components": [{"type": "Test.Lamp", "label": "own"}], "children": [
            {"name": "Label", "components": [{"type": "Test.Lamp", "label": "Yes"}, {"type": "Test.Lamp", "power": 9}],
             "children": [{"name": "Icon", "active": false}, {"name": "Icon"}, {"name": "New"}]}]},
        {"name": "No", "template": "Button", "set": {"Label": {"label": "No", "power": 8}}}]})",
                                   assets);
    BuildScene("S", R"({"objects": [{"name": "Here", "template": "Dialog", "children": [
        {"name": "Yes", "children": [{"name": "Label", "components": [{"type": "Test.Lamp", "power": 4}]}]}]}]})",
               assets);
    ASSERT_EQ(log.lines.size(), 0u) << log.All();

    EXPECT_EQ(world.Find("Here")->GetNode().ChildCount(), 2u);
    EXPECT_EQ(world.Find("Here/Yes")->Get<Lamp>()->label, "own");
    EXPECT_EQ(world.Find("Here/Yes")->Get<Lamp>()->power, 2);
    SceneObject& label = *world.Find("Here/Yes/Label");
    auto lamps = label.GetAll<Lamp>();
    ASSERT_EQ(lamps.size(), 2u);
    EXPECT_EQ(lamps[0]->label, "Yes");
    EXPECT_EQ(lamps[0]->power, 4);
    EXPECT_EQ(lamps[1]->power, 9);
    std::string parts;
    for (Node* child : label.GetNode().Children())
        parts += child->Name() + (child->Owner().IsActive() ? "+" : "-") + std::to_string(child->Owner().layer) + " ";
    EXPECT_EQ(parts, "Icon-2 Far+1 Icon+2 New+2 ") << "without a layer of its own a part takes the parent's";
    EXPECT_EQ(world.Find("Here/No/Label")->Get<Lamp>()->label, "No");
    EXPECT_EQ(world.Find("Here/No/Label")->Get<Lamp>()->power, 8);
}

TEST_F(TreeTest, CopiesThatComeAndGoLeaveNothingBehind) {
    auto original = ReadTemplate("Hall", hall, {});
    Ref<SceneObject> last;
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 100; ++i) last = Instantiate(original->Root());
        uint32_t slot = last.Id().slot;
        for (SceneObject* root : std::vector(world.Roots())) Destroy(*root);
        Frame();
        EXPECT_EQ(world.Roots().size(), 0u);
        EXPECT_LT(slot, 2000u);
    }
}

TEST_F(TreeTest, NothingIsDeeperThanThoseWhoReadItCanFollow) {
    auto nested = [](size_t levels) { return R"({"x": )" + std::string(levels, '[') + std::string(levels, ']') + "}"; };
    EXPECT_NO_THROW(ReadTemplate("flat", nested(90), {}));
    EXPECT_THROW(ReadTemplate("deep", nested(100000), {}), std::runtime_error);

    AssetPtr<Template> made = ReadTemplate("innermost", "{}", {});
    auto wrap = [&] {
        made = ReadTemplate("outer", R"({"children": [{"template": "inner"}]})", [&](auto&, auto&) { return made; });
    };
    for (int i = 0; i < 100; ++i) wrap();
    EXPECT_THROW(for (int i = 0; i < 1000; ++i) wrap(), std::runtime_error);
}

TEST_F(TreeTest, ATemplateHoldsNothingAliveAndEndsWithItsAsset) {
    auto original = ReadTemplate("Hall", hall, {});
    Node& root = original->Root().GetNode();
    Node& guest = SceneObject::Create("guest", &root).GetNode();
    EXPECT_EQ(guest.Parent(), nullptr);
    EXPECT_THROW(guest.SetParent(&root), std::invalid_argument);
    EXPECT_THROW(root.SetParent(&guest), std::invalid_argument);
    Destroy(original->Root());
    Frame();
    EXPECT_EQ(root.Name(), "Hall");
}
