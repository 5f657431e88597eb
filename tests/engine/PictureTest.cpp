/*
 * Draws small scenes and reads back single pixels to check what lies in front, how light,
 * clipping, textures and camera targets behave, and how many draw calls a frame took. A test
 * builds cameras and squares, calls Frame and only then reads with At. Pixels count from the lower
 * left; the picture is 64 wide and the usual camera shows 10 units across it, so a point x units
 * from the middle is found at 32 + 6.4 * x. The last two tests stand apart: one goes without an
 * open picture, the other draws whole models in a larger one.
 */
#include <gtest/gtest.h>

#include "engine/core/Layers.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"
#include "engine/io/Photo.h"
#include "engine/physics/Physics.h"
#include "engine/render/Device.h"
#include "engine/render/Sprite.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestFolder.h"
#include "tests/support/engine/TestPicture.h"

using namespace engine;

namespace {

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};
// Packed with red in the highest byte and alpha in the lowest.
constexpr uint32_t isRed = 0xFF0000FF, isGreen = 0x00FF00FF, isBlue = 0x0000FFFF, isBlack = 0x000000FF;

class PictureTest : public testing::Test, public TestPicture {};

/// Two triangles, as the UI toolkit gives them.
std::vector<UiVertex> Box(float left, float bottom, float right, float top, Color color) {
    auto corner = [&](float x, float y, float u, float v) { return UiVertex{{x, y, 0}, {u, v}, color.Packed()}; };
    UiVertex a = corner(left, bottom, 0, 0), b = corner(left, top, 0, 1), c = corner(right, top, 1, 1);
    return {a, b, c, a, c, corner(right, bottom, 1, 0)};
}

}  // namespace

TEST_F(PictureTest, ACameraShowsItsLayersOverItsBackground) {
    Camera& camera = AddCamera(blue);
    AddSquare({0, 0, 5}, 4, red);
    AddSquare({3, 3, 5}, 2, green).Owner().layer = 7;
    Frame();
    EXPECT_EQ(At(32, 32), isRed) << log.All();
    EXPECT_EQ(At(51, 51), isGreen);
    EXPECT_EQ(At(2, 2), isBlue);
    // Clears bit 7 alone, so the green square goes and the background shows in its place.
    camera.cullingMask = ~(1u << 7);
    Frame();
    EXPECT_EQ(At(51, 51), isBlue);
    // With no camera left to draw, the picture is black and does not keep the last frame.
    camera.SetEnabled(false);
    Frame();
    EXPECT_EQ(At(32, 32), isBlack);
}

TEST_F(PictureTest, LightComesFromWhereItShines) {
    AddCamera();
    auto& light = SceneObject::Create("Light").Add<Light>();
    light.ambient = {0, 0, 0, 1};
    light.color = {1, 1, 1, 1};
    // Without a material the square is drawn white, so the pixel shows the light alone. As the
    // ambient light is black, turning the light round leaves nothing.
    AddSquare({0, 0, 5}, 4, red).SetMaterials({});
    Frame();
    EXPECT_EQ(At(32, 32), 0xFFFFFFFFu);
    light.GetNode().SetForward(-forwardAxis);
    Frame();
    EXPECT_EQ(At(32, 32), isBlack);
}

TEST_F(PictureTest, TransparentThingsLieInFrontByOrderThenQueueThenDistance) {
    struct Case {
        const char* name;
        int orders[2], queues[2];
        float distances[2];
        uint32_t front;
    };
    // Index 0 is red and 1 is green. In "queue" green wins from farther away by its 3001; in
    // "order" red wins by its 1, although green has both the higher queue and the shorter
    // distance.
    for (const Case& c :
         {Case{"distance", {0, 0}, {-1, -1}, {5, 9}, isRed}, Case{"queue", {0, 0}, {-1, 3001}, {5, 9}, isGreen},
          Case{"order", {1, 0}, {-1, 3001}, {9, 5}, isRed}}) {
        SceneObject& parent = SceneObject::Create("Case");
        AddCamera().GetNode().SetParent(&parent.GetNode());
        for (int i = 0; i < 2; ++i) {
            auto& square = AddSquare({0, 0, c.distances[i]}, 4, i ? green : red);
            square.GetNode().SetParent(&parent.GetNode());
            square.sortingOrder = c.orders[i];
            square.GetMaterial()->SetQueue(c.queues[i]);
        }
        Frame();
        EXPECT_EQ(At(32, 32), c.front) << c.name;
        // The camera and both squares hang on this parent, so the next case starts without them.
        DestroyNow(parent);
    }
}

