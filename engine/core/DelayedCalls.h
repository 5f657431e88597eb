/*
 * Keeps the work that components put off: calls in a heap by due time, and coroutines that go on
 * when their wait is over. RunDue and Step must be called at their points of the frame; only a
 * routine's first stretch runs at once, inside Start. Owners are held by id or Ref, so a component
 * may be destroyed while its work still waits.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/core/World.h"

namespace engine {

/// The delayed calls of all components, by due time.
class DelayedCalls final : public WorldModule {
public:
    explicit DelayedCalls(World& world) : m_world(world) {}

    /// `every` below 0: once.
    void Add(const Component& owner, std::string_view name, float delay, float every, std::function<void()> call);
    bool IsPending(const Component& owner, std::string_view name) const;
    /// No name: all.
    void Cancel(const Component& owner, const std::string_view* name);
    void RunDue();

private:
    struct Call {
        double due;
        uint64_t number;  // in the order in which they were asked for
        ObjectId owner;
        std::string name;
        float every;
        std::function<void()> run;
        bool cancelled = false;
    };
    using CallRef = std::shared_ptr<Call>;
    static bool Later(const CallRef& a, const CallRef& b);
    void Forget(const CallRef& call);

    World& m_world;
    // Holds cancelled calls too, until their time comes.
    std::vector<CallRef> m_heap;
    // Holds no cancelled calls, and no owner whose list has become empty.
    std::unordered_map<ObjectId, std::vector<CallRef>> m_byOwner;
    uint64_t m_next = 1;
};

/// Steps the started routines of all components.
class RoutineRunner final : public WorldModule {
public:
    explicit RoutineRunner(World& world) : m_world(world) {}
    ~RoutineRunner() override;

    RoutineRef Start(Component& owner, Routine routine);
    void Stop(RoutineState& routine);
    void StopAllOf(const Component& owner);
    void Step(RoutineState::Point point);

private:
    struct Running {
        Ref<Component> owner;
        RoutineRef routine;
    };
    void Resume(const Running& running);
    static void End(RoutineState& routine);

    World& m_world;
    std::vector<Running> m_running;
};

}  // namespace engine
