#pragma once

#include "engine/core/WorldValue.h"

namespace Orvex {

/// What the movement messages tell of the scene's objects.
class MoveMsgHub {
public:
    /// A teleport is asked for and not answered yet.
    inline static engine::WorldValue<bool> bFly;
};

}  // namespace Orvex
