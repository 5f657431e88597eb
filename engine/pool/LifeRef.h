#pragma once

#include <concepts>

#include "engine/core/Ref.h"

namespace engine {

class SceneObject;

/// Ends the current use of the object and of all below it but copies of pools that are in use: every LifeRef to them is
/// empty, and what their components have still to call is cancelled.
void EndLife(const SceneObject& object);

namespace lua {
template <class V>
struct Stack;
}

/// Holds a scene object that may go back to a pool, or a component or node on it: empty once that use of it is over,
/// whoever has the object next. For what no pool knows it is a Ref.
template <class T>
class LifeRef {
public:
    LifeRef() = default;
    LifeRef(std::nullptr_t) {}
    LifeRef(T* object) : m_object(object), m_life(LifeOf(m_object.Id())) {}
    LifeRef(T& object) : LifeRef(&object) {}
    template <class U>
        requires(!std::same_as<U, T> && std::convertible_to<U*, T*>)
    LifeRef(const LifeRef<U>& other) : m_object(other.m_object), m_life(other.m_life) {}
    /// What a call has just returned. A Ref that was kept may be another's by now, and nobody could tell.
    template <class U>
        requires(std::convertible_to<U*, T*>)
    LifeRef(Ref<U>&& object) : LifeRef(static_cast<T*>(object.Get())) {}

    T* Get() const { return LifeOf(m_object.Id()) == m_life ? m_object.Get() : nullptr; }
    T* operator->() const {
        T* object = Get();
        if (!object) [[unlikely]]
            detail::ThrowEmpty(WasSet());
        return object;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Get() != nullptr; }
    /// True for one that was given an object, also when that life is over.
    bool WasSet() const { return m_object.WasSet(); }

    bool operator==(const LifeRef& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }
    bool operator==(std::nullptr_t) const { return !*this; }

private:
    template <class U>
    friend class LifeRef;
    static uint32_t LifeOf(ObjectId id) { return detail::slots[id.slot].life; }

    Ref<T> m_object;
    uint32_t m_life = 0;
};

/// Scripts get the object itself.
template <class T>
struct lua::Stack<LifeRef<T>> {
    using Target = T;
    template <class State>
    static void Push(State* lua, const LifeRef<T>& value) {
        Stack<T*>::Push(lua, value.Get());
    }
    template <class State>
    static bool TryTake(State* lua, int index, LifeRef<T>& value) {
        T* object = nullptr;
        if (!Stack<T*>::TryTake(lua, index, object)) return false;
        value = object;
        return true;
    }
};

}  // namespace engine
