#pragma once

#include <memory>
#include <optional>
#include <tuple>

#include "engine/core/Type.h"
#include "engine/core/Values.h"
#include "engine/lua/Stack.h"

/// Included by the sources that define a `Describe`.
namespace engine {

namespace detail {

template <class V>
struct IsRef : std::false_type {};
template <class T>
struct IsRef<Ref<T>> : std::true_type {
    using Target = T;
};
template <class V>
struct IsVector : std::false_type {};
template <class T>
struct IsVector<std::vector<T>> : std::true_type {};
template <class V>
struct IsAsset : std::false_type {};
template <class T>
struct IsAsset<std::shared_ptr<T>> : std::is_base_of<Asset, T> {
    using Target = T;
};

template <class V>
void Read(V& value, const Json& json, ReadContext& context) {
    if constexpr (std::is_enum_v<V> || (std::is_integral_v<V> && !std::is_same_v<V, bool>)) {
        int64_t number = 0;
        ReadValue(number, json, context);
        auto fitting = static_cast<V>(number);
        if (static_cast<int64_t>(fitting) != number) throw std::runtime_error("the number is out of range");
        value = fitting;
    } else if constexpr (std::is_floating_point_v<V>) {
        double number = 0;
        ReadValue(number, json, context);
        value = static_cast<V>(number);
    } else if constexpr (IsRef<V>::value) {
        using T = typename IsRef<V>::Target;
        value = dynamic_cast<T*>(ReadObject(json, context, [](Object* o) -> void* { return dynamic_cast<T*>(o); }));
    } else if constexpr (IsAsset<V>::value) {
        using T = typename IsAsset<V>::Target;
        value = std::static_pointer_cast<T>(ReadAsset(json, context, typeid(T)));
    } else if constexpr (IsVector<V>::value) {
        V items;
        for (size_t i = 0, count = ListSize(json); i < count; ++i) {
            typename V::value_type item{};
            Read(item, ListItem(json, i), context);
            items.push_back(std::move(item));
        }
        value = std::move(items);
    } else if constexpr (requires { ReadValue(value, json, context); }) {
        ReadValue(value, json, context);
    } else if constexpr (HasDescription<V>) {
        ReadFields(&value, TypeOf<V>(), json, context);
    } else {
        throw std::runtime_error("has no form in a file");
    }
}

template <class V>
void Remap(V& value, const CopyMap& copies) {
    if constexpr (IsRef<V>::value) {
        if (Object* copy = copies.Find(value.Id())) value = static_cast<typename IsRef<V>::Target*>(copy);
    } else if constexpr (IsVector<V>::value) {
        if constexpr (!std::is_arithmetic_v<typename V::value_type>)
            for (auto& item : value) Remap(item, copies);
    } else if constexpr (HasDescription<V>) {
        for (const Field& field : TypeOf<V>().fields)
            if (!field.isStatic) field.value->remap(field.address(&value), copies);
    }
}

template <class V>
std::string Text(const V& value) {
    if constexpr (std::is_same_v<V, bool>)
        return ValueText(value);
    else if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
        return ValueText(static_cast<int64_t>(value));
    else if constexpr (std::is_floating_point_v<V>)
        return ValueText(static_cast<double>(value));
    else if constexpr (IsRef<V>::value)
        return ValueText(static_cast<const Object*>(Find(value.Id())));
    else if constexpr (IsAsset<V>::value)
        return value ? value->name : "none";
    else if constexpr (IsVector<V>::value)
        return std::to_string(value.size()) + " items";
    else if constexpr (requires { ValueText(value); })
        return ValueText(value);
    else
        return "...";
}

template <class V>
const ValueType& ValueTypeOf() {
    static const ValueType type{
        [](void* to, const void* from) {
            if constexpr (std::is_copy_assignable_v<V>) *static_cast<V*>(to) = *static_cast<const V*>(from);
        },
        [](void* value, const Json& json, ReadContext& context) { Read(*static_cast<V*>(value), json, context); },
        [](void* value, const CopyMap& copies) { Remap(*static_cast<V*>(value), copies); },
        [](const void* value) { return Text(*static_cast<const V*>(value)); },
        [](lua_State* lua, const void* value) { lua::Push(lua, *static_cast<const V*>(value)); },
        [](lua_State* lua, int index, void* value) {
            if constexpr (std::is_move_assignable_v<V>) *static_cast<V*>(value) = lua::Take<V>(lua, index);
        },
    };
    return type;
}

template <class M>
struct MemberOf;
template <class C, class V>
struct MemberOf<V C::*> {
    using Class = C;
    using Value = V;
};

/// The parts of a function that is called from the stack: self first unless it is static, then its arguments.
template <class F>
struct Signature;
template <class R, class... A>
struct Signature<R (*)(A...)> {
    using Class = void;
    using Result = R;
    using Arguments = std::tuple<lua::Argument<A>...>;
    using Stored = std::tuple<typename lua::Argument<A>::Stored...>;
    static constexpr int count = sizeof...(A);
};
template <class R, class... A>
struct Signature<R (*)(A...) noexcept> : Signature<R (*)(A...)> {};
template <class C, class R, class... A>
struct Signature<R (C::*)(A...)> : Signature<R (*)(A...)> {
    using Class = C;
};
template <class C, class R, class... A>
struct Signature<R (C::*)(A...) const> : Signature<R (C::*)(A...)> {};

/// `T` is the described class: a function inherited from a base is called on it.
template <class T, auto Function>
int CallFromStack(lua_State* lua, int first) {
    using S = Signature<decltype(Function)>;
    using Arguments = typename S::Arguments;
    constexpr bool isStatic = std::is_void_v<typename S::Class>;
    constexpr int skip = isStatic ? 0 : 1;
    constexpr auto function = Function;  // called by its own name, a private one would be refused
    auto withArguments = [&]<size_t... I>(std::index_sequence<I...>) {
        [[maybe_unused]]
        typename S::Stored kept{std::tuple_element_t<I, Arguments>::Take(lua, first + skip + static_cast<int>(I))...};
        auto call = [&]() -> decltype(auto) {
            if constexpr (isStatic) {
                return function(std::tuple_element_t<I, Arguments>::Pass(std::get<I>(kept))...);
            } else {
                auto& self = lua::Self<T>(lua, first);
                return (self.*function)(std::tuple_element_t<I, Arguments>::Pass(std::get<I>(kept))...);
            }
        };
        if constexpr (std::is_void_v<typename S::Result>) {
            call();
            return 0;
        } else {
            lua::Push<std::remove_cvref_t<typename S::Result>>(lua, call());
            return 1;
        }
    };
    return withArguments(std::make_index_sequence<S::count>());
}

template <auto Function>
bool FitsStack(lua_State* lua, int first) {
    using S = Signature<decltype(Function)>;
    constexpr int skip = std::is_void_v<typename S::Class> ? 0 : 1;
    auto fits = [&]<size_t... I>(std::index_sequence<I...>) {
        return lua::CountFrom(lua, first) <= S::count + skip &&
               (std::tuple_element_t<I, typename S::Arguments>::Fits(lua, first + skip + static_cast<int>(I)) && ...);
    };
    return fits(std::make_index_sequence<S::count>());
}

}  // namespace detail

template <class T>
template <auto Member>
TypeBuilder<T>& TypeBuilder<T>::Field(std::string name) {
    using M = decltype(Member);
    if constexpr (std::is_member_object_pointer_v<M>) {
        auto address = [](void* self) -> void* { return &(static_cast<T*>(self)->*Member); };
        m_info.fields.push_back(
            {std::move(name), &detail::ValueTypeOf<typename detail::MemberOf<M>::Value>(), address, &m_info, false});
    } else {
        auto address = [](void*) -> void* {
            return const_cast<std::remove_const_t<std::remove_pointer_t<M>>*>(Member);
        };
        m_info.fields.push_back({std::move(name), &detail::ValueTypeOf<std::remove_const_t<std::remove_pointer_t<M>>>(),
                                 address, &m_info, true});
    }
    return *this;
}

template <class T>
template <auto Function>
TypeBuilder<T>& TypeBuilder<T>::Method(std::string name) {
    constexpr bool isStatic = !std::is_member_function_pointer_v<decltype(Function)>;
    m_info.methods.push_back(
        {std::move(name), &detail::CallFromStack<T, Function>, &detail::FitsStack<Function>, isStatic});
    return *this;
}

template <class T>
template <auto Get, auto Set>
TypeBuilder<T>& TypeBuilder<T>::Property(std::string name) {
    constexpr bool isStatic = !std::is_member_function_pointer_v<decltype(Get)>;
    int (*set)(lua_State*, int) = nullptr;
    if constexpr (!std::is_null_pointer_v<decltype(Set)>) set = &detail::CallFromStack<T, Set>;
    m_info.properties.push_back({std::move(name), &detail::CallFromStack<T, Get>, set, isStatic});
    return *this;
}

}  // namespace engine
