/*
 * Runs values, node motions, waits and sequences over time. The static makers put a shared State
 * into the world's Tweens module and return a handle to it, through which the setters change that
 * State. In each frame the module advances its running states by the game's or the real time, then
 * drops those that are over and releases their callbacks. A sequence takes its steps out of the
 * module and advances them itself, one after the other.
 */
#include "engine/tween/Tween.h"

#include <algorithm>
#include <limits>

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace engine {

namespace {

// Exact at both ends.
template <class V>
V Between(V from, V to, float part) {
    // The shorter from + (to - from) * part may miss `to` by a rounding error when part is 1.
    return from * (1 - part) + to * part;
}

}  // namespace

float Eased(Ease ease, float part) {
    float rest = 1 - part;
    switch (ease) {
        case Ease::In:
            return part * part;
        case Ease::Out:
            return 1 - rest * rest;
        case Ease::InOut:
            // Two parabolas that meet at 0.5: part 0.25 gives 0.125, and part 0.75 gives 1 - 2 *
            // 0.0625 = 0.875.
            return part < 0.5f ? 2 * part * part : 1 - 2 * rest * rest;
        default:
            return part;
    }
}

struct Tween::State {
    float seconds = 0;
    float delay = 0;
    // Seconds played since the delay ran out.
    float passed = 0;
    Ease ease = Ease::Out;
    bool unscaled = false;
    bool over = false;
    bool lost = false;       // over before its goal, since somebody is gone
    LifeRef<Object> target;  // what it moves, if anything
    LifeRef<Object> owner;   // with which it ends, if any
    int64_t frame = 0;       // in which it was made
    std::function<Sampler()> begin;
    Sampler sample;                             // once it is its turn
    std::vector<std::shared_ptr<State>> steps;  // of a sequence
    size_t step = 0;
    Callback<void()> onUpdate, onDone;

    // An empty reference means a lost object only if it was set before. Without WasSet, a plain
    // Wait would count as dead from the start.
    bool IsAlive() const { return (target || !target.WasSet()) && (owner || !owner.WasSet()); }
    /// It or one of its steps still moves the object, or is owned by it.
    bool Involves(const Object& object) const {
        return !over && (target == &object || owner == &object ||
                         std::any_of(steps.begin(), steps.end(), [&](auto& one) { return one->Involves(object); }));
    }

    /// Lets go of all that it would call: a script's function may hold this tween.
    void Release() {
        // Must not run while this state is inside Advance, which still uses the steps and
        // callbacks. Kill therefore only sets `over`, and the module calls this later.
        begin = nullptr;
        sample = nullptr;
        onUpdate = onDone = nullptr;
        // The list is emptied before the loop, so whatever a released callback sets off finds no
        // steps here. Marking them as over makes handles that still point to a step report that it
        // no longer plays.
        for (auto& one : std::exchange(steps, {})) {
            one->over = true;
            one->Release();
        }
    }

    /// True when it is over; then `time` is what is left of it.
    bool Advance(float& time) {
        // The delay takes its share of the time first: with a delay of 0.1 and a time of 0.25, the
        // motion gets 0.15 in the same frame.
        if (over) return true;
        if (!IsAlive()) return over = lost = true;
        float waited = std::min(delay, time);
        delay -= waited;
        time -= waited;
        if (delay > 0) return false;
        // A sequence without steps goes through Sample, too, and with its 0 seconds is done at
        // once.
        bool done = steps.empty() ? Sample(time) : RunSteps(time);
        // Sampling and onUpdate may kill this tween. So `over` is tested after each of them, and a
        // killed one does not reach onDone.
        if (!over) onUpdate();
        if (!done || over) return over;
        // Set before the call, so that onDone finds the tween no longer playing, and a Kill(true)
        // from inside it does not run it a second time.
        over = true;
        onDone();
        return true;
    }

    bool Sample(float& time) {
        // The start value is fetched here, after the delay and the earlier steps, and just once.
        if (!sample && begin) sample = begin();
        passed += time;
        // A little less counts as all of it: sums of frame times are never exact.
        bool done = passed >= seconds * 0.9999f;
        // What is left goes to the next step of a sequence: 0.55 passed of 0.5 seconds leaves
        // 0.05. The lower limit matters when the tolerance above ends it a little early.
        time = done ? std::max(passed - seconds, 0.0f) : 0;
        // A tween of 0 seconds is done at its first sample, so the division is not reached for it.
        if (sample) sample(done ? 1 : Eased(ease, passed / seconds));
        return done;
    }

    bool RunSteps(float& time) {
        // One frame may finish several short steps, each handing on its rest in `time`. A step
        // that was killed counts as finished and the next one follows, while a lost one ends the
        // whole. A step's callback may kill the sequence, hence the test of `over` in each round.
        while (!over && step < steps.size() && steps[step]->Advance(time)) {
            if (steps[step]->lost)
                over = lost = true;
            else
                ++step;
        }
        return step == steps.size();
    }
};

/// Steps the tweens of the world, in the order in which they were made.
class Tweens final : public WorldModule {
public:
    explicit Tweens(World& world) : m_world(world) {
        world.AddStep(Stage::Animation, "tweens", [this](float) { Step(); });
    }
    ~Tweens() override {
        // A callback that holds its own tween forms a cycle of shared pointers, which emptying the
        // vector alone would not free.
        for (auto& state : m_running) state->Release();
    }

    void Add(std::shared_ptr<Tween::State> state) {
        state->frame = m_world.time.frame;
        m_running.push_back(std::move(state));
    }
    void Remove(const std::shared_ptr<Tween::State>& state) { std::erase(m_running, state); }
    const std::vector<std::shared_ptr<Tween::State>>& Running() const { return m_running; }

    /// An object stands for its node.
    static Object& OwnerOf(Object& owner) {
        // Targets are nodes. With owners stored as nodes as well, Involves can find both by
        // comparing one address.
        auto* object = dynamic_cast<SceneObject*>(&owner);
        return object ? object->GetNode() : owner;
    }

private:
    void Step() {
        for (size_t i = 0, count = m_running.size(); i < count; ++i) {
            // A copy, not a reference: callbacks may add tweens, and the vector may then move its
            // elements while this one is still advancing.
            auto state = m_running[i];
            if (state->frame == m_world.time.frame) continue;  // no time has passed for it
            float time = state->unscaled ? m_world.time.unscaledDelta : m_world.time.delta;
            // When Guarded returns false, the tween is ended, not tried again in each later frame.
            if (!World::Guarded("Tween", [&] { state->Advance(time); })) state->over = true;
        }
        // Releasing callbacks can run foreign destructors that come back to this module, so it
        // waits until erase_if has finished with the vector.
        std::vector<std::shared_ptr<Tween::State>> ended;
        std::erase_if(m_running, [&](auto& state) {
            if (state->over) ended.push_back(state);
            return state->over;
        });
        for (auto& state : ended) state->Release();
    }

    World& m_world;
    std::vector<std::shared_ptr<Tween::State>> m_running;
};

// A null target is for tweens that move no object; these end early only through their owner or by
// being killed.
Tween Tween::Start(Object* target, float seconds, std::function<Sampler()> begin) {
    auto state = std::make_shared<State>();
    state->seconds = seconds;
    state->begin = std::move(begin);
    state->target = target;
    World::Current().Module<Tweens>().Add(state);
    return Tween(std::move(state));
}

Tween Tween::Float(float from, float to, float seconds, Callback<void(float)> update) {
    Tween tween = Start(nullptr, seconds, [=] { return [=](float part) { update(Between(from, to, part)); }; });
    if (Object* owner = update.Owner().Get()) tween.SetOwner(*owner);
    return tween;
}

Tween Tween::Position(Node& node, Vec3 to, float seconds) {
    // The outer function runs when the tween's turn comes, so `from` is read then: in a sequence,
    // each motion starts where the one before left the node. The node is held by plain reference,
    // which relies on Advance testing the target before it samples.
    return Start(&node, seconds, [&node, to] {
        return [&node, to, from = node.Position()](float part) { node.SetPosition(Between(from, to, part)); };
    });
}

Tween Tween::LocalPosition(Node& node, Vec3 to, float seconds) {
    return Start(&node, seconds, [&node, to] {
        return [&node, to, from = node.LocalPosition()](float part) { node.SetLocalPosition(Between(from, to, part)); };
    });
}

Tween Tween::Anchored(RectNode& node, Vec2 to, float seconds) {
    return Start(&node, seconds, [&node, to] {
        return [&node, to, from = node.AnchoredPosition()](float part) {
            node.SetAnchoredPosition(Between(from, to, part));
        };
    });
}

Tween Tween::Scale(Node& node, Vec3 to, float seconds) {
    return Start(&node, seconds, [&node, to] {
        return [&node, to, from = node.LocalScale()](float part) { node.SetLocalScale(Between(from, to, part)); };
    });
}

Tween Tween::Arc(Node& node, Vec3 to, float height, float seconds) {
    return Start(&node, seconds,
                 [&node, to, height] {
                     return [&node, to, height, from = node.Position()](float part) {
                         // The lift is a parabola, 0 at both ends and the full height in the
                         // middle; at part 0.25 it is 4 * 0.25 * 0.75 = 0.75 of the height.
                         node.SetPosition(Between(from, to, part) + upAxis * (4 * height * part * (1 - part)));
                     };
                 })
        .SetEase(Ease::Linear);
}

// Without a begin function nothing is sampled; it only uses up its time.
Tween Tween::Wait(float seconds) { return Start(nullptr, seconds, {}); }

Tween Tween::Sequence(std::vector<Tween> steps) {
    Tween whole = Start(nullptr, 0, {});
    for (Tween& step : steps) {
        if (!step.m_state) continue;
        // From here on the whole advances this step. Left in the module, it would move twice in
        // each frame. Its own delay, ease and callbacks still count, but not its unscaled flag,
        // which only the module reads: set that on the whole.
        World::Current().Module<Tweens>().Remove(step.m_state);
        whole.m_state->steps.push_back(std::move(step.m_state));
    }
    return whole;
}

Tween& Tween::SetEase(Ease ease) {
    if (m_state) m_state->ease = ease;
    return *this;
}

Tween& Tween::SetDelay(float seconds) {
    if (m_state) m_state->delay = seconds;
    return *this;
}

Tween& Tween::SetUnscaled() {
    if (m_state) m_state->unscaled = true;
    return *this;
}

Tween& Tween::SetOwner(Object& owner) {
    if (m_state) m_state->owner = Tweens::OwnerOf(owner);
    return *this;
}

Tween& Tween::OnUpdate(Callback<void()> call) {
    // Once a tween has been released, nothing would clear a callback stored later, and one that
    // holds this tween would keep it alive for good.
    if (m_state && !m_state->over) m_state->onUpdate = std::move(call);
    return *this;
}

Tween& Tween::OnDone(Callback<void()> call) {
    if (m_state && !m_state->over) m_state->onDone = std::move(call);
    return *this;
}

bool Tween::IsPlaying() const { return m_state && !m_state->over && m_state->IsAlive(); }

void Tween::Kill(bool atGoal) {
    if (!m_state) return;
    // Keeps the state while Advance runs, since a callback may overwrite or destroy this handle.
    auto state = m_state;
    float all = std::numeric_limits<float>::infinity();
    // Infinity stays infinite after a delay or a step has taken its part, so one call runs through
    // the delay and all steps of a sequence.
    if (atGoal) state->Advance(all);
    state->over = true;
}

bool Tween::IsTweening(Object& owner) {
    auto& running = World::Current().Module<Tweens>().Running();
    return std::any_of(running.begin(), running.end(),
                       [&, object = &Tweens::OwnerOf(owner)](auto& state) { return state->Involves(*object); });
}

void Tween::KillAll(Object& owner) {
    // Only marks them, so that the list keeps its shape while it is walked, here or in the
    // module's own step.
    for (auto& state : World::Current().Module<Tweens>().Running())
        if (state->Involves(Tweens::OwnerOf(owner))) state->over = true;
}

void Tween::Describe(TypeBuilder<Tween>& type) {
    type.Method<&Tween::Float>()
        .Method<&Tween::Position>()
        .Method<&Tween::LocalPosition>()
        .Method<&Tween::Anchored>()
        .Method<&Tween::Scale>()
        .Method<&Tween::Arc>()
        .Method<&Tween::Wait>()
        .Method<&Tween::Sequence>()
        .Method<&Tween::SetEase>()
        .Method<&Tween::SetDelay>()
        .Method<&Tween::SetUnscaled>()
        .Method<&Tween::SetOwner>()
        .Method<&Tween::OnUpdate>()
        .Method<&Tween::OnDone>()
        .Method<&Tween::IsPlaying>()
        .Method<&Tween::Kill>()
        .Method<&Tween::IsTweening>()
        .Method<&Tween::KillAll>()
        .Constants<Ease>();
}

void RegisterTweenTypes() { RegisterTypes<Tween, TweenComponent, Curve, CurveKey>(); }

}  // namespace engine
