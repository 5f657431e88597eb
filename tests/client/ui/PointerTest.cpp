/*
 * Puts touches and events into a small client world and checks who hears them. Elements are built
 * below one canvas; Touch feeds engine::Input and then runs a frame, so the effect of a touch can
 * be checked on the next line. Delegates made by Note append words to `heard`, whose text shows
 * who was called and in which order. The event, button and polygon tests feed no touches and call
 * the event manager, onClick or the hit test directly.
 */
#include <gtest/gtest.h>

#include "client/ui/input/PointerWidgets.h"
#include "client/ui/input/UIEventListener.h"
#include "client/ui/input/UIEventMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/audio/Audio.h"
#include "engine/core/Tree.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;
using engine::SceneObject;
using engine::TouchPhase;
using engine::Vec2;

namespace {

class PointerTest : public testing::Test, public ClientWorld {
protected:
    PointerTest() {
        screen.Add<engine::Canvas>();
        screen.Add<engine::Raycaster>();
    }
    // Anchors and pivot all go to (0, 0), so box.x and box.y are plain offsets from the parent's
    // corner and the width and height are the size itself. Offsets of nested boxes just add up.
    static SceneObject& Element(engine::Rect box, SceneObject& parent) {
        SceneObject& element = SceneObject::CreateElement("element", &parent.GetNode());
        engine::RectNode& rect = *element.GetRect();
        for (auto set : {&engine::RectNode::SetAnchorMin, &engine::RectNode::SetAnchorMax, &engine::RectNode::SetPivot})
            (rect.*set)({0, 0});
        rect.SetSizeDelta({box.width, box.height});
        rect.SetAnchoredPosition({box.x, box.y});
        return element;
    }
    void Touch(int finger, TouchPhase phase, Vec2 at) {
        engine::Input::FeedTouch(finger, phase, at);
        Frame();
    }
    void Tap(Vec2 at) {
        Touch(1, TouchPhase::Began, at);
        Touch(1, TouchPhase::Ended, at);
    }
    // The delegate keeps `this`, so it must not be called once the fixture is gone.
    UIEventListener::VoidDelegate Note(std::string what) {
        return {&screen, [this, what = std::move(what)](SceneObject*) { heard += what + " "; }};
    }

    SceneObject& screen = SceneObject::CreateElement("screen");
    std::string heard;
};

struct Ear final : engine::Component {
    std::string heard;
    void One() {
        heard += "one ";
        // Leaves the list while SendEvent is still going through it.
        UIEventMgr::UnRegisterEvent("EU_TEST", UIEventMgr::UIOnEvent::Of<&Ear::One>(this));
    }
    void Two() { heard += "two "; }
    void Fail() { throw std::runtime_error("broken"); }
    void Three() { heard += UIEventMgr::GetArg(UIEventParam::Param1).As<std::string>(); }
};

}  // namespace

TEST_F(PointerTest, ANoticeReachesWhoeverIsLeft) {
    Ear& ear = SceneObject::Create("ear").Add<Ear>();
    using Call = UIEventMgr::UIOnEvent;
    for (const Call& call : {Call::Of<&Ear::One>(&ear), Call::Of<&Ear::Two>(&ear), Call::Of<&Ear::Fail>(&ear),
                             Call::Of<&Ear::Three>(&ear), Call::Of<&Ear::Three>(&ear)})
        UIEventMgr::RegisterEvent("EU_TEST", call);
    UIEventMgr::SetArg(UIEventParam::Param1, "three");
    // One leaves, Two moves up into its place and is passed over, Fail throws and is logged, and
    // Three still runs. Three was registered twice but is heard once, and it adds no space after
    // its word.
    UIEventMgr::SendEvent("EU_TEST");
    EXPECT_EQ(ear.heard, "one three") << "who leaves hides the next one from this notice";
    EXPECT_TRUE(log.Has("broken"));
    UIEventMgr::SendEvent("EU_TEST");
    EXPECT_EQ(ear.heard, "one threetwo three");
    EXPECT_EQ(UIEventMgr::GetArg(UIEventParam::Param2).As<std::string>(), "null");
}

