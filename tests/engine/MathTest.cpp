/*
 * Pins down the conventions of the math functions: which way angles turn, in what order they
 * apply, and what comes back for zero, huge and NaN input.
 */
#include "engine/math/Math.h"

#include <gtest/gtest.h>

#include <limits>

using namespace engine;

static void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-4f) {
    EXPECT_LT(glm::length(a - b), tolerance) << a.x << " " << a.y << " " << a.z;
}

TEST(Math, PositiveYawTurnsForwardToTheRight) {
    ExpectNear(FromEuler({0, 90, 0}) * forwardAxis, rightAxis);
    // Roll applies before yaw: 90 of roll takes right to up, and the yaw then turns that.
    ExpectNear(FromEuler({0, 90, 90}) * rightAxis, FromEuler({0, 90, 0}) * upAxis);
}

TEST(Math, EulerAnglesSurviveTheRoundTrip) {
    // At a pitch of 90 or 270, yaw and roll turn about the same axis and the angles may come back
    // different, so the rotations are compared instead.
    for (Vec3 angles : {Vec3{0, 0, 0}, Vec3{30, 200, 10}, Vec3{350, 359, 270}, Vec3{90, 45, 0}, Vec3{270, 300, 0}}) {
        Quat once = FromEuler(angles);
        EXPECT_LT(Angle(once, FromEuler(ToEuler(once))), 0.1f) << angles.x << " " << angles.y << " " << angles.z;
    }
    ExpectNear(ToEuler(FromEuler({0, -90, 0})), {0, 270, 0});
}

TEST(Math, LookRotationFacesTheDirectionAlsoStraightUp) {
    for (Vec3 way : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, -1, 0}, Vec3{-1, 2, 3}})
        ExpectNear(LookRotation(way) * forwardAxis, Normalized(way));
    EXPECT_EQ(LookRotation(Vec3(0)), noRotation);
}

TEST(Math, DegenerateInputsHaveGivenAnswers) {
    EXPECT_EQ(Normalized(Vec3(0)), Vec3(0));
    EXPECT_EQ(Normalized(Quat(0, 0, 0, 0)), noRotation);
    EXPECT_FLOAT_EQ(Angle(Vec2(0), Vec2(1, 0)), 90);
    EXPECT_EQ(ToInt(-1.9), -1);
    EXPECT_EQ(ToInt(1e20), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(ToLong(1e20), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(ToInt(std::numeric_limits<double>::quiet_NaN()), 0);
    // Halves go to the even neighbor.
    EXPECT_EQ(RoundToInt(2.5), 2);
    EXPECT_EQ(RoundToInt(3.5), 4);
    EXPECT_EQ(Color::FromPacked(0xFF000080).Packed(), 0xFF000080u);
}
