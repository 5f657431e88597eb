#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/SceneObject.h"
#include "engine/math/Curve.h"

namespace engine {

enum class Ease { Linear, In, Out, InOut };
/// Where a motion stands after that part of its time, both from 0 to 1.
float Eased(Ease ease, float part);

/// A value or a node on its way to a goal. It goes on without this handle, follows the game's time, starts from where
/// the node is when its turn comes, and ends with the node, for a pooled one with this use of it:
///
///     Tween::Position(node, goal, 0.5f).SetEase(Ease::Linear).OnDone({this, [this] { Arrive(); }});
class Tween {
public:
    Tween() = default;

    /// Ends with the callback's owner.
    static Tween Float(float from, float to, float seconds, Callback<void(float)> update);
    static Tween Position(Node& node, Vec3 to, float seconds);
    static Tween LocalPosition(Node& node, Vec3 to, float seconds);
    static Tween Anchored(RectNode& node, Vec2 to, float seconds);
    static Tween Scale(Node& node, Vec3 to, float seconds);
    /// World position, raised on the way by up to `height`.
    static Tween Arc(Node& node, Vec3 to, float height, float seconds);
    static Tween Wait(float seconds);
    /// One after the other. When what one of them moves is gone, so is the whole.
    static Tween Sequence(std::vector<Tween> steps);

    /// Out unless set: fast at first.
    Tween& SetEase(Ease ease);
    Tween& SetDelay(float seconds);
    /// Follows real time, also while the game stands still.
    Tween& SetUnscaled();
    /// Ends with that object, as one that moves a node does with the node.
    Tween& SetOwner(Object& owner);
    /// After each step.
    Tween& OnUpdate(Callback<void()> call);
    /// Once, at the goal; not for one that was killed.
    Tween& OnDone(Callback<void()> call);

    bool IsPlaying() const;
    /// Stops where it is or, with `atGoal`, jumps there and tells so.
    void Kill(bool atGoal = false);

    /// Whether one moves the object or node, or has it as its owner.
    static bool IsTweening(Object& owner);
    /// Those and the sequences that they are in.
    static void KillAll(Object& owner);

    static void Describe(TypeBuilder<Tween>& type);

private:
    friend class Tweens;
    struct State;
    using Sampler = std::function<void(float)>;
    explicit Tween(std::shared_ptr<State> state) : m_state(std::move(state)) {}
    static Tween Start(Object* target, float seconds, std::function<Sampler()> begin);

    std::shared_ptr<State> m_state;
};

/// Base of components that play something over time: derive, override Sample, and start with
///
///     auto& lift = TweenComponent::Begin<Lift>(object, 0.6f);
///     lift.to = goal;
///     lift.Play();
class TweenComponent : public Component {
public:
    enum class Style { Once, Loop, PingPong };

    /// The object's component of that type, added when missing, with a new duration and everything else here as at
    /// first.
    template <class T>
    static T& Begin(SceneObject& object, float seconds) {
        T& component = object.GetOrAdd<T>();
        component.Reset(seconds);
        return component;
    }
    /// From the start. Without a duration it is at its end at once.
    void Play();
    /// `factor` runs from 0 to 1, eased.
    virtual void Sample(float factor) = 0;

    float delay = 0;
    float duration = 1;
    Ease ease = Ease::Linear;
    Curve curve;  // over 0 to 1, in place of the easing when it has keys
    Style style = Style::Once;
    bool unscaled = false;
    /// Called when a Once has ended, which disables it. A call may begin anew.
    std::vector<Callback<void()>> onFinished;

    void OnEnabled() override;
    void FrameStep() override;
    static void Describe(TypeBuilder<TweenComponent>& type);

private:
    void Reset(float seconds);
    void SampleAt(float part);
    void Finish();

    LifeRef<Component> m_use;  // of a pooled object: in which it plays
    bool m_isBegun = false;    // by Begin, for this use alone
    float m_part = 0;          // of the way, from 0 to 1
    float m_waited = 0;
    bool m_forward = true;
    bool m_finished = false;
};

/// Makes tweens known to scene files and scripts.
void RegisterTweenTypes();

}  // namespace engine
