/*
 * Moves an image's fill in legs, which ShowGrowAnimation sets up and FrameStep runs. With full = 2
 * it goes from the present fill to 1 in half a second, from 0 to 1 in one, then from 0 to p in
 * half.
 */
#include "client/ui/widgets/GrowAnimation.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/ui/Image.h"

namespace Orvex {

void GrowAnimation::OnCreated() {
    if (!ShowImage) ShowImage = Owner().Get<engine::Image>();
}

void GrowAnimation::SetProgress(float p) {
    if (ShowImage) ShowImage->fillAmount = p;
}

void GrowAnimation::ShowGrowAnimation(float p, int full, Callback callback) {
    if (!ShowImage) return;
    _fullTime = full;
    // Without full bars the fill never runs backwards: from 0.8 to 0.3 it drops at once.
    _start = full == 0 ? std::min(p, ShowImage->fillAmount) : ShowImage->fillAmount;
    _end = p;
    _count = _countMax = full > 0 ? 0.5f : 1;
    _funllCall = std::move(callback);
    _fullCount = 0;
    if (full == 0) ShowImage->fillAmount = _start;
}

void GrowAnimation::FrameStep() {
    if (_count <= 0) return;
    _count = std::max(_count - engine::World::Current().time.delta, 0.0f);
    float goal = _fullTime > 0 ? 1 : _end;
    SetProgress(_start + (goal - _start) * (_countMax - _count) / _countMax);
    if (_count > 0) return;

    auto call = _funllCall;  // which may begin anew
    if (_fullTime > 0) {
        // The next leg is set up before the call, so that an animation begun there isn't
        // overwritten.
        --_fullTime;
        _start = 0;
        _count = _countMax = _fullTime > 0 ? 1 : 0.5f;
        int passed = ++_fullCount;
        if (call) call(passed);
    } else if (call) {
        // With p = 1 and full = 2 the callback gets 1, 2, 3 and then 0.
        int passed = ++_fullCount;
        if (_end >= 1) call(passed);
        call(0);
    }
}

void GrowAnimation::Describe(engine::TypeBuilder<GrowAnimation>& type) {
    type.Field<&GrowAnimation::ShowImage>()
        .Method<&GrowAnimation::SetProgress>()
        .Method<&GrowAnimation::ShowGrowAnimation>();
}

}  // namespace Orvex
