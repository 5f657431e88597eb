#pragma once

#include "engine/core/Component.h"

namespace engine {
class Light;
}  // namespace engine

namespace Orvex {

/// Tells the scene's shaders of two lights.
class CustomLight final : public engine::Component {
public:
    engine::Ref<engine::Light> mainLight, characterLight;

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<CustomLight>& type);
};

/// Marks a group of details.
class SceneDetailObject final : public engine::Component {};

}  // namespace Orvex
