#pragma once

#include <vector>

#include "engine/core/Component.h"

namespace engine {
class ClipPlayer;
class Renderer;
}  // namespace engine

namespace Orvex {

/// Lets its object move only while a camera sees it, or while a map is loading.
class MoveAnimation final : public engine::Component {
public:
    void OnStart() override;
    void FrameStep() override;

private:
    engine::Ref<engine::ClipPlayer> ani;
    std::vector<engine::Ref<engine::Renderer>> renders;
};

}  // namespace Orvex
