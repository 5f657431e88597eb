#pragma once

#include "client/ui/MotionCurves.h"
#include "engine/core/Callback.h"
#include "engine/core/Component.h"
#include "engine/core/World.h"

namespace engine {
class Template;
}

namespace Orvex {

/// Moves its element by the curves. They scale the part "Frame" where there is one, and fade the whole element.
class UIAnimationPopup final : public engine::Component, public MotionCurves {
public:
    bool Loop = false;
    engine::Vec2 originalPos{0};        // what `x` and `y` are added to
    engine::Callback<void()> CallBack;  // at each end; may play the next one

    void Play();
    /// Back to how it began. The callback hears nothing.
    void Stop();
    void Evaluate(float time);
    float GetAnimationTime() const { return Length(); }

    void OnCreated() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<UIAnimationPopup>& type);

private:
    bool bPlaying = false;
    float mElapsedTime = 0, mDuration = 0;
    float scalerWidth = 0;  // of the element's canvas, before anything scaled it
};

/// Plays the animations that the scripts have by number: 1 opens a dialog, 20 brings a panel's tabs.
class UIAnimationMgr final : public engine::WorldModule {
public:
    static UIAnimationMgr& Instance() { return engine::World::Current().Module<UIAnimationMgr>(); }

    explicit UIAnimationMgr(engine::World&) {}
    UIAnimationMgr(const UIAnimationMgr&) = delete;

    /// Around that place. In place of what the element is playing; nothing where there is no such animation.
    void PlayAnimation(engine::SceneObject& object, engine::Callback<void()> done, int type, float x, float y);
    void StopAni(engine::SceneObject& object);
    /// What is copied onto elements; null without one.
    UIAnimationPopup* GetAnimation(int type);

    static void Describe(engine::TypeBuilder<UIAnimationMgr>& type);

private:
    std::shared_ptr<engine::Template> m_last;  // the answer lives in it
};

}  // namespace Orvex