TEST_F(PictureTest, ManyBodiesOfOneLookAreOneCall) {
    AddCamera();
    auto shared = Material::Make(Shader::Standard());
    // i / 30 divides whole numbers and gives rows 0 to 9, so three squares share each place. With
    // two triangles each, 300 squares make the 600 counted below.
    for (int i = 0; i < 300; ++i) AddSquare({i % 10 - 4.5f, i / 30 - 4.5f, 5}, 1, red).SetMaterial(shared);
    Frame();
    EXPECT_EQ(picture.LastFrame().drawCalls, 1);
    EXPECT_EQ(picture.LastFrame().triangles, 600);
    auto& special = *world.First<MeshRenderer>();
    // OwnMaterial gives this renderer a material apart from the shared one, which costs a second
    // call and leaves the shared colour as it was.
    special.OwnMaterial()->SetColor(red);
    Frame();
    EXPECT_EQ(picture.LastFrame().drawCalls, 2);
    EXPECT_EQ(shared->GetColor(), Color());
}

TEST_F(PictureTest, EqualMaterialsAreOneCall) {
    AddCamera();
    // Bare pointers suffice, as the renderers hold the materials for the whole test.
    std::vector<Material*> own;
    for (int i = 0; i < 10; ++i) {
        auto& square = AddSquare({i - 4.5f, 0, 5}, 1, red);
        square.SetMaterial(Material::Make(Shader::Standard()));
        own.push_back(square.OwnMaterial().get());
    }
    auto callsAfter = [&](auto&& change) {
        change();
        Frame();
        return picture.LastFrame().drawCalls;
    };
    // Materials are grouped by what they contain, not by which object they are. Number 3 turning
    // red splits off a group, and number 8 then joins it, so the count stays at 2. The texture and
    // the keyword each add one more, until all ten are made equal again.
    EXPECT_EQ(callsAfter([] {}), 1);
    EXPECT_EQ(callsAfter([&] { own[3]->SetColor(red); }), 2);
    EXPECT_EQ(callsAfter([&] { own[8]->SetColor(red); }), 2);
    EXPECT_EQ(callsAfter([&] { own[5]->SetMainTexture(Texture::White()); }), 3);
    EXPECT_EQ(callsAfter([&] { own[6]->SetKeyword("CUT_OUT", true); }), 4);
    EXPECT_EQ(callsAfter([&] {
                  for (Material* material : own) {
                      material->SetColor(red);
                      material->SetMainTexture(Texture::White());
                      material->SetKeyword("CUT_OUT", false);
                  }
              }),
              1);
}

TEST_F(PictureTest, TheUiIsClippedSortedAndNeedsFewCalls) {
    Camera& shown = AddCamera();
    auto pixel = [](Color color) {
        uint32_t p = color.Packed();
        const uint8_t bytes[] = {uint8_t(p >> 24), uint8_t(p >> 16), uint8_t(p >> 8), uint8_t(p)};
        return Texture::FromPixels("pixel", 1, 1, bytes);
    };
    // The batches carry plain pointers to these textures, so they must live until the last Frame.
    auto greenTexture = pixel(green), blueTexture = pixel(blue);
    auto whole = Box(-5, -5, 5, 5, {1, 1, 1, 1}), small = Box(-1, -1, 1, 1, {1, 1, 1, 1}), low = Box(0, 0, 8, 8, red);
    Mat4 ahead = glm::translate(Mat4(1), {0, 0, 10});
    picture.AddUi([&](const Camera* camera, std::vector<UiBatch>& batches) {
        // Called without a camera, the callback gives what lies directly on the screen. There
        // `low` is measured in pixels and covers 0 to 8, which is why (7, 7) is red and (9, 9) is
        // not.
        if (!camera) return void(batches.push_back({.vertices = low}));
        EXPECT_EQ(camera, &shown);
        // Given first but with the higher order, so it is on top only if the batches are sorted.
        batches.push_back(
            {.vertices = small, .texture = blueTexture.get(), .canvas = ahead, .order = 2, .distance = 10});
        // The clip is a corner with width and height, so it keeps x from -5 to 0. Pixel 20 is at
        // about -1.9 and stays, pixel 50 at about 2.8 is cut. The last of the 50 panels has an odd
        // number, so green ends up on top.
        for (int i = 0; i < 50; ++i)
            batches.push_back({.vertices = whole,
                               .texture = i % 2 ? greenTexture.get() : nullptr,
                               .clip = Rect{-5, -5, 5, 10},
                               .canvas = ahead,
                               .order = 1,
                               .distance = 10});
    });
    Frame();
    EXPECT_EQ(At(32, 32), isBlue);
    EXPECT_EQ(At(20, 40), isGreen);
    EXPECT_EQ(At(50, 40), isBlack) << "clipped";
    EXPECT_EQ(At(7, 7), isRed) << "pixels of the screen";
    EXPECT_EQ(At(9, 9), isGreen);
    // One call for the 50 panels, although every other one has no texture, one for the small blue
    // panel and one for the screen.
    EXPECT_EQ(picture.LastFrame().drawCalls, 3);
    // Effects lie between the panels by their order.
    AddSquare({0, 0, 5}, 8, red).sortingOrder = 1;
    Frame();
    // The square has the panels' order of 1 but lies nearer, 5 against 10, so it covers them; the
    // blue panel with order 2 stays above it.
    EXPECT_EQ(At(32, 32), isBlue);
    EXPECT_EQ(At(20, 40), isRed);
}

