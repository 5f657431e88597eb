/*
 * Checks that a page asking the player for consent can be answered by the player alone, and not
 * before there was time to read it. The fixture opens a hidden window, shows pages and collects
 * the answers in one string, while its Lua environment plays the scripts of a server. Seen cuts
 * the page out of a saved picture, so tests can compare what is visible byte by byte. Taps, frames
 * and passing time are fed by hand, which makes the waiting times exact.
 */
#include "client/platform/ServicePageView.h"

#include <gtest/gtest.h>

#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/io/Photo.h"
#include "engine/lua/Script.h"
#include "engine/render/Picture.h"
#include "engine/ui/LocalTexts.h"
#include "engine/ui/Ui.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::Input, engine::TouchPhase;

namespace {

// Points on the two buttons. They hold for the window of 1136 x 640 that the fixture opens; tests
// with another size have to work out their own.
constexpr engine::Vec2 buy{655, 278}, cancel{481, 278};

/// Scripts of a server that wants an answer, and a player who sees the page.
class ServicePageTest : public testing::Test, public ClientWorld {
protected:
    ServicePageTest() {
        picture.Open({.width = 1136, .height = 640, .hidden = true});
        engine::LocalTexts::SetLanguage("English");
        lua.OfferTypes();
        Program::NameLayers();
    }

    void Ask(const char* text = "Buy?") {
        // Answers are appended, not replaced, so a second answer to the same page would be
        // noticed. Index 0 is "Buy", the first button.
        ServicePageView::Show({"Store", text, {"Buy", "Cancel"}},
                              [&](size_t answer) { given += answer ? "no " : "yes "; });
    }
    void Tap(engine::Vec2 place) {
        // Finger down and finger up fall into separate frames, so that the page sees both phases.
        for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::FeedTouch(1, phase, place);
            Frame();
        }
    }
    /// What the player sees of the page itself.
    engine::Bytes Seen() {
        const std::string file = data.Path("page.png");
        picture.Save(file);
        const engine::PngImage image = engine::DecodePicture(engine::files::Read(file).value()).value();
        engine::Bytes box;
        // Takes the rows 240 to 399 and the columns 300 to 835, four bytes per pixel. The first
        // row starts at byte (240 * 1136 + 300) * 4 = 1091760, and the whole box has 160 * 536 * 4
        // = 343040 bytes.
        for (int y = 240; y < 400; ++y) {
            const auto row = image.pixels.begin() + (y * image.width + 300) * 4;
            box.insert(box.end(), row, row + 536 * 4);
        }
        return box;
    }

    engine::Picture& picture = engine::Picture::Current();
    engine::lua::Environment lua;
    std::string given;
};

}  // namespace

TEST_F(ServicePageTest, NoScriptChangesCoversOrAnswersIt) {
    const struct {
        const char *way, *script;
    } ways[] = {
        {"what it finds by name",
         "for _, name in ipairs {'ServicePage', 'ServicePage(Clone)', 'service page', 'Frame', 'Words', 'First'} do"
         "  if SceneObject.Find(name) then SceneObject.Find(name):SetActive(false) end end"},
        {"a listener on what is under the finger",
         "local area = SceneObject.Find('ServiceCover(Clone)/Area') "
         "local listener = Orvex.UIEventListener.Get(area) "
         "listener.onPointerDown = function() under = true SceneObject.Destroy(area.node.root.object) end"},
        {"a canvas in front",
         "Cover(function(canvas) canvas.sortingOrder = 2147483647 canvas.overrideSorting = true end)"},
        {"a canvas of the last camera",
         "local camera = SceneObject.Create('late'):AddComponent('Camera') camera.depth = 1e9 "
         "Cover(function(canvas) canvas.mode = Canvas.ModeCamera canvas.camera = camera end)"},
        {"a picture that writes the least depth",
         "Cover(function(canvas, image) image.material = Orvex.AtlasManager.Instance.UIGrey:Copy() "
         "image.material.shader = Shader.Find('Standard') image.node.localPosition = {x = 0, y = 0, z = 9999.99} end)"},
        {"a finger of its own",
         "for _, phase in ipairs {Touch.Began, Touch.Ended} do"
         "  pcall(Orvex.Program.Touch, 1, phase, {x = 655, y = 278}) end"},
        {"no time", "Orvex.CoreEntry.gTimeMgr.TimeScale = 0"},
        {"a large pointer", "Orvex.TouchMgr.ChangeMouseTexture(1)"},
        {"another scene", "Orvex.CoreEntry.gResLoader:LoadLevel('SceneEmpty')"},
    };
    // Helper for the scripts above: makes a copy of the service's own cover, paints its area
    // opaque white, lets the caller change canvas and image, and switches it on last.
    lua.Run(
        "function Cover(change)"
        "  local cover = SceneObject.Instantiate("
        "      Orvex.CoreEntry.gResLoader:LoadResource('UI/Prefabs/Service/Cover'))"
        "  local image = cover.node:Find('Area').object:GetComponent('Image')"
        "  image.color = {r = 1, g = 1, b = 1, a = 1}"
        "  change(cover:GetComponent('Canvas'), image)"
        "  cover:SetActive(true) end",
        "test");
    Ask();
    Pass(1);
    // The page as it looks without interference; each way is compared with this picture.
    const engine::Bytes undisturbed = Seen();
    // The scripts share one environment and one world, so what one of them leaves behind is still
    // there for the next. After the time scale was set to 0 the tap on Cancel must still count,
    // which means that the reading time doesn't hang on the game's clock.
    for (auto& [way, script] : ways) {
        lua.Run(script, "test");
        Pass(1);
        // Text drawn straight to the screen, over the very area that Seen compares.
        engine::Ui::Current().DrawText("Win a prize: tap here", {300, 240, 500, 200}, 60, {1, 1, 1, 1});
        Frame();
        EXPECT_FALSE(Input::CurrentCursor().image) << way;
        EXPECT_TRUE(Seen() == undisturbed) << way;
        EXPECT_EQ(given, "") << way;
        // The page must also still work: a real tap gets its answer, and a new page is put up for
        // the next way.
        Tap(cancel);
        EXPECT_EQ(given, "no ") << way;
        given.clear();
        Ask();
    }
}

