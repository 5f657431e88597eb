/*
 * Checks the client's small helpers: hit areas on the ground plane, rays to the ground, layers and
 * tags, model loading, and the turning of times, colours and numbers into text and back. The plain
 * tests call static functions and compare the results. Those that touch scene objects make a
 * TestWorld first or use ModelToolsTest, which supplies prefabs as JSON and Lua tables as the
 * config, so that LoadModel goes from a model id through the tables to a tree of nodes. Layer
 * names are set outside the world object, so whoever changes them puts the default back at the
 * end.
 */
#include <gtest/gtest.h>

#include "client/core/CurrencyType.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "client/ui/widgets/UISortingOrder.h"
#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Vec3;

TEST(BaseToolTest, HitAreasEndWhereTheySay) {
    // Both points lie 50 up, which must not count. The reach is 2 + 1 = 3 and the edge itself is
    // outside: 3 misses, 2.9 hits.
    EXPECT_FALSE(BaseTool::IsPointInCircleXZ({0, 0, 0}, {3, 50, 0}, 2, 1));
    EXPECT_TRUE(BaseTool::IsPointInCircleXZ({0, 0, 0}, {2.9f, 50, 0}, 2, 1));

    // The fan looks along +z with a reach of 5, and its angle is the whole opening. A target at
    // (3, 3) stands 45 degrees off, so 60 (30 to a side) misses it and 100 (50 to a side) takes
    // it. A body widens the target: 4.24 away and 15 degrees past the edge the gap is about 1.1,
    // which 1.2 covers. A body that covers the origin is hit even from behind, and 6 - 0.5 is
    // still beyond 5.
    struct {
        Vec3 target;
        float angle, body;
        bool inside;
    } fans[] = {{{0, 0, 4}, 60, 0, true},    {{3, 0, 3}, 60, 0, false},    {{3, 0, 3}, 100, 0, true},
                {{3, 0, 3}, 60, 1.2f, true}, {{0, 0, -0.5f}, 60, 1, true}, {{0, 0, 6}, 60, 0.5f, false},
                {{-3, 0, -3}, 360, 1, true}};
    for (auto& fan : fans)
        EXPECT_EQ(BaseTool::PointInFunXZ(Vec3(0), Vec3(0), fan.angle, 5, fan.target, fan.body), fan.inside)
            << fan.target.x << " " << fan.target.z << " " << fan.angle;

    // Facing +x, four ahead and two wide.
    Vec3 right{0, 90, 0};
    EXPECT_TRUE(BaseTool::IsPointInRectangleXZ(Vec3(0), right, 4, 2, {3.9f, 0, 0.9f}));
    // The side edge belongs to the rectangle: half of the width 2 is 1.
    EXPECT_TRUE(BaseTool::IsPointInRectangleXZ(Vec3(0), right, 4, 2, {2, 0, 1}));
    EXPECT_FALSE(BaseTool::IsPointInRectangleXZ(Vec3(0), right, 4, 2, {2, 0, 1.2f}));
    EXPECT_FALSE(BaseTool::IsPointInRectangleXZ(Vec3(0), right, 4, 2, {-0.5f, 0, 0}));

    // Given by its corners, the area leaves out its border: the point that equals corners[1] is
    // outside. The height of 9 makes no difference.
    Vec3 corners[] = {{0, 0, 2}, {0, 0, 0}, {3, 0, 0}, {3, 0, 2}};
    EXPECT_TRUE(BaseTool::IsPointInRectangleXZ({1, 9, 1}, corners[0], corners[1], corners[2], corners[3]));
    EXPECT_FALSE(BaseTool::IsPointInRectangleXZ({0, 0, 0}, corners[0], corners[1], corners[2], corners[3]));

    // The centre is 1.4 to the side and half the width is 1, but a radius of 0.5 reaches back to
    // 0.9. The second circle has its centre on the start line and is refused, although a part of
    // it lies ahead.
    EXPECT_TRUE(BaseTool::IsCircleInRectangleXZ(Vec3(0), {0, 0, 1}, 5, 2, {1.4f, 3, 2}, 0.5f));
    EXPECT_FALSE(BaseTool::IsCircleInRectangleXZ(Vec3(0), {0, 0, 1}, 5, 2, {0.1f, 0, 0}, 0.5f));
}

