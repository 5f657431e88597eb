/*
 * Exchanges the component that drives the main camera, one mode for another on the same object.
 * Each swap destroys the old mode, switches the picture on again and makes sure that the new mode
 * is there, which is also the result. Going back to the follow camera tries each boss mode in turn
 * and then restores the view stored for the map.
 */
#include "client/core/EventMgr.h"
#include "client/world/camera/BossCameras.h"
#include "client/world/camera/CameraControl.h"
#include "engine/core/Describe.h"
#include "engine/render/Camera.h"

namespace Orvex {

using engine::SceneObject;
using engine::Vec3;

namespace {

/// Null without a main camera. The old mode must not place the camera once more.
template <class Old, class New>
New* Swap() {
    SceneObject* camera = engine::World::Current().FindWithTag("MainCamera");
    if (!camera) return nullptr;
    if (auto* old = camera->Get<Old>()) engine::DestroyNow(*old);
    // Only the follow camera hears when the panel closes for which it was switched off.
    if (auto* view = camera->Get<engine::Camera>()) view->SetEnabled(true);
    // A mode that is already there is kept, so BackToFollow can swap three times and still end
    // with one CameraFollow.
    return &camera->GetOrAdd<New>();
}

}  // namespace

bool CameraBossProcess::FollowToRotate() { return Swap<CameraFollow, CameraRotate>(); }
bool CameraBossProcess::FollowToFocus() { return Swap<CameraFollow, CameraFocus>(); }
bool CameraBossProcess::RotateToFocus() { return Swap<CameraRotate, CameraFocus>(); }
bool CameraBossProcess::FocusToFollow() { return Swap<CameraFocus, CameraFollow>(); }

bool CameraBossProcess::FollowToFocusPos(Vec3 vCamera, Vec3 vTarget) {
    auto* fixed = Swap<CameraFollow, CameraFocusPos>();
    if (fixed) fixed->SetCameraLookatPos(vCamera, vTarget);
    return fixed;
}

bool CameraBossProcess::BackToFollow() {
    // Comes before the swaps, so that a follow camera already in place hears it and places the
    // camera itself again.
    RaiseGuarded(GE_CAMERA_EVENT_HEIGHT_DISABLE);
    Swap<CameraRotate, CameraFollow>();
    Swap<CameraFocusPos, CameraFollow>();
    CameraFollow* follow = Swap<CameraFocus, CameraFollow>();
    // Assigns only the FollowView part, with settings such as distance, height and angles; the
    // component and its listeners stay.
    if (follow) static_cast<FollowView&>(*follow) = FreeCameraMgr::Instance().InitView;
    return follow;
}

void CameraFocusPos::SetCameraLookatPos(Vec3 vCamera, Vec3 vTarget) {
    GetNode().SetPosition(vCamera);
    GetNode().LookAt(vTarget);
}

void CameraBossProcess::Describe(engine::TypeBuilder<CameraBossProcess>& type) {
    type.Method<&CameraBossProcess::FollowToRotate>()
        .Method<&CameraBossProcess::FollowToFocus>()
        .Method<&CameraBossProcess::RotateToFocus>()
        .Method<&CameraBossProcess::FocusToFollow>()
        .Method<&CameraBossProcess::FollowToFocusPos>();
}

void CameraFocusPos::Describe(engine::TypeBuilder<CameraFocusPos>& type) {
    type.Method<&CameraFocusPos::SetCameraLookatPos>();
}

}  // namespace Orvex
