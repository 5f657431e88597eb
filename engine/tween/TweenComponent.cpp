/*
 * Plays a component's motion frame by frame. Reset and Play put it at the start and enable it,
 * FrameStep moves m_part along, and SampleAt turns that into the factor for the derived Sample.
 * Finish samples the end, disables the component and then calls the listeners.
 */
#include <cmath>
#include <utility>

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
    m_use = this;
    m_isBegun = true;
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
    // Set once but empty now: the use in which it last played is over, and the pooled object has
    // begun another.
    bool isNewUse = m_use.WasSet() && !m_use;
    m_use = this;
    // What Begin started belonged to the earlier use, so it stays off in this one.
    if (isNewUse && std::exchange(m_isBegun, false)) return SetEnabled(false);
    if (!m_finished && !isNewUse) return;
    m_part = m_waited = 0;
    m_forward = true;
    m_finished = false;
}

void TweenComponent::FrameStep() {
    const Time& time = World::Current().time;
    float passed = unscaled ? time.unscaledDelta : time.delta;
    if (m_waited < delay) {
        m_waited += passed;
        if (m_waited < delay) return;
        // Time beyond the delay already counts for the motion.
        passed = m_waited - delay;
    }
    if (duration <= 0) return Finish();
    m_part += (m_forward ? passed : -passed) / duration;
    if (style == Style::Once && m_part >= 0.9999f) return Finish();
    // Keeps the fraction: 1.25 goes on at 0.25.
    if (style == Style::Loop) m_part -= std::floor(m_part);
    if (style == Style::PingPong && (m_part > 1 || m_part < 0)) {
        // Mirrored at the end that it has passed, however far.
        float way = std::fmod(m_forward ? m_part : 2 - m_part, 2.0f);
        // From 1 to 2 is the way back: 1.25 becomes 0.75, going backward.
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
    // A copy, since a listener may call Begin, which clears onFinished. As the component was
    // disabled before, a new start from a listener lasts.
    auto calls = onFinished;
    for (auto& call : calls) call();
}

void TweenComponent::Describe(TypeBuilder<TweenComponent>& type) {
    type.Field<&TweenComponent::delay>()
        .Field<&TweenComponent::duration>()
        .Field<&TweenComponent::ease>()
        .Field<&TweenComponent::curve>()
        .Field<&TweenComponent::style>()
        .Field<&TweenComponent::unscaled>()
        .Method<&TweenComponent::Play>()
        .Constants<Style>();
}

}  // namespace engine
