#pragma once

#include <utility>

#include "engine/core/World.h"

namespace Orvex {

/// Asks a few times a second whether the player stands in a place, for what happens once at each entry.
class EntryCheck {
public:
    void Begin(bool inside) {
        isInside = inside;
        m_CheckGap = period;
    }
    /// Each frame. True when the player has come in since the last time.
    template <class InRange>
    bool HasEntered(InRange isInRange) {
        m_CheckGap -= engine::World::Current().time.delta;
        if (m_CheckGap > 0) return false;
        m_CheckGap = period;
        const bool isIn = isInRange();
        return !std::exchange(isInside, isIn) && isIn;
    }

    /// As of the last check.
    bool isInside = false;

private:
    static constexpr float period = 0.3f;  // seconds
    float m_CheckGap = period;
};

}  // namespace Orvex
