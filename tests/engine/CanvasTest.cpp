/*
 * Checks the user interface from layout to pixels: the scale of a canvas, its place before a
 * camera, the work a change causes, and what shows in the picture. The first fixture looks at
 * layout and counters, while the second opens a small hidden picture for tests that read colours.
 * Changes reach the picture when a frame runs, so a test changes something, runs a frame and then
 * reads. Without a scaler one unit is one pixel, so the boxes can be read as pixel ranges.
 */
#include "engine/ui/Canvas.h"

#include <gtest/gtest.h>

#include "engine/core/Layers.h"
#include "engine/render/Picture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "tests/support/engine/TestUi.h"

using namespace engine;

namespace {

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, black{0, 0, 0, 1};

class CanvasTest : public testing::Test, public TestUi {
protected:
    // UiCamera looks up its layer by name, so the names must be set before a camera is made. They
    // outlive the fixture, which is why the destructor sets them again.
    CanvasTest() { NameLayers({"Default", "UI", "outui"}); }
    ~CanvasTest() override { NameLayers({"Default"}); }

    Image& Box(Color color, Rect box, SceneObject* parent = nullptr) {
        auto& image = Add<Image>("box", box, parent);
        image.color = color;
        return image;
    }
    // The camera stands off the origin and is turned by 30 degrees, so a canvas has to take both
    // place and direction from it. It shows the UI layer alone.
    Camera& UiCamera(bool orthographic) {
        auto& camera = SceneObject::Create("camera").Add<Camera>();
        camera.GetNode().SetPosition({3, 50, -7});
        camera.GetNode().SetLocalEuler({0, 30, 0});
        camera.orthographic = orthographic;
        camera.cullingMask = LayerMask("UI");
        camera.background = black;
        return camera;
    }
};

/// Opens the picture, small, and reads from it.
class CanvasPictureTest : public CanvasTest {
protected:
    // Where no picture can be opened the tests are skipped with the log as the reason, not failed.
    void SetUp() override {
        RegisterRenderTypes();
        if (!Picture::Current().Open({.width = 100, .height = 60, .hidden = true})) GTEST_SKIP() << log.All();
    }
    Color At(int x, int y) { return Picture::Current().PixelAt(x, y); }
    // Runs a frame first, so that changes made since the last one count; At alone reads the last
    // frame again.
    Color Drawn(int x, int y) {
        Frame();
        return At(x, y);
    }
};

}  // namespace

TEST_F(CanvasTest, TheScalerKeepsOneSideOrTheOther) {
    // A match of 0 follows the width and 1 the height. Values between blend the ratios as powers:
    // 2272 x 640 has the ratios 2 and 1, and a half gives the root of 2.
    const struct {
        Vec2 pixels;
        float match, scale;
    } cases[] = {{{1136, 640}, 0, 1},
                 {{2272, 640}, 0, 2},
                 {{2272, 640}, 1, 1},
                 {{2272, 640}, 0.5f, 1.41421f},
                 {{568, 320}, 1, 0.5f}};
    auto& scaler = screen->Add<CanvasScaler>();
    for (auto& c : cases) {
        scaler.match = c.match;
        EXPECT_NEAR(scaler.Scale(c.pixels), c.scale, 0.0001f);
    }
    // The smaller ratio now wins over match, which is still 1 from the last case: 1136 x 852 has
    // the ratios 1 and 1.33 and gives 1, 2840 x 1280 has 2.5 and 2 and gives 2.
    scaler.atLeast = true;
    EXPECT_EQ(scaler.Scale({1136, 852}), 1);
    EXPECT_EQ(scaler.Scale({2840, 1280}), 2);
    scaler.referenceResolution = {568, 320};
    // The canvas takes over the new scale in a frame. 1136 / 568 is 2, so its size is 568 x 320
    // units while its corners stay in pixels.
    Frame();
    EXPECT_EQ(canvas->ScaleFactor(), 2);
    EXPECT_EQ(canvas->PixelHeight(), 640);
    EXPECT_EQ(screen->GetRect()->Size(), Vec2(568, 320));
    EXPECT_TRUE(Approximately(screen->GetRect()->WorldCorners()[2], {1136, 640, 0}));
}

