#pragma once

#include <cstdint>

#include "engine/math/Math.h"

namespace Orvex {

/// An order to walk to a point of the ground: world x and z.
struct MoveData {
    engine::Vec2 StartPosition{0};
    float Speed = 6;
    engine::Vec2 Destination{0};
    float yaw = 0;  // radians, for who stops there
};

/// The server's.
struct ServerMoveData : MoveData {
    uint32_t ID = 0, StartTime = 0;
};

}  // namespace Orvex
