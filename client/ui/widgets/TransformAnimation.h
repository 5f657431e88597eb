#pragma once

#include "engine/core/SceneObject.h"
#include "engine/math/Curve.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Moves, scales and turns its element along curves over seconds.
class TransformAnimation final : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    /// Takes the place from which the element moves.
    void ResetInitPosition();
    void Play();
    void Evaluate(float t);
    float Duration() const { return m_Duration; }

    Vec3 MoveUnit{100};  // of the move curves
    /// The element begins at `OriPosition` and moves from `DestPostion`, not from where it stands.
    bool SetInitPos = false;
    Vec3 OriPosition{0}, DestPostion{0};
    engine::Curve CurveMoveX{{{0, 0}, {1, 0}}}, CurveMoveY{{{0, 0}, {1, 0}}};
    engine::Curve CurveScaleX{{{0, 1}, {1, 1}}}, CurveScaleY{{{0, 1}, {1, 1}}};
    engine::Curve CurveRotateZ{{{0, 0}, {1, 0}}};  // whole turns
    bool SetPos = true;                            // false: it only scales and turns
    bool PlayOnAwake = false, Loop = false;
    Vec3 InitPosition{0};

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<TransformAnimation>& type);

private:
    float m_Count = 0, m_Duration = 0;
    bool m_IsPlaying = false;
};

}  // namespace Orvex
