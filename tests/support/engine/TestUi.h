/*
 * Sets up a screen element with a canvas, places elements on it by plain rectangles, and feeds
 * touches, text and keys. Each input is fed first and followed by a frame, in which the interface
 * can respond to it, so a test may check the result right after the call.
 */
#pragma once

#include "engine/core/SceneObject.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Ui.h"
#include "tests/support/engine/TestWorld.h"

/// A world with a canvas on a screen of 1136 x 640 pixels, one unit each, and a finger to touch it with.
class TestUi : public TestWorld {
public:
    TestUi() {
        engine::RegisterUiTypes();
        screen = engine::SceneObject::CreateElement("Screen");
        screen->Add<engine::Raycaster>();
        canvas = screen->Add<engine::Canvas>();
    }

    /// An element by its rectangle, counted from the parent's lower left corner.
    engine::SceneObject& Element(std::string name, engine::Rect box, engine::SceneObject* parent = nullptr) {
        auto& made = engine::SceneObject::CreateElement(std::move(name), &(parent ? *parent : *screen).GetNode());
        engine::RectNode& rect = *made.GetRect();
        // With both anchors on one point the parent's size adds nothing, so the size delta is the
        // size itself. With the pivot in the corner too, x 100 and width 200 reach from 100 to
        // 300.
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({0, 0});
        rect.SetPivot({0, 0});
        rect.SetSizeDelta({box.width, box.height});
        rect.SetAnchoredPosition({box.x, box.y});
        return made;
    }
    template <class T>
    T& Add(std::string name, engine::Rect box, engine::SceneObject* parent = nullptr) {
        return Element(std::move(name), box, parent).Add<T>();
    }

    // Each is one frame.
    void Down(engine::Vec2 at) { Touch(engine::TouchPhase::Began, at); }
    void MoveTo(engine::Vec2 at) { Touch(engine::TouchPhase::Moved, at); }
    void Up(engine::Vec2 at) { Touch(engine::TouchPhase::Ended, at); }
    // Takes two frames, one for each half of the touch.
    void Tap(engine::Vec2 at) {
        Down(at);
        Up(at);
    }
    void Type(std::string_view text) {
        engine::Input::FeedText(text);
        Frame();
    }
    void Press(engine::Key key) {
        engine::Input::FeedKey(key, true);
        Frame();
        engine::Input::FeedKey(key, false);
        Frame();
    }

    engine::Ref<engine::SceneObject> screen;
    engine::Ref<engine::Canvas> canvas;

private:
    void Touch(engine::TouchPhase phase, engine::Vec2 at) {
        // The same finger number each time joins Down, MoveTo and Up into one touch.
        engine::Input::FeedTouch(7, phase, at);
        Frame();
    }
};
