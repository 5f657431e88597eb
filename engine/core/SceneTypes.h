#pragma once

namespace engine {

/// Makes scene objects and their places in the tree known to scripts, as `SceneObject` and `Node`.
void RegisterCoreTypes();

}  // namespace engine
