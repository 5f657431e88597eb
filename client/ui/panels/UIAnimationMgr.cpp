/*
 * Plays curve animations on interface elements. The manager asks the scripts for the path of a
 * numbered animation, loads that template and copies its curves onto a popup component of the
 * element, which it adds if needed. From then on the component works alone: FrameStep advances the
 * time, Evaluate applies the curves, and the callback runs at each end.
 */
#include "client/ui/panels/UIAnimationMgr.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

void UIAnimationPopup::OnCreated() {
    // Kept once, because Evaluate overwrites the scaler's width and must reckon from the unscaled
    // one; otherwise each frame would scale the result of the last.
    if (auto* scaler = Owner().Get<engine::CanvasScaler>()) scalerWidth = scaler->referenceResolution.x;
}

void UIAnimationPopup::Play() {
    mDuration = GetAnimationTime();
    mElapsedTime = 0;
    Evaluate(0);
    bPlaying = true;
}

void UIAnimationPopup::Stop() {
    mElapsedTime = 0;
    Evaluate(0);
    bPlaying = false;
}

void UIAnimationPopup::Evaluate(float time) {
    engine::RectNode* rect = Owner().GetRect();
    // Nothing is applied to an element that is inactive in the tree, though FrameStep may still
    // advance its time. Below, a curve without keys leaves its property as it is.
    if (!rect || !Owner().IsActiveInTree()) return;
    if (alpha.KeyCount() > 0) Owner().GetOrAdd<engine::CanvasGroup>().alpha = alpha.At(time);
    engine::Vec2 place = rect->AnchoredPosition();
    if (x.KeyCount() > 0) place.x = originalPos.x + x.At(time);
    if (y.KeyCount() > 0) place.y = originalPos.y + y.At(time);
    rect->SetAnchoredPosition(place);

    if (scale.KeyCount() == 0) return;
    const float size = scale.At(time);
    engine::Node* frame = rect->FindChild("Frame");
    auto* scaler = Owner().Get<engine::CanvasScaler>();
    // The scale goes to "Frame" if there is one, else to the element itself, unless that has a
    // canvas scaler. Then the reference width is divided instead: a width of 1000 at size 0.5
    // becomes 2000. The lower bound keeps a size of 0 from dividing by zero.
    if (frame || !scaler)
        (frame ? *frame : *rect).SetLocalScale({size, size, 1});
    else
        scaler->referenceResolution.x = scalerWidth / std::max(0.00001f, size);
}

void UIAnimationPopup::FrameStep() {
    constexpr float longestStep = 0.03f;  // the first frame of a dialog is a long one
    if (!bPlaying) return;
    // A frame of 0.2 seconds counts as 0.03, so a hitch makes the animation last longer instead of
    // skipping through it.
    mElapsedTime += std::min(longestStep, engine::World::Current().time.delta);
    Evaluate(mElapsedTime);
    if (mElapsedTime < mDuration) return;
    // Time and state are settled before the callback, which may call Play. Done afterwards, these
    // lines would stop the animation that it has just started.
    mElapsedTime = 0;
    bPlaying = Loop;
    CallBack();
}

void UIAnimationPopup::Describe(engine::TypeBuilder<UIAnimationPopup>& type) {
    type.Field<&UIAnimationPopup::scale>("ScaleAnimation")
        .Field<&UIAnimationPopup::alpha>("AlphaAnimation")
        .Field<&UIAnimationPopup::x>("PosXAnimation")
        .Field<&UIAnimationPopup::y>("PosYAnimaton")
        .Field<&UIAnimationPopup::Loop>()
        .Property<&UIAnimationPopup::originalPos>()
        .Property<&UIAnimationPopup::CallBack>()
        .Method<&UIAnimationPopup::Play>()
        .Method<&UIAnimationPopup::Stop>()
        .Method<&UIAnimationPopup::Evaluate>()
        .Method<&UIAnimationPopup::GetAnimationTime>();
}

UIAnimationPopup* UIAnimationMgr::GetAnimation(int type) {
    static engine::lua::LuaFunction<std::string(int)> GetAnimationCfg("GetAnimationCfg");
    const std::string path = GetAnimationCfg(type);
    // Held as a member so that the returned pointer outlives this call. The next call replaces it,
    // so callers shouldn't keep the pointer.
    m_last = path.empty() ? nullptr : CoreEntry::gResLoader()->LoadResource(path);
    return m_last ? m_last->Root().Get<UIAnimationPopup>() : nullptr;
}

void UIAnimationMgr::PlayAnimation(engine::SceneObject& object, engine::Callback<void()> done, int type, float x,
                                   float y) {
    const UIAnimationPopup* original = GetAnimation(type);
    if (!original) return;
    auto& popup = object.GetOrAdd<UIAnimationPopup>();
    // Assigns the curves alone through the base class; the element's own scalerWidth and playing
    // state stay untouched.
    static_cast<MotionCurves&>(popup) = *original;
    popup.Loop = original->Loop;
    popup.CallBack = std::move(done);
    popup.originalPos = {x, y};
    popup.Play();
}

void UIAnimationMgr::StopAni(engine::SceneObject& object) {
    if (auto* popup = object.Get<UIAnimationPopup>()) popup->Stop();
}

void UIAnimationMgr::Describe(engine::TypeBuilder<UIAnimationMgr>& type) {
    type.Property<&UIAnimationMgr::Instance>()
        .Method<&UIAnimationMgr::PlayAnimation>()
        .Method<&UIAnimationMgr::PlayAnimation>("PlayAni")
        .Method<&UIAnimationMgr::StopAni>()
        .Method<&UIAnimationMgr::GetAnimation>();
}

}  // namespace Orvex
