/*
 * Checks which object a pointer meets and which events objects hear, from plain taps up to
 * buttons, sliders and Lua listeners. A test lays out boxes with Area or Add, feeds input with
 * calls such as Down, MoveTo, Up and Tap, and compares what was heard. Witnesses append their name
 * and the event to the shared string events; Heard returns that string and empties it, so an
 * expectation covers what came since the last Heard, in exact order. Under skips events and asks
 * Pointers::HitsAt for the foremost object.
 */
#include "engine/ui/Pointer.h"

#include <gtest/gtest.h>

#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/lua/Script.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "tests/support/engine/TestUi.h"

using namespace engine;

namespace {

// Outlives a single test, so the fixture's constructor empties it.
std::string events;

/// Writes down what its object hears.
struct Witness : EventTrigger {
    // Mask that TakenEvents reports. With 0 the object is still hit, but its events rise to a
    // parent that takes them.
    uint32_t kinds = All;
    PointerEvent last;

    uint32_t TakenEvents() const override { return kinds; }
    void Say(const char* what) { events += (events.empty() ? "" : " ") + Owner().Name() + "." + what; }
    void Say(const char* what, const PointerEvent& event) {
        last = event;
        Say(what);
    }
    void OnPointerDown(const PointerEvent& e) override { Say("down", e); }
    void OnPointerUp(const PointerEvent& e) override { Say("up", e); }
    void OnPointerEnter(const PointerEvent& e) override { Say("enter", e); }
    void OnPointerExit(const PointerEvent& e) override { Say("exit", e); }
    void OnPointerClick(const PointerEvent& e) override { Say("click", e); }
    void OnBeginDrag(const PointerEvent& e) override { Say("begin", e); }
    void OnDrag(const PointerEvent& e) override { Say("drag", e); }
    void OnEndDrag(const PointerEvent& e) override { Say("end", e); }
    void OnDrop(const PointerEvent& e) override { Say("drop", e); }
    void OnScroll(const PointerEvent& e) override { Say("wheel", e); }
    void OnSelect() override { Say("select"); }
    void OnDeselect() override { Say("deselect"); }
    void OnMove(const AxisEvent& e) override { Say(e.direction.x > 0 ? "right" : "elsewhere"); }
};

/// Hit only in its left half.
struct LeftHalf : Image {
    // Compares in the rect's own coordinates: in a box 100 wide, x 40 is hit and x 60 is not. A
    // point that can't be brought into the rect counts as a miss.
    bool IsHit(Vec2 point, const Camera* camera) const override {
        auto local = ScreenToLocal(GetRect(), point, camera);
        return local && local->x < GetRect().Size().x / 2;
    }
};

class PointerTest : public testing::Test, public TestUi {
protected:
    PointerTest() { events.clear(); }

    Witness& Area(std::string name, Rect box, uint32_t kinds = PointerListener::All, SceneObject* parent = nullptr) {
        auto& made = Add<Image>(std::move(name), box, parent).Owner().Add<Witness>();
        made.kinds = kinds;
        return made;
    }
    static std::string Heard() { return std::exchange(events, ""); }
    std::string Under(Vec2 point) {
        auto hits = Pointers::HitsAt(point);
        return hits.empty() ? "" : hits.front().object->Name();
    }
};

}  // namespace

TEST_F(PointerTest, AFingerThatGoesUpOverTheUiIsStillOverIt) {
    Area("a", {100, 100, 50, 50});
    bool isOver = false;
    // Looks from inside the frame and only while a touch exists, so the last value written comes
    // from the finger's final frame. Once Tap has returned, the finger is over nothing.
    world.AddStep(engine::Stage::Animation, "look", [&](float) {
        if (!engine::Input::Touches().empty()) isOver = Pointers::IsPointerOverUi();
    });
    Tap({110, 120});
    EXPECT_TRUE(isOver);
    Tap({300, 300});
    EXPECT_FALSE(isOver);
}

