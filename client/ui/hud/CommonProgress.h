#pragma once

#include "engine/core/Component.h"
#include "engine/ui/Image.h"

namespace Orvex {

/// A bar that fills over a time, also while the game stands still, and then raises GE_CC_SliderTimeOver.
class CommonProgress final : public engine::Component {
public:
    /// The last one that was shown. While there is none, one that nobody sees.
    static CommonProgress& Instance();

    engine::Ref<engine::Image> sliderImage;  // set by the template

    /// In milliseconds; starts over.
    void SetInfo(float time);

    void OnEnabled() override { instance = this; }
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<CommonProgress>& type);

private:
    inline static engine::Ref<CommonProgress> instance;

    double delTime = 0;  // seconds in all; 0: it rests
    double m_start = 0;  // real time
};

/// A bar that glides up to a new value, and falls at once.
class CommonProgressSlider final : public engine::Component {
public:
    // Set by the template.

    engine::Ref<engine::Image> Image;
    float interal = 2;  // seconds that it glides

    void SetValue(float start, float end);

    void FrameStep() override;
    void OnDisabled() override { bMove = false; }
    static void Describe(engine::TypeBuilder<CommonProgressSlider>& type);

private:
    bool bMove = false;
    float startValue = 0, endValue = 0, Speed = 0;
};

}  // namespace Orvex
