/*
 * Plays two curves as the x and y scale of an element. Play applies time 0 at once, and FrameStep
 * moves on until the longer curve has ended, then disables the component.
 */
#include "client/ui/widgets/ScaleAni.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void ScaleAni::OnCreated() {
    if (!Target) Target = GetNode().AsRect();
    if (PlayOnAwake) Play();
}

void ScaleAni::Play() {
    SetEnabled(true);
    _count = 0;
    _duration = std::max(CurveX.Length(), CurveY.Length());
    _playing = true;
    Evaluate(0);
}

void ScaleAni::Evaluate(float t) {
    if (Target) Target->SetLocalScale({CurveX.At(t), CurveY.At(t), 1});
}

void ScaleAni::FrameStep() {
    if (!_playing) return SetEnabled(false);
    _count += engine::World::Current().time.delta;
    Evaluate(_count);
    // The step that passes the end is still shown: with a duration of 1, a step from 0.98 to 1.01
    // is evaluated before playing stops.
    _playing = _count < _duration;
}

void ScaleAni::Describe(engine::TypeBuilder<ScaleAni>& type) {
    type.Field<&ScaleAni::CurveX>()
        .Field<&ScaleAni::CurveY>()
        .Field<&ScaleAni::PlayOnAwake>()
        .Field<&ScaleAni::Target>()
        .Property<&ScaleAni::Duration>()
        .Method<&ScaleAni::Play>()
        .Method<&ScaleAni::Evaluate>();
}

}  // namespace Orvex
