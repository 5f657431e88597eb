#pragma once

#include "engine/core/Component.h"
#include "engine/math/Curve.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Lets an element bob up and down.
class JumpMark final : public engine::Component {
public:
    engine::Curve JumpCurve{{{0, 0}, {0.3f, 1}, {0.6f, 0}}};
    float Range = 5;  // in units of the interface

    /// Where it is, or with `resetpos` back where it began.
    void Stop(bool resetpos);

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<JumpMark>& type);

private:
    engine::Vec3 initPosition{0};
    float timeCount = 0;
};

}  // namespace Orvex
