/*
 * Checks curves as functions of time, from their keys to their use in scene files and scripts, and
 * then the bounds of the random numbers. A key holds time, value, slope in and slope out; the
 * slopes shape the run between two keys, while loops and pingPong decide what happens beyond the
 * ends. Lift is a component with nothing but a curve, which takes it through reading, copying and
 * script access.
 */
#include "engine/math/Curve.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/lua/Script.h"
#include "engine/math/Random.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

struct Lift : Component {
    Curve path;
    static void Describe(TypeBuilder<Lift>& type) { type.Name("Lift").Base<Component>().Field<&Lift::path>(); }
};

// The path goes in as raw JSON, so callers can pass an object, a list or a plain number.
AssetPtr<Template> ReadLift(const std::string& path) {
    RegisterTypes<Lift>();
    return ReadTemplate("Lift.json", R"({"name": "L", "components": [{"type": "Lift", "path": )" + path + "}]}", {});
}

}  // namespace

TEST(CurveTest, RunsThroughItsKeysAlongTheirSlopes) {
    Curve curve({{1, 10, 0, 0}, {0, 0, 0, 0}, {2, 4, -6, -6}});  // in any order
    EXPECT_FLOAT_EQ(curve.At(0.5f), 5);
    EXPECT_FLOAT_EQ(curve.At(1), 10);
    // Halfway lies the mean of 10 and 4, and the slopes 0 and -6 add (0 + 6) / 8.
    EXPECT_FLOAT_EQ(curve.At(1.5f), 7 + 6.0f / 8);
    EXPECT_FLOAT_EQ(curve.Length(), 2);
    EXPECT_EQ(curve.KeyCount(), 3);
}

TEST(CurveTest, HoldsOrRepeatsBeyondItsEnds) {
    Curve curve = Curve::Line(1, 0, 3, 20);
    EXPECT_FLOAT_EQ(curve.At(-5), 0);
    EXPECT_FLOAT_EQ(curve.At(9), 20);
    EXPECT_FLOAT_EQ(curve.At(std::numeric_limits<float>::quiet_NaN()), 0);
    curve.loops = true;
    // The span from 1 to 3 repeats every 2, so -9.5 counts as 2.5, where the line is at 15.
    for (float time : {2.5f, 4.5f, 0.5f, -9.5f}) EXPECT_NEAR(curve.At(time), 15, 1e-4f) << time;
    EXPECT_FLOAT_EQ(Curve().At(3), 0);
    // A single key leaves no span to repeat, so its value holds.
    EXPECT_FLOAT_EQ(Curve({{2, 7}}, true).At(3), 7);
    const float none = std::numeric_limits<float>::quiet_NaN();
    // A key whose time is not a number gives the same result wherever it stands in the list.
    EXPECT_FLOAT_EQ(Curve({{0, 0}, {none, 5}}).At(1), 5);
    EXPECT_FLOAT_EQ(Curve({{none, 5}, {1, 0}}).At(1), 5);
}

TEST(CurveTest, AnInfiniteSlopeIsAStep) {
    Curve curve({{0, 1, 0, std::numeric_limits<float>::infinity()}, {1, 2}, {2, 2}});
    EXPECT_FLOAT_EQ(curve.At(0.99f), 1);
    EXPECT_FLOAT_EQ(curve.At(1), 2);
}

TEST(CurveTest, GoesThereAndBack) {
    Curve curve = Curve::Line(1, 0, 3, 4);
    curve.pingPong = true;
    // There and back take 4. Time 5.5 is 4.5 after the start, so 0.5 into the second round, where
    // the value is 1.
    const std::pair<float, float> cases[] = {{1, 0}, {2.5f, 3}, {3, 4},    {3.5f, 3},
                                             {5, 0}, {5.5f, 1}, {0.5f, 1}, {-2, 2}};
    for (auto [time, value] : cases) EXPECT_NEAR(curve.At(time), value, 1e-5f) << time;
}

TEST(CurveTest, SmoothingTakesTheSlopeBetweenTheNeighbours) {
    Curve curve({{0, 0}, {1, 4}, {3, 4}});
    curve.Smooth(1);
    // The mean of the slopes on both sides, 4 and 0. The first key has one side only and takes its
    // 4.
    EXPECT_FLOAT_EQ(curve.Keys()[1].in, 2);
    EXPECT_FLOAT_EQ(curve.Keys()[1].out, 2);
    curve.Smooth(0);
    EXPECT_FLOAT_EQ(curve.Keys()[0].out, 4);
    // There is no such key, and the call must bear that.
    curve.Smooth(7);
}

TEST(CurveTest, ComesFromASceneFile) {
    TestWorld world;
    auto lift = ReadLift(R"({"keys": [[0, 0, 5, 5], [0.5, 1, 0], [1, 0.2]], "loops": true})");
    const Curve& path = lift->Root().Get<Lift>()->path;
    EXPECT_TRUE(path.loops);
    EXPECT_EQ(path.Keys()[0], (CurveKey{0, 0, 5, 5}));
    // A slope left out follows the straight line from the key before: (0.2 - 1) / 0.5.
    EXPECT_FLOAT_EQ(path.Keys()[2].in, -1.6f);
    EXPECT_EQ(Instantiate(lift->Root()).Get<Lift>()->path, path);
    EXPECT_TRUE(ReadLift(R"({"keys": [[0, 0]], "pingPong": true})")->Root().Get<Lift>()->path.pingPong);
    for (const char* wrong : {"3", "[[0]]", R"([[0, "a"]])", R"({"loops": true})"}) {
        // The log keeps the messages of earlier rounds, so only the increase counts.
        int before = world.log.Count({"L/Lift.path", "keys was expected"});
        EXPECT_EQ(ReadLift(wrong)->Root().Get<Lift>()->path.KeyCount(), 0);
        EXPECT_EQ(world.log.Count({"L/Lift.path", "keys was expected"}), before + 1) << wrong;
    }
}

TEST(CurveTest, ScriptsReadAndAssignIt) {
    TestWorld world;
    RegisterTypes<Lift, Curve, CurveKey>();
    lua::Environment scripts;
    scripts.OfferTypes();
    Lift& lift = SceneObject::Create("L").Add<Lift>();
    scripts.Globals().Set("lift", &lift);
    EXPECT_FLOAT_EQ(scripts.Run("lift.path = Curve.Line(0, 0, 2, 10); return lift.path:At(1)", "test").As<float>(), 5);
    EXPECT_FLOAT_EQ(lift.path.At(1), 5);
}

TEST(RandomTest, StaysWithinItsBounds) {
    bool seen[3] = {};
    for (int i = 0; i < 1000; ++i) {
        // The upper bound is left out for whole numbers but allowed for fractions. An empty or
        // reversed range gives the first bound.
        int whole = RandomInt(5, 8);
        ASSERT_TRUE(whole >= 5 && whole < 8);
        seen[whole - 5] = true;
        float part = RandomFloat(2, 3);
        ASSERT_TRUE(part >= 2 && part <= 3);
        ASSERT_LE(glm::length(RandomInSphere()), 1);
    }
    EXPECT_TRUE(seen[0] && seen[1] && seen[2]);
    EXPECT_EQ(RandomInt(4, 4), 4);
    EXPECT_EQ(RandomInt(4, 1), 4);
}
