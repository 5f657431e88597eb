#pragma once

#include "engine/core/Node.h"

namespace Orvex {

/// Puts an element where the main camera sees that point of the scene. What lies behind the camera isn't drawn: false.
/// Nothing while either camera is missing.
bool PlaceOverScene(engine::Node& element, engine::Vec3 point);

}  // namespace Orvex
