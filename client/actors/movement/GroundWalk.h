#pragma once

#include "engine/math/Math.h"

namespace engine {
class Node;
}

namespace Orvex {

/// A straight walk to one point of the ground, past whatever stands in the way.
struct GroundWalk {
    engine::Vec3 destination{0};   // at height 0
    engine::Vec3 moveSpeed{0};     // level, in units a second
    engine::Vec3 lastPosition{0};  // after the last step

    void Begin(const engine::Node& node, engine::Vec2 to, float speed);
    /// True once the node is there. Who was pushed aside sets out anew from there, at that speed.
    bool Step(engine::Node& node, float speed, float seconds);

private:
    void Head(engine::Vec3 from, float speed);
};

}  // namespace Orvex