TEST_F(CanvasTest, BeforeACameraPointsOfTheScreenAndElementsMeet) {
    for (bool orthographic : {true, false}) {
        Camera& camera = UiCamera(orthographic);
        canvas->mode = Canvas::Mode::Camera;
        canvas->camera = camera;
        canvas->planeDistance = 600;
        RectNode& mark = *Element("mark", {0, 0, 20, 20}).GetRect();
        Frame();
        EXPECT_NEAR(camera.WorldToScreen(screen->GetRect()->WorldCorners()[2]).x, 1136, 0.1f);
        // The point lies 5 before the camera but the canvas stands at 600, so setting the last
        // coordinate to 0 moves the mark into the plane of the canvas. Its place on the screen
        // survives that only without perspective.
        mark.SetPosition(camera.ScreenToWorld({300, 200, 5}));
        Vec3 place = mark.AnchoredPosition3D();
        mark.SetAnchoredPosition3D({place.x, place.y, 0});
        if (orthographic) {
            EXPECT_LT(glm::distance(Vec2(camera.WorldToScreen(mark.Position())), Vec2(300, 200)), 0.1f);
        }
        auto local = ScreenToLocal(mark, Vec2(camera.WorldToScreen(mark.ToWorld({7, 9, 0}))), &camera);
        ASSERT_TRUE(local);
        EXPECT_LT(glm::distance(*local, Vec2(7, 9)), 0.01f);
        // A frame in which nothing moved must not touch the element, or anything that compares its
        // change count would take it for moved.
        uint32_t moves = mark.Changes();
        Frame();
        EXPECT_EQ(mark.Changes(), moves);
    }
}

TEST_F(CanvasTest, WhatDoesNotChangeIsNotMadeAnew) {
    Image& image = Box(red, {0, 0, 10, 10});
    auto& text = Add<Text>("text", {0, 20, 100, 20});
    text.text = "steady";
    auto& group = screen->Add<CanvasGroup>();
    image.SetTexture(Texture::White());
    // Two frames let the first build of the image and the text settle, so that it is not counted
    // below.
    Frame();
    Frame();
    Ui& ui = Ui::Current();
    auto cost = [&](auto&& change) {
        int64_t rebuilds = ui.rebuilds, writes = ui.writes;
        change();
        Frame();
        return std::pair(ui.rebuilds - rebuilds, ui.writes - writes);
    };
    using Cost = std::pair<int64_t, int64_t>;
    // Assigning a value that is already there costs nothing, so callers need not compare first.
    // The sorting order of the canvas causes no work of this kind either.
    EXPECT_EQ(cost([&] {
                  image.color = red;
                  image.fillAmount = 1;
                  image.SetTexture(Texture::White());
                  image.GetRect().SetSizeDelta({10, 10});
                  image.GetRect().SetAnchoredPosition({0, 0});
                  text.text = std::string("steady");
                  group.alpha = 1;
                  canvas->sortingOrder = 3;
              }),
              Cost(0, 0));
    EXPECT_EQ(cost([&] { text.GetRect().SetAnchoredPosition({5, 5}); }), Cost(0, 0));
    EXPECT_EQ(cost([&] { group.alpha = 0.5f; }), Cost(0, 0));
    EXPECT_EQ(cost([&] { image.color = blue; }), Cost(1, 0));
    // Six letters replace six, and no write is needed. The texts below have more letters, so their
    // canvas is written again.
    EXPECT_EQ(cost([&] { text.text = "other!"; }), Cost(1, 0));
    // Rebuilding at once takes the place of the rebuild in the next frame, so it is counted once
    // and not twice.
    EXPECT_EQ(cost([&] {
                  text.text = "just now";
                  text.RebuildNow();
              }),
              Cost(1, 1));
    EXPECT_EQ(cost([&] { text.text = "longer than that"; }), Cost(1, 1));
}

