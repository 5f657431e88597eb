#pragma once

#include <algorithm>

#include "engine/math/Curve.h"

namespace Orvex {

/// How an element of the interface grows, fades and moves over time. A curve without keys leaves its part alone.
struct MotionCurves {
    engine::Curve scale, alpha, x, y;

    /// Seconds until the last one has ended.
    float Length() const { return std::max({0.0f, scale.Length(), alpha.Length(), x.Length(), y.Length()}); }
};

}  // namespace Orvex
