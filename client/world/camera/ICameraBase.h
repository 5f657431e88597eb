#pragma once

#include "engine/core/Component.h"
#include "engine/core/Node.h"

namespace Orvex {

/// A mode of the main camera that places it each frame. Shakes and zooms build on its placement: see BorrowedCamera.
class ICameraBase : public engine::Component {
public:
    bool m_cameraShake = false, m_cameraZoom = false;  // something else places the camera now

    /// Places the camera by the mode's rule, and gives its node.
    virtual engine::Node& UpdateMainCameraTransform() = 0;
    virtual bool IsDisableCameraShake() const { return false; }
};

/// The camera in the hands of a shake or a zoom, until it is given back or this is gone:
///
///     if (m_camera.TakeForShake()) ...                     // once
///     m_camera.Shake(m_curve.At(time));                    // in each late step, while the effect lasts
///     m_camera.GiveBack();
class BorrowedCamera {
public:
    BorrowedCamera() = default;
    BorrowedCamera(const BorrowedCamera&) = delete;
    BorrowedCamera& operator=(const BorrowedCamera&) = delete;
    ~BorrowedCamera() { GiveBack(); }

    // The main camera's mode. False without one.

    /// False, too, where the mode refuses shakes and, with `onlyWhenCalm`, during another one.
    bool TakeForShake(bool onlyWhenCalm = false);
    bool TakeForZoom();
    /// A camera mode's, whatever it refuses; null gives back what this had.
    bool Take(ICameraBase* camera, bool ICameraBase::* flag = &ICameraBase::m_cameraShake);

    /// Nothing once the camera is given back, by whomever, or gone.
    void Shake(float up);
    /// That far ahead of where the mode has it.
    void Zoom(float way);
    void GiveBack();

private:
    engine::Node* Place();

    engine::Ref<ICameraBase> m_camera;
    bool ICameraBase::* m_flag = nullptr;
};

}  // namespace Orvex