TEST_F(CanvasTest, ASwitchedElementCostsItsOwnCanvasAlone) {
    std::vector<SceneObject*> panels;
    // Five panels with canvases of their own and the canvas of the screen make six, so the number
    // of writes tells how many of them a change has touched.
    for (int i = 0; i < 5; ++i) {
        SceneObject& panel = SceneObject::CreateElement("panel", &screen->GetNode());
        panel.Add<Canvas>().overrideSorting = true;
        Box(red, {0, 0, 10, 10}, &panel);
        Box(red, {0, 0, 10, 10}, &panel);
        panels.push_back(&panel);
    }
    Box(red, {0, 0, 10, 10});
    Frame();
    Ui& ui = Ui::Current();
    auto writes = [&](auto&& change) {
        int64_t before = ui.writes;
        change();
        Frame();
        return ui.writes - before;
    };
    SceneObject& row = panels[2]->GetNode().Child(0).Owner();
    EXPECT_EQ(writes([&] { row.SetActive(false); }), 1);
    EXPECT_EQ(writes([&] { row.SetActive(true); }), 1);
    EXPECT_EQ(writes([&] { panels[1]->SetActive(false); }), 0);
    EXPECT_EQ(writes([&] { panels[1]->SetActive(true); }), 1);
    // What holds for all below the screen reaches them.
    EXPECT_EQ(writes([&] { screen->Add<CanvasGroup>(); }), 6);
    // Taken over by the canvas above, and again on its own.
    EXPECT_EQ(writes([&] { panels[3]->Get<Canvas>()->overrideSorting = false; }), 1);
    EXPECT_EQ(writes([&] { panels[3]->GetNode().Child(0).Owner().SetActive(false); }), 1);
    // Two canvases change: the one above loses the boxes and the panel's own gets them back.
    EXPECT_EQ(writes([&] { panels[3]->Get<Canvas>()->overrideSorting = true; }), 2);
    DestroyNow(*panels[3]->Get<Canvas>());
    // No frame has run since the canvas was destroyed, so a single write covers both its going and
    // the box switched off here.
    EXPECT_EQ(writes([&] { panels[3]->GetNode().Child(1).Owner().SetActive(false); }), 1);
}

TEST_F(CanvasPictureTest, LaterElementsAndHigherOrdersLieInFront) {
    SceneObject& low = Box(red, {0, 0, 40, 40}).Owner();
    Box(green, {10, 10, 40, 40});
    // Red covers 0 to 40 and green 10 to 50, so (5, 5) is in red alone, (20, 20) in both and (60,
    // 20) in neither.
    EXPECT_EQ(Drawn(5, 5), red);
    EXPECT_EQ(At(20, 20), green);
    EXPECT_EQ(At(60, 20), black);
    low.GetNode().SetAsLastSibling();
    EXPECT_EQ(Drawn(20, 20), red);
    // A canvas below another stays in its place until it sorts itself.
    SceneObject& inner = Element("inner", {0, 0, 100, 60});
    // As the first sibling it is drawn beneath the other boxes, so blue stays hidden although it
    // covers (20, 20).
    inner.GetNode().SetSiblingIndex(0);
    auto& own = inner.Add<Canvas>();
    Box(blue, {15, 15, 10, 10}, &inner);
    EXPECT_EQ(Drawn(20, 20), red);
    own.overrideSorting = true;
    own.sortingOrder = 5;
    EXPECT_EQ(Drawn(20, 20), blue);
    canvas->sortingOrder = 6;
    EXPECT_EQ(Drawn(20, 20), red);
    own.SetEnabled(false);
    low.SetActive(false);
    EXPECT_EQ(Drawn(20, 20), green);
}

