#pragma once

#include "engine/core/SceneObject.h"
#include "engine/core/World.h"
#include "engine/render/Camera.h"

namespace Orvex {

/// The camera that draws the interface; null without one.
inline engine::Camera* UiCamera() {
    static engine::Ref<engine::Camera> known;  // bars and numbers ask each frame
    if (known) return known.Get();
    for (engine::SceneObject* object : engine::World::Current().AllWithTag("UI"))
        if (auto* camera = object->Get<engine::Camera>()) return (known = camera).Get();
    return nullptr;
}

}  // namespace Orvex