TEST_F(PointerTest, ATapIsDownUpAndClick) {
    Witness& a = Area("a", {100, 100, 50, 50});
    Down({110, 120});
    // A touch has no hover before it, so enter comes with the press, and selection comes before
    // down.
    EXPECT_EQ(Heard(), "a.enter a.select a.down");
    EXPECT_EQ(a.last.pressPosition, Vec2(110, 120));
    EXPECT_TRUE(a.last.pressHit == &a.Owner());
    EXPECT_TRUE(Pointers::IsOverUi(0));
    EXPECT_TRUE(Pointers::IsPointerOverUi());
    EXPECT_FALSE(Pointers::IsOverUi(1));
    Up({112, 121});
    EXPECT_EQ(Heard(), "a.up a.click a.exit");
    EXPECT_FALSE(Pointers::IsOverUi(0));
    Tap({300, 300});
    EXPECT_EQ(Heard(), "a.deselect");
    Down({110, 110});
    Heard();
    // A single jump brings movement and release together. It is long enough for a drag, so begin
    // and drag come before up, and no click follows.
    Up({300, 300});
    EXPECT_EQ(Heard(), "a.exit a.begin a.drag a.up a.end");
}

TEST_F(PointerTest, ADragBeginsAtADistanceInUnitsOfTheCanvas) {
    auto& scaler = screen->Add<CanvasScaler>();
    // At scale 3 the reference size is a third, so a canvas unit covers 3 pixels. Moves of 9 and
    // 11 units are then 27 and 33 pixels. A limit counted in pixels would let the 27 begin a drag,
    // since 11 pixels are enough at scale 1.
    for (float scale : {1.0f, 3.0f}) {
        scaler.referenceResolution = Vec2(1136, 640) / scale;
        Frame();
        Area("a", {0, 0, 100, 100}, PointerListener::Click | PointerListener::Drag);
        Frame();
        Down({10, 10});
        MoveTo(Vec2(10, 10 + 9 * scale));
        EXPECT_EQ(Heard(), "") << scale;
        MoveTo(Vec2(10, 10 + 11 * scale));
        EXPECT_EQ(Heard(), "a.begin a.drag") << scale;
        Up({10, 10});
        Heard();
    }
}

TEST_F(PointerTest, OverATriggerTheListScrolls) {
    struct Slot : EventTrigger {
        void OnPointerClick(const PointerEvent&) override { events += "slot.click"; }
    };
    Witness& list = Area("list", {0, 0, 200, 200}, PointerListener::Drag | PointerListener::Wheel);
    Add<Image>("slot", {0, 0, 50, 50}, &list.Owner()).Owner().Add<Slot>();
    Tap({20, 20});
    EXPECT_EQ(Heard(), "slot.click");
    Down({20, 20});
    MoveTo({20, 60});
    Up({20, 60});
    Input::FeedWheel(1);
    Frame();
    EXPECT_EQ(Heard(), "list.begin list.drag list.end list.wheel");
}

TEST_F(PointerTest, EventsRiseToTheNearestObjectThatTakesThem) {
    Witness& list = Area("list", {0, 0, 200, 200}, PointerListener::Drag | PointerListener::Drop);
    Witness& row = Area("row", {0, 0, 200, 50}, PointerListener::Down | PointerListener::Click, &list.Owner());
    // Takes nothing, yet it is the foremost graphic at {20, 20}. Its events rise to the row, while
    // pressHit still names the icon.
    Area("icon", {0, 0, 50, 50}, 0, &row.Owner());
    Tap({20, 20});
    EXPECT_EQ(Heard(), "row.down row.up row.click");
    EXPECT_EQ(row.last.pressHit->Name(), "icon");
    // Once the list is dragged, its rows are let go.
    Down({20, 20});
    MoveTo({20, 24});
    EXPECT_EQ(Heard(), "row.down");
    MoveTo({20, 60});
    EXPECT_EQ(Heard(), "row.up list.begin list.drag");
    // Counted from the last position, 60 - 24 = 36; from the press it would be 40.
    EXPECT_EQ(list.last.delta, Vec2(0, 36));
    MoveTo({20, 60});
    EXPECT_EQ(Heard(), "");
    // The release itself moves the finger from 60 back to 20, so one more drag comes first. The
    // drop rises past icon and row, which take none, to the list, and the end comes last.
    Up({20, 20});
    EXPECT_EQ(Heard(), "list.drag list.drop list.end");
}

