#pragma once

#include "client/ui/MotionCurves.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace engine {
class Graphic;
}

namespace Orvex {

/// How something that flies over the world moves, grows and fades; its template sets the curves.
class FlyTextCurve final : public engine::Component, public MotionCurves {
public:
    /// Units of the interface for 1 of the place curves.
    static constexpr float PosUnit = 100;

    float GetAnimationPosX(float time) const { return x.At(time) * PosUnit; }
    float GetAnimationPosY(float time) const { return y.At(time) * PosUnit; }
    float GetAnimationScale(float time) const { return scale.KeyCount() ? scale.At(time) : 1; }
    float GetAnimationAlpha(float time) const { return alpha.KeyCount() ? alpha.At(time) : 1; }
    float GetAnimationTime() const { return Length(); }

    /// Scales the node and fades the graphic as they are then.
    void Show(float time, engine::Node& node, engine::Graphic& graphic) const;

    static void Describe(engine::TypeBuilder<FlyTextCurve>& type);
};

/// The same for the scripts' own tips, which say how far it goes.
class TipCurve final : public engine::Component, public MotionCurves {
public:
    TipCurve();

    engine::Vec2 PosUnit{100};
    float GetAnimationTime() const { return Length(); }

    static void Describe(engine::TypeBuilder<TipCurve>& type);
};

/// Curves that leave all as it is for a second.
MotionCurves RestingCurves();

}  // namespace Orvex
