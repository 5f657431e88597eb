#pragma once

#include <memory>
#include <type_traits>

#include "engine/core/Ref.h"

namespace engine {

/// A script's function behind a Delegate.
template <class F>
class ScriptCall;
template <class R, class... A>
class ScriptCall<R(A...)> {
public:
    virtual ~ScriptCall() = default;
    virtual R operator()(A... arguments) = 0;
    virtual bool Equals(const ScriptCall& other) const = 0;
};

template <class F>
class Delegate;

/// A function to call back. Two are equal when they call the same method of the same object, the same free function or
/// the same script function; one whose object is destroyed knows it.
template <class R, class... A>
class Delegate<R(A...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}
    Delegate(std::shared_ptr<ScriptCall<R(A...)>> script) : m_script(std::move(script)) {}

    /// `Delegate<...>::Of<&Class::Method>(this)`. An object that is no engine::Object must live longer than the
    /// delegate.
    template <auto Method, class T>
        requires std::is_member_function_pointer_v<decltype(Method)>
    static Delegate Of(T* target) {
        Delegate made;
        if constexpr (std::is_base_of_v<Object, T>) made.m_id = target->Id();
        // By the class that has the method: a base and what derives from it make equal ones.
        const ClassOf<Method>* self = target;
        made.m_target = const_cast<ClassOf<Method>*>(self);
        made.m_call = &Call<ClassOf<Method>, Method>;
        return made;
    }
    /// A free function that takes the target first.
    template <auto Function, class T>
        requires(!std::is_member_function_pointer_v<decltype(Function)>)
    static Delegate Of(T* target) {
        Delegate made;
        if constexpr (std::is_base_of_v<Object, T>) made.m_id = target->Id();
        made.m_target = target;
        made.m_call = [](void* object, A... arguments) -> R {
            return Function(*static_cast<T*>(object), static_cast<A&&>(arguments)...);
        };
        return made;
    }
    /// A free or static function.
    template <auto Function>
    static Delegate Of() {
        Delegate made;
        made.m_call = [](void*, A... arguments) -> R { return Function(static_cast<A&&>(arguments)...); };
        return made;
    }

    explicit operator bool() const { return m_call || m_script; }
    /// The target was an object that has been destroyed since.
    bool IsGone() const { return m_id.slot != 0 && !Find(m_id); }

    R operator()(A... arguments) const {
        if (m_script) return (*m_script)(static_cast<A&&>(arguments)...);
        if (!m_call) detail::ThrowEmpty(false);
        if (IsGone()) detail::ThrowEmpty(true);
        return m_call(m_target, static_cast<A&&>(arguments)...);
    }

    bool operator==(const Delegate& other) const {
        if (m_script && other.m_script) return m_script->Equals(*other.m_script);
        return !m_script == !other.m_script && m_call == other.m_call && m_target == other.m_target &&
               m_id == other.m_id;
    }

private:
    template <class M, class C>
    static C* ClassOfMember(M C::*);
    template <auto Method>
    using ClassOf = std::remove_pointer_t<decltype(ClassOfMember(Method))>;

    // The class is named for itself: the method alone doesn't keep like-named classes of two sources apart.
    template <class C, auto Method>
    static R Call(void* object, A... arguments) {
        return (static_cast<C*>(object)->*Method)(static_cast<A&&>(arguments)...);
    }

    ObjectId m_id;  // of a target that can be destroyed
    void* m_target = nullptr;
    R (*m_call)(void*, A...) = nullptr;
    std::shared_ptr<ScriptCall<R(A...)>> m_script;
};

}  // namespace engine
