#pragma once

#include "engine/core/Node.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

struct PrefabPoolUtils {
    /// At the parent's origin and on its layer; without a parent at the top of the scene.
    static void AddChild(engine::SceneObject* parent, engine::SceneObject& child);
    static void ResetTransform(engine::Node& t) { t.ResetLocal(); }
};

struct RenderQueueUtil {
    /// For the materials of the object and of all below it, which their other users share. -1 gives the order back to
    /// the shaders.
    static void ChangeAllChild(int rg, engine::SceneObject& t);
};

}  // namespace Orvex