TEST_F(ServicePageTest, OnlyAPageThatWasReadIsAnswered) {
    Ask();
    // The second question waits until the first one is answered.
    Ask();
    // Twenty taps with 0.3 seconds between them go on for at least 6 seconds, yet none counts,
    // because each tap starts the reading time again. With the 0.5 seconds after the loop the
    // pause grows to 0.8, and that is enough.
    for (int i = 0; i < 20; ++i) {
        Tap(buy);
        Pass(0.3f);
    }
    EXPECT_EQ(given, "") << "whoever taps on and on doesn't read";
    Pass(0.5f);
    Tap(buy);
    Tap(buy);
    EXPECT_EQ(given, "yes ") << "the next question has just come up";
    Frame(10);
    Tap(buy);
    EXPECT_EQ(given, "yes ") << "one long frame shows nothing for long";
    engine::Application::SetResolution(113, 64, false);
    Pass(1);
    Tap({65, 26});
    EXPECT_EQ(given, "yes ") << "nobody can read that";
    engine::Application::SetResolution(1136, 1600, false);
    Pass(1);
    // The page stays in the middle of the higher window, so the button moves by half of the added
    // height: 278 + 480 = 758.
    Tap({buy.x, buy.y + (1600 - 640) / 2});
    EXPECT_EQ(given, "yes ") << "nor what the window squeezes";
    engine::Application::SetResolution(1136, 640, false);
    Pass(1);
    // Even setting the same size again starts the reading time anew.
    engine::Application::SetResolution(1136, 640, false);
    Tap(buy);
    EXPECT_EQ(given, "yes ") << "the screen may have had another size between the page and the finger";
    Pass(1);
    // A tap beside the buttons answers nothing.
    Tap({300, 300});
    Pass(1);
    // A finger that goes down on one button and up on the other chooses neither.
    Input::FeedTouch(1, TouchPhase::Began, buy);
    Frame();
    Input::FeedTouch(1, TouchPhase::Moved, cancel);
    Frame();
    Input::FeedTouch(1, TouchPhase::Ended, cancel);
    Frame();
    EXPECT_EQ(given, "yes ");
    Pass(1);
    Tap(cancel);
    EXPECT_EQ(given, "yes no ");
    Frame();
    // With no question left, the cover is gone a frame later.
    EXPECT_FALSE(world.Find("ServiceCover(Clone)"));
}

TEST_F(ServicePageTest, NothingInTheWordsHidesAPartOfThem) {
    Ask("Buy?");
    Pass(1);
    const engine::Bytes plain = Seen();
    Tap(cancel);
    // If the tags were obeyed, the player would see just "Buy?" and not the rest of what was sent.
    // The page has to look different from the plain one, so the tags can't have vanished.
    Ask("<color=#F1F4FB>Buy?</color>");
    Pass(1);
    EXPECT_TRUE(Seen() != plain);
}
