/*
 * Tests the stick that steers the player and how it shares the screen with taps and turns of the
 * view. Fingers are fed into the input by number, with a frame after each step, and the tests look
 * at the way the player has come, at the parts the panel shows and at what the stick says of being
 * held. Once a finger has taken the stick, it alone steers until it goes up or the stick is taken
 * away. Several tests leave a finger down on purpose, to see what the stick remembers of it.
 */
#include <gtest/gtest.h>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/ui/input/UIGamePad.h"
#include "client/world/camera/CameraControl.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Tree.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/client/ui/OpenField.h"

using namespace Orvex;
using engine::SceneObject;
using engine::TouchPhase;
using engine::Vec2;
using engine::Vec3;

namespace {

/// The player on an open field, seen from the south, with the stick switched on and the area for taps and turns under
/// all of the screen.
class SteeringTest : public testing::Test, public OpenField {
protected:
    SteeringTest() {
        // The camera looks along z and 30 degrees down, so up on the stick means a greater z and
        // right a greater x.
        eye.GetNode().SetPosition({20, 6, 10});
        eye.GetNode().SetLocalEuler({30, 0, 0});
        SceneObject& screen = SceneObject::CreateElement("screen");
        screen.Add<engine::Canvas>();
        screen.Add<engine::Raycaster>();
        // Lies over the whole screen and takes the touches that the stick leaves, so that
        // CameraControl can make taps and turns of them.
        view = Cover("view", {0, 0, 1136, 640}, screen);
        view->tag = "UI";
        view->Add<CameraControl>();
        canvas = screen;

        player->setMainPlayer(true);
        panel = engine::Instantiate(engine::Resources::Current().Load<engine::Template>("UI/Prefabs/UIGamePad")->Root())
                    .Get<UIGamePad>();
        stick = CoreEntry::gJoystickMgr();
        panel->Show();
        Frame();
    }

    static SceneObject& Cover(const char* name, engine::Rect box, SceneObject& parent) {
        SceneObject& cover = SceneObject::CreateElement(name, &parent.GetNode());
        engine::RectNode& rect = *cover.GetRect();
        // Anchors and pivot in the lower left corner make the box count in screen points.
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({0, 0});
        rect.SetPivot({0, 0});
        rect.SetSizeDelta({box.width, box.height});
        rect.SetAnchoredPosition({box.x, box.y});
        // The image gives the raycaster something to hit; without it a touch would go through the
        // cover.
        cover.Add<engine::Image>();
        return cover;
    }
    void Touch(int finger, TouchPhase phase, Vec2 at) {
        engine::Input::FeedTouch(finger, phase, at);
        Frame();
    }
    /// How far the player has come meanwhile.
    Vec3 WayIn(float seconds) {
        const Vec3 before = player->GetPosition();
        Pass(seconds);
        return player->GetPosition() - before;
    }
    bool Shows(const char* part) { return panel->GetNode().FindChild(part)->Owner().IsActive(); }

    engine::Ref<SceneObject> canvas, view;
    engine::Ref<UIGamePad> panel;
    engine::Ref<GamePadMgr> stick;
    // Listens from the fixture on, so the first test can ask for exactly one down and one up in
    // the whole walk.
    Recorder& heard = Recorder::Of({GE_JOYSTICK_DOWN, GE_JOYSTICK_UP});
};

}  // namespace