TEST_F(PictureTest, ACameraDrawsIntoATextureThatOthersShow) {
    Camera& preview = AddCamera(green);
    preview.target = Texture::MakeTarget("preview", 16, 16);
    // Far from the square, so the target is filled with the background alone.
    preview.GetNode().SetPosition({0, -1000, 0});
    AddCamera();
    AddSquare({0, 0, 5}, 4, {1, 1, 1, 1}).GetMaterial()->SetMainTexture(preview.target);
    Frame();
    EXPECT_EQ(At(32, 32), isGreen);
    // On demand, also while it is disabled.
    preview.SetEnabled(false);
    preview.background = blue;
    Frame();
    // Changing the background does nothing by itself: the disabled camera is skipped, and its
    // target keeps the green picture until Render is called.
    EXPECT_EQ(At(32, 32), isGreen);
    preview.Render();
    Frame();
    EXPECT_EQ(At(32, 32), isBlue);
}

TEST_F(PictureTest, ATargetThatNobodyHasDrawnIntoIsEmptyAndHarmless) {
    AddCamera(blue);
    AddSquare({-2, 0, 9}, 2, red).GetMaterial()->SetMainTexture(Texture::MakeTarget("never drawn", 8, 8));
    AddSquare({2, 0, 5}, 2, red);
    Frame();
    // The square with the undrawn target leaves no trace here, and the one beside it is drawn as
    // usual.
    EXPECT_EQ(At(19, 32), isBlue);
    EXPECT_EQ(At(45, 32), isRed);
}

TEST_F(PictureTest, ACameraDrawsAMirroredPictureOfWhatLiesAboveWater) {
    Camera &camera = AddCamera(), &mirrored = AddCamera();
    camera.orthographic = false;
    // Copied after the switch to perspective, so that both cameras see alike.
    mirrored.CopySettings(camera);
    mirrored.SetEnabled(false);
    mirrored.target = Texture::MakeTarget("reflection", 64, 64);
    for (auto [height, color] : {std::pair{2.0f, red}, {-2.0f, green}}) {
        auto& square = AddSquare({0, height, 5}, 1, color);
        square.GetMaterial()->SetShader(Shader::Standard());
    }
    // The water lies at height 0; in the camera's space too, as it looks along the level.
    Mat4 mirror(1);
    mirror[1][1] = -1;
    // Heights change sign before the camera looks: red at 2 appears at -2, and green at -2 would
    // appear at 2.
    mirrored.SetView(camera.View() * mirror);
    // This plane keeps what has a negative y after mirroring, which is what lay above the water.
    // Without it the green square would show in the reflection.
    mirrored.SetProjection(camera.ObliqueProjection({0, -1, 0, 0}));
    // Mirroring one axis reverses the turn of each triangle, so front and back faces would be
    // taken for each other.
    mirrored.invertWinding = true;
    mirrored.Render();
    auto pixels = mirrored.target->Pixels();
    auto brightness = [&](float height, size_t channel) {
        // The target is as large as the screen, 64 x 64, so a place on the screen can be used as
        // an index into its pixels: rows from the bottom, 4 bytes for each pixel.
        Vec3 at = camera.WorldToScreen({0, height, 5});
        return int{pixels[(static_cast<size_t>(at.y) * 64 + static_cast<size_t>(at.x)) * 4 + channel]};
    };
    EXPECT_GT(brightness(-2, 0), 50);
    EXPECT_EQ(brightness(2, 1), 0) << "it lies under water";
}

