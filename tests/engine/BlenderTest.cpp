/*
 * Poses an imported figure with three clips, draws it and compares the result with stored pictures
 * of the same scene. The fixture copies camera and sun, the test loads props, figure and clips,
 * and Difference counts the pixels that are off. A pose must be near its own picture and farther
 * from the other two, so that a comparison which accepts anything fails as well.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"
#include "engine/io/Photo.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

const std::string folder = "tests/engine/blender/";

/// Blender's scene, seen from the same place under the same sun.
class BlenderTest : public testing::TestWithParam<const char*>, public TestPicture {
protected:
    BlenderTest() : TestPicture(200, 160) {
        Resources::Current().SetFolder(folder + GetParam());
        Camera& camera = AddCamera({0.4845f, 0.4845f, 0.4845f, 1});
        // The view is 3.2 wide, so 2.56 high at 200 by 160, and the camera takes half of the
        // height: 1.28.
        camera.orthographicSize = 3.2f * 160 / 200 / 2;
        Vec3 from{-1.5f, 2.6f, 6}, to{0, 0.9f, 0};
        camera.GetNode().SetPosition(from);
        camera.GetNode().SetRotation(LookRotation(to - from));
        SceneObject::Create("Sun").Add<Light>().GetNode().SetRotation(LookRotation({0.242f, -0.707f, -0.664f}));
    }

    /// The share of pixels that look otherwise; shades may differ a little.
    double Difference(const std::string& name) const {
        auto wanted = DecodePicture(files::Read(folder + name + ".png").value());
        int different = 0;
        for (int y = 0; y < 160; ++y)
            for (int x = 0; x < 200; ++x) {
                // The two pictures count their rows from opposite edges: y = 0 here is row 159
                // there. A pixel takes four bytes.
                const uint8_t* pixel = &wanted.value().pixels[static_cast<size_t>((159 - y) * 200 + x) * 4];
                Color seen = picture.PixelAt(x, y);
                float apart = std::abs(seen.r - static_cast<float>(pixel[0]) / 255) +
                              std::abs(seen.g - static_cast<float>(pixel[1]) / 255) +
                              std::abs(seen.b - static_cast<float>(pixel[2]) / 255);
                // The sum over three channels may reach 3, so 0.6 is, for instance, 0.2 in each.
                different += apart > 0.6f;
            }
        return different / 32000.0;
    }
};

}  // namespace

TEST_P(BlenderTest, AFigureStandsRunsAndIsHitAsItDoesThere) {
    auto& resources = Resources::Current();
    auto props = resources.Load<Template>("Props"), body = resources.Load<Template>("Knight");
    ASSERT_TRUE(props && body) << log.All();
    Instantiate(props->Root());
    // The lines of the rope can't be drawn, which is told once and doesn't keep the rest from
    // loading.
    EXPECT_EQ(log.Count({"Props", "rope", "lines"}), 1) << log.All();
    auto& player = Instantiate(body->Root()).Add<ClipPlayer>();
    for (auto [name, clip] : {std::pair{"stand", "Idle_A"}, {"run", "Running_A"}, {"hit", "Hit_A"}})
        player.Add(resources.Load<Clip>(std::string("Moves:Rig_Medium|") + clip), name);
    EXPECT_EQ(player.State("run")->wrapMode, WrapMode::Loop);
    EXPECT_EQ(player.State("hit")->wrapMode, WrapMode::Once);
    for (std::string shown : {"stand", "run", "hit"}) {
        player.Sample(shown, 0.25f);
        // Draws without letting time pass, so the sampled pose stays as it is.
        Frame(0);
        for (std::string other : {"stand", "run", "hit"}) {
            if (other == shown)
                EXPECT_LT(Difference(other), 0.012) << shown;
            else
                EXPECT_GT(Difference(other), 0.018) << shown << " isn't " << other;
        }
    }
}

// The value names the folder with the models; the wanted pictures lie above it and serve both.
INSTANTIATE_TEST_SUITE_P(BothForms, BlenderTest, testing::Values("glb", "gltf"));
