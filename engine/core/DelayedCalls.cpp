/*
 * Runs calls that have come due and resumes coroutines whose wait is over, for components that may
 * be gone by then. Each call is shared by a heap, which gives the order, and a list per owner,
 * which answers IsPending and Cancel. Add, Cancel and Forget keep the two in step, and RunDue
 * empties the heap up to the present time. The routine part works on one list, from which Step
 * alone removes entries, so that hooks may start and stop routines in the middle of a pass.
 */
#include "engine/core/DelayedCalls.h"

#include <algorithm>

#include "engine/core/Log.h"

namespace engine {

// The standard heap keeps its greatest element in front, so "later" as the order puts the earliest
// call there, and of two due together the one asked for first.
bool DelayedCalls::Later(const CallRef& a, const CallRef& b) {
    return a->due != b->due ? a->due > b->due : a->number > b->number;
}

void DelayedCalls::Add(const Component& owner, std::string_view name, float delay, float every,
                       std::function<void()> call) {
    double due = m_world.time.now + std::max(0.0, static_cast<double>(delay));  // in this order NaN counts as 0
    auto entry = std::make_shared<Call>(Call{due, m_next++, owner.Id(), std::string(name), every, std::move(call)});
    m_byOwner[owner.Id()].push_back(entry);
    m_heap.push_back(std::move(entry));
    std::push_heap(m_heap.begin(), m_heap.end(), Later);
}

bool DelayedCalls::IsPending(const Component& owner, std::string_view name) const {
    auto found = m_byOwner.find(owner.Id());
    return found != m_byOwner.end() &&
           std::any_of(found->second.begin(), found->second.end(), [&](const CallRef& c) { return c->name == name; });
}

void DelayedCalls::Cancel(const Component& owner, const std::string_view* name) {
    auto found = m_byOwner.find(owner.Id());
    if (found == m_byOwner.end()) return;
    // Cancelled calls are only marked: their heap entries stay until they come due, when RunDue
    // drops them.
    std::erase_if(found->second, [&](const CallRef& call) {
        if (name && call->name != *name) return false;
        return call->cancelled = true;
    });
    if (found->second.empty()) m_byOwner.erase(found);
}

void DelayedCalls::Forget(const CallRef& call) {
    auto found = m_byOwner.find(call->owner);
    if (found == m_byOwner.end()) return;
    std::erase(found->second, call);
    if (found->second.empty()) m_byOwner.erase(found);
}

void DelayedCalls::RunDue() {
    uint64_t before = m_next;  // what is asked for from here on waits for the next time
    std::vector<CallRef> waiting;
    while (!m_heap.empty() && m_heap.front()->due <= m_world.time.now) {
        std::pop_heap(m_heap.begin(), m_heap.end(), Later);
        CallRef call = std::move(m_heap.back());
        m_heap.pop_back();
        if (call->cancelled) continue;
        // Without this, a call that asks for another with delay 0 would keep the loop going for
        // ever.
        if (call->number >= before) {
            waiting.push_back(std::move(call));
            continue;
        }
        auto* owner = static_cast<Component*>(Find(call->owner));
        if (!owner) {
            Forget(call);
            continue;
        }
        bool repeats = call->every >= 0;
        // Forgotten before it runs, so that within the call IsPending no longer finds it and the
        // same name can be asked for afresh.
        if (!repeats) Forget(call);
        World::Guarded(World::Hook{*owner, call->name.c_str()}, call->run);
        if (!repeats || call->cancelled) continue;
        // Counted from the due time, not from now, so the rhythm holds: due at 1.0 with an
        // interval of 0.5, a pass at 1.7 runs it for 1.0 and 1.5 and leaves it due at 2.0.
        call->due += call->every;
        if (call->every == 0)
            waiting.push_back(std::move(call));
        else
            m_heap.push_back(std::move(call)), std::push_heap(m_heap.begin(), m_heap.end(), Later);
    }
    for (CallRef& call : waiting) {
        m_heap.push_back(std::move(call));
        std::push_heap(m_heap.begin(), m_heap.end(), Later);
    }
}

Routine::~Routine() {
    // Only a routine that was never started still has its state here, for Start takes it away.
    if (m_state && m_state->m_handle) m_state->m_handle.destroy();
}

RoutineWait<std::function<bool()>> Seconds(float seconds) {
    double due = World::Current().time.now + static_cast<double>(seconds);
    return {[due] { return World::Current().time.now >= due; }};
}

RoutineRunner::~RoutineRunner() {
    for (Running& running : m_running) End(*running.routine);
}

void RoutineRunner::End(RoutineState& routine) {
    routine.m_done = true;
    // A coroutine can't be destroyed while it runs, so one that stops itself is only marked, and
    // Resume calls End again once it is suspended. The handle is cleared before the frame goes,
    // lest a destructor in it lead to a second destroy.
    if (!routine.m_running && routine.m_handle) std::exchange(routine.m_handle, nullptr).destroy();
}

void RoutineRunner::Resume(const Running& running) {
    RoutineState& routine = *running.routine;
    routine.m_ready = nullptr;
    routine.m_frame = m_world.time.frame;
    routine.m_running = true;
    routine.m_handle.resume();
    routine.m_running = false;
    if (routine.m_error) {
        auto raise = [&] { std::rethrow_exception(std::exchange(routine.m_error, nullptr)); };
        if (Component* owner = running.owner.Get())
            World::Guarded(World::Hook{*owner, "routine"}, raise);
        else
            World::Guarded("A routine whose component is gone", raise);
    }
    if (routine.m_done) End(routine);
}

RoutineRef RoutineRunner::Start(Component& owner, Routine routine) {
    RoutineRef state = std::exchange(routine.m_state, nullptr);
    Running running{&owner, state};
    if (!owner.Owner().IsActiveInTree()) {
        log::Error("A routine can't start on the inactive " + owner.Describe());
        End(*state);
        return state;
    }
    m_running.push_back(running);  // first, for the first stretch may deactivate the object
    Resume(running);
    return state;
}

void RoutineRunner::Stop(RoutineState& routine) {
    if (!routine.m_done) End(routine);
}

void RoutineRunner::StopAllOf(const Component& owner) {
    for (size_t i = 0; i < m_running.size(); ++i)
        if (m_running[i].owner.Id() == owner.Id()) Stop(*m_running[i].routine);
}

void RoutineRunner::Step(RoutineState::Point point) {
    // A routine started by another's step has just run: it goes on at the next frame.
    for (size_t i = 0, count = m_running.size(); i < count; ++i) {
        // A copy, for the routine may start others and so move the list's storage.
        Running running = m_running[i];
        RoutineState& routine = *running.routine;
        if (routine.m_done || routine.m_point != point) continue;
        if (point == RoutineState::Point::Frame && routine.m_frame == m_world.time.frame) continue;
        Component* owner = running.owner.Get();
        // A missing owner or a failed test ends the routine. The test itself may stop it too,
        // hence the second look at m_done.
        bool ready = false;
        if (!owner ||
            !World::Guarded(World::Hook{*owner, "routine"}, [&] { ready = !routine.m_ready || routine.m_ready(); }))
            End(routine);
        else if (ready && !routine.m_done)
            Resume(running);
    }
    std::erase_if(m_running, [](const Running& running) { return running.routine->Done(); });
}

}  // namespace engine
