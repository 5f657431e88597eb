#pragma once

namespace engine {

/// Makes scene objects and their places in the tree known to scripts, as `GameObject` and `Transform`.
void RegisterCoreTypes();

}  // namespace engine
