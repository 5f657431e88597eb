/*
 * Reads the keys once per call and turns them into walking and camera movement.
 * UpdateMainPlayerPos steers the player as seen from the main camera. UpdateCameraControl finds
 * the follow camera and runs the updates for turning, distance and focus, which work on it through
 * m_CF. Camera movement is scaled by the frame's time, so it doesn't hang on the frame rate;
 * speeds changed by single presses aren't scaled.
 */
#include <algorithm>

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/camera/CameraFollow.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/input/Input.h"

/// The keys by which a desktop's player walks, and the camera is tried out.
namespace Orvex {

using engine::Key;
using engine::Vec3;

namespace {

/// 1, -1, or 0 with neither or both.
float Held(Key plus, Key minus) {
    return static_cast<float>(engine::Input::KeyHeld(plus)) - static_cast<float>(engine::Input::KeyHeld(minus));
}
float Pressed(Key plus, Key minus) {
    return static_cast<float>(engine::Input::KeyDown(plus)) - static_cast<float>(engine::Input::KeyDown(minus));
}
float FrameTime() { return engine::World::Current().time.delta; }

}  // namespace

void MainPanelMgr::UpdateMainPlayerPos() {
    CPlayerObject* player = MainPlayer();
    engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!player || !camera) return;
    const engine::Node& eye = camera->GetNode();
    Vec3 way = eye.Forward() * Held(Key::W, Key::S) + eye.Right() * Held(Key::D, Key::A);
    // A tilted camera's forward also points at the ground; Normalized below makes up for the
    // length lost here, and for two keys at once.
    way.y = 0;
    if (!IsShow("UIMain")) way = Vec3(0);  // behind another panel nobody walks
    // The last call's state is kept, so PlayerStopMove comes once, when walking by keys ends, and
    // leaves alone a movement begun elsewhere.
    const bool walked = std::exchange(m_walks, way != Vec3(0));
    if (m_walks) {
        AutoFightAIMgr::Stop();
        player->PlayerMoveToDir(engine::Normalized(way));
    } else if (walked) {
        player->PlayerStopMove();
    }
}

void MainPanelMgr::UpdateCameraControl() {
    if (!m_CF) m_CF = CoreEntry::gCameraMgr()->Mode<CameraFollow>();
    if (!m_CF) return;
    UpdateCameraRotate();
    UpdateCameraFarNear();
    UpdateCameraFocus();
}

void MainPanelMgr::UpdateCameraRotate() {
    if (!m_CF) return;
    if (engine::Input::KeyDown(Key::Delete)) m_Rotate = !m_Rotate;
    if (!m_Rotate) return;
    m_RotateSpeed += Held(Key::PageUp, Key::PageDown) * RotateSpeedDelta * FrameTime();
    m_RotateSpeed = std::clamp(m_RotateSpeed, -180.0f, 180.0f);
    // The turn goes on after the keys are released: a speed of 90 adds 45 in half a second.
    m_CF->m_rotationAngle += m_RotateSpeed * FrameTime();
}

void MainPanelMgr::UpdateCameraFarNear() {
    if (!m_CF) return;
    if (const float away = Held(Key::End, Key::Home); away != 0) {
        // m_RotateSpeed is kept, so Delete resumes the turn at the old speed.
        m_Rotate = false;
        m_CF->m_distance = std::clamp(m_CF->m_distance + away * m_FarNearSpeed * FrameTime(), 2.0f, 50.0f);
    }
    m_FarNearSpeed += Pressed(Key::KeypadMultiply, Key::KeypadMinus) * FarNearSpeedDelta;
    m_FarNearSpeed = std::clamp(m_FarNearSpeed, 1.0f, 40.0f);
}

void MainPanelMgr::UpdateCameraFocus() {
    CPlayerObject* player = MainPlayer();
    if (!m_CF || !player) return;
    if (engine::Input::KeyDown(Key::Keypad5)) m_CF->m_target = m_CF->m_target ? nullptr : &player->GetNode();
    // The keys below move the camera just while it has no target.
    if (m_CF->m_target) return;
    const engine::Node& eye = m_CF->GetNode();
    const Vec3 way = eye.Up() * Held(Key::Keypad8, Key::Keypad2) + eye.Right() * Held(Key::Keypad6, Key::Keypad4) +
                     eye.Forward() * Held(Key::Keypad3, Key::Keypad1);
    m_CF->mLastCameraPosition += way * m_FocusMoveSpeed * FrameTime();
    m_FocusMoveSpeed += Pressed(Key::Keypad7, Key::Keypad9) * FocusMoveSpeedDelta;
    m_FocusMoveSpeed = std::clamp(m_FocusMoveSpeed, 1.0f, 40.0f);
}

}  // namespace Orvex
