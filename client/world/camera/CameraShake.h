#pragma once

#include "client/world/camera/ICameraBase.h"
#include "engine/math/Curve.h"

namespace Orvex {

/// Holds the curve of shakes for all cameras, on the template "Scene/Camera/CameraShakeCurve".
class CameraShakeCurve final : public engine::Component {
public:
    engine::Curve m_AnimationCurve;  // up over seconds

    static void Describe(engine::TypeBuilder<CameraShakeCurve>& type);
};

/// Shakes the main camera that it is on; for scripts and animations.
class CameraShake final : public engine::Component {
public:
    float Scale = 1;

    /// Anew, when it is shaking. Nothing without a curve.
    void ShakeStart();
    void ShakeEnd();

    void OnCreated() override;
    void LateStep() override;
    static void Describe(engine::TypeBuilder<CameraShake>& type);

private:
    engine::Curve m_AnimationCurve;
    BorrowedCamera m_CameraFollow;
    bool m_Shaking = false;
    double m_BeginTime = 0;
    // Of a camera that no mode places: where the last frame's offset has put it, and how far that was.
    engine::Vec3 m_placed{0};
    float m_offset = 0;
};

}  // namespace Orvex
