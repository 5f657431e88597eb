/*
 * Feeds touches, mouse, buttons and keys into the input state and checks what a frame gets to see
 * of them. Queries made right after feeding tell of the frame to come, and running that frame
 * clears its changes. Touches are therefore noted by a step inside the frame, where each finger
 * shows one phase at a time and further phases wait for later frames.
 */
#include "engine/input/Input.h"

#include <gtest/gtest.h>

#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

/// Notes the touches as each frame's steps see them: "0b 1m ..." by finger and first letter of the phase.
class InputTest : public testing::Test, public TestWorld {
protected:
    InputTest() {
        world.AddStep(Stage::Drawing, "look", [this](float) {
            seen.clear();
            // The letters are picked by the phase's number, so they have to stay in the order of
            // TouchPhase.
            for (const Touch& touch : Input::Touches())
                seen += std::to_string(touch.finger) + "bmrec"[static_cast<size_t>(touch.phase)] + " ";
        });
    }
    std::string Next() {
        Frame();
        return seen;
    }
    std::string seen;
};

}  // namespace

TEST_F(InputTest, TouchesKeepTheirOrderAndNumbers) {
    Input::FeedTouch(700, TouchPhase::Began, {10, 20});
    Input::FeedTouch(300, TouchPhase::Began, {30, 40});
    EXPECT_EQ(Next(), "0b 1b ");
    Input::FeedTouch(300, TouchPhase::Moved, {35, 40});
    Input::FeedTouch(300, TouchPhase::Moved, {36, 42});
    // Moves within one frame add up: from (30, 40) by way of (35, 40) to (36, 42) is (6, 2).
    EXPECT_EQ(Input::Touches()[1].delta, Vec2(6, 2));
    EXPECT_EQ(Next(), "0r 1m ");
    Input::FeedTouch(700, TouchPhase::Ended, {10, 20});
    EXPECT_EQ(Next(), "0e 1r ");
    EXPECT_EQ(Next(), "1r ");
    // The new touch takes number 0, free since 700 ended, but stands behind the older touch:
    // numbers are reused, and the order is that of beginning.
    Input::FeedTouch(900, TouchPhase::Began, {0, 0});
    EXPECT_EQ(Next(), "1r 0b ");
}

TEST_F(InputTest, ATapWithinOneFrameStillBeginsAndEnds) {
    // Six events arrive before the first frame. They are spread over four, begin and end in turn,
    // and the moves get no frame of their own.
    for (int tap = 0; tap < 2; ++tap) {
        Input::FeedTouch(1, TouchPhase::Began, {5, 5});
        Input::FeedTouch(1, TouchPhase::Moved, {6, 5});
        Input::FeedTouch(1, TouchPhase::Ended, {7, 5});
    }
    std::string frames;
    for (int i = 0; i < 5; ++i) frames += Next() + "| ";
    EXPECT_EQ(frames, "0b | 0e | 0b | 0e | | ");
}

TEST_F(InputTest, ALostEndDoesNotBlockTheFinger) {
    Input::FeedTouch(1, TouchPhase::Began, {5, 5});
    Next();
    Next();
    // The finger begins again without having ended. The old touch is ended first, and the new one
    // begins a frame later.
    Input::FeedTouch(1, TouchPhase::Began, {50, 50});
    EXPECT_EQ(Next(), "0e ");
    EXPECT_EQ(Next(), "0b ");
    EXPECT_EQ(Next(), "0r ");
}

TEST_F(InputTest, TheMouseIsTheFirstTouchAndTheFirstTouchIsThePointer) {
    Input::FeedMouse({100, 50});
    EXPECT_TRUE(Input::Touches().empty());
    Input::FeedButton(0, true);
    EXPECT_TRUE(Input::ButtonDown(0));
    EXPECT_EQ(Next(), "0b ");
    Input::FeedMouse({110, 50});
    EXPECT_EQ(Next(), "0m ");
    EXPECT_TRUE(Input::ButtonHeld(0));
    Input::FeedButton(0, false);
    EXPECT_TRUE(Input::ButtonUp(0));
    EXPECT_EQ(Next(), "0e ");
    // Lets the ended mouse touch go, so that the finger fed next is the first touch and thus the
    // pointer.
    Next();
    Input::FeedTouch(4, TouchPhase::Began, {7, 8});
    EXPECT_EQ(Input::Pointer(), Vec2(7, 8));
    EXPECT_TRUE(Input::ButtonDown(0));
    EXPECT_FALSE(Input::ButtonDown(1));
}

TEST_F(InputTest, KeysTellChangesOfThisFrameOnly) {
    Input::FeedKey(Key::Escape, true);
    Input::FeedKey(Key::W, true);
    Input::FeedKey(Key::W, false);
    // Escape and Back are the same key to those who ask.
    EXPECT_TRUE(Input::KeyDown(Key::Back));
    // Pressed and released between two frames, a key tells both changes though it isn't held, so a
    // quick press isn't lost.
    EXPECT_TRUE(Input::KeyDown(Key::W) && Input::KeyUp(Key::W) && !Input::KeyHeld(Key::W));
    Frame();
    EXPECT_TRUE(Input::KeyHeld(Key::Back) && !Input::KeyDown(Key::Back));
    EXPECT_FALSE(Input::KeyUp(Key::W));
    Input::FeedKey(Key::Escape, true);  // the keyboard repeats it
    EXPECT_TRUE(Input::KeyTyped(Key::Back) && !Input::KeyDown(Key::Back));
}

TEST_F(InputTest, LosingTheWindowReleasesAll) {
    Input::FeedKey(Key::D, true);
    Input::FeedButton(1, true);
    Input::FeedTouch(1, TouchPhase::Began, {5, 5});
    Frame();
    // Keys and buttons are up at once. The touch is cancelled, not ended, so it can be told from a
    // tap, and it is gone a frame later.
    Input::ReleaseAll();
    EXPECT_FALSE(Input::KeyHeld(Key::D) || Input::ButtonHeld(1));
    EXPECT_EQ(Next(), "0c ");
    EXPECT_EQ(Next(), "");
}
