#pragma once

#include "engine/core/Component.h"
#include "engine/render/Renderer.h"

namespace Orvex {

/// Moves the texture over the surface of its object.
class UVAnimation final : public engine::Component {
public:
    bool pauseTimer = false;  // it stands still while the game does
    engine::Vec2 uvDefaultTiling{1, 1}, uvDefaultOffset{0, 0};
    engine::Vec2 uvOffsetSpeed{0, 0};  // whole pictures a second
    engine::Color matDefaultColor{1, 1, 1, 1};

    void OnCreated() override;
    void OnStart() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<UVAnimation>& type);

private:
    void Show();

    engine::Ref<engine::Renderer> m_renderer;
    engine::AssetPtr<engine::Material> mat;  // its first one, where it has more than one
    engine::Vec4 vc{1, 1, 0, 0};             // how often the texture repeats, and how far it has moved
};

}  // namespace Orvex