TEST_F(SteeringTest, ThePlayerWalksWhereTheStickPointsUntilTheFingerGoesUp) {
    // Switched on so that the touch on the stick can be seen to end it.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    EXPECT_TRUE(Shows("Static") && !Shows("Thumb"));
    Touch(1, TouchPhase::Began, {150, 150});
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_TRUE(!Shows("Static") && Shows("Thumb"));
    Touch(1, TouchPhase::Moved, {150, 200});
    const Vec3 ahead = WayIn(1);
    EXPECT_GT(ahead.z, 1) << "away from the camera";
    EXPECT_NEAR(ahead.x, 0, 0.5f);

    // Another finger neither takes the stick over nor ends it.
    Touch(2, TouchPhase::Began, {200, 100});
    // The second finger is down within the stick's area, yet the player has to follow finger 1 to
    // the right.
    Touch(1, TouchPhase::Moved, {210, 150});
    Touch(2, TouchPhase::Ended, {200, 100});
    EXPECT_GT(WayIn(1).x, 1);
    EXPECT_TRUE(stick->IsTouch());

    Touch(1, TouchPhase::Ended, {210, 150});
    EXPECT_TRUE(Shows("Static") && !Shows("Thumb"));
    // Gives the player time to halt before the standstill is measured.
    Pass(0.2f);
    EXPECT_LT(glm::length(WayIn(0.5f)), 0.01f);
    EXPECT_EQ(heard.Take(), (std::vector<Recorder::Note>{{GE_JOYSTICK_DOWN, 0}, {GE_JOYSTICK_UP, 0}}));
}

TEST_F(SteeringTest, OnlyAFingerThatComesDownInItsOwnPlaceTakesTheStick) {
    SceneObject& button = Cover("button", {100, 100, 60, 60}, *canvas);
    struct Case {
        const char* what;
        Vec2 from, to;
        bool takes;
    };
    // On 1136 x 640 the area is the left third and the lower half, x up to 378.67 and y up to 320.
    // So {378, 320} is just inside, x 500 and y 400 are outside, and {120, 120} is inside but
    // under the button, which spans 100 to 160.
    for (const Case& c : std::initializer_list<Case>{
             {"in the corner", {0, 0}, {10, 10}, true},
             {"at the edge of its area", {378, 320}, {300, 300}, true},
             {"it slides in from the right", {500, 150}, {150, 50}, false},
             {"from above", {150, 400}, {150, 50}, false},
             {"over a button", {120, 120}, {50, 50}, false},
         }) {
        Touch(1, TouchPhase::Began, c.from);
        Touch(1, TouchPhase::Moved, c.to);
        EXPECT_EQ(stick->IsTouch(), c.takes) << c.what;
        Touch(1, TouchPhase::Ended, c.to);
        EXPECT_FALSE(stick->IsTouch()) << c.what;
    }
    // The same point now takes the stick, so it was the button and not the place that kept it from
    // doing so.
    button.SetActive(false);
    Touch(1, TouchPhase::Began, {120, 120});
    EXPECT_TRUE(stick->IsTouch());
}

TEST_F(SteeringTest, WhatHappensWhileTheStickIsOffIsForgotten) {
    // Ends with finger 1 still down, so that the caller can lift it at the moment it needs.
    auto steer = [&] {
        Touch(1, TouchPhase::Began, {150, 150});
        Touch(1, TouchPhase::Moved, {150, 200});
        EXPECT_TRUE(stick->IsTouch());
    };
    // The touch begins at x 900, outside the stick's area, so the stick can follow it only if it
    // still remembers finger 1 from before.
    auto isFollowed = [&] {
        // The next finger has the number of the last.
        Touch(1, TouchPhase::Began, {900, 300});
        Touch(1, TouchPhase::Moved, {950, 300});
        const bool isTaken = stick->IsTouch();
        Touch(1, TouchPhase::Ended, {950, 300});
        return isTaken;
    };
    // The event says whether the stick is off: 1 switches it off, 0 on again.
    auto turn = [](int off) { Raise(GE_JOYSTICK_STATE, EventParameter::Get(off)); };

    steer();
    turn(1);
    Touch(1, TouchPhase::Moved, {150, 210});
    turn(0);
    Frame();
    EXPECT_TRUE(stick->IsTouch()) << "the finger never left it";
    turn(1);
    // The finger goes up while the stick is off. Once on again, the stick has to find out by
    // itself that nobody holds it.
    Touch(1, TouchPhase::Ended, {150, 210});
    Frame();
    turn(0);
    EXPECT_TRUE(Shows("Static")) << "nobody holds it";
    Pass(0.2f);
    EXPECT_LT(glm::length(WayIn(0.5f)), 0.01f) << "nor does the player go on";
    EXPECT_FALSE(isFollowed());

    // As a cut-scene does it.
    steer();
    stick->SetEnabled(false);
    Pass(0.2f);
    EXPECT_LT(glm::length(WayIn(0.5f)), 0.01f) << "the player stands";
    Touch(1, TouchPhase::Ended, {150, 200});
    stick->SetEnabled(true);
    EXPECT_FALSE(isFollowed());

    // As a panel does that takes its place.
    steer();
    // The finger is still down when the stick is unloaded, and the player has to stop all the
    // same.
    stick->Unload();
    Pass(0.2f);
    EXPECT_LT(glm::length(WayIn(0.5f)), 0.01f);
}

