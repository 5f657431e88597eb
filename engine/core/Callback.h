#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <type_traits>

#include "engine/core/Delegate.h"
#include "engine/pool/LifeRef.h"

namespace engine {

class WorldModule;

template <class F>
class Callback;

/// What is called once something is done, and with whom that ends:
///
///     Tween::Wait(1).OnDone({this, [this] { Arrive(); }});
///
/// The owner is a component, a node or an object, for a pooled one this use of it; or a module of the world.
template <class... A>
class Callback<void(A...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template <class T, std::invocable<A...> F>
    Callback(T* owner, F call) : m_call(std::make_shared<std::function<void(A...)>>(std::move(call))) {
        if constexpr (std::is_base_of_v<Object, T>)
            m_owner = owner;
        else
            static_assert(std::is_base_of_v<WorldModule, T>, "Nobody could tell when such an owner is gone");
    }
    template <std::invocable<A...> F>
        requires(!std::same_as<F, Callback>)
    Callback(F) {
        static_assert(sizeof(F) == 0, "Say with whom the callback ends: {owner, call}");
    }
    /// A script's function ends with the scripts.
    Callback(std::shared_ptr<ScriptCall<void(A...)>> script) {
        if (!script) return;
        m_call = std::make_shared<std::function<void(A...)>>(
            [script = std::move(script)](A... arguments) { (*script)(static_cast<A&&>(arguments)...); });
    }

    /// Whether there is something to call. False, too, once the owner is gone.
    explicit operator bool() const { return m_call && !IsGone(); }
    /// None for a script's, and for one of a module.
    const LifeRef<Object>& Owner() const { return m_owner; }
    bool IsGone() const { return m_owner.WasSet() && !m_owner; }

    /// Nothing once the owner is gone. The call may replace this callback.
    void operator()(A... arguments) const {
        if (!*this) return;
        auto call = m_call;
        (*call)(static_cast<A&&>(arguments)...);
    }

private:
    LifeRef<Object> m_owner;
    std::shared_ptr<std::function<void(A...)>> m_call;
};

}  // namespace engine
