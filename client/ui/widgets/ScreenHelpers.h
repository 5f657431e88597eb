#pragma once

#include "engine/ui/Graphic.h"

namespace engine {
class CanvasScaler;
}

namespace Orvex {

/// How the screen's pixels relate to the interface's units, as the window is now.
struct ScreenInstance {
    static constexpr float DefaultWidth = 1136, DefaultHeight = 640, DefaultRate = 1.775f;

    float ScreenRate = DefaultRate;                              // width by height
    float RealWidth = DefaultWidth, RealHeight = DefaultHeight;  // in units
    float RealDivSreenWidth = 1, SreenDivRealWidth = 1;
    float RealDivSreenHeight = 1, ScreenDivRealHeight = 1;

    static ScreenInstance Instance();
    static void Describe(engine::TypeBuilder<ScreenInstance>& type);
};

/// Gives its element the size of the screen when it is made. Below a scaler with `atLeast` the element keeps its shape
/// and always covers the screen.
class ScreenMatchSize final : public engine::Component {
public:
    engine::Ref<engine::CanvasScaler> Scaler;  // none: the one that it lies under
    engine::Ref<engine::RectNode> Target;      // none: its own element

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<ScreenMatchSize>& type);
};

/// Colours a graphic from below to above, in place of its own colour.
class UIGradient final : public engine::MeshModifier {
public:
    void SetTopColor(engine::Color color);
    void SetBottomColor(engine::Color color);

    void ModifyMesh(std::vector<engine::UiVertex>& mesh) override;
    static void Describe(engine::TypeBuilder<UIGradient>& type);

private:
    engine::Color topColor{1, 1, 1, 1}, bottomColor{0, 0, 0, 1};
};

/// Leans a graphic over.
class UISlant final : public engine::MeshModifier {
public:
    float Ratio = 1;  // to the right for each unit upwards

    void ModifyMesh(std::vector<engine::UiVertex>& mesh) override;
    static void Describe(engine::TypeBuilder<UISlant>& type);
};

}  // namespace Orvex
