#pragma once

#include "client/actors/skills/ISkillCell.h"
#include "client/world/camera/ICameraBase.h"
#include "engine/math/Curve.h"

namespace Orvex {

/// The main camera in the hands of a cell, along a curve over seconds that
/// stands in the cell's template.
class CameraCell : public ISkillCell {
public:
    void OnEnabled() override { Stop(); }
    void LateStep() override;
    void OnDisabled() override { Stop(); }
    static void Describe(engine::TypeBuilder<CameraCell>& type);

protected:
    void StartAfter(float seconds);
    virtual bool Take(BorrowedCamera& camera) = 0;
    virtual void Move(BorrowedCamera& camera, float value) = 0;

private:
    void Stop();

    engine::Curve m_animationCurve;
    BorrowedCamera m_cameraFollow;
    double m_beginTime = 0;
    bool m_isMoving = false;
};

/// Pushes the camera ahead and back.
class CameraZoomCell final : public CameraCell {
public:
    using ISkillCell::Init;
    void Init(const ISkillCellData& cellData, SkillBase& skillBase) override;
    static void Describe(engine::TypeBuilder<CameraZoomCell>& type);

protected:
    bool Take(BorrowedCamera& camera) override { return camera.TakeForZoom(); }
    void Move(BorrowedCamera& camera, float value) override { camera.Zoom(value * m_distance); }

private:
    float m_distance = 0;  // at a curve's value of 1
};

/// Lifts and lowers it, unless the user has switched that off.
class CameraShakeCell final : public CameraCell {
public:
    using ISkillCell::Init;
    void Init(const ISkillCellData& cellData, SkillBase& skillBase) override;
    static void Describe(engine::TypeBuilder<CameraShakeCell>& type);

protected:
    bool Take(BorrowedCamera& camera) override { return camera.TakeForShake(); }
    void Move(BorrowedCamera& camera, float value) override { camera.Shake(value); }
};

}  // namespace Orvex
