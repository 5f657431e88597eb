#pragma once

#include "engine/core/SceneObject.h"
#include "engine/math/Curve.h"

namespace Orvex {

/// Scales an element along curves over seconds, once.
class ScaleAni final : public engine::Component {
public:
    void Play();
    void Evaluate(float t);
    float Duration() const { return _duration; }

    engine::Curve CurveX{{{0, 1}, {1, 1}}}, CurveY{{{0, 1}, {1, 1}}};
    bool PlayOnAwake = false;
    engine::Ref<engine::RectNode> Target;  // none: its own element

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<ScaleAni>& type);

private:
    float _count = 0, _duration = 0;
    bool _playing = false;
};

}  // namespace Orvex