TEST_F(PictureTest, ImageStepsAndMaterialPassesChangeTheWholePicture) {
    struct Inverter {
        Picture& picture;
        AssetPtr<Material> material;
        void Step(const AssetPtr<Texture>& image, const AssetPtr<Texture>& result) {
            // Pass 1 is the one in which the shader below inverts; pass 0 would copy the image
            // unchanged.
            picture.Blit(image, result, material.get(), 1);
        }
    };
    auto shader = std::make_shared<Shader>("Invert");
    shader->code = R"(vec4 Surface(Point p) {
        vec4 color = MainTexture(p.uv);
    #if PASS == 1
        color.rgb = 1.0 - color.rgb;
    #endif
        return color;
    })";
    Inverter inverter{picture, Material::Make(shader)};
    Camera& camera = AddCamera(red);
    AddSquare({-2.5f, 0, 5}, 5, blue);
    // The step refers to `inverter` by its address, so that has to live as long as the camera may
    // call it. The same step is needed again to remove it.
    auto step = Camera::ImageStep::Of<&Inverter::Step>(&inverter);
    camera.AddImageStep(step);
    Frame();
    // Red inverted is cyan, and the blue left half becomes yellow. Alpha is not touched.
    EXPECT_EQ(At(60, 32), 0x00FFFFFFu) << log.All();
    EXPECT_EQ(At(16, 32), 0xFFFF00FFu);
    camera.RemoveImageStep(step);
    Frame();
    EXPECT_EQ(At(60, 32), isRed);
}

