/*
 * Shows the change of an attribute as an element that flies along curves. ItemFlyAttr::Init fills
 * either the rolling number of the power or a name and a value, then hands place and delay to the
 * curve component. From there that component runs by itself, one step a frame, until its time is
 * over. The item's effect takes no part in this: it follows the enabling and disabling of the
 * item.
 */
#include "client/ui/hud/ItemFlyAttr.h"

#include <algorithm>

#include "client/actors/entity/BaseAttr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/sound/SoundMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/text/Format.h"

namespace Orvex {

using engine::Vec2;
using engine::Vec3;

FlyAttrCurve::FlyAttrCurve() : MotionCurves(RestingCurves()) {}

void FlyAttrCurve::Init(float startX, float startY, float delay) {
    mStart = {startX, startY};
    mCount = 0;
    mDelay = delay;
    mEnd = false;
    // Sets the scale too, so the zero scale for a delayed start has to come after it.
    Evaluate(0);
    if (delay > 0 && SelfRT) SelfRT->SetLocalScale(Vec3(0));
}

void FlyAttrCurve::FrameStep() {
    if (mEnd) return;
    const float seconds = engine::World::Current().time.delta;
    if (mDelay > 0) {
        mDelay -= seconds;
        // What the last frame took beyond the delay is dropped: with 0.1 s of delay and frames of
        // 0.06 s, the second frame shows the curves at 0, not at 0.02.
        if (mDelay <= 0) Evaluate(0);
        return;
    }
    mCount += seconds;
    Evaluate(mCount);
    // Checked after drawing, so a time beyond the last key is evaluated once before the steps
    // stop.
    mEnd = mCount > GetAnimationTime();
}

void FlyAttrCurve::Evaluate(float t) {
    if (SelfRT) {
        SelfRT->SetAnchoredPosition(mStart + PosUnit * Vec2(x.At(t), y.At(t)));
        SelfRT->SetLocalScale({scale.At(t), scale.At(t), 1});
    }
    if (AlphaShow) AlphaShow->alpha = alpha.At(t);
}

void FlyAttrCurve::Describe(engine::TypeBuilder<FlyAttrCurve>& type) {
    type.Field<&FlyAttrCurve::AlphaShow>()
        .Field<&FlyAttrCurve::SelfRT>()
        .Field<&FlyAttrCurve::PosUnit>()
        .Field<&FlyAttrCurve::x>("PosXCurve")
        .Field<&FlyAttrCurve::y>("PosYCurve")
        .Field<&FlyAttrCurve::scale>("ScaleCurve")
        .Field<&FlyAttrCurve::alpha>("AlphaCurve")
        .Method<&FlyAttrCurve::Init>();
}

void ItemFlyAttr::Init(BaseAttrType type, int64_t oldValue, int64_t newValue, float x, float y, float delay) {
    const int64_t change = newValue - oldValue;
    // A negative number brings its own sign: 5 gives "+5", -3 gives "-3" and 0 gives "0".
    const std::string difference = engine::Format("{0}{1}", change >= 1 ? "+" : "", change);
    if (type == BaseAttrType::Power) {
        constexpr int sound = 900028;
        constexpr float digitWidth = 23;
        if (auto sounds = CoreEntry::gAudioMgr()) sounds->PlayUISound(sound, nullptr);
        if (ChangeText) ChangeText->text = difference;
        if (Scroll) {
            Scroll->SetValue(oldValue, false);
            Scroll->SetValue(newValue, true);
            // The longer of both numbers sets the width, whichever way the value goes: from 980 to
            // 1005 or back it is 4 digits, 4 * 23 = 92 units.
            const size_t digits = std::to_string(std::max(oldValue, newValue)).size();
            if (engine::RectNode* rect = Scroll->GetNode().AsRect())
                rect->SetSize({digitWidth * static_cast<float>(digits), rect->Size().y});
        }
    } else {
        if (NameText) NameText->text = BaseAttr::GetBasicAttrName(static_cast<int>(type));
        if (ValueText) ValueText->text = difference;
    }
    if (AniCurve) AniCurve->Init(x, y, delay);
}

void ItemFlyAttr::OnEnabled() {
    if (!Effect) return;
    // Made when first enabled and kept, so later uses of the same item only restart it.
    if (!EffectGo) EffectGo = CommonTools::AddSubChild(Effect.Get(), "Effect/ui/uf_zhanli");
    Effect->SetActive(false);  // it starts anew
    Effect->SetActive(true);
}

void ItemFlyAttr::OnDisabled() {
    if (EffectGo && Effect) Effect->SetActive(false);
}

void ItemFlyAttr::Describe(engine::TypeBuilder<ItemFlyAttr>& type) {
    type.Field<&ItemFlyAttr::NameText>()
        .Field<&ItemFlyAttr::ValueText>()
        .Field<&ItemFlyAttr::ChangeText>()
        .Field<&ItemFlyAttr::AniCurve>()
        .Field<&ItemFlyAttr::Scroll>()
        .Field<&ItemFlyAttr::Effect>()
        .Property<&ItemFlyAttr::ShowType>()
        .Method<&ItemFlyAttr::Init>();
}

}  // namespace Orvex
