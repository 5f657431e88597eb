#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace engine {

class Routine;

/// Work over several frames, as a coroutine of a component:
///
///     Routine Door::Open() {
///         co_await Seconds(0.5f);
///         while (!IsOpen()) { Turn(); co_await NextFrame(); }
///     }
///     StartRoutine(Open());
///
/// Take parameters by value: the first stretch runs at once, the rest when the caller's arguments are long gone.
class RoutineState {
public:
    enum class Point { Frame, EndOfFrame };

    bool Done() const { return m_done; }

private:
    friend class Routine;
    friend class RoutineRunner;
    template <class>
    friend struct RoutineWait;

    std::coroutine_handle<> m_handle;
    std::function<bool()> m_ready;  // what the routine waits for
    Point m_point = Point::Frame;
    int64_t m_frame = 0;  // in which it last ran
    std::exception_ptr m_error;
    bool m_done = false;
    bool m_running = false;
};

/// Tells whether a started routine has ended, and stops it by its component's StopRoutine.
using RoutineRef = std::shared_ptr<RoutineState>;

class Routine {
public:
    struct promise_type {
        RoutineRef state = std::make_shared<RoutineState>();

        Routine get_return_object();
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept {
            state->m_done = true;
            return {};
        }
        void return_void() {}
        void unhandled_exception() { state->m_error = std::current_exception(); }
    };

    Routine(Routine&& other) noexcept : m_state(std::move(other.m_state)) {}
    Routine& operator=(Routine&&) = delete;
    /// One that was never started is dropped.
    ~Routine();

private:
    friend class RoutineRunner;
    friend class Component;
    explicit Routine(RoutineRef state) : m_state(std::move(state)) {}

    RoutineRef m_state;
};

/// What `co_await` suspends on: goes on at the first such point to come, `Frame` in a later frame, at which `ready` is
/// true.
template <class Ready>
struct RoutineWait {
    Ready ready;
    RoutineState::Point point = RoutineState::Point::Frame;

    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<Routine::promise_type> handle) {
        RoutineState& state = *handle.promise().state;
        state.m_ready = std::move(ready);
        state.m_point = point;
    }
    void await_resume() const noexcept {}
};

/// At the routine point of the next frame.
inline auto NextFrame() {
    return RoutineWait{[] { return true; }};
}
/// After that much game time.
RoutineWait<std::function<bool()>> Seconds(float seconds);
/// After the picture of this frame was drawn.
inline auto EndOfFrame() {
    return RoutineWait{[] { return true; }, RoutineState::Point::EndOfFrame};
}
/// Asked once a frame.
inline auto Until(std::function<bool()> ready) { return RoutineWait{std::move(ready)}; }
/// Until another routine has ended, in whatever way.
inline auto EndOf(RoutineRef routine) {
    return RoutineWait{[routine = std::move(routine)] { return routine->Done(); }};
}

inline Routine Routine::promise_type::get_return_object() {
    state->m_handle = std::coroutine_handle<promise_type>::from_promise(*this);
    return Routine(state);
}

}  // namespace engine
