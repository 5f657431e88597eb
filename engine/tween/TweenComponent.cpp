#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/tween/Tween.h"

namespace engine {

void TweenComponent::Reset(float seconds) {
    delay = 0;
    duration = seconds;
    ease = Ease::Linear;
    curve = {};
    style = Style::Once;
    unscaled = false;
    onFinished.clear();
    m_part = m_waited = 0;
    m_forward = true;
    m_finished = false;
    SetEnabled(true);
}

void TweenComponent::Play() {
    m_part = m_waited = 0;
    m_forward = true;
    m_finished = false;
    SetEnabled(true);
    if (duration <= 0) Finish();
}

void TweenComponent::OnEnabled() {
    if (!m_finished) return;
    m_part = m_waited = 0;
    m_finished = false;
}

void TweenComponent::FrameStep() {
    const Time& time = World::Current().time;
    float passed = unscaled ? time.unscaledDelta : time.delta;
    if (m_waited < delay) {
        m_waited += passed;
        if (m_waited < delay) return;
        passed = m_waited - delay;
    }
    if (duration <= 0) return Finish();
    m_part += (m_forward ? passed : -passed) / duration;
    if (style == Style::Once && m_part >= 0.9999f) return Finish();
    if (style == Style::Loop) m_part -= std::floor(m_part);
    if (style == Style::PingPong && (m_part > 1 || m_part < 0)) {
        // Mirrored at the end that it has passed, however far.
        float way = std::fmod(m_forward ? m_part : 2 - m_part, 2.0f);
        m_forward = way <= 1;
        m_part = m_forward ? way : 2 - way;
    }
    SampleAt(m_part);
}

void TweenComponent::SampleAt(float part) { Sample(curve.KeyCount() ? curve.At(part) : Eased(ease, part)); }

void TweenComponent::Finish() {
    m_part = 1;
    SampleAt(1);
    m_finished = true;
    SetEnabled(false);
    auto calls = onFinished;
    for (auto& call : calls) call();
}

void TweenComponent::Describe(TypeBuilder<TweenComponent>& type) {
    type.Name("TweenComponent")
        .Base<Component>()
        .Field<&TweenComponent::delay>("delay")
        .Field<&TweenComponent::duration>("duration")
        .Field<&TweenComponent::ease>("ease")
        .Field<&TweenComponent::curve>("curve")
        .Field<&TweenComponent::style>("style")
        .Field<&TweenComponent::unscaled>("unscaled")
        .Method<&TweenComponent::Play>("Play")
        .Constant("Once", static_cast<int64_t>(Style::Once))
        .Constant("Loop", static_cast<int64_t>(Style::Loop))
        .Constant("PingPong", static_cast<int64_t>(Style::PingPong));
}

}  // namespace engine
