#pragma once

#include <array>
#include <string>

#include "engine/animation/ClipPlayer.h"

namespace Orvex {

/// What a role that waits to be picked shows at each tap, one after the other.
struct RolePoses {
    std::array<const char*, 3> actionNames;
    const char* stand;                // the clip that follows each
    size_t actionNameIndex = 0;       // the next one
    double m_lastActionOverTime = 0;  // game time, until which taps don't count

    /// Nothing without a model that can move. One whose clip is missing is passed over, which the log tells.
    void Next(engine::ClipPlayer* clips);
};

}  // namespace Orvex
