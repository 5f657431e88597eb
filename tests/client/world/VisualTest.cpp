/*
 * Draws small scenes into a hidden picture of 64 by 64 pixels and reads pixels, textures, shader
 * globals and component fields back, to check fog, water, blurs and the lines shown to map makers.
 * A test builds its scene, changes a setting, lets frames run and only then looks, because the
 * effects do their work in a frame. Tests that read pixels skip themselves if the picture isn't
 * open; the fog test does without it.
 */
#include <gtest/gtest.h>

#include "client/actors/pathfinding/MapNode.h"
#include "client/core/EventMgr.h"
#include "client/start/Program.h"
#include "client/world/visual/Blurs.h"
#include "client/world/visual/CustomWater.h"
#include "client/world/visual/FogManager.h"
#include "engine/core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/resource/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/support/client/ClientWorld.h"
#include "tests/support/engine/TestPicture.h"

using namespace Orvex;
using engine::Color;
using engine::SceneObject;

namespace {

class VisualTest : public testing::Test, public ClientWorld {
protected:
    VisualTest() : picture(world.Module<engine::Picture>()) {
        picture.Open({.width = 64, .height = 64, .hidden = true});
        camera.tag = "MainCamera";
        // On black, a bright pixel can only come from what a test has put into the scene.
        camera.Add<engine::Camera>().background = {0, 0, 0, 1};
    }

    engine::MeshRenderer& AddSquare(engine::Vec3 position, engine::Vec3 turn, float size, const char* shader,
                                    Color color) {
        auto& square = SceneObject::Create("Square").Add<engine::MeshRenderer>();
        square.GetNode().SetPosition(position);
        square.GetNode().SetEuler(turn);
        square.GetNode().SetLocalScale({size, size, 1});
        square.mesh = engine::Mesh::Quad();
        square.SetMaterial(engine::Material::Make(shader));
        square.GetMaterial()->SetColor(color);
        return square;
    }

    engine::Picture& picture;
    SceneObject& camera = SceneObject::Create("Main Camera");
};

}  // namespace

TEST_F(VisualTest, TheFogTurnsBackOnlyAfterItsBlend) {
    // Layer 1, which the player gets below, is named here. The names are global, so the last line
    // of the test sets them back.
    engine::NameLayers({"Default", "mainplayer"});
    auto& manager = SceneObject::Create("Fog").Add<FogManager>();
    auto& gate = SceneObject::Create("Gate").Add<FogTriggerObject>();
    gate.top = 30;
    gate.heightFogColor = {1, 0, 0, 1};
    SceneObject& player = SceneObject::Create("Player");
    player.layer = 1;
    auto& body = player.Add<engine::BoxCollider>();
    Frame();
    EXPECT_TRUE(engine::ShaderGlobals::Current().HasKeyword("_FOG_ON"));

    // The blend takes two seconds, from 10 to the gate's 30, so one second gives 20 and turns
    // green from 1 to 0.5.
    gate.OnTriggerEnter(body);
    Pass(1);
    EXPECT_NEAR(manager.top, 20, 0.3f);
    EXPECT_NEAR(manager.heightFogColor.g, 0.5f, 0.02f);
    // Entering again in mid-blend doesn't turn the fog at once: at 1.9 seconds it is still rising,
    // 10 + 20 * 0.95 = 29. The way back starts when the first blend ends at 2, so 3.0 seconds give
    // 20 again, and after 4 it is exactly 10.
    gate.OnTriggerEnter(body);
    Pass(0.9f);
    EXPECT_GT(manager.top, 28);
    Pass(1.1f);
    EXPECT_NEAR(manager.top, 20, 0.5f);
    Pass(1.1f);
    EXPECT_EQ(manager.top, 10);
    // The map is left behind the gate, and entered anew in the same scene.
    for (float seconds : {1.0f, 3.0f}) {
        gate.OnTriggerEnter(body);
        Pass(seconds);
        EXPECT_GT(manager.top, 19);
        CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
        Frame();
        EXPECT_EQ(manager.top, 10);
    }
    manager.bFog = false;
    Frame();
    EXPECT_FALSE(engine::ShaderGlobals::Current().HasKeyword("_FOG_ON"));
    engine::NameLayers({"Default"});
}

TEST_F(VisualTest, WaterMirrorsWhatStandsAboveIt) {
    if (!picture.IsOpen()) GTEST_SKIP();
    // Seen at a flat angle: a red wall behind the water, and a blue one under it.
    camera.GetNode().SetPosition({0, 2, -6});
    camera.GetNode().LookAt({0, 0, 0});
    AddSquare({0, 2, 4}, {0, 0, 0}, 4, "Transparent/Diffuse", {1, 0, 0, 1});
    AddSquare({0, -2.2f, 4}, {0, 0, 0}, 4, "Transparent/Diffuse", {0, 0, 1, 1});
    auto& surface = AddSquare({0, 0, 0}, {90, 0, 0}, 8, "Water", {0, 0.2f, 0, 1});
    surface.Owner().layer = 4;
    auto& water = surface.Owner().Add<CustomWater>();
    Frame();
    // The middle pixel looks at the origin, on the water. The line of sight falls 2 over 6 units,
    // so mirrored it rises to 4 * 2 / 6 = 1.33 at the walls, where the red one is. Straight on
    // through the water it would reach -1.33, which is blue.
    Color mirrored = picture.PixelAt(32, 32);
    EXPECT_GT(mirrored.r, 0.15f);
    EXPECT_LT(mirrored.b, 0.1f);
    EXPECT_EQ(surface.OwnMaterial()->GetTexture("_ReflectionTex")->Width(), 256);
    // A new size must take effect in the next frame, so the texture can't be made just once and
    // kept.
    water.textureSize = 128;
    Frame();
    EXPECT_EQ(surface.OwnMaterial()->GetTexture("_ReflectionTex")->Width(), 128);
    water.waterMode = CustomWater::WaterMode::Simple;
    Frame();
    EXPECT_LT(picture.PixelAt(32, 32).r, 0.05f);
    EXPECT_FALSE(surface.OwnMaterial()->HasKeyword("ENABLE_REFLECTIVE"));
}

