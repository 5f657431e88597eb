/*
 * Drives two bars by their fill amount: CommonProgress by real time towards a set duration,
 * CommonProgressSlider by the frame time of the world towards a value.
 */
#include "client/ui/hud/CommonProgress.h"

#include <algorithm>
#include <cmath>

#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

CommonProgress& CommonProgress::Instance() {
    if (!instance) {
        engine::SceneObject& unseen = engine::SceneObject::Create("CommonProgress");
        unseen.SetActive(false);
        instance = unseen.Add<CommonProgress>();
    }
    return *instance;
}

void CommonProgress::SetInfo(float time) {
    // 3000 gives 3 seconds; after 1.5 of them the bar is half full.
    delTime = static_cast<double>(time) / 1000;
    m_start = engine::RealNow();
}

void CommonProgress::FrameStep() {
    if (delTime <= 0) return;
    const double passed = engine::RealNow() - m_start;
    if (passed <= delTime) {
        if (sliderImage) sliderImage->fillAmount = static_cast<float>(passed / delTime);
        return;
    }
    // Cleared before the event, so that it is raised once and a listener may start the bar again
    // with SetInfo.
    delTime = 0;
    Raise(GE_CC_SliderTimeOver);
}

void CommonProgress::Describe(engine::TypeBuilder<CommonProgress>& type) {
    type.Field<&CommonProgress::sliderImage>().Property<&CommonProgress::Instance>().Method<&CommonProgress::SetInfo>();
}

void CommonProgressSlider::SetValue(float start, float end) {
    startValue = start;
    endValue = end;
    bMove = true;
    // From 0.2 to 0.8 in 2 seconds gives 0.3 a second.
    Speed = std::abs(end - start) / interal;
}

void CommonProgressSlider::FrameStep() {
    if (!bMove) return;
    // At the end, or when the value falls, the target is set exactly and the moving stops.
    bMove = startValue < endValue;
    startValue = bMove ? std::min(startValue + Speed * engine::World::Current().time.delta, endValue) : endValue;
    if (Image) Image->fillAmount = startValue;
}

void CommonProgressSlider::Describe(engine::TypeBuilder<CommonProgressSlider>& type) {
    type.Field<&CommonProgressSlider::Image>()
        .Field<&CommonProgressSlider::interal>()
        .Method<&CommonProgressSlider::SetValue>();
}

}  // namespace Orvex
