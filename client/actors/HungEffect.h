#pragma once

#include <string>

#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

/// An effect out of the pool, hung on a body; null when there is none. Keep it as a LifeRef. `scale` 0: as the pool
/// gives it.
engine::SceneObject* HangEffect(const std::string& path, engine::Node& body, engine::Vec3 place = engine::Vec3(0),
                                float scale = 1);
/// An effect out of the pool, shown at a place for some seconds; null when there is none.
engine::SceneObject* ShowEffectAt(const std::string& path, engine::Vec3 place, float seconds);
/// Back to the pool, and forgotten.
void TakeEffectOff(engine::LifeRef<engine::SceneObject>& effect);

}  // namespace Orvex