TEST_F(PointerTest, ACancelledTouchClicksAndDropsNothing) {
    Area("a", {0, 0, 100, 100}, PointerListener::All & ~(PointerListener::Over | PointerListener::Selection));
    Down({10, 10});
    MoveTo({50, 10});
    Heard();
    // The finger is taken away rather than lifted. Up and end must still come, so that the object
    // can close its press and its drag, but click and drop would act on a choice nobody made.
    Input::ReleaseAll();
    Frame();
    EXPECT_EQ(Heard(), "a.up a.end");
    EXPECT_FALSE(Pointers::IsOverUi(0));
}

TEST_F(PointerTest, TheForemostIsHitUnlessItLetsPointersThrough) {
    Area("back", {0, 0, 100, 100});
    Witness& front = Area("front", {0, 0, 100, 100});
    auto& graphic = *front.Owner().Get<Image>();
    NameLayers({"Default", "outui"});
    EXPECT_EQ(Under({50, 50}), "front");
    EXPECT_EQ(Pointers::HitsAt({50, 50}).size(), 2u);
    EXPECT_EQ(Under({150, 50}), "");
    // Tries one way to let pointers through: change takes the front box out of play and back
    // undoes it, with a frame after each. What back leaves undone would spoil the cases that
    // follow.
    auto without = [&](auto&& change, auto&& back) {
        change();
        Frame();
        EXPECT_EQ(Under({50, 50}), "back");
        back();
        Frame();
        EXPECT_EQ(Under({50, 50}), "front");
    };
    without([&] { graphic.raycastTarget = false; }, [&] { graphic.raycastTarget = true; });
    without([&] { graphic.SetEnabled(false); }, [&] { graphic.SetEnabled(true); });
    without([&] { front.Owner().layer = 1; }, [&] { front.Owner().layer = 0; });
    without([&] { graphic.GetRect().SetLocalPosition({0, 0, -100000}); },
            [&] { graphic.GetRect().SetAnchoredPosition3D({0, 0, 0}); });
    auto& group = front.Owner().Add<CanvasGroup>();
    without([&] { group.blocksRaycasts = false; }, [&] { group.blocksRaycasts = true; });
    // Spans 40 by 40, so the point {50, 50} lies outside. As its child, front is clipped there,
    // though its own box reaches to 100.
    SceneObject& window = Element("window", {0, 0, 40, 40});
    window.Add<ClipRect>();
    without([&] { front.GetNode().SetParent(&window.GetNode()); },
            [&] { front.GetNode().SetParent(&screen->GetNode()); });
    // Canvases by their order.
    SceneObject& over = Element("over", {0, 0, 100, 100});
    auto& own = over.Add<Canvas>();
    Area("own", {0, 0, 100, 100}, PointerListener::All, &over);
    own.overrideSorting = true;
    // Puts own behind both boxes of the screen: with front let through, back is hit and not own.
    own.sortingOrder = -1;
    without([&] { graphic.raycastTarget = false; }, [&] { graphic.raycastTarget = true; });
    own.sortingOrder = 1;
    EXPECT_EQ(Under({50, 50}), "own");
    // The nested canvas was given no raycaster of its own, so this one answers for both.
    screen->Get<Raycaster>()->SetEnabled(false);
    EXPECT_EQ(Under({50, 50}), "");
    NameLayers({"Default"});
}

