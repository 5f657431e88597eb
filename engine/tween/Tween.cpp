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
            return part < 0.5f ? 2 * part * part : 1 - 2 * rest * rest;
        default:
            return part;
    }
}

struct Tween::State {
    float seconds = 0;
    float delay = 0;
    float passed = 0;
    Ease ease = Ease::Out;
    bool unscaled = false;
    bool over = false;
    ObjectId target;    // what it moves, if anything
    ObjectId owner;     // with which it ends, if any
    int64_t frame = 0;  // in which it was made
    std::function<Sampler()> begin;
    Sampler sample;                             // once it is its turn
    std::vector<std::shared_ptr<State>> steps;  // of a sequence
    size_t step = 0;
    std::function<void()> onUpdate, onDone;

    bool IsAlive() const { return (!target.slot || Find(target)) && (!owner.slot || Find(owner)); }
    bool BelongsTo(ObjectId id) const { return target == id || owner == id; }

    /// True when it is over; then `time` is what is left of it.
    bool Advance(float& time) {
        if (over || !IsAlive()) return over = true;
        float waited = std::min(delay, time);
        delay -= waited;
        time -= waited;
        if (delay > 0) return false;
        bool done = steps.empty() ? Sample(time) : RunSteps(time);
        if (onUpdate) onUpdate();
        if (!done || over) return over;
        over = true;
        if (onDone) onDone();
        return true;
    }

    bool Sample(float& time) {
        if (!sample && begin) sample = begin();
        passed += time;
        // A little less counts as all of it: sums of frame times are never exact.
        bool done = passed >= seconds * 0.9999f;
        time = done ? std::max(passed - seconds, 0.0f) : 0;
        if (sample) sample(done ? 1 : Eased(ease, passed / seconds));
        return done;
    }

    bool RunSteps(float& time) {
        while (step < steps.size() && !over && steps[step]->Advance(time)) ++step;
        return step == steps.size();
    }
};

/// Steps the tweens of the world, in the order in which they were made.
class Tweens final : public WorldModule {
public:
    explicit Tweens(World& world) : m_world(world) {
        world.AddStep(Stage::Animation, "tweens", [this](float) { Step(); });
    }

    void Add(std::shared_ptr<Tween::State> state) {
        state->frame = m_world.time.frame;
        m_running.push_back(std::move(state));
    }
    void Remove(const std::shared_ptr<Tween::State>& state) { std::erase(m_running, state); }
    const std::vector<std::shared_ptr<Tween::State>>& Running() const { return m_running; }

    static ObjectId OwnerOf(const Object& owner) {
        auto* object = dynamic_cast<const SceneObject*>(&owner);
        return object ? object->GetNode().Id() : owner.Id();
    }

private:
    void Step() {
        for (size_t i = 0, count = m_running.size(); i < count; ++i) {
            auto state = m_running[i];
            if (state->frame == m_world.time.frame) continue;  // no time has passed for it
            float time = state->unscaled ? m_world.time.unscaledDelta : m_world.time.delta;
            if (!World::Guarded("Tween", [&] { state->Advance(time); })) state->over = true;
        }
        std::erase_if(m_running, [](auto& state) { return state->over; });
    }

    World& m_world;
    std::vector<std::shared_ptr<Tween::State>> m_running;
};

Tween Tween::Start(Object* target, float seconds, std::function<Sampler()> begin) {
    auto state = std::make_shared<State>();
    state->seconds = seconds;
    state->begin = std::move(begin);
    if (target) state->target = target->Id();
    World::Current().Module<Tweens>().Add(state);
    return Tween(std::move(state));
}

Tween Tween::Float(float from, float to, float seconds, std::function<void(float)> update) {
    return Start(nullptr, seconds,
                 [=, update = std::move(update)] { return [=](float part) { update(Between(from, to, part)); }; });
}

Tween Tween::Position(Node& node, Vec3 to, float seconds) {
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
                         node.SetPosition(Between(from, to, part) + upAxis * (4 * height * part * (1 - part)));
                     };
                 })
        .SetEase(Ease::Linear);
}

Tween Tween::Wait(float seconds) { return Start(nullptr, seconds, {}); }

Tween Tween::Sequence(std::vector<Tween> steps) {
    Tween whole = Start(nullptr, 0, {});
    for (Tween& step : steps) {
        if (!step.m_state) continue;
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

Tween& Tween::OnUpdate(std::function<void()> call) {
    if (m_state) m_state->onUpdate = std::move(call);
    return *this;
}

Tween& Tween::OnDone(std::function<void()> call) {
    if (m_state) m_state->onDone = std::move(call);
    return *this;
}

bool Tween::IsPlaying() const { return m_state && !m_state->over && m_state->IsAlive(); }

void Tween::Kill(bool atGoal) {
    if (!m_state) return;
    auto state = m_state;
    float all = std::numeric_limits<float>::infinity();
    if (atGoal) state->Advance(all);
    state->over = true;
}

bool Tween::IsTweening(const Object& owner) {
    auto runs = [id = Tweens::OwnerOf(owner)](auto& state) { return !state->over && state->BelongsTo(id); };
    auto& running = World::Current().Module<Tweens>().Running();
    return std::any_of(running.begin(), running.end(), [&](auto& state) {
        return runs(state) || (!state->over && std::any_of(state->steps.begin(), state->steps.end(), runs));
    });
}

void Tween::KillAll(const Object& owner) {
    ObjectId id = Tweens::OwnerOf(owner);
    for (auto& state : World::Current().Module<Tweens>().Running()) {
        if (state->BelongsTo(id)) state->over = true;
        for (auto& step : state->steps)
            if (step->BelongsTo(id)) state->over = true;
    }
}

void Tween::Describe(TypeBuilder<Tween>& type) {
    type.Name("Tween")
        .Method<&Tween::Float>("Float")
        .Method<&Tween::Position>("Position")
        .Method<&Tween::LocalPosition>("LocalPosition")
        .Method<&Tween::Anchored>("Anchored")
        .Method<&Tween::Scale>("Scale")
        .Method<&Tween::Arc>("Arc")
        .Method<&Tween::Wait>("Wait")
        .Method<&Tween::Sequence>("Sequence")
        .Method<&Tween::SetEase>("SetEase")
        .Method<&Tween::SetDelay>("SetDelay")
        .Method<&Tween::SetUnscaled>("SetUnscaled")
        .Method<&Tween::SetOwner>("SetOwner")
        .Method<&Tween::OnUpdate>("OnUpdate")
        .Method<&Tween::OnDone>("OnDone")
        .Method<&Tween::IsPlaying>("IsPlaying")
        .Method<&Tween::Kill>("Kill")
        .Method<&Tween::IsTweening>("IsTweening")
        .Method<&Tween::KillAll>("KillAll")
        .Constant("Linear", static_cast<int64_t>(Ease::Linear))
        .Constant("In", static_cast<int64_t>(Ease::In))
        .Constant("Out", static_cast<int64_t>(Ease::Out))
        .Constant("InOut", static_cast<int64_t>(Ease::InOut));
}

void RegisterTweenTypes() { RegisterTypes<Tween, TweenComponent, Curve, CurveKey>(); }

}  // namespace engine