TEST_F(PointerTest, EachButtonIsHeardAlsoWhenItIsUsedAgain) {
    LuaMgr::Instance();
    CoreEntry::CoreInit();
    auto isHeard = [&] {
        Frame();
        return std::ranges::any_of(engine::Audio::LastFrame(), [](float sample) { return std::abs(sample) > 0.001f; });
    };
    for (const char* name : {"Button", "MainButton", "HudButton"}) {
        const auto original = engine::Resources::Current().Load<engine::Template>(std::string("UI/Prefabs/") + name);
        SceneObject& button = engine::Instantiate(original->Root(), &screen.GetNode());
        button.SetName(name);
        LuaMgr::DoString("Panel.OnlyClick(SceneObject.Find('" + std::string(name) + "'))");
        EXPECT_FALSE(isHeard()) << name;
        button.Get<engine::Button>()->onClick();
        EXPECT_TRUE(isHeard()) << name;
        // Gives the click time to die away, or the next button's check for silence would hear it.
        Pass(1);
    }
}

TEST_F(PointerTest, AListStillScrollsUnderRowsThatListen) {
    SceneObject& list = Element({0, 0, 200, 200}, screen);
    // The list shows 200 of the content's 400 units. At -200 the upper half is in view, so the
    // icon at 200 within the row covers 0 to 40 on the screen, under the tap at (10, 10).
    SceneObject& content = Element({0, -200, 200, 400}, list);
    auto& view = list.Add<engine::ScrollView>();
    view.content = *content.GetRect();
    SceneObject& row = Element({0, 0, 200, 400}, content);
    row.Add<UIEventElement>();
    UIEventListener& listener = UIEventListener::Get(row);
    EXPECT_EQ(&UIEventListener::Get(row), &listener);
    listener.onPointerClick = Note("click");
    listener.onPointerClickSelf = Note("self");
    SceneObject& icon = Element({0, 200, 40, 40}, row);
    icon.Add<UIEventElement>();

    auto drag = [&] {
        Pass(2);  // until it rests
        const float top = content.GetRect()->AnchoredPosition().y;
        Touch(1, TouchPhase::Began, {100, 50});
        for (float y = 60; y < 150; y += 10) Touch(1, TouchPhase::Moved, {100, y});
        Touch(1, TouchPhase::Ended, {100, 150});
        return content.GetRect()->AnchoredPosition().y - top;
    };
    Tap({100, 100});
    Tap({10, 10});
    // The first tap hits the row itself and sets off both delegates. The second hits the icon, so
    // the row hears the click but not onPointerClickSelf.
    EXPECT_EQ(heard, "self click click ") << "the second began on the icon";
    EXPECT_GT(drag(), 20);
    listener.onDragBegin = Note("drag");
    listener.onDragOut = Note("out");
    heard.clear();
    EXPECT_EQ(drag(), 0) << "the row wants it for itself";
    EXPECT_TRUE(heard.starts_with("drag ") && heard.ends_with("out ")) << heard;
}

TEST_F(PointerTest, APolygonIsHitWithinItsOutline) {
    SceneObject& eye = SceneObject::Create("eye");
    auto& camera = eye.Add<engine::Camera>();
    SceneObject& shape = Element({300, 200, 200, 200}, screen);
    shape.Add<engine::PolygonCollider>().points = {{0, 0}, {200, 0}, {0, 200}};
    shape.Add<UIPolygonElement>();
    // The point is (20, 20) from the shape's corner and inside the triangle, yet nothing is hit
    // while the canvas isn't in camera mode.
    EXPECT_TRUE(engine::Pointers::HitsAt({320, 220}).empty());
    EXPECT_TRUE(log.Has("UIPolygonElement need the canvas render mode is camera!"));
    auto* canvas = screen.Get<engine::Canvas>();
    canvas->mode = engine::Canvas::Mode::Camera;
    canvas->camera = camera;
    Frame();
    EXPECT_FALSE(engine::Pointers::HitsAt({320, 220}).empty());
    // (180, 180) from the corner is inside the 200 by 200 box but beyond the slanted edge, where x
    // + y is 200.
    EXPECT_TRUE(engine::Pointers::HitsAt({480, 380}).empty());
}

TEST_F(PointerTest, AHintGoesWithATouchBesideIt) {
    SceneObject& hint = Element({100, 100, 100, 100}, screen);
    hint.tag = "levelupGuild";
    hint.Add<UIEventElement>();
    hint.Add<LevelUpGuildTouch>();
    const engine::Ref<SceneObject> shown = hint;
    Touch(1, TouchPhase::Began, {150, 150});
    Touch(1, TouchPhase::Moved, {155, 150});
    // The finger leaves the box, which ends at 200, but it began inside, and that decides.
    Touch(1, TouchPhase::Moved, {300, 150});
    Touch(1, TouchPhase::Ended, {300, 150});
    EXPECT_TRUE(shown) << "a finger on the hint itself";
    Touch(1, TouchPhase::Began, {300, 300});
    EXPECT_FALSE(shown);
}
