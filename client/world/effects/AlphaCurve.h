#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/math/Curve.h"
#include "engine/render/Material.h"

namespace Orvex {

/// Fades its object along a curve, anew each time it is shown.
class AlphaCurve final : public engine::Component {
public:
    engine::Curve ani;  // opacity over seconds; a looped one starts over after twice its length

    void OnCreated() override;
    void OnEnabled() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<AlphaCurve>& type);

private:
    void Show(float alpha);

    engine::AssetPtr<engine::Material> m_material;
    engine::Color cl{1, 1, 1, 1};
    std::string colorName = "_TintColor";
    engine::PropertyId m_color{colorName};
    float initA = 1;
    float firstFrameTime = 0, lastFrameTime = 0;
    bool stop = false;
    float time = 0;
};

}  // namespace Orvex