TEST_F(SteeringTest, TheFingerOnTheStickIsNoTapAndTurnsNothing) {
    auto& follow = eye.Add<CameraFollow>();
    follow.m_target = player->GetNode();
    FreeCameraMgr::Instance().IsHorizontalOn = true;
    Recorder& acts = Recorder::Of({GE_CC_MyTakeAction});
    Frame();
    // Compared for exact equality below, since the finger on the stick may not turn the view even
    // a little.
    const float angle = follow.m_rotationAngle;

    Touch(1, TouchPhase::Began, {150, 150});
    for (float x = 150; x < 300; x += 10) Touch(1, TouchPhase::Moved, {x, 150});
    EXPECT_EQ(follow.m_rotationAngle, angle);
    // The other hand turns the view meanwhile, and chooses whom to fight.
    Touch(2, TouchPhase::Began, {900, 300});
    for (float x = 900; x < 1000; x += 10) Touch(2, TouchPhase::Moved, {x, 300});
    EXPECT_GT(follow.m_rotationAngle, angle);
    Touch(2, TouchPhase::Ended, {1000, 300});
    EXPECT_EQ(acts.Count(), 0);
    CMonsterObject& wolf = Monster(7, player->GetPosition() + Vec3(3, 0, 3));
    wolf.Owner().tag = "monster";
    wolf.Owner().Add<engine::BoxCollider>().SetCenter({0, 0.5f, 0});
    // Worked out only after the view has turned, since the wolf's place on the screen depends on
    // it.
    const Vec2 onWolf(camera->WorldToScreen(wolf.GetPosition() + Vec3(0, 0.5f, 0)));
    Touch(2, TouchPhase::Began, onWolf);
    // Finger 1 moves between the press and the release of finger 2. The tap on the wolf counts
    // only if the two are kept apart.
    Touch(1, TouchPhase::Moved, {300, 200});
    Touch(2, TouchPhase::Ended, onWolf);
    EXPECT_EQ(player->m_SelectTargetObject, &wolf);
    EXPECT_TRUE(stick->IsTouch());
    // Drops what the tap on the wolf has left, so the last count speaks of the stick alone.
    acts.Take();

    Touch(1, TouchPhase::Ended, {300, 200});
    // Down and up at one point would be a tap elsewhere; on the stick it may set nothing off.
    Touch(1, TouchPhase::Began, {150, 150});
    Touch(1, TouchPhase::Ended, {150, 150});
    Pass(0.1f);
    EXPECT_EQ(acts.Count(), 0);
}

TEST_F(SteeringTest, ANewWindowSizeGivesNewBounds) {
    engine::Application::ReportScreen(1920, 1080);
    Frame();
    // 1920 / 3 = 640 and 1080 / 2 = 540, so the first point is on the edge and the second just
    // past it. With the bounds of the old window both would be outside.
    EXPECT_TRUE(stick->IsPositinInTouchArea({640, 540}));
    EXPECT_FALSE(stick->IsPositinInTouchArea({641, 540}));
}
