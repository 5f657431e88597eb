/*
 * Checks how a camera maps between world points, picture points and rays, how the main one is
 * chosen, and how matrices set by hand replace those of its node. The cameras share a picture of
 * fixed size, so expected pixels can be worked out by hand. WorldToScreen gives pixels plus the
 * distance along the view as z, and that result goes back through ScreenToWorld, or without its z
 * through ScreenToRay.
 */
#include <gtest/gtest.h>

#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

class CameraTest : public testing::Test, public TestWorld {
protected:
    CameraTest() { RegisterRenderTypes(); }
    /// Its picture has 200 x 100 pixels.
    static Camera& Add(bool orthographic, Vec3 position, Vec3 euler) {
        auto& camera = SceneObject::Create("Camera").Add<Camera>();
        camera.target = Texture::MakeTarget("target", 200, 100);
        camera.orthographic = orthographic;
        camera.GetNode().SetPosition(position);
        camera.GetNode().SetEuler(euler);
        return camera;
    }
    static void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-2f) {
        EXPECT_LT(glm::distance(a, b), tolerance)
            << a.x << " " << a.y << " " << a.z << " is not " << b.x << " " << b.y << " " << b.z;
    }
};

}  // namespace

TEST_F(CameraTest, ScreenPointsHaveTheirOriginBelowLeftAndTheirDistance) {
    Camera& camera = Add(false, {0, 0, -10}, {0, 0, 0});
    camera.fieldOfView = 90;
    // At 90 degrees the view reaches as far up as the point is away, 10 units at distance 10. The
    // picture is twice as wide as high, so it reaches 20 to the side and (-20, -10) falls on the
    // corner (0, 0).
    ExpectNear(camera.WorldToScreen({0, 0, 0}), {100, 50, 10});
    ExpectNear(camera.WorldToScreen({0, 10, 0}), {100, 100, 10});
    ExpectNear(camera.WorldToScreen({-20, -10, 0}), {0, 0, 10});
    EXPECT_LT(camera.WorldToScreen({0, 0, -20}).z, 0) << "behind";
    // Now 10 units fill the 100 pixels of height at any distance, so (10, 5) is the upper right
    // corner.
    camera.orthographic = true;
    ExpectNear(camera.WorldToScreen({10, 5, 20}), {200, 100, 30});
}

TEST_F(CameraTest, ScreenPointsLeadBackIntoTheWorld) {
    for (bool orthographic : {false, true}) {
        Camera& camera = Add(orthographic, {3, 20, -7}, {35, 120, 0});
        Vec3 point = camera.GetNode().ToWorld({2, -1, 12});
        Vec3 onScreen = camera.WorldToScreen(point);
        EXPECT_NEAR(onScreen.z, 12, 1e-3f);
        ExpectNear(camera.ScreenToWorld(onScreen), point);
        Ray ray = camera.ScreenToRay(Vec2(onScreen));
        ExpectNear(ray.At(glm::dot(point - ray.origin, ray.direction)), point);
        // The check before would also hold for a ray pointing backwards, with a negative distance
        // along it.
        EXPECT_GT(glm::dot(ray.direction, camera.GetNode().Forward()), 0.5f);
    }
}

TEST_F(CameraTest, AHeadUpPointFollowsTheWorldThroughBothCameras) {
    Camera &world = Add(false, {0, 5, -10}, {20, 0, 0}), &ui = Add(true, {500, 0, 0}, {0, 0, 0});
    Vec3 above = ui.ScreenToWorld(world.WorldToScreen({0, 0, 0}));
    Vec3 onScreen = world.WorldToScreen({0, 0, 0});
    // The second camera shows 10 pixels a unit, counted from the centre (100, 50) of the picture.
    EXPECT_NEAR(above.x, 500 + (onScreen.x - 100) / 10, 1e-3f);
    EXPECT_NEAR(above.y, (onScreen.y - 50) / 10, 1e-3f);
    // After a move in the same frame the new place counts.
    world.GetNode().Move({5, 0, 0});
    EXPECT_LT(ui.ScreenToWorld(world.WorldToScreen({0, 0, 0})).x, above.x - 1);
}

TEST_F(CameraTest, TheMainCameraIsTheFirstEnabledOneWithTheTag) {
    EXPECT_EQ(Camera::Main(), nullptr);
    // A camera without the tag does not count, even if it was made first.
    Add(false, {}, {});
    Camera &first = Add(false, {}, {}), &second = Add(false, {}, {});
    first.Owner().tag = second.Owner().tag = "MainCamera";
    EXPECT_EQ(Camera::Main(), &first);
    first.SetEnabled(false);
    EXPECT_EQ(Camera::Main(), &second);
    DestroyNow(second.Owner());
    EXPECT_EQ(Camera::Main(), nullptr);
}

TEST_F(CameraTest, OwnMatricesTakeThePlaceOfTheNodes) {
    Camera& camera = Add(false, {0, 0, -10}, {0, 0, 0});
    Camera& copy = Add(true, {0, 50, 0}, {90, 0, 0});
    copy.CopySettings(camera);
    copy.SetView(camera.View());
    ExpectNear(copy.WorldToScreen({1, 2, 3}), camera.WorldToScreen({1, 2, 3}));
    copy.SetView({});
    EXPECT_GT(glm::distance(copy.WorldToScreen({1, 2, 3}), camera.WorldToScreen({1, 2, 3})), 10);

    // The plane takes the place of the near one, which lies at -1 of the depth.
    Vec4 plane = glm::transpose(glm::inverse(camera.View())) * Vec4(0, 0.3f, 1, -2);
    Mat4 oblique = camera.ObliqueProjection(plane) * camera.View();
    // Both points solve 0.3y + z - 2 = 0; for (3, 10, -1) that is 3 - 1 - 2. The point (0, 0, 8)
    // gives 6 and lies on the side away from the camera.
    for (Vec3 on : {Vec3(0, 0, 2), Vec3(3, 10, -1)}) {
        Vec4 at = oblique * Vec4(on, 1);
        EXPECT_NEAR(at.z / at.w, -1, 1e-4f);
    }
    Vec4 beyond = oblique * Vec4(0, 0, 8, 1);
    EXPECT_GT(beyond.z / beyond.w, -1);
}
