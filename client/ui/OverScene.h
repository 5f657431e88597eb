#pragma once

#include "engine/core/Node.h"

namespace Orvex {

/// Puts an element where the main camera sees that point of the scene. What lies behind the camera isn't drawn. Nothing
/// while either camera is missing.
void PlaceOverScene(engine::Node& element, engine::Vec3 point);

}  // namespace Orvex
