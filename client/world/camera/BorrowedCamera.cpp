/*
 * Moves the main camera directly for shakes and zooms while the follow camera holds its own step
 * back. Taking sets a flag on the current camera mode, each move asks that mode for its place
 * again, and giving back clears the flag.
 */
#include "client/core/CoreEntry.h"
#include "client/world/camera/CameraMgr.h"
#include "client/world/camera/ICameraBase.h"

namespace Orvex {

bool BorrowedCamera::TakeForShake(bool onlyWhenCalm) {
    ICameraBase* camera = CoreEntry::gCameraMgr()->Mode<ICameraBase>();
    if (!camera || camera->IsDisableCameraShake() || (onlyWhenCalm && camera->m_cameraShake)) return false;
    return Take(camera, &ICameraBase::m_cameraShake);
}

bool BorrowedCamera::TakeForZoom() {
    return Take(CoreEntry::gCameraMgr()->Mode<ICameraBase>(), &ICameraBase::m_cameraZoom);
}

bool BorrowedCamera::Take(ICameraBase* camera, bool ICameraBase::* flag) {
    // An earlier loan ends first, even when there is no camera to take, so that no flag stays set
    // on a mode that is no longer held.
    GiveBack();
    if (!camera) return false;
    m_camera = camera;
    m_flag = flag;
    camera->*flag = true;
    return true;
}

engine::Node* BorrowedCamera::Place() {
    ICameraBase* camera = m_camera.Get();
    // The mode places itself anew before each offset, so offsets on a follow camera don't add up.
    return camera && camera->*m_flag ? &camera->UpdateMainCameraTransform() : nullptr;
}

void BorrowedCamera::Shake(float up) {
    if (engine::Node* node = Place()) node->SetPosition(node->Position() + engine::upAxis * up);
}

void BorrowedCamera::Zoom(float way) {
    if (engine::Node* node = Place()) node->SetPosition(node->Position() + node->Forward() * way);
}

void BorrowedCamera::GiveBack() {
    if (ICameraBase* camera = m_camera.Get()) camera->*m_flag = false;
    m_camera = nullptr;
}

}  // namespace Orvex
