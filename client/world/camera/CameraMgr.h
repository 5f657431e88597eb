#pragma once

#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"

namespace Orvex {

class CameraFollow;

/// Knows the camera through which the world is seen, and runs its scripted sequences. Those end by themselves.
class CameraMgr final : public engine::Component {
public:
    /// Tagged "MainCamera" in the scene; null without one. Stays the same one while it is switched off.
    engine::Camera* MainCamera();
    /// The main camera's component of that type; null without one.
    template <class T>
    T* Mode() {
        engine::Camera* camera = MainCamera();
        return camera ? camera->Owner().Get<T>() : nullptr;
    }

    /// Blends back to how the follow camera began. Ends with GE_TASK_Camera_end.
    void moveToPlayer() { StartRoutine(_moveToPlayer()); }
    /// The time that a boss takes to enter, once the scene is there: GE_TASK_Camera_Focus at its end,
    /// GE_TASK_Camera_end when it can't be shown.
    void moveToTarget(int resID) { StartRoutine(_moveToTarget(resID, false)); }
    /// For a boss that is there already, and whose appearance goes on.
    void FastMoveToTarget(int resID) { StartRoutine(_moveToTarget(resID, true)); }
    /// Waits until the scene is there, and a moment longer.
    static engine::Routine _bossEnter(int resID);

    int cameraSpeed = 8;
    float lastDistance = 12, lastHeight = 12;  // of the follow camera, when a boss entered
    bool m_isCameraMoving = false;
    engine::Ref<engine::SceneObject> m_bossObj, m_targetObj;

    static void Describe(engine::TypeBuilder<CameraMgr>& type);

private:
    engine::Routine _moveToPlayer();
    engine::Routine _moveToTarget(int resID, bool isFast);

    engine::Ref<engine::Camera> mainCamera;
};

}  // namespace Orvex
