#pragma once

#include "engine/math/Math.h"

/// The one generator of the game, seeded once by the system. Each thread has its own row of numbers.
namespace engine {

/// From `from` up to, not including, `to`; `from` when there is nothing between them.
int RandomInt(int from, int to);
float RandomFloat(float from = 0, float to = 1);
/// Anywhere inside the sphere of radius 1.
Vec3 RandomInSphere();

}  // namespace engine