TEST_F(CanvasPictureTest, NearerCanvasesOfOneOrderLieInFrontOfTheCamera) {
    Camera& camera = UiCamera(true);
    int layer = LayerIndex("UI");
    // The layer is set once the box is there, because it goes to the tree as it stands, and a box
    // left on another layer would not be shown by this camera.
    auto panel = [&](Color color, float distance) {
        SceneObject& object = SceneObject::CreateElement("panel");
        Box(color, {0, 0, 50, 50}, &object);
        object.SetLayerOfTree(layer);
        auto& made = object.Add<Canvas>();
        made.mode = Canvas::Mode::Camera;
        made.camera = camera;
        made.planeDistance = distance;
        return Ref<Canvas>(made);
    };
    // The nearer panel is made first, so being made later cannot be what puts it in front.
    auto near = panel(red, 200), far = panel(blue, 400);
    EXPECT_EQ(Drawn(20, 20), red);
    // Another camera at the same place shows what is in the world, not what belongs to this one.
    auto& other = SceneObject::Create("other").Add<Camera>();
    other.GetNode().SetPosition(camera.GetNode().Position());
    // The greater depth makes this camera draw last, so its blue background covers the red panel.
    other.depth = camera.depth + 1;
    other.background = blue;
    EXPECT_EQ(Drawn(20, 20), blue);
    DestroyNow(other.Owner());
    EXPECT_EQ(Drawn(20, 20), red);
    far->sortingOrder = 1;
    EXPECT_EQ(Drawn(20, 20), blue);
    EXPECT_EQ(At(70, 20), black);
    // Hidden panels are on another layer.
    far->Owner().SetLayerOfTree(LayerIndex("outui"));
    EXPECT_EQ(Drawn(20, 20), red);
    near->Owner().SetLayerOfTree(0);
    EXPECT_EQ(Drawn(20, 20), black);
}

TEST_F(CanvasPictureTest, ADeepElementIsHiddenAndComesBack) {
    Image& image = Box(red, {0, 0, 40, 40});
    EXPECT_EQ(Drawn(20, 20), red);
    // A far shift in depth hides the element even on a canvas without a camera. Setting the
    // anchored position with three coordinates also takes the depth back to 0.
    image.GetRect().SetLocalPosition({0, 0, -100000});
    EXPECT_EQ(Drawn(20, 20), black);
    image.GetRect().SetAnchoredPosition3D({0, 0, 0});
    EXPECT_EQ(Drawn(20, 20), red);
}

TEST_F(CanvasPictureTest, GroupsFadeAllBelowThem) {
    SceneObject& panel = Element("panel", {0, 0, 100, 60});
    Box(red, {0, 0, 40, 40}, &panel);
    auto& outer = screen->Add<CanvasGroup>();
    auto& inner = panel.Add<CanvasGroup>();
    // The alphas multiply: 0.5 x 0.5 over black leaves 0.25 of the red, and 0.5 once the inner
    // group is switched off.
    outer.alpha = inner.alpha = 0.5f;
    EXPECT_NEAR(Drawn(20, 20).r, 0.25f, 0.01f);
    inner.SetEnabled(false);
    EXPECT_NEAR(Drawn(20, 20).r, 0.5f, 0.01f);
}

TEST_F(CanvasPictureTest, ACanvasThatSortsItselfFollowsWhatLiesAboveIt) {
    SceneObject& panel = Element("panel", {0, 0, 100, 60});
    auto& group = panel.Add<CanvasGroup>();
    SceneObject& inner = Element("inner", {0, 0, 100, 60}, &panel);
    inner.Add<Canvas>().overrideSorting = true;
    Box(red, {0, 0, 40, 40}, &inner);
    group.alpha = 0;
    EXPECT_EQ(Drawn(20, 20), black);
    DestroyNow(group);
    EXPECT_EQ(Drawn(20, 20), red);
    // A panel that pops up begins at nothing.
    panel.GetNode().SetLocalScale(Vec3(0));
    EXPECT_EQ(Drawn(0, 0), black);
    panel.GetNode().SetLocalScale(Vec3(1));
    EXPECT_EQ(Drawn(20, 20), red);
}

TEST_F(CanvasPictureTest, ClipRectanglesCutWhatLiesOutsideAllOfThem) {
    SceneObject& window = Element("window", {10, 10, 30, 30});
    SceneObject& inner = Element("inner", {10, -10, 60, 30}, &window);
    Box(red, {-50, -50, 200, 200}, &inner);
    window.Add<ClipRect>();
    // The window covers 10 to 40 both ways. The red box is larger than the picture, so the
    // clipping alone decides what is black.
    EXPECT_EQ(Drawn(11, 39), red);
    EXPECT_EQ(At(9, 20), black);
    EXPECT_EQ(At(20, 41), black);
    inner.Add<ClipRect>();
    // The inner rectangle covers 20 to 80 in x and 0 to 30 in y, which leaves 20 to 40 and 10 to
    // 30 in common with the window. (15, 15) and (30, 35) lie outside the inner one, (45, 15)
    // outside the window.
    EXPECT_EQ(Drawn(21, 11), red);
    EXPECT_EQ(At(15, 15), black);
    EXPECT_EQ(At(30, 35), black);
    EXPECT_EQ(At(45, 15), black);
}