// The reference size makes a unit 2 pixels, so plain at {100, 50, 30, 20} gets the corners {200,
// 100} and {260, 140}. The row is cut by its 40 by 40 list to x 10 to 40 and y 20 to 40, hence
// {20, 40} and {80, 80}. Both canvas modes must give the same pixels.
TEST_F(PointerTest, AreasAreWhatPointersMeetOfEachGraphic) {
    Area("plain", {100, 50, 30, 20});
    SceneObject& list = Element("list", {0, 0, 40, 40});
    list.Add<ClipRect>();
    Area("row", {10, 20, 100, 100}, PointerListener::All, &list);
    // Ends at y 0, just where the list begins, so clipping leaves nothing and it has no area.
    Area("below", {0, -50, 40, 50}, PointerListener::All, &list);
    Add<Image>("picture", {200, 0, 10, 10}).raycastTarget = false;
    screen->Add<CanvasScaler>().referenceResolution = {568, 320};
    auto& camera = SceneObject::Create("camera").Add<Camera>();
    camera.orthographic = true;
    canvas->camera = camera;
    for (Canvas::Mode mode : {Canvas::Mode::Screen, Canvas::Mode::Camera}) {
        canvas->mode = mode;
        Frame();
        std::vector<Vec2> ends;
        for (const engine::Rect& area : Ui::Current().PointerAreas())
            for (Vec2 end : {Vec2(area.x, area.y), Vec2(area.x + area.width, area.y + area.height)})
                ends.push_back(glm::round(end));
        EXPECT_EQ(ends, (std::vector<Vec2>{{200, 100}, {260, 140}, {20, 40}, {80, 80}}));
    }
}

TEST_F(PointerTest, AGraphicMayHaveItsOwnShape) {
    Add<LeftHalf>("half", {0, 0, 100, 100});
    EXPECT_EQ(Under({40, 50}), "half");
    EXPECT_EQ(Under({60, 50}), "");
}

TEST_F(PointerTest, ListenersMayDestroyWhatTheyHearOf) {
    // Destroys its object in the middle of a tap, so the up and the click have nobody left to go
    // to.
    struct Fragile : EventTrigger {
        void OnPointerDown(const PointerEvent&) override { DestroyNow(Owner()); }
    };
    Add<Image>("gone", {0, 0, 50, 50}).Owner().Add<Fragile>();
    Tap({10, 10});
    EXPECT_EQ(Under({10, 10}), "");
    struct Faulty : EventTrigger {
        void OnPointerClick(const PointerEvent&) override { throw std::runtime_error("no fingers, please"); }
    };
    Add<Image>("bad", {0, 0, 50, 50}).Owner().Add<Faulty>();
    Tap({10, 10});
    Tap({10, 10});
    EXPECT_EQ(log.Count({"no fingers, please", "bad"}), 2) << log.All();
}

TEST_F(PointerTest, AMouseEntersByMovingAndTurnsTheWheel) {
    Area("a", {0, 0, 100, 100});
    Input::FeedMouse({50, 50});
    Frame();
    EXPECT_EQ(Heard(), "a.enter");
    Frame();
    Input::FeedWheel(1);
    Frame();
    EXPECT_EQ(Heard(), "a.wheel");
    Input::FeedMouse({500, 50});
    Frame();
    EXPECT_EQ(Heard(), "a.exit");
}

TEST_F(PointerTest, KeysGoToTheSelectedObject) {
    Witness& a = Area("a", {0, 0, 100, 100}, PointerListener::Selection);
    Pointers::Select(&a.Owner());
    Press(Key::Right);
    EXPECT_EQ(Heard(), "a.select a.right");
    a.Owner().SetActive(false);
    Frame();
    EXPECT_EQ(Pointers::Selected(), nullptr);
}

