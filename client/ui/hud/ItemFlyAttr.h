#pragma once

#include <string>

#include "client/actors/entity/AttrTypes.h"
#include "client/ui/hud/FlyCurves.h"
#include "client/ui/widgets/NumberScroll.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// Moves an element of the interface along its curves, once.
class FlyAttrCurve final : public engine::Component, public MotionCurves {
public:
    FlyAttrCurve();

    // Set by the template.

    engine::Ref<engine::CanvasGroup> AlphaShow;
    engine::Ref<engine::RectNode> SelfRT;
    engine::Vec2 PosUnit{100};  // of the place curves

    /// From that place on. Nothing is seen for `delay` seconds.
    void Init(float startX, float startY, float delay);
    bool IsOver() const { return mEnd; }
    float GetAnimationTime() const { return Length(); }

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<FlyAttrCurve>& type);

private:
    void Evaluate(float t);

    engine::Vec2 mStart{0};
    float mCount = 0, mDelay = 0;  // seconds that it has run, and until it begins
    bool mEnd = true;
};

/// How one attribute has changed; for the power a number that rolls to its new value.
class ItemFlyAttr final : public engine::Component {
public:
    // Set by the template.

    engine::Ref<engine::Text> NameText, ValueText, ChangeText;
    engine::Ref<FlyAttrCurve> AniCurve;
    engine::Ref<NumberScroll> Scroll;
    engine::Ref<engine::SceneObject> Effect;  // what the power's effect hangs on

    int ShowType = 0;  // the pool that it belongs to

    void Init(BaseAttrType type, int64_t oldValue, int64_t newValue, float x, float y, float delay);

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<ItemFlyAttr>& type);

private:
    engine::Ref<engine::SceneObject> EffectGo;
};

}  // namespace Orvex
