/*
 * Moves a node in a straight line over the terrain. Begin sets the goal and the heading; Step is
 * then called each frame until it returns true.
 */
#include "client/actors/movement/GroundWalk.h"

#include <algorithm>

#include "client/core/tools/CommonTools.h"
#include "engine/core/Node.h"

namespace Orvex {

using engine::Vec3;

void GroundWalk::Head(Vec3 from, float speed) {
    lastPosition = from;
    moveSpeed = engine::Normalized(Vec3(destination.x - from.x, 0, destination.z - from.z)) * speed;
}

void GroundWalk::Begin(const engine::Node& node, engine::Vec2 to, float speed) {
    destination = {to.x, 0, to.y};
    Head(node.Position(), speed);
}

bool GroundWalk::Step(engine::Node& node, float speed, float seconds) {
    Vec3 place = node.Position();
    // The limit is squared, so about 0.03 units of outside movement, height included, count as a
    // push.
    if (const Vec3 push = place - lastPosition; glm::dot(push, push) > 0.001f) Head(place, speed);
    const Vec3 step = moveSpeed * seconds, way(destination.x - place.x, 0, destination.z - place.z);
    constexpr float least = 1e-6f;  // squared: so short a way has no direction, and would never end
    // Nearer than one step counts as there, which prevents overshooting: 6 units a second for 0.1
    // s covers 0.6.
    const bool isThere = glm::dot(way, way) <= std::max(glm::dot(step, step), least);
    place = isThere ? destination : place + step;
    place.y = CommonTools::GetTerrainHeight(place);
    node.SetPosition(place);
    lastPosition = place;
    return isThere;
}

}  // namespace Orvex
