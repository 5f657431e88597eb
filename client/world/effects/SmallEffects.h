#pragma once

#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"

/// Small components for the templates of effects.
namespace Orvex {

/// Places an effect at an object, which it may follow, and destroys it after a time.
class EffectAttach final : public engine::Component {
public:
    void Init(engine::SceneObject& attachObj, float destoryTime, bool isSyncTransform);
    /// The effect stays where it is, and its time runs on.
    void DetachObject() { m_attachObject = nullptr; }
    void DestoryObject();
    void AutoDestoryObject();

    void LateStep() override;
    static void Describe(engine::TypeBuilder<EffectAttach>& type);

private:
    engine::LifeRef<engine::SceneObject> m_attachObject;
    bool m_isSyncTransform = false;
};

/// Places an effect, and destroys it after a time.
class EffectDestroy final : public engine::Component {
public:
    /// That of the object, which gets one where it has none.
    static EffectDestroy& AttachGo(engine::SceneObject& go) { return go.GetOrAdd<EffectDestroy>(); }
    void Init(engine::Vec3 pos, float destoryTime);
    void AutoDestory();

    static void Describe(engine::TypeBuilder<EffectDestroy>& type);
};

/// Plays all particles and clips below its object, once from the start.
class ParAniPlay final : public engine::Component {
public:
    void PlayOnce() { Play(false); }
    void PlayLoop() { Play(true); }

    void OnStart() override { PlayOnce(); }
    static void Describe(engine::TypeBuilder<ParAniPlay>& type);

private:
    void Play(bool loops);
};

/// In a list that scrolls: its renderers draw nothing outside the list.
class EffectScrollRect final : public engine::Component {
public:
    void OnStart() override;
};

/// Hides its object at the start, for a while.
class Delay final : public engine::Component {
public:
    float delayTime = 1;  // seconds

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<Delay>& type);

private:
    engine::LifeRef<engine::SceneObject> m_life;  // in which it has hidden it
};

/// Has its object drawn in another order than its materials say.
class RendererQueueEdit final : public engine::Component {
public:
    int RenderQueue = 2200;

    void OnStart() override;
    static void Describe(engine::TypeBuilder<RendererQueueEdit>& type);
};

/// Turns its object about its own axes.
class RotateThis final : public engine::Component {
public:
    engine::Vec3 speed{0};  // degrees a second
    bool isRoll = true;

    void FixedStep() override;
    static void Describe(engine::TypeBuilder<RotateThis>& type);
};

}  // namespace Orvex
