/*
 * Turns presses and touches on its part of the screen into taps, turns and zooms. Pointer events
 * record which fingers came down here and whether a press may still be a tap. Each frame the raw
 * touches are filtered down to those fingers, and what is left decides between turning and
 * zooming. Both act on the follow camera alone, within what FreeCameraMgr allows.
 */
#include "client/world/camera/CameraControl.h"

#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"

namespace Orvex {

using engine::Touch;
using engine::TouchPhase;

namespace {

/// It steers the player, and is nothing to the view.
bool HoldsStick(int finger) {
    auto stick = CoreEntry::gJoystickMgr();
    return stick && finger == stick->FingerID();
}

}  // namespace

void CameraControl::OnPointDown(const engine::PointerEvent& data) {
    m_CheckClick = true;
    m_TouchPosition = data.position;
    m_tapFinger = data.finger;
    m_OldDistance = 0;
    m_fingers.push_back(data.finger);
}

void CameraControl::OnDrag(const engine::PointerEvent& data) {
    if (data.finger == m_tapFinger && glm::distance(m_TouchPosition, data.position) >= CancelClickDistance)
        m_CheckClick = false;
}

void CameraControl::OnPointUp(const engine::PointerEvent& data) {
    // The flag is cleared as it is read, so one press gives one click at most, even if the
    // joystick test then refuses it.
    if (data.finger == m_tapFinger && std::exchange(m_CheckClick, false) && !HoldsStick(data.finger))
        Click(data.position.x, data.position.y);
    std::erase(m_fingers, data.finger);
}

void CameraControl::Click(float, float) { Raise(GE_TOUCH_CLICK_OUT_UI, EventParameter::Get()); }

void CameraControl::FrameStep() {
    if (m_fingers.empty()) return;
    if (HoldsStick(m_tapFinger)) m_CheckClick = false;
    std::vector<Touch> touches = engine::Input::Touches();
    std::erase_if(touches, [this](const Touch& touch) {
        // With one finger on the stick and another dragging here, one touch is left, and it turns
        // the view instead of zooming.
        return std::ranges::count(m_fingers, touch.finger) == 0 || HoldsStick(touch.finger);
    });
    if (touches.size() == 2) {
        m_CheckClick = false;
        return TwoTouches(touches[0], touches[1]);
    }
    if (touches.size() == 1) OneTouch(touches[0]);
    // Without exactly two touches the distance is forgotten, so the next pair starts its own
    // measure and the view doesn't jump.
    m_OldDistance = 0;
}

void CameraControl::OneTouch(const Touch& touch) {
    if (touch.phase == TouchPhase::Began) {
        m_CheckClick = true;
        m_TouchPosition = touch.position;
    } else if (touch.phase == TouchPhase::Moved && m_turns) {
        Rotate(touch.delta.x, touch.delta.y);
    }
    // The move that ends the tap turns nothing yet.
    m_turns = !m_CheckClick;
}

void CameraControl::TwoTouches(const Touch& first, const Touch& second) {
    float distance = glm::distance(first.position, second.position);
    // Fingers that move together zoom nothing.
    if (m_OldDistance > 0) {
        if (engine::Angle(first.delta, second.delta) < 90) return;
        Scale(distance - m_OldDistance);
    }
    m_OldDistance = distance;
}

void CameraControl::Rotate(float dx, float dy) {
    auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>();
    // Mostly vertical drags turn nothing. A drag of 40 pixels to the right adds 10 degrees.
    if (camera && std::abs(dx) > std::abs(dy) && FreeCameraMgr::Instance().IsHorizontalOn)
        camera->m_rotationAngle += RotateRatio * dx;
}

void CameraControl::Scale(float d) {
    auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>();
    auto& free = FreeCameraMgr::Instance();
    // std::clamp needs a lower bound that isn't above the upper one, so such a range stops here.
    if (!camera || !free.IsScaleOn || free.MinDistance < 0 || free.MaxDistance < free.MinDistance) return;
    // Fingers that part bring the camera nearer: 100 pixels take 5 off the distance.
    camera->m_distance = std::clamp(camera->m_distance - ScaleRatio * d, free.MinDistance, free.MaxDistance);
}

void CameraControl::Describe(engine::TypeBuilder<CameraControl>& type) {
    type.Method<&CameraControl::Click>().Method<&CameraControl::Rotate>().Method<&CameraControl::Scale>();
}

}  // namespace Orvex