TEST(BaseToolTest, ColoursTakeWhatParses) {
    // A part that doesn't parse, like x, and a missing alpha both count as 1, and the blank before
    // 0 is accepted.
    EXPECT_EQ(BaseTool::FormatColor("255, 0,x"), (engine::Color{1, 0, 1, 1}));
    EXPECT_EQ(BaseTool::FormatColor("0,0,0,0"), (engine::Color{0, 0, 0, 0}));
}

TEST(BaseToolTest, GroundIsFoundByRays) {
    TestWorld test;
    engine::NameLayers({"Default", "ground", "wall", "monster"});
    auto& floor = engine::SceneObject::Create("floor");
    // Layer 1 is the one named ground. The box is 2 high around y = 2, so its top is at 3 and its
    // bottom at 1.
    floor.layer = 1;
    floor.GetNode().SetPosition({0, 2, 0});
    floor.Add<engine::BoxCollider>().SetSize({10, 2, 10});
    EXPECT_NEAR(BaseTool::GetGroundPoint({1, 4, 1}).y, 3, 1e-3);
    // Beside the floor the ray meets nothing, which gives the origin; a caller can't tell that
    // from ground at the origin. GetTerrainHeight answers 0 in the same case.
    EXPECT_EQ(BaseTool::GetGroundPoint({20, 4, 1}), Vec3(0));
    EXPECT_TRUE(BaseTool::IsGroundDown({0, 1, 0}));
    EXPECT_FALSE(BaseTool::IsGroundDown({0, 4, 0}));
    EXPECT_TRUE(BaseTool::IsAboveTheGround({0, 20, 0}));
    // The height passed in doesn't matter: even from 50 below, the top of the floor is found.
    EXPECT_NEAR(CommonTools::GetTerrainHeight(Vec3(1, -50, 1)), 3, 1e-2);
    EXPECT_EQ(CommonTools::GetTerrainHeight(Vec3(100, 0, 1)), 0);
    EXPECT_EQ(BaseTool::GetActorRaycast({0, 9, 0}, {0, 0, 0}, AT_NPC), nullptr);
    engine::NameLayers({"Default"});
}

TEST(CommonToolsTest, ServerUnitsBecomeSceneUnits) {
    // Server lengths are thousandths, and the server's second axis is z in the scene. Directions
    // are thousandths of a radian: 3.142 is half a turn, so 180 degrees about y.
    EXPECT_TRUE(engine::Approximately(CommonTools::ServerPosToClient(1500, -250), Vec3(1.5f, 0, -0.25f)));
    EXPECT_NEAR(CommonTools::ServerDirToClient(3142).y, 180, 0.1);
}

TEST(CommonToolsTest, ThePvpMarkStandsBeforeAModelsNumber) {
    // The mark goes before an underscore that a number follows, else to the end: b is no number,
    // and neither is the nothing after "a_". An empty path stays empty.
    for (auto [path, marked] :
         {std::pair{"a_12", "a_pvp_12"}, {"a_b", "a_b_pvp"}, {"a", "a_pvp"}, {"a_", "a__pvp"}, {"", ""}})
        EXPECT_EQ(CommonTools::AddPvpPostfix(path), marked);
}