TEST_F(VisualTest, BlursSpreadAnEdge) {
    if (!picture.IsOpen()) GTEST_SKIP();
    camera.Get<engine::Camera>()->orthographic = true;
    // White on the right half.
    AddSquare({5, 0, 5}, {0, 0, 0}, 10, "Transparent/Diffuse", {4, 4, 4, 1});
    Frame();
    EXPECT_LT(picture.PixelAt(30, 32).r, 0.01f);

    auto& radial = camera.Add<RadialBlurFx>();
    // The centre is at column 0.2 * 64 = 12.8. Pixel 30 lies between it and the edge and gets
    // light; pixel 3, on the other side of the centre, must stay dark.
    radial.center = {0.2f, 0.5f};
    radial.blurStrength = 10;
    Frame();
    Frame();
    EXPECT_GT(picture.PixelAt(30, 32).r, 0.1f);
    EXPECT_LT(picture.PixelAt(3, 32).r, 0.01f);
    radial.SetEnabled(false);
    Frame();
    EXPECT_LT(picture.PixelAt(30, 32).r, 0.01f);

    auto& blur = camera.Add<MobileBlur>();
    blur.blurShader = engine::Shader::Find("Hidden/MobileBlur");
    blur.IsFirstPage = true;
    blur.downsample = 1;
    Frame();
    // OnDo publishes no texture until BlurImp(true) has been called, so the order of the calls
    // matters here.
    blur.OnDo();
    EXPECT_FALSE(engine::ShaderGlobals::Current().FindTexture("_blurTexture"));
    blur.BlurImp(true);
    blur.OnDo();
    auto* blurred = engine::ShaderGlobals::Current().FindTexture("_blurTexture");
    ASSERT_TRUE(blurred && *blurred);
    // A downsample of 1 halves the picture: 64 >> 1 = 32.
    EXPECT_EQ((*blurred)->Width(), 32);
    auto pixels = (*blurred)->Pixels();
    // Row 16, column 14, four bytes to a pixel: (16 * 32 + 14) * 4 = 2104. At half size the edge
    // is at column 16, so this is two columns inside the dark half.
    EXPECT_GT(pixels[(16 * 32 + 14) * 4], 20);

    SceneObject& panel = SceneObject::CreateElement("Panel");
    panel.Add<engine::Canvas>();
    auto& image = panel.Add<engine::RawImage>();
    // The blurred picture goes to the RawImage on the same object, so the image has to be there.
    // It is taken away again as soon as the panel is switched off.
    panel.Add<BackGroundBlur>();
    Frame();
    Frame();
    ASSERT_TRUE(image.texture);
    EXPECT_GT(image.texture->Pixels()[(32 * 64 + 28) * 4], 20);
    panel.SetActive(false);
    EXPECT_FALSE(image.texture);
}

TEST_F(VisualTest, WhoEditsAMapSeesWhereOneCanWalk) {
    if (!picture.IsOpen()) GTEST_SKIP();
    camera.Get<engine::Camera>()->orthographic = true;
    // If the view is ten units high, a pixel is 10 / 64 = 0.15625 units, and this offset is half
    // of one.
    camera.GetNode().SetPosition({2, 9, 0.078125f});  // lines are thin: this one goes through the middle of pixels
    camera.GetNode().SetEuler({90, 0, 0});
    auto& cells = SceneObject::Create("cells").Add<MapObstacleGizmos>();
    cells.Size = 4;
    cells.MapSizeX = 8;
    cells.MapSizeZ = 4;
    // Cells of 4 in a map of 8 by 4 make two side by side: 0 for the first, which can be walked
    // on, and 1 for the second, which can't.
    cells.MapPoints = {0, 1};
    // Counts clearly green pixels over the full height, from fromX up to but without toX. The
    // checks below leave out columns 31 to 33, around the middle, where the two cells meet.
    auto greenIn = [this](int fromX, int toX) {
        int count = 0;
        for (int x = fromX; x < toX; ++x)
            for (int y = 0; y < 64; ++y) count += picture.PixelAt(x, y).g > 0.5f;
        return count;
    };
    Frame();
    EXPECT_EQ(greenIn(0, 64), 0) << "not in the game";
    picture.showDebugLines = true;
    Frame();
    EXPECT_GT(greenIn(0, 31), 10);
    EXPECT_EQ(greenIn(34, 64), 0);
}