TEST_F(PointerTest, ButtonsCallTheirListenersAndTogglesTurn) {
    struct Door : Component {
        int knocks = 0;
        bool open = false;
        void Knock() { ++knocks; }
        void Turn(bool on) { open = on; }
    };
    auto& door = screen->Add<Door>();
    auto knock = Delegate<void()>::Of<&Door::Knock>(&door);
    auto& button = Add<Image>("button", {0, 0, 100, 50}).Owner().Add<Button>();
    button.onClick.Add(knock);
    // Added twice, called twice: one tap gives 2 knocks. A single Remove later takes out both
    // entries.
    button.onClick.Add(knock);
    Tap({10, 10});
    EXPECT_EQ(door.knocks, 2);
    button.SetEnabled(false);
    Tap({10, 10});
    EXPECT_EQ(door.knocks, 2);
    button.SetEnabled(true);
    button.onClick.Remove(knock);
    Tap({10, 10});
    EXPECT_EQ(door.knocks, 2);

    auto& toggle = Add<Image>("toggle", {0, 100, 50, 50}).Owner().Add<Toggle>();
    // Covers the toggle and lies in front of it. Taps on it must rise to the toggle, or it could
    // not be turned off.
    auto& mark = Add<Image>("mark", {0, 0, 50, 50}, &toggle.Owner());
    toggle.mark = mark;
    toggle.onValueChanged.Add(Delegate<void(bool)>::Of<&Door::Turn>(&door));
    Tap({10, 110});
    EXPECT_TRUE(toggle.IsOn() && door.open && mark.Enabled());
    Tap({10, 110});
    EXPECT_FALSE(toggle.IsOn() || door.open || mark.Enabled());
    // The toggle's listener now points to a component that is gone. The last tap must pass over it
    // without a log line.
    Destroy(door);
    Frame();
    Tap({10, 110});
    EXPECT_EQ(log.lines.size(), 0u) << log.All();
}

TEST_F(PointerTest, ASliderFollowsTheFingerToItsEnds) {
    auto& slider = Add<Image>("slider", {100, 0, 200, 40}).Owner().Add<Slider>();
    auto& knob = Add<Image>("knob", {0, 0, 20, 20}, &slider.Owner());
    slider.knob = knob.GetRect();
    Down({150, 20});
    EXPECT_FLOAT_EQ(slider.Value(), 0.25f);
    MoveTo({200, 20});
    // Beyond the end in x and outside the box in y: a drag that has begun keeps following the
    // finger, and the value stops at 1.
    MoveTo({900, 300});
    EXPECT_EQ(slider.Value(), 1);
    EXPECT_EQ(knob.GetRect().AnchorMin().x, 1);
    MoveTo({0, 20});
    EXPECT_EQ(slider.Value(), 0);
    Up({0, 20});
    // Comparisons with NaN are false, so limits alone may not catch it. The value has to stay a
    // number.
    slider.SetValue(std::nanf(""));
    EXPECT_EQ(slider.Value(), 0);
}

TEST_F(PointerTest, ScriptsListenToo) {
    lua::Environment scripts;
    scripts.OfferTypes();
    auto& button = Add<Image>("button", {0, 0, 100, 50}).Owner().Add<Button>();
    auto& toggle = Add<Image>("toggle", {0, 100, 50, 50}).Owner().Add<Toggle>();
    scripts.Globals().Set("button", Ref<Button>(button));
    scripts.Globals().Set("toggle", Ref<Toggle>(toggle));
    // Setting isOn from the script calls the listener too, which gives the first "true". OnClick
    // has a name because RemoveListener needs the same function again.
    scripts.Run(R"(
        heard = ""
        function OnClick() heard = heard .. "click " end
        button.onClick:AddListener(OnClick)
        toggle.onValueChanged:AddListener(function(on) heard = heard .. tostring(on) .. " " end)
        toggle.isOn = true)",
                "@test", scripts.Globals());
    Tap({10, 10});
    Tap({10, 110});
    scripts.Run("button.onClick:RemoveListener(OnClick)", "@test", scripts.Globals());
    Tap({10, 10});
    EXPECT_EQ(scripts.Globals().Get<std::string>("heard"), "true click false ") << log.All();
}
