#pragma once

#include "engine/core/Callback.h"
#include "engine/tween/Tween.h"

/// Motions that panels and things in the world carry as components.
namespace Orvex {

/// Flies along an arc, and ends a fifth of its height above the target.
class TweenPositionY final : public engine::TweenComponent {
public:
    using Vec3 = engine::Vec3;

    Vec3 from{0}, to{0};
    bool worldSpace = false;  // or relative to the parent
    engine::Curve m_heightCurve;
    float m_height = 5;

    /// From where the object is. At once when the duration isn't above 0.
    static TweenPositionY& Begin(engine::SceneObject& object, float duration, Vec3 target, float height);
    /// To that far from where it is in the world.
    static TweenPositionY& BeginOffset(engine::SceneObject& object, float duration, Vec3 offset, float height);

    void Sample(float factor) override;
    void SetStartToCurrentValue() { from = Position(); }
    void SetEndToCurrentValue() { to = Position(); }
    void SetCurrentValueToStart() { SetPosition(from); }
    void SetCurrentValueToEnd() { SetPosition(to); }

    static void Describe(engine::TypeBuilder<TweenPositionY>& type);

private:
    Vec3 Position() const;
    void SetPosition(Vec3 position);
};

/// Lets any number run from one value to another.
class TweenNumber : public engine::TweenComponent {
public:
    using Callback = engine::Callback<void(float)>;

    float from = 0, to = 100;
    float mCurValue = 0;
    Callback fnAttr;

    void Sample(float factor) override;
    /// The way stays as long as it was.
    void SetStartToCurrentValue() { from = mCurValue; }
    void SetEndToCurrentValue() { to = mCurValue; }

    static void Describe(engine::TypeBuilder<TweenNumber>& type);

protected:
    void Run(Callback callback, float start, float end);

private:
    float count = 0;  // from the first value to the last
};

class TweenAttr final : public TweenNumber {
public:
    static TweenAttr& Begin(engine::SceneObject& object, Callback callback, float duration, float from, float to);
    static void Describe(engine::TypeBuilder<TweenAttr>& type);
};

/// For a second number of the same object.
class TweenAttr2 final : public TweenNumber {
public:
    static TweenAttr2& Begin(engine::SceneObject& object, Callback callback, float duration, float from, float to);
    static void Describe(engine::TypeBuilder<TweenAttr2>& type);
};

}  // namespace Orvex
