/*
 * Turns pointers to C++ members into table entries that can be used without knowing the member's
 * type. The TypeBuilder methods pass each pointer to FieldOf or FunctionOf, which store it as
 * plain bytes or an offset beside functions instantiated for its type. ValueTypeOf gathers how a
 * value is copied, read, remapped, shown and exchanged with Lua; Caller does the like for the
 * arguments and result of a function. A stored pointer may be used only through the ValueType or
 * Signature that was stored with it, since nothing else knows its type.
 */
#pragma once

#include <cstring>
#include <memory>
#include <optional>
#include <utility>

#include "engine/core/Type.h"
#include "engine/core/Values.h"
#include "engine/core/WorldValue.h"
#include "engine/lua/Stack.h"

/// Included by the sources that define a `Describe`.
namespace engine {

class Any;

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
// True only for pointers to assets: a shared_ptr to something else takes the later branches of
// Read and Text.
template <class T>
struct IsAsset<std::shared_ptr<T>> : std::is_base_of<Asset, T> {
    using Target = T;
};

// Picks the form by type at compile time, and the order of the branches matters: a type with its
// own ReadValue is read by that even if it also has a description. A type that fits no branch
// still compiles and throws when it is read.
template <class V>
void Read(V& value, const Json& json, ReadContext& context) {
    if constexpr (std::is_enum_v<V> || (std::is_integral_v<V> && !std::is_same_v<V, bool>)) {
        int64_t number = 0;
        ReadValue(number, json, context);
        auto fitting = static_cast<V>(number);
        // The way there and back shows whether the number fits: for a uint8_t, 300 becomes 44,
        // which isn't 300, so this throws and the old value stays.
        if (static_cast<int64_t>(fitting) != number) throw std::runtime_error("the number is out of range");
        value = fitting;
    } else if constexpr (std::is_floating_point_v<V>) {
        double number = 0;
        ReadValue(number, json, context);
        value = static_cast<V>(number);
    } else if constexpr (IsRef<V>::value) {
        using T = typename IsRef<V>::Target;
        // An object of another type gives null here, so the Ref never points to something that
        // isn't a T.
        value = dynamic_cast<T*>(ReadObject(json, context, [](Object* o) -> void* { return dynamic_cast<T*>(o); }));
    } else if constexpr (IsAsset<V>::value) {
        using T = typename IsAsset<V>::Target;
        // The cast checks nothing: it relies on ReadAsset to give an asset of the type that was
        // asked for.
        value = std::static_pointer_cast<T>(ReadAsset(json, context, typeid(T)));
    } else if constexpr (IsVector<V>::value) {
        ListSize(json);  // a list, or the value stays as it is
        value.clear();
        ForItems(json, [&](const Json& from) {
            // A fresh item each time, so nothing of the replaced list shows through where the file
            // leaves something out.
            typename V::value_type item{};
            Read(item, from, context);
            value.push_back(std::move(item));
        });
    } else if constexpr (requires { ReadValue(value, json, context); }) {
        ReadValue(value, json, context);
    } else if constexpr (HasDescription<V>) {
        ReadFields(&value, TypeOf<V>(), json, context);
    } else {
        throw std::runtime_error("has no form in a file");
    }
}

// Leads the references in a copied value from the originals to their copies, going down into lists
// and described types.
template <class V>
void Remap(V& value, const CopyMap& copies) {
    if constexpr (IsRef<V>::value) {
        // An object that wasn't copied along isn't in the map, and the reference goes on pointing
        // to it.
        if (Object* copy = copies.Find(value.Id())) value = static_cast<typename IsRef<V>::Target*>(copy);
    } else if constexpr (IsVector<V>::value) {
        if constexpr (!std::is_arithmetic_v<typename V::value_type>)
            for (auto& item : value) Remap(item, copies);
    } else if constexpr (HasDescription<V>) {
        // Walks `fields` only: data members described as a Property are in `state` and aren't led
        // on.
        for (const Field& field : TypeOf<V>().fields) field.value->remap(field.Address(&value), copies);
    }
}

template <class V>
std::string Text(const V& value) {
    // First, because bool is an integral type too and would be shown as a number. Enums do show
    // their number, and a list only its length, such as "3 items".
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

// Puts the templates above behind plain function pointers, which take the value as void*. The
// caller must pass the address of a real V, for no cast here can check it.
template <class V>
struct ValueFunctions {
    static void Copy(void* to, const void* from) {
        // Does nothing for a type that can't be assigned, so that such a member can still be
        // described.
        if constexpr (std::is_copy_assignable_v<V>) *static_cast<V*>(to) = *static_cast<const V*>(from);
    }
    static void ReadFrom(void* value, const Json& json, ReadContext& context) {
        Read(*static_cast<V*>(value), json, context);
    }
    static void Lead(void* value, const CopyMap& copies) { Remap(*static_cast<V*>(value), copies); }
    static std::string Show(const void* value) { return Text(*static_cast<const V*>(value)); }
    static void Push(lua_State* lua, const void* value) { lua::Push(lua, *static_cast<const V*>(value)); }
    static void Take(lua_State* lua, int index, void* value) {
        if constexpr (std::is_move_assignable_v<V>) *static_cast<V*>(value) = lua::Take<V>(lua, index);
    }
};
// By default a type has no access to single items, which the null pointer tells. This holds for a
// vector of uint8_t as well, since the version below leaves it out.
template <class V>
struct Items {
    static constexpr const ItemAccess* access = nullptr;
};
template <class T>
    requires(!std::is_same_v<T, uint8_t>)
struct Items<std::vector<T>> {
    using List = std::vector<T>;
    static size_t Count(const void* list, const void*) { return static_cast<const List*>(list)->size(); }
    static void Push(lua_State* lua, const void* list, const void*, size_t item) {
        lua::Push<T>(lua, (*static_cast<const List*>(list))[item]);
    }
    static void Take(lua_State* lua, int index, void* list, const void*, size_t item) {
        auto& items = *static_cast<List*>(list);
        // Taken and checked before the list is touched, so a value of the wrong kind leaves it as
        // it was.
        T value = lua::Take<T>(lua, index);
        if (lua::IsGap(value)) throw lua::BadValue("its items can't be nil");
        // The place just behind the last item appends: with 3 items, item 3 becomes the fourth.
        if (item < items.size())
            items[item] = std::move(value);
        else
            items.push_back(std::move(value));
    }
    // Needs at least one item, as pop_back on an empty vector is undefined.
    static void DropLast(void* list, const void*) { static_cast<List*>(list)->pop_back(); }
    static constexpr ItemAccess functions{&Count, &Push, &Take, &DropLast};
    static constexpr const ItemAccess* access = &functions;
};
template <class V>
const ValueType& ValueTypeOf() {
    using F = ValueFunctions<V>;
    // One constant for each V that lives as long as the program, so a Field can simply keep its
    // address.
    static constexpr ValueType type{&F::Copy, &F::ReadFrom, &F::Lead,       &F::Show,
                                    &F::Push, &F::Take,     lua::isList<V>, Items<V>::access};
    return type;
}
// Made once, in Describe.cpp, for what is described everywhere.
extern template const ValueType& ValueTypeOf<bool>();
extern template const ValueType& ValueTypeOf<int8_t>();
extern template const ValueType& ValueTypeOf<uint8_t>();
extern template const ValueType& ValueTypeOf<int16_t>();
extern template const ValueType& ValueTypeOf<int32_t>();
extern template const ValueType& ValueTypeOf<uint32_t>();
extern template const ValueType& ValueTypeOf<int64_t>();
extern template const ValueType& ValueTypeOf<uint64_t>();
extern template const ValueType& ValueTypeOf<float>();
extern template const ValueType& ValueTypeOf<std::string>();
extern template const ValueType& ValueTypeOf<Vec2>();
extern template const ValueType& ValueTypeOf<Vec3>();
extern template const ValueType& ValueTypeOf<Quat>();
extern template const ValueType& ValueTypeOf<Color>();
extern template const ValueType& ValueTypeOf<std::vector<int32_t>>();
extern template const ValueType& ValueTypeOf<std::vector<std::string>>();

// What each member adds to its type's table, kept out of the templates. `text` is the compiler's own for the member,
// from which it has its name unless one was given.
void AddField(TypeInfo& type, bool isState, std::string_view name, const char* text, const Field& field);
void AddMethod(TypeInfo& type, std::string_view name, const char* text, const Function& function,
               std::initializer_list<Default> defaults);
void AddProperty(TypeInfo& type, std::string_view name, const char* text, const Function& get, const Function& set);

/// A number that the function may have changed goes back to the script, which gave only its value.
template <class A>
int GiveBack([[maybe_unused]] lua_State* lua, [[maybe_unused]] const lua::Argument<A>& given) {
    using V = std::remove_reference_t<A>;
    // Of `int& count` and `const int& step` only count goes back. Other references that aren't
    // const compile only for types that scripts hold by pointer, where the change is seen anyway.
    constexpr bool mayChange = std::is_lvalue_reference_v<A> && std::is_arithmetic_v<V> && !std::is_const_v<V>;
    static_assert(mayChange || !std::is_lvalue_reference_v<A> || std::is_const_v<V> || lua::HeldByPointer<V>,
                  "scripts would never see what the function changes");
    if constexpr (mayChange) lua::Push(lua, given.value);
    return mayChange;
}

/// Calls functions of type F on the described class T, which may have inherited them.
template <class T, class F, class R, class... A>
struct Caller {
    static constexpr bool isMember = std::is_member_function_pointer_v<F>;
    // A static function that gives an object, or anything, may have made it.
    static constexpr bool onlyAnswers =
        !std::is_void_v<R> && (isMember ? std::is_invocable_v<F, const T&, A...>
                                        : !std::is_base_of_v<Object, std::remove_pointer_t<std::remove_cvref_t<R>>> &&
                                              !std::is_same_v<R, Any>);

    /// Gives the script the result, then the numbers that the function could change.
    static int Run([[maybe_unused]] lua_State* lua, [[maybe_unused]] T* self, F function, lua::Argument<A>... given) {
        const auto call = [&]() -> R {
            if constexpr (isMember)
                return (self->*function)(given.Pass()...);
            else
                return function(given.Pass()...);
        };
        // Counts the values left on the Lua stack: `bool Hit(float& distance, int times)` pushes
        // the bool, then distance, and gives 2. The comma fold below runs from left to right, so
        // the numbers come in the order of the arguments.
        int results = !std::is_void_v<R>;
        if constexpr (std::is_void_v<R>)
            call();
        else
            lua::PushResult<!isMember>(lua, call());
        ((results += GiveBack<A>(lua, given)), ...);
        return results;
    }
    template <size_t... I>
    static int Take(lua_State* lua, [[maybe_unused]] int first, F function, std::index_sequence<I...>) {
        T* self = nullptr;
        // The object takes the first place and moves the arguments up by one: with `first` at 1,
        // self is at 1 and the arguments start at 2. For a static function they start at 1.
        if constexpr (isMember) self = &lua::Self<T>(lua, first++);
        return Run(lua, self, function, lua::Argument<A>(lua, first + static_cast<int>(I))...);
    }
    // Gets the function back from the bytes that FunctionOf stored. They are copied because a
    // pointer to a member function can't be cast to or from void*.
    static int Call(lua_State* lua, int first, const void* pointer) {
        F function;
        std::memcpy(&function, pointer, sizeof function);
        return Take(lua, first, function, std::index_sequence_for<A...>());
    }
    // The null at the end keeps the array from being empty for a function without arguments, which
    // C++ doesn't allow.
    static constexpr int (*fits[])(lua_State*, int) = {&lua::Argument<A>::Fits..., nullptr};
    // The last entry, for a method, says that it gives a result and can be called on a const
    // object: `int Count() const` does, `int Next()` doesn't.
    static constexpr Function::Signature signature{
        &Call, fits, sizeof...(A), !isMember, lua::isList<std::remove_cvref_t<R>>, onlyAnswers};

    template <Default... defaults>
    static constexpr bool Accepts() {
        if constexpr (sizeof...(defaults) > sizeof...(A)) {
            return false;
        } else {
            // Defaults belong to the last arguments: with 3 arguments and 1 default, checking
            // starts at index 2. More defaults than arguments were turned down above, or this
            // would wrap below zero.
            size_t at = sizeof...(A) - sizeof...(defaults);
            constexpr bool (*accepts[])(const Default&) = {&lua::TakesDefault<std::remove_cvref_t<A>>..., nullptr};
            return (accepts[at++](defaults) && ...);
        }
    }
};
// Takes a function type apart into result and arguments for Caller. T stays the described class
// even where the method comes from a base C, so that self is looked up as a T.
template <class T, class F>
struct CallerOf;
template <class T, class R, class... A>
struct CallerOf<T, R (*)(A...)> : Caller<T, R (*)(A...), R, A...> {};
// Since C++17 noexcept is part of the function's type and needs a match of its own. Caller gets
// the type without it, so both kinds share one instantiation.
template <class T, class R, class... A>
struct CallerOf<T, R (*)(A...) noexcept> : Caller<T, R (*)(A...), R, A...> {};
template <class T, class C, class R, class... A>
struct CallerOf<T, R (C::*)(A...)> : Caller<T, R (C::*)(A...), R, A...> {};
template <class T, class C, class R, class... A>
struct CallerOf<T, R (C::*)(A...) noexcept> : Caller<T, R (C::*)(A...), R, A...> {};
template <class T, class C, class R, class... A>
struct CallerOf<T, R (C::*)(A...) const> : Caller<T, R (C::*)(A...) const, R, A...> {};
template <class T, class C, class R, class... A>
struct CallerOf<T, R (C::*)(A...) const noexcept> : Caller<T, R (C::*)(A...) const, R, A...> {};

template <class F>
concept AnyFunction = std::is_member_function_pointer_v<F> || std::is_function_v<std::remove_pointer_t<F>>;

template <class T, class F>
Function FunctionOf(F function) {
    Function result{&CallerOf<T, F>::signature};
    // A pointer to a member function is usually larger than a plain one, so the room in Function
    // is checked for each type.
    static_assert(sizeof function <= sizeof result.pointer);
    std::memcpy(result.pointer, &function, sizeof function);
    return result;
}

template <class T, class C, class V>
Field FieldOf(V C::* member) {
    static_assert(std::is_base_of_v<C, T>, "the member belongs to another class");
    // The conversion adjusts the offset for the base class: if C lies 16 bytes into T and the
    // member 8 bytes into C, `own` holds 24.
    V T::* own = member;
    intptr_t offset;  // which is all that a pointer to a data member holds
    static_assert(sizeof own == sizeof offset);
    std::memcpy(&offset, &own, sizeof own);
    // Name and owner stay empty here, and AddField fills them in.
    return {{}, &ValueTypeOf<std::remove_const_t<V>>(), nullptr, offset, false, std::is_const_v<V>};
}
// A static member has no object to count from, so its full address takes the place of the offset,
// and the `true` tells the two apart.
template <class T, class V>
Field FieldOf(V* member) {
    return {{},      &ValueTypeOf<std::remove_const_t<V>>(),
            nullptr, reinterpret_cast<intptr_t>(member),
            true,    std::is_const_v<V>};
}

template <class T, class V>
Field FieldOf(WorldValue<V>* member) {
    // The conversion to V& happens once, while the type is described, and the Field keeps the
    // address it gave.
    return FieldOf<T>(&static_cast<V&>(*member));
}

// Naming only the arguments leaves result and class to be deduced. Two methods that differ in
// nothing but const match two of these operators and stay ambiguous.
template <class... A>
struct OverloadPicker {
    template <class R>
    constexpr auto operator()(R (*function)(A...)) const {
        return function;
    }
    template <class C, class R>
    constexpr auto operator()(R (C::*function)(A...)) const {
        return function;
    }
    template <class C, class R>
    constexpr auto operator()(R (C::*function)(A...) const) const {
        return function;
    }
};

}  // namespace detail

/// Picks one of several functions by its argument types: `Overload<int, bool>(&T::F)`.
template <class... A>
inline constexpr detail::OverloadPicker<A...> Overload;

template <class T>
template <auto Member>
TypeBuilder<T>& TypeBuilder<T>::Field(std::string_view name) {
    static_assert(std::is_member_object_pointer_v<decltype(Member)>,
                  "a Field is a data member of the object: a function is a Method or a Property, a static a Property");
    // __PRETTY_FUNCTION__ has to stand in this very function, and the template parameter has to be
    // called Member, for MemberName searches the text for that word.
    detail::AddField(m_info, false, name, __PRETTY_FUNCTION__, detail::FieldOf<T>(Member));
    return *this;
}

template <class T>
template <auto Member, Default... defaults>
TypeBuilder<T>& TypeBuilder<T>::Method(std::string_view name) {
    static_assert(detail::AnyFunction<decltype(Member)>, "a data member is a Field or a Property");
    if constexpr (sizeof...(defaults) > 0)
        static_assert(detail::CallerOf<T, decltype(Member)>::template Accepts<defaults...>(),
                      "the defaults don't fit the function's last arguments");
    detail::AddMethod(m_info, name, __PRETTY_FUNCTION__, detail::FunctionOf<T>(Member), {defaults...});
    return *this;
}

template <class T>
template <class... A>
TypeBuilder<T>& TypeBuilder<T>::Constructor() {
    // The plus turns the lambda into a plain function pointer, which CallerOf takes as a static
    // function, so no self is expected. The braces let T be an aggregate without constructors, and
    // the new T is moved into the shared_ptr, so it must be movable or copyable.
    m_info.makeFrom = detail::FunctionOf<T>(+[](A... values) { return std::make_shared<T>(T{std::move(values)...}); });
    return *this;
}

template <class T>
template <auto Member, auto Set>
TypeBuilder<T>& TypeBuilder<T>::Property(std::string_view name) {
    // A data member given as a Property goes into the `state` list instead of `fields`, and may be
    // static, as FieldOf has a version for that too.
    if constexpr (!detail::AnyFunction<decltype(Member)>) {
        static_assert(std::is_null_pointer_v<decltype(Set)>, "a data member needs no function to write it");
        detail::AddField(m_info, true, name, __PRETTY_FUNCTION__, detail::FieldOf<T>(Member));
    } else if constexpr (std::is_null_pointer_v<decltype(Set)>) {
        // The empty Function stands for the missing setter.
        detail::AddProperty(m_info, name, __PRETTY_FUNCTION__, detail::FunctionOf<T>(Member), {});
    } else {
        // Without a given name the property is called like its getter, since Member comes from
        // there: Enabled with SetEnabled would become "Enabled".
        detail::AddProperty(m_info, name, __PRETTY_FUNCTION__, detail::FunctionOf<T>(Member),
                            detail::FunctionOf<T>(Set));
    }
    return *this;
}

}  // namespace engine