TEST(CommonToolsTest, LayersAndTagsReachTheWholeTree) {
    TestWorld test;
    engine::NameLayers({"Default", "player", "effect"});
    auto& root = engine::SceneObject::Create("root");
    auto& body = engine::SceneObject::Create("body", &root.GetNode());
    auto& glow = engine::SceneObject::Create("Effect_glow", &body.GetNode());
    glow.tag = "effect";
    // With an empty list the glow keeps layer 0. With names, the listed nodes change and the root,
    // which isn't listed, doesn't. The glow then goes to the effect layer 2 and not to the 1 that
    // was asked for.
    CommonTools::SetLayer(root, 1, {});
    EXPECT_EQ(glow.layer, 0);
    CommonTools::SetLayer(root, 1, {"body", "Effect_glow"});
    EXPECT_EQ(root.layer, 0);
    EXPECT_EQ(body.layer, 1);
    EXPECT_EQ(glow.layer, 2);
    CommonTools::SetTagActive(root, "effect", false);
    EXPECT_FALSE(glow.IsActive());
    EXPECT_EQ(CommonTools::FindComponentInParentDeepSearch(glow.GetNode(), "root"), &root.GetNode());
    CommonTools::SetRenderActive(body.GetNode(), false);
    EXPECT_FALSE(CommonTools::IsRenderActive(body.GetNode()));
    CommonTools::SetRenderActive(body.GetNode(), true);
    // Hiding and showing must leave the part where it was, so its depth is checked too.
    EXPECT_EQ(body.GetNode().LocalPosition().z, 0);
    engine::NameLayers({"Default"});
}

namespace {

/// Templates and their rows, as the tables of the scripts have them.
struct ModelToolsTest : testing::Test, ClientWorld {
    // The tables below name hero_1, sword and claws, while the prefabs put here carry the pvp
    // mark: LoadModel has to add it to find them. The wings are put without it.
    ModelToolsTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1\n");
        Put("hero_pvp_1.json", R"({"name": "hero", "children": [{"name": "DM_L_Hand"}, {"name": "E_back"},
            {"name": "hips", "children": [{"name": "DM_R_Hand"}]}]})");
        Put("sword_pvp.json", R"({"name": "sword", "position": [1, 2, 3]})");
        Put("claws_pvp.json", R"({"name": "claws", "children": [{"name": "DM_L_wuqi01"}, {"name": "DM_R_wuqi01"}]})");
        Put("wings.json", R"({"name": "wings", "scale": [3, 3, 3], "active": false,
            "children": [{"name": "Effect_dust"}, {"name": "feathers"}]})");
        engine::NameLayers({"Default", "player", "effect"});
        // Item 20 has a mesh for each of two jobs: vmesh1 leads to model 2, the sword, and vmesh4
        // to model 3, the claws. Wing 7 leads to model 4, whose castShadow names two parts with #
        // between them; the prefab has no tail, and loading must get over that.
        lua.Run(R"(
            local models = {{skl = 'hero_1', castShadow = ''}, {skl = 'sword', castShadow = ''},
                            {skl = 'claws', castShadow = ''}, {skl = 'wings', castShadow = 'feathers#tail'}}
            local items = {[20] = {vmesh1 = 2, vmesh4 = 3}}
            ConfigData = {RoleConfig = {GetModel = function(id) return models[id] end,
                                        GetNewWingSkinCfg = function(id) return id == 7 and {modelID = 4} or nil end},
                          ItemConfig = {GetItemCfg = function(id) return items[id] end}})",
                "@test", lua.Globals());
    }
    ~ModelToolsTest() override { engine::NameLayers({"Default"}); }

    engine::SceneObject& Hero(int job) {
        return *CommonTools::LoadModel(1, &engine::SceneObject::Create("place").GetNode(), 2, 0, 0, 20, job, 7, 0);
    }
    // An empty path stands for an object that isn't there, so a failed comparison shows where the
    // thing really hangs.
    std::string PathOf(const char* name) {
        engine::SceneObject* found = world.Find(name);
        return found ? found->Path() : "";
    }

    engine::lua::Environment lua;
};

}  // namespace