TEST_F(PictureTest, RenderersKnowWhetherTheyAreSeenAndTellBeforeTheyAreDrawn) {
    struct Water : Component {
        int calls = 0;
        Ref<Camera> mirror;
        void BeforeDraw(Camera& camera) {
            // The mirror may draw this very square and so call the hook again. Without this
            // return, Render would call itself without end.
            if (&camera == mirror.Get()) return;
            ++calls;
            mirror->Render();
        }
    };
    Camera& camera = AddCamera();
    Camera& mirror = AddCamera(green);
    mirror.SetEnabled(false);
    mirror.target = Texture::MakeTarget("mirror", 8, 8);
    auto& square = AddSquare({0, 0, 5}, 4, {1, 1, 1, 1});
    auto& away = AddSquare({0, 50, 5}, 4, red);
    auto& water = square.Owner().Add<Water>();
    water.mirror = mirror;
    square.AddDrawHook(Renderer::DrawHook::Of<&Water::BeforeDraw>(&water));
    Frame();
    EXPECT_EQ(water.calls, 1);
    EXPECT_TRUE(square.IsVisible());
    EXPECT_FALSE(away.IsVisible());
    // The mirror's picture was ready before the outer one began.
    square.GetMaterial()->SetMainTexture(mirror.target);
    // The square now shows the mirror's target, so the mirror must not draw the square into it.
    // With an empty mask it draws only its green background.
    mirror.cullingMask = 0;
    Frame();
    EXPECT_EQ(At(32, 32), isGreen);
    camera.GetNode().SetPosition({0, 50, 0});
    Frame();
    EXPECT_FALSE(square.IsVisible());
    EXPECT_TRUE(away.IsVisible());
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(PictureTest, TexturesTakeNewPixelsInPart) {
    AddCamera();
    std::vector<uint8_t> glyphs(16, 255);
    auto texture = Texture::FromPixels("glyphs", 4, 4, glyphs, Texture::Format::Alpha);
    // Without blending between pixels, each of the 4 x 4 pixels is a plain field of 12.8 screen
    // pixels.
    texture->filter = Texture::Filter::Nearest;
    AddSquare({0, 0, 5}, 8, red).GetMaterial()->SetMainTexture(texture);
    const std::vector<uint8_t> hole(4, 0);
    // Takes x, y, width and height, counted from the lower left, so this clears the upper right
    // quarter.
    texture->Update(2, 2, 2, 2, hole);
    Frame();
    EXPECT_EQ(At(20, 20), isRed);
    EXPECT_EQ(At(44, 44), isBlack);
    texture->Update(0, 0, 2, 2, hole);
    Frame();
    EXPECT_EQ(At(20, 20), isBlack);
    EXPECT_EQ(At(44, 20), isRed);
    EXPECT_EQ(texture->Pixels()[0], 0);
    EXPECT_EQ(texture->Pixels()[3], 255);
    // 3 + 2 goes beyond the width of 4. The next two fail on their length: 16 bytes where 4 are
    // needed, and 16 where 2 * 3 pixels of 4 bytes need 24.
    EXPECT_THROW(texture->Update(3, 0, 2, 2, hole), std::invalid_argument);
    EXPECT_THROW(texture->Update(0, 0, 2, 2, glyphs), std::invalid_argument);
    EXPECT_THROW(Texture::FromPixels("wrong", 2, 3, glyphs), std::invalid_argument);
}

TEST_F(PictureTest, ATextureThatTheCardDoesNotTakeIsHalvedForItAlone) {
    AddCamera();
    int& longest = Device::Current()->longestSide;
    // Lowers the limit of the device itself, so it has to be put back at the end.
    const int usual = std::exchange(longest, 4);
    for (bool mipmaps : {false, true}) {
        std::vector<uint8_t> pixels(size_t{16} * 8 * 4, 255);
        // The first half of the bytes is the lower half of the picture, as rows start at the
        // bottom. Clearing green and blue there leaves red.
        for (size_t i = 0; i < pixels.size() / 2; ++i)
            if (i % 4 == 1 || i % 4 == 2) pixels[i] = 0;  // the lower half is red
        auto texture = Texture::FromPixels("Large", 16, 8, pixels);
        if (mipmaps) texture->MakeMipmaps();
        auto& square = AddSquare({0, 0, 5}, 8, Color(1, 1, 1, 1));
        square.GetMaterial()->SetMainTexture(texture);
        Frame();
        EXPECT_EQ(At(32, 10), isRed);
        EXPECT_EQ(At(32, 54), 0xFFFFFFFFu);
        // The card gets 4 x 2, halved twice from 16 x 8, but size and pixels stay as given.
        EXPECT_EQ(texture->Size(), Vec2(16, 8)) << "sprites are cut by it";
        EXPECT_EQ(texture->Pixels(), pixels);
        // Still counted in the full size: rows 4 to 7 get the red bytes of the lower half.
        texture->Update(0, 4, 16, 4, std::span(pixels).first(pixels.size() / 2));
        Frame();
        EXPECT_EQ(At(32, 54), isRed);
        DestroyNow(square.Owner());
    }
    // Once for each of the two textures; the Update adds no further message.
    EXPECT_EQ(log.Count({"Large has 16 x 8 pixels", "4 x 2"}), 2) << log.All();
    longest = usual;
}

TEST_F(PictureTest, SpritesComeFromTheirAtlas) {
    TestFolder folder;
    Resources::Current().SetFolder(folder.Path());
    PngImage image{2, 2, {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 9, 9, 9, 255}};  // red and green on top
    files::Write(folder.Path("UI/Common.png"), EncodePng(image));
    files::WriteText(folder.Path("UI/Common.atlas"), R"({"texture": "Common.png", "sprites": {
        "leaf": {"rect": [1, 1, 1, 1], "borders": [0, 1, 0, 1]}, "sky": {"rect": [0, 0, 1, 1]}}})");
    // Starting at 1 with a width of 2, the sprite would end at 3 in a texture only 2 wide.
    files::WriteText(folder.Path("UI/Bad.atlas"),
                     R"({"texture": "Common.png", "sprites": {"far": {"rect": [1, 1, 2, 1]}}})");
    auto& resources = Resources::Current();
    auto leaf = resources.Load<Sprite>("UI/Common:leaf"), sky = resources.Load<Sprite>("UI/Common:sky");
    ASSERT_TRUE(leaf && sky) << log.All();
    EXPECT_EQ(leaf->texture, sky->texture);
    EXPECT_EQ(leaf->UvMin(), Vec2(0.5f));
    EXPECT_EQ(leaf->borders, Vec4(0, 1, 0, 1));
    // The file has its top row first, and loading turns that round: byte 0 is the red of the blue
    // pixel, and byte 13 the green of pixel 3, the leaf's own.
    EXPECT_EQ(leaf->texture->Pixels()[0], 0) << "the lowest row comes first";
    EXPECT_EQ(leaf->texture->Pixels()[13], 255);
    EXPECT_FALSE(resources.Load<Sprite>("UI/Common:none"));
    EXPECT_FALSE(resources.Load<Sprite>("UI/Bad:far"));
    EXPECT_TRUE(log.Has("outside"));
}