TEST_F(CanvasPictureTest, AFillShowsItsPartOfTheImage) {
    Image& image = Box(red, {10, 10, 40, 40});
    struct Case {
        Fill fill;
        float amount;
        bool reversed;
        std::vector<Vec2> shown, hidden;
    };
    // The box covers 10 to 50, so a quarter ends at 20 and a half at 30. A radial fill turns about
    // (30, 30), starts towards greater y and passes greater x first. At 0.9 the last 36 degrees
    // are missing, and (27, 48) lies about 9 degrees before the full turn. An amount of NAN shows
    // nothing, and 7 counts as 1.
    const Case cases[] = {
        {Fill::Horizontal, 0.25f, false, {{12, 30}, {19, 12}}, {{21, 30}}},
        {Fill::Horizontal, 0.25f, true, {{48, 30}, {41, 12}}, {{39, 30}}},
        {Fill::Vertical, 0.5f, false, {{30, 12}, {30, 29}}, {{30, 31}}},
        {Fill::Vertical, 0.5f, true, {{30, 48}, {30, 31}}, {{30, 29}}},
        {Fill::Radial, 0.25f, false, {{32, 48}, {48, 32}, {48, 48}}, {{28, 48}, {48, 28}}},
        {Fill::Radial, 0.25f, true, {{28, 48}, {12, 32}}, {{32, 48}, {12, 28}}},
        {Fill::Radial, 0.9f, false, {{32, 48}, {12, 30}, {30, 12}}, {{27, 48}}},
        {Fill::Radial, 1, false, {{11, 11}, {48, 48}, {11, 48}}, {}},
        {Fill::Radial, 0, false, {}, {{30, 30}, {32, 48}}},
        {Fill::Horizontal, NAN, false, {}, {{12, 30}}},
        {Fill::Vertical, 7, false, {{30, 48}}, {{30, 52}}},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        const Case& c = cases[i];
        image.fill = c.fill;
        image.fillAmount = c.amount;
        image.fillReversed = c.reversed;
        Frame();
        for (Vec2 p : c.shown) EXPECT_EQ(At(ToInt(p.x), ToInt(p.y)), red) << i << ": " << p.x << ", " << p.y;
        for (Vec2 p : c.hidden) EXPECT_EQ(At(ToInt(p.x), ToInt(p.y)), black) << i << ": " << p.x << ", " << p.y;
    }
}

TEST_F(CanvasPictureTest, BordersKeepTheirWidthAndAspectsTheirShape) {
    // Red at the left and right, blue between.
    std::vector<uint8_t> pixels;
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 8; ++x) {
            bool edge = x < 2 || x > 5;
            pixels.insert(pixels.end(), {uint8_t(edge ? 255 : 0), 0, uint8_t(edge ? 0 : 255), 255});
        }
    auto texture = Texture::FromPixels("stripes", 8, 4, pixels);
    texture->filter = Texture::Filter::Nearest;
    Image& image = Box({}, {10, 10, 80, 40});
    image.sprite = std::make_shared<Sprite>("stripes", texture, Rect{0, 0, 8, 4}, Vec4(2, 0, 2, 0));
    // The borders of 2 pixels stay 2 units wide, so red fills 10 to 12 and 88 to 90 while the
    // middle is stretched.
    EXPECT_EQ(Drawn(11, 30), red);
    EXPECT_EQ(At(13, 30), blue);
    EXPECT_EQ(At(86, 30), blue);
    EXPECT_EQ(At(89, 30), red);
    // At half a pixel a unit the same borders are 4 units wide, so red ends at 14.
    image.sprite = std::make_shared<Sprite>("fine", texture, Rect{0, 0, 8, 4}, Vec4(2, 0, 2, 0), Vec2(0.5f), 0.5f);
    EXPECT_EQ(Drawn(13, 30), red) << "two units a pixel";
    EXPECT_EQ(At(15, 30), blue);
    image.SetTexture(texture);
    // Without borders the whole texture is stretched to 10 units a column, so red ends at 30.
    EXPECT_EQ(Drawn(28, 30), red);
    EXPECT_EQ(At(32, 30), blue);
    image.preserveAspect = true;
    // A shape of 8 x 4 fits into 40 x 40 as 40 x 20, so part of the height stays empty.
    image.GetRect().SetSizeDelta({40, 40});
    EXPECT_EQ(Drawn(12, 20), red);
    EXPECT_EQ(At(12, 40), black);
    image.SetNativeSize();
    EXPECT_EQ(image.GetRect().Size(), Vec2(8, 4));
}