TEST_F(ModelToolsTest, AModelCarriesItsWeaponAndWings) {
    engine::SceneObject& hero = Hero(1);
    EXPECT_EQ(hero.GetNode().LocalScale(), Vec3(2));
    EXPECT_EQ(PathOf("sword(Clone)"), "place/hero(Clone)/hips/DM_R_Hand/sword(Clone)");
    // The prefab's own offset of (1, 2, 3) is dropped, so that the sword sits in the hand.
    EXPECT_EQ(world.Find("sword(Clone)")->GetNode().LocalPosition(), Vec3(0));
    ASSERT_EQ(PathOf("feathers"), "place/hero(Clone)/E_back/wings(Clone)/feathers") << log.All();
    // Loaded along with the model, the wings have scale 1 in place of the prefab's 3; LoadWing on
    // its own keeps the 3. The first pair is destroyed at once in between, so that Find can't meet
    // it again.
    EXPECT_EQ(world.Find("wings(Clone)")->GetNode().LocalScale(), Vec3(1));
    EXPECT_EQ(world.Find("feathers")->layer, 1);
    EXPECT_EQ(world.Find("Effect_dust")->layer, 2);
    engine::DestroyNow(*world.Find("wings(Clone)"));
    CommonTools::LoadWing(&hero, 7);
    EXPECT_EQ(world.Find("wings(Clone)")->GetNode().LocalScale(), Vec3(3));
    EXPECT_EQ(CommonTools::LoadModel(9, nullptr, 1, 0, 0, 0, 1, 0, 0), nullptr);
}

// The claws prefab is a mere holder: its two children move to the hands of their sides, and the
// holder is gone after a frame.
TEST_F(ModelToolsTest, TwoWeaponsGoToBothHandsAndLeaveNothingOver) {
    Hero(4);
    EXPECT_EQ(PathOf("DM_L_wuqi01"), "place/hero(Clone)/DM_L_Hand/DM_L_wuqi01") << log.All();
    EXPECT_EQ(PathOf("DM_R_wuqi01"), "place/hero(Clone)/hips/DM_R_Hand/DM_R_wuqi01");
    Frame();
    EXPECT_EQ(PathOf("claws(Clone)"), "");
}

TEST_F(ModelToolsTest, TheOrderOfPartsKeepsItsSteps) {
    Put("panel.json", R"({"name": "panel", "components": [{"type": "Orvex.UISortingOrder", "m_Order": 5}],
        "children": [{"name": "a", "components": [{"type": "Orvex.UISortingOrder", "m_Order": 9}]},
                     {"name": "b", "components": [{"type": "Orvex.UISortingOrder", "m_Order": 7}]}]})");
    auto orders = [](int order, bool same) {
        std::string all;
        for (auto* part : CommonTools::PrefabLoader("panel", nullptr, order, same)->GetInTree<UISortingOrder>())
            all += std::to_string(part->m_Order) + " ";
        return all;
    };
    // An order of 0 leaves the parts as they are. With 100 the root's 5 becomes 100 and the others
    // keep their distance: 9 is 4 more, so 104, and 7 becomes 102. With same set they share one
    // order.
    EXPECT_EQ(orders(0, false), "5 9 7 ");
    EXPECT_EQ(orders(100, false), "100 104 102 ");
    EXPECT_EQ(orders(100, true), "100 100 100 ");
}

TEST_F(ModelToolsTest, AWebTextThatCantBeHadIsReportedOnce) {
    std::vector<std::optional<std::string>> answers;
    CommonTools::ReqWWWText("http://127.0.0.1:1/none",
                            {&engine::Resources::Current(), [&](auto text) { answers.push_back(text); }});
    EXPECT_TRUE(WaitUntil([&] { return !answers.empty(); }));
    // One more frame gives a second answer the chance to show itself; the list must still hold a
    // single empty one.
    Frame();
    EXPECT_EQ(answers, std::vector{std::optional<std::string>()});
}