TEST_F(PictureTest, ThePictureCanBeSaved) {
    TestFolder folder;
    AddCamera(blue);
    AddSquare({0, 2.5f, 5}, 5, red);
    Frame();
    ASSERT_TRUE(picture.Save(folder.Path("picture.png")));
    auto image = DecodePicture(*files::Read(folder.Path("picture.png")));
    ASSERT_TRUE(image);
    EXPECT_EQ(image->width, 64);
    // In the file rows count from the top, unlike in At, so row 5 lies in the red upper half and
    // row 60 in the blue lower one.
    EXPECT_EQ(image->pixels[(5 * 64 + 32) * 4], 255) << "red is at the top";
    EXPECT_EQ(image->pixels[(60 * 64 + 32) * 4], 0);
}

TEST(ClosedPictureTest, EverythingIsSafeWithoutAPicture) {
    TestWorld test;
    RegisterRenderTypes();
    Picture& picture = Picture::Current();
    auto& camera = SceneObject::Create("Camera").Add<Camera>();
    auto& square = SceneObject::Create("Square").Add<MeshRenderer>();
    square.mesh = Mesh::Quad();
    square.GetNode().SetPosition({0, 0, 5});
    test.Frame();
    camera.Render();
    picture.Blit(Texture::White(), nullptr);
    // With nothing drawn, the renderer counts as seen.
    EXPECT_TRUE(square.IsVisible());
    EXPECT_EQ(picture.PixelAt(0, 0).a, 0);
    EXPECT_FALSE(picture.Save("/nowhere/picture.png"));
    EXPECT_EQ(test.log.lines.size(), 0u) << test.log.All();
}

TEST(MeadowTest, ShowsBodiesOnLitGround) {
    TestPicture test(568, 320);
    RegisterPhysicsTypes();
    NameLayers({"Default", "ignore", "ground", "wall", "water", "UI", "outui", "tree"});
    auto place = [](const char* name) -> SceneObject& {
        return Instantiate(Resources::Current().Load<Template>(std::string("Models/") + name)->Root());
    };
    place("Meadow");
    place("Hero").GetNode().SetEuler({0, 180, 0});
    auto& camera = SceneObject::Create("Camera").Add<Camera>();
    camera.GetNode().SetPosition({0, 2, -5});
    test.Pass(0.3f);
    EXPECT_EQ(test.log.lines.size(), 0u) << test.log.All();
    Color sky = test.picture.PixelAt(300, 315), grass = test.picture.PixelAt(500, 60);
    EXPECT_NEAR(sky.b, camera.background.b, 0.01f);
    EXPECT_GT(grass.g, grass.b + 0.1f);
    // Column 284 is the middle of 568, where the hero stands in front of the camera.
    Color coat = test.picture.PixelAt(284, 90);
    EXPECT_GT(coat.b, coat.r + 0.1f);
    EXPECT_LE(test.picture.LastFrame().drawCalls, 8);
    // To look at it: MEADOW_PICTURE=meadow.png build/test/engine_tests --gtest_filter=Meadow*
    const char* path = std::getenv("MEADOW_PICTURE");
    // Without the variable nothing is saved and the check passes; with it, a failed save fails the
    // test.
    EXPECT_TRUE(!path || test.picture.Save(path));
    // Starts at the point itself, 50 up, and sees the ground's layer alone, so nothing standing on
    // the hills can be hit instead.
    auto ground = Physics::RaycastDown({30, 50, 30}, 0, unlimited, LayerMask("ground"));
    EXPECT_TRUE(ground && ground->point.y > 1) << "hills";
}