TEST_F(CanvasPictureTest, TextIsDrawnInItsColourAndOnTheScreenItself) {
    auto& text = Add<Text>("text", {0, 0, 100, 60});
    text.text = "<size=60>█</size>";
    text.color = green;
    text.alignment = {0.5f, 0.5f};
    EXPECT_EQ(Drawn(50, 30), green);
    text.SetEnabled(false);
    // Text drawn this way lasts for one frame: the second Drawn below finds the same pixel black
    // again.
    Ui::Current().DrawText("<size=40>█</size>", {60, 0, 40, 40}, 30, red);
    EXPECT_EQ(Drawn(75, 38), red);
    EXPECT_EQ(At(20, 20), black);
    EXPECT_EQ(Drawn(75, 38), black);
}

TEST_F(CanvasPictureTest, TextStandsOnWholePixelsAtEveryScale) {
    auto& scaler = screen->Add<CanvasScaler>();
    auto& text = Add<Text>("text", {0, 0, 80, 30});
    text.text = "Hm";
    auto drawn = [&](Vec2 pixels) {
        text.GetRect().SetAnchoredPosition(pixels / canvas->ScaleFactor());
        Frame();
        std::vector<uint32_t> all;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 100; ++x) all.push_back(At(x, y).Packed());
        return all;
    };
    Camera& camera = UiCamera(true);
    camera.cullingMask = -1;
    canvas->camera = camera;
    for (Canvas::Mode mode : {Canvas::Mode::Screen, Canvas::Mode::Camera}) {
        canvas->mode = mode;
        for (float scale : {1.0f, 1.37f}) {
            scaler.referenceResolution = Vec2(100, 60) / scale;
            // Brings the new scale into the canvas before drawn divides by its ScaleFactor.
            Frame();
            auto whole = drawn({7, 5});
            // A move by a whole pixel must show, otherwise the next check could be comparing two
            // empty pictures. There (7.3, 4.7) has to round to (7, 5).
            EXPECT_NE(whole, drawn({8, 5}));
            EXPECT_EQ(whole, drawn({7.3f, 4.7f})) << scale << " in mode " << static_cast<int>(mode);
        }
    }
}

TEST_F(CanvasPictureTest, ATextWithManyNewGlyphsIsShownWhole) {
    auto& text = Add<Text>("text", {0, 0, 100, 60});
    text.text = "█";
    // Appends 128 characters as UTF-8 with three bytes each; 0x5000 becomes E5 80 80.
    for (char32_t c = 0x5000; c < 0x5080; ++c) {
        text.text += static_cast<char>(0xE0 | c >> 12);
        text.text += static_cast<char>(0x80 | (c >> 6 & 0x3F));
        text.text += static_cast<char>(0x80 | (c & 0x3F));
    }
    auto lit = [&] {
        int count = 0;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 100; ++x) count += At(x, y) != black;
        return count;
    };
    // This camera shows no layer and just supplies the black background against which lit counts
    // pixels.
    UiCamera(true).cullingMask = 0;
    Frame();
    // 129 characters with two triangles each, thus six corners. The text stays hidden as a whole
    // until its glyphs are ready.
    EXPECT_EQ(text.Mesh().size(), 129u * 6) << "its triangles are there at once";
    EXPECT_FALSE(text.IsReady());
    EXPECT_EQ(lit(), 0);
    ASSERT_TRUE(WaitUntil([&] { return lit() > 0; }));
    int first = lit();
    // If the text had appeared in parts, a further frame could light more pixels.
    Frame();
    EXPECT_EQ(lit(), first);
    // A few more are there in the same frame.
    text.text = "new";
    Frame();
    EXPECT_GT(lit(), 0);
}
