#pragma once

#include <string>

#include "engine/math/Math.h"

namespace demo {

/// Puts way points on the current map, at the corners that ways lead round: where a tap would find no way without them,
/// or one far round. Only where one gets from that place; throws where nobody can stand there.
void PlaceWayPoints(engine::Vec3 birth);
/// Each names all that can be seen from it.
void LinkWayPoints();
/// The lines that tell of them in the map's document.
std::string WayPointLines();

}  // namespace demo
