/*
 * Turns a finger on the screen into a direction for the player. FrameStep looks for the finger and
 * compares the result with the last frame's state to begin, continue or end a touch. Each
 * continued touch moves thumb and centre and calls the move callback with a direction on the
 * ground; the end raises an event and calls the stop callback. Load must come before any of this,
 * and a change of the screen's size lays the stick out again.
 */
#include "client/ui/input/GamePadMgr.h"

#include <algorithm>

#include "client/actors/MainPlayer.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/core/EventMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/widgets/ScreenHelpers.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/lua/Script.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Pointer.h"

namespace Orvex {

using engine::Touch;
using engine::TouchPhase;
using engine::Vec2;
using engine::Vec3;

namespace {

/// On the line from `from` to `to`, at most that far.
Vec2 Towards(Vec2 from, Vec2 to, float farthest) {
    const float distance = glm::distance(from, to);
    // From (0, 0) to (30, 40) the distance is 50, so with a farthest of 10 the result is (6, 8).
    // Equal points take the other branch, which keeps a zero distance out of the division.
    return distance > farthest ? from + (to - from) * (farthest / distance) : to;
}

bool IsDown(const Touch& touch) { return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled; }

}  // namespace

void GamePadMgr::OnStart() {
    uiLayerMask = engine::LayerMask("UI");
    CoreEntry::gEventMgr()->AddListener(GE_JOYSTICK_STATE, EventFunction::Of<&GamePadMgr::OnJoystickState>(this), true);
}

void GamePadMgr::OnJoystickState(GameEvent, EventParameter* parameter) {
    // An event without a parameter shows the stick, as does a 0.
    IsShow = !parameter || parameter->intParameter == 0;
}

void GamePadMgr::Load() {
    ForgetFinger();
    uiCamera = MainPanelMgr::Instance()->uiCamera();
    isInit = true;
    RestJoystick();
}

void GamePadMgr::Unload() {
    if (isTouching) DoEndTouch();  // else the player would run on
    ForgetFinger();
    isInit = false;
    RestJoystick();
}

// Raises no event and stops nobody; where the player may be running, DoEndTouch has to come first.
void GamePadMgr::ForgetFinger() {
    isTouching = false;
    fingerID = -1;
    stickCenterPos = thumbPos = thumbLastPos = initPos;
}

void GamePadMgr::RestJoystick() {
    screenWidth = engine::Application::ScreenWidth();
    screenHeight = engine::Application::ScreenHeight();
    // These two bound the stick's centre while it is dragged: 640 and 540 on a screen of 1920 by
    // 1080.
    posXMax = screenWidth / 3;
    posYMax = screenHeight / 2;
    // A whole number, so heights of 1080 and 1090 both give 54.
    const int twentieth = screenHeight / 20;
    thumbSize = static_cast<float>(twentieth);
    const ScreenInstance screen = ScreenInstance::Instance();
    thumbMaxOffDistance = screen.SreenDivRealWidth * 55;
    initPos = {screen.SreenDivRealWidth * 100, screen.ScreenDivRealHeight * 130};
    stickCenterPos = thumbPos = thumbLastPos = initPos;
    TellPosition();
}

bool GamePadMgr::IsPositionOverUI(Vec2 pos) {
    return std::ranges::any_of(engine::Pointers::HitsAt(pos),
                               [](const engine::PointerHit& hit) { return hit.object->tag != "UI"; });
}

bool GamePadMgr::IsMoveOverUI() const {
    constexpr float farthest = 1000;
    return uiCamera && engine::Physics::Raycast(uiCamera->ScreenToRay(engine::Input::Pointer()), farthest, uiLayerMask);
}

void GamePadMgr::FrameStep() {
    if (!isInit) return;
    if (!IsShow) {
        // By the time that the stick is on again, the number may be another finger's.
        if (isTouching && !IsFingerDown()) {
            ForgetFinger();
            // Nothing is told while the stick is hidden. The first step after it is shown again
            // reads this and ends the run if the player is still steered.
            m_isLetGo = true;
        }
        return;
    }
    if (screenWidth != engine::Application::ScreenWidth() || screenHeight != engine::Application::ScreenHeight())
        RestJoystick();
    Vec2 touchPos(0);
    // Reads isTouching as the last frame left it, so that may be updated only after the cases
    // below.
    const bool found = IsTouching(touchPos);
    if (isTouching)
        found ? DoProcessTouch(touchPos) : DoEndTouch();
    else if (found)
        DoBeginTouch(touchPos);
    else if (m_isLetGo && IsStillSteered())
        DoEndTouch();
    // Counts for a single step. If a new finger is found in that step, its touch begins and no
    // stop is sent.
    m_isLetGo = false;
    isTouching = found && isInit;  // who heard of it may have closed the panel
    TellPosition();
}

/// A cut-scene takes the stick out of the player's hand.
void GamePadMgr::OnDisabled() {
    if (isTouching) DoEndTouch();
    ForgetFinger();
}

bool GamePadMgr::IsFingerDown() const {
    return std::ranges::any_of(engine::Input::Touches(),
                               [this](const Touch& touch) { return touch.finger == fingerID && IsDown(touch); });
}

bool GamePadMgr::IsTouching(Vec2& touchPos) {
    for (const Touch& touch : engine::Input::Touches()) {
        // A held finger is followed wherever it goes. A new one counts only in the frame in which
        // it touches down, so a finger that slides into the area does not take the stick.
        const bool isIt = isTouching ? touch.finger == fingerID && IsDown(touch)
                                     : touch.phase == TouchPhase::Began && IsPositinInTouchArea(touch.position) &&
                                           !IsPositionOverUI(touch.position);
        if (!isIt) continue;
        fingerID = touch.finger;
        touchPos = touch.position;
        return true;
    }
    return false;
}

void GamePadMgr::DoBeginTouch(Vec2 touchPos) {
    // Raised even when there is no player; just the placing of the stick depends on one.
    Raise(GE_JOYSTICK_DOWN);
    if (!MainPlayer()) return;
    // Room for the thumb at its farthest, so the stick stays whole on the screen. With 55 and 54
    // the margin is 109: a touch at (40, 300) puts the centre at (109, 300) and the thumb at (54,
    // 300).
    const float margin = thumbMaxOffDistance + thumbSize;
    stickCenterPos.x = std::max(touchPos.x, margin);
    stickCenterPos.y = std::min(std::max(touchPos.y, margin), static_cast<float>(screenHeight) - margin);
    thumbPos = thumbLastPos = Towards(stickCenterPos, touchPos, thumbMaxOffDistance);
}

void GamePadMgr::DoProcessTouch(Vec2 touchPos) {
    const float margin = thumbMaxOffDistance + thumbSize;
    // The thumb follows the finger at a limited speed, from where it was in the last frame.
    thumbPos = Towards(thumbLastPos, touchPos, engine::World::Current().time.delta * thumbMaxMoveSpeed);
    // Beyond its reach the thumb drags the centre along: at a distance of 70 with a reach of 55,
    // the centre moves 15 towards it.
    const float excess = glm::distance(thumbPos, stickCenterPos) - thumbMaxOffDistance;
    if (excess > 0) stickCenterPos = Towards(stickCenterPos, thumbPos, excess);
    // On a narrow screen the right and upper bounds count.
    const Vec2 most = Vec2(posXMax, posYMax) - margin;
    stickCenterPos = glm::min(glm::max(stickCenterPos, Vec2(margin)), most);
    // Needed again because the bounds may just have moved the centre away from the thumb.
    thumbPos = thumbLastPos = Towards(stickCenterPos, thumbPos, thumbMaxOffDistance);
    UpdateMove();
}

bool GamePadMgr::IsStillSteered() {
    const CPlayerObject* player = MainPlayer();
    const auto* move = player ? dynamic_cast<MainPlayerMove*>(player->m_move.Get()) : nullptr;
    return move && move->IsSteered();
}

void GamePadMgr::UpdateMove() {
    const Vec2 push = thumbPos - stickCenterPos;
    // Too small a push gives no direction, and normalizing it could divide by zero. The move
    // callback is not called then.
    if (glm::length(push) < 0.01f) return;
    CPlayerObject* player = MainPlayer();
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!player || !camera) return;
    // Steering by hand ends automatic movement.
    player->m_bAutoMove = false;
    Vec3 ahead = camera->GetNode().Forward();
    // Keeps the direction level, however far the camera is tilted.
    ahead.y = 0;
    if (ahead == Vec3(0)) return;  // it looks straight down
    ahead = engine::Normalized(ahead);
    // Up crossed with ahead: for an ahead of (0, 0, 1) this is (1, 0, 0).
    const Vec3 right = glm::cross(Vec3(0, 1, 0), ahead);
    // The length of the push is lost here; only its direction reaches the callback.
    moveCallback(engine::Normalized(ahead * push.y + right * push.x));
}

void GamePadMgr::DoEndTouch() {
    // isTouching is left alone: FrameStep sets it afterwards, and the other callers go on to
    // ForgetFinger.
    fingerID = -1;
    Raise(GE_JOYSTICK_UP);
    stickCenterPos = thumbPos = thumbLastPos = initPos;
    stopCallback();
}

void GamePadMgr::Describe(engine::TypeBuilder<GamePadMgr>& type) {
    type.Property<&GamePadMgr::IsShow>()
        .Method<&GamePadMgr::IsTouch>()
        .Method<&GamePadMgr::SetMoveCallbackFunc>()
        .Method<&GamePadMgr::SetStopCallbackFunc>()
        .Method<&GamePadMgr::SetPositionUpdateCallback>()
        .Method<&GamePadMgr::Load>()
        .Method<&GamePadMgr::Unload>()
        .Method<&GamePadMgr::RestJoystick>();
}

}  // namespace Orvex
