#pragma once

#include "engine/io/Bytes.h"

namespace engine {

/// The file of a mesh over what stands in the world now: the layer "ground" carries; "wall", "tree" and "water" bar the
/// way. The same world gives the same bytes. Throws std::runtime_error where there is no ground.
Bytes BakeNavMesh();

}  // namespace engine