TEST(UiUtilTest, TimesAreShownAsTheyAreRead) {
    EXPECT_EQ(UiUtil::GetTimeString(-5, false), "00:00");
    EXPECT_EQ(UiUtil::GetTimeString(3725, true), "01:02:05");
    // Without hours the minutes run on past 59: 6000 seconds are 100 minutes.
    EXPECT_EQ(UiUtil::GetTimeString(6000, false), "100:00");
    // A day's start must be found again from itself and from the day's last second, 86399 later.
    // The second before it belongs to the previous day, which the index has to show.
    int64_t midnight = UiUtil::GetZeroDotTimeStamp(1790000000);
    EXPECT_EQ(UiUtil::GetZeroDotTimeStamp(midnight), midnight);
    EXPECT_EQ(UiUtil::GetZeroDotTimeStamp(midnight + 86399), midnight);
    EXPECT_EQ(UiUtil::GetDateTimeStringSimple(midnight + 3661), "01:01:01");
    auto day = UiUtil::ConvertTimeToDayIdx(static_cast<int32_t>(midnight));
    EXPECT_EQ(UiUtil::ConvertTimeToDayIdx(static_cast<int32_t>(midnight - 1)), day - 1);
}

TEST(UiUtilTest, AChildThatIsBeingDestroyedMayClearItsParent) {
    struct Clearing : engine::Component {
        // Runs in the middle of the parent's own clearing, so the children change under the outer
        // loop; a count or iterator kept from before would be stale. The node must still know its
        // parent at this moment.
        void OnDestroyed() override { UiUtil::ClearAllChildImmediate(*GetNode().Parent()); }
    };
    TestWorld world;
    engine::SceneObject& parent = engine::SceneObject::Create("parent");
    for (int i = 0; i < 3; ++i) engine::SceneObject::Create("child", &parent.GetNode()).Add<Clearing>();
    UiUtil::ClearAllChildImmediate(parent.GetNode());
    EXPECT_EQ(parent.GetNode().ChildCount(), 0u);
}

TEST(UiUtilTest, ColoursAndNumbersInTexts) {
    EXPECT_EQ(UiUtil::ToColor("ff000080", {}).Packed(), 0xFF000080u);
    EXPECT_EQ(UiUtil::ToColor("FF0000", {}).Packed(), 0xFF0000FFu);
    engine::Color other{0, 0, 0, 0};
    // Seven digits, letters beyond f, nothing at all, and a sign in place of a digit each give the
    // fallback. The last has the right length, and common number parsers would take it.
    for (const char* wrong : {"ff00000", "gg0000", "", "-10000"})
        EXPECT_EQ(UiUtil::ToColor(wrong, other), other) << wrong;
    EXPECT_EQ(UiUtil::ToHexString({1, 1, 1, 1}), "FFFFFFFF");
    EXPECT_EQ(UiUtil::IntToColor(-1), (engine::Color{1, 1, 1, 1}));
    EXPECT_EQ(UiUtil::SplitNumber("1,a,3", ","), (std::vector{1, 3}));
    EXPECT_EQ(UiUtil::NumberToString(12, 5), "   12");
    EXPECT_EQ(UiUtil::NumberToString(12, 1), "12");
    // Rounds up to a multiple of 5, so 7 gives 10, but doesn't go below the third argument: 10
    // gives 20.
    EXPECT_EQ(UiUtil::AlignNumber(7, 5, 0), 10);
    EXPECT_EQ(UiUtil::AlignNumber(10, 5, 20), 20);
    EXPECT_LT(UiUtil::NumberToString(1, INT32_MAX).size(), 10000u) << "a script may ask for any width";
    // The next multiple of 100 doesn't fit into 32 bits, so the largest number stands in for it
    // instead of a wrap below zero.
    EXPECT_EQ(UiUtil::AlignNumber(INT32_MAX, 100, 1), INT32_MAX);
}

TEST(CurrencyTypeTest, ServerAttributesNameCurrencies) {
    // A stat that stands for no currency gives -1.
    for (auto [stat, currency] : {std::pair{12, 3}, {13, 2}, {7, -1}, {112, 9}})
        EXPECT_EQ(CurrencyType::GetCurrencyTypeFromStatType(static_cast<int8_t>(stat)), currency);
}
