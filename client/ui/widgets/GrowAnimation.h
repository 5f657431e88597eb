#pragma once

#include "engine/core/Callback.h"
#include "engine/core/SceneObject.h"

namespace engine {
class Image;
}

namespace Orvex {

/// Fills a bar up to a value, through full bars where there are some on the way.
class GrowAnimation final : public engine::Component {
public:
    using Callback = engine::Callback<void(int)>;

    void SetProgress(float p);
    /// `callback` gets the number of each bar that is full, and 0 at the end.
    void ShowGrowAnimation(float p, int full, Callback callback);

    engine::Ref<engine::Image> ShowImage;  // none: the one on its own element

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<GrowAnimation>& type);

private:
    int _fullTime = 0;  // full bars still to pass
    int _fullCount = 0;
    float _start = 0, _end = 0;
    float _count = 0, _countMax = 0;  // seconds left of the way to the next end, and in all
    Callback _funllCall;
};

}  // namespace Orvex
