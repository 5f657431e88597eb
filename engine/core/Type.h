#pragma once

#include <nlohmann/json_fwd.hpp>

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Enumerators.h"

struct lua_State;

namespace engine {

class TypeInfo;

/// How scripts reach the items of a list where it lies. `form` is whatever the describer needs to know about it.
struct ItemAccess {
    size_t (*count)(const void* list, const void* form);
    void (*push)(lua_State* lua, const void* list, const void* form, size_t item);
    /// The value at the index; one behind the last item adds it. What doesn't fit throws and changes nothing.
    void (*take)(lua_State* lua, int index, void* list, const void* form, size_t item);
    void (*dropLast)(void* list, const void* form);
};

/// What can be done with the values of one C++ type, whatever field holds them.
struct ValueType {
    void (*copy)(void* to, const void* from);
    /// Throws std::runtime_error when the JSON value doesn't fit.
    void (*read)(void* value, const nlohmann::json& json, class ReadContext& context);
    /// References into a copied tree lead to the copies.
    void (*remap)(void* value, const class CopyMap& copies);
    std::string (*text)(const void* value);
    void (*push)(lua_State* lua, const void* value);
    void (*take)(lua_State* lua, int index, void* value);
    bool isList;              // scripts see a table of items
    const ItemAccess* items;  // none where that table is a copy
};

/// A data member, which scripts read and write.
struct Field {
    std::string name;
    const ValueType* value;
    const TypeInfo* owner;
    intptr_t place;  // offset in the described class; the address of a static one
    bool isStatic, readOnly;

    void* Address(void* self) const {
        return isStatic ? reinterpret_cast<void*>(place) : static_cast<char*>(self) + place;
    }
};

/// A pointer to any function, member or not; how it is called from the stack is shared by all of its type.
struct Function {
    struct Signature {
        /// Arguments from the stack, self before them, results onto it.
        int (*call)(lua_State* lua, int first, const void* pointer);
        int (*const* fits)(lua_State* lua, int index);  // how well, for each argument; tells overloads apart
        int count;                                      // of arguments, without self
        bool isStatic;
        bool givesList;
        bool onlyAnswers;  // as its form tells: it gives a value, and is const or static
    };
    const Signature* signature = nullptr;
    void* pointer[2] = {};

    int Call(lua_State* lua, int first) const { return signature->call(lua, first, pointer); }
};

/// What a missing argument is taken for; made from a number, a text, true, false or nullptr (nothing).
struct Default {
    enum Kind { Nothing, Bool, Whole, Real, Text } kind;
    int64_t whole = 0;
    double real = 0;
    char text[32] = {};

    constexpr Default(std::nullptr_t) : kind(Nothing) {}
    constexpr Default(bool value) : kind(Bool), whole(value) {}
    constexpr Default(std::floating_point auto value) : kind(Real), real(static_cast<double>(value)) {}
    template <class V>
        requires(std::is_integral_v<V> || std::is_enum_v<V>)
    constexpr Default(V value) : kind(Whole), whole(static_cast<int64_t>(value)) {}
    template <size_t N>
    constexpr Default(const char (&value)[N]) : kind(Text) {
        for (size_t i = 0; i < N; ++i) text[i] = value[i];
    }
};

struct Method {
    std::string name;
    Function function;
    std::vector<Default> defaults;  // of the last arguments
};

/// A value read and written by functions.
struct Property {
    std::string name;
    Function get, set;  // without set: read only
};

struct Constant {
    std::string name;
    int64_t value;
};

/// One table per type: scene files, copies, the scripts and debug output all read it.
class TypeInfo {
public:
    const std::type_info* cpp = nullptr;
    /// Under which scene files, scripts and the log know the type, for example "Orvex.EventMgr".
    std::string name;
    const TypeInfo* base = nullptr;
    Component* (*create)() = nullptr;           // none for what is no component or abstract
    std::shared_ptr<void> (*make)() = nullptr;  // for plain classes that scripts can make
    Function makeFrom;                          // the same from values; none where it has no signature
    bool fixedStep = false, frameStep = false, lateStep = false, followStep = false;
    std::vector<Field> fields;  // what scene files give and copies keep
    std::vector<Field> state;   // of the running game: for scripts alone
    std::vector<Method> methods;
    std::vector<Property> properties;
    std::vector<Constant> constants;
    /// From what a Ref or a script holds to the described class; null when the object is no such thing.
    void* (*fromObject)(Object*) = nullptr;
    void* (*toBase)(void*) = nullptr;
    /// For types whose members are listed elsewhere: called for a name that no table here has. True when it is known.
    bool (*getByName)(lua_State* lua, void* self, std::string_view member) = nullptr;
    bool (*setByName)(lua_State* lua, void* self, std::string_view member, int valueIndex) = nullptr;
    /// The form of a list among them, which `itemsByName` reaches in the object itself; null for what is none.
    const void* (*listByName)(const void* self, std::string_view member) = nullptr;
    const ItemAccess* itemsByName = nullptr;

    bool Is(const TypeInfo& other) const;
    /// A pointer to this type as one to `other`; null when that is neither this type nor a base of it.
    void* Cast(void* pointer, const TypeInfo& other) const;
    /// Also those of the base types.
    const Field* FindField(std::string_view fieldName) const;
};

/// Fills a type's table inside its `Describe`; include engine/core/Describe.h there. Each member is known by its own
/// name; give a second one only where scripts or scene files know it by another. Overloads share a name.
template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(TypeInfo& info) : m_info(info) {}

    /// Only where it isn't that in C++: "Orvex.EventMgr", without the engine's namespace.
    TypeBuilder& Name(std::string_view name) {
        m_info.name = name;
        return *this;
    }
    /// Component for components that name none.
    template <class B>
    TypeBuilder& Base();
    /// Data member that scene files give and copies keep; scripts read and write it too.
    template <auto Member>
    TypeBuilder& Field(std::string_view name = {});
    /// State of the running game, for scripts alone: a data member, static or not, or a function to read and, unless
    /// read only, one to write.
    template <auto Member, auto Set = nullptr>
    TypeBuilder& Property(std::string_view name = {});
    /// Member or static function, picked by `Overload<A...>(&T::F)` from several, then the defaults of its last
    /// arguments: `Method<&T::Play, 1.0f, true>()`.
    template <auto Member, Default... defaults>
    TypeBuilder& Method(std::string_view name = {});
    /// Scripts may make one from values of these types, as C++ does, too: `Orvex.OtherTaskData(4, 501, 1)`.
    template <class... A>
    TypeBuilder& Constructor();
    /// All values of an enumeration, their names after the prefix.
    template <class E>
    TypeBuilder& Constants(std::string_view prefix = {}) {
        detail::EachEnumerator<E>(
            [&](std::string_view name, int64_t value) { Constant(std::string(prefix).append(name), value); });
        return *this;
    }
    TypeBuilder& Constant(std::string_view name, int64_t value) {
        m_info.constants.push_back({std::string(name), value});
        return *this;
    }
    TypeInfo& Info() { return m_info; }

private:
    TypeInfo& m_info;
};

template <class T>
concept HasDescription = requires(TypeBuilder<T>& type) { T::Describe(type); };

namespace detail {

std::string CppName(const std::type_info& type);
const TypeInfo& Register(TypeInfo& info);

// A class that hides a hook from us (not public) is stepped to be safe.
template <class T, auto BaseHook, auto Getter>
constexpr bool Overrides() {
    if constexpr (requires { Getter.template operator()<T>(); })
        return !std::is_same_v<decltype(Getter.template operator()<T>()), decltype(BaseHook)>;
    else
        return true;
}
inline constexpr auto fixedHook = []<class T>() -> decltype(&T::FixedStep) { return &T::FixedStep; };
inline constexpr auto frameHook = []<class T>() -> decltype(&T::FrameStep) { return &T::FrameStep; };
inline constexpr auto lateHook = []<class T>() -> decltype(&T::LateStep) { return &T::LateStep; };
inline constexpr auto followHook = []<class T>() -> decltype(&T::FollowStep) { return &T::FollowStep; };

template <class T>
TypeInfo MakeType() {
    TypeInfo info;
    info.cpp = &typeid(T);
    if constexpr (std::is_base_of_v<Component, T>) {
        info.fixedStep = Overrides<T, &Component::FixedStep, fixedHook>();
        info.frameStep = Overrides<T, &Component::FrameStep, frameHook>();
        info.lateStep = Overrides<T, &Component::LateStep, lateHook>();
        info.followStep = Overrides<T, &Component::FollowStep, followHook>();
        if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            info.create = []() -> Component* { return new T; };
    }
    if constexpr (std::is_class_v<T> && !std::is_base_of_v<Object, T> && std::is_default_constructible_v<T>)
        info.make = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
    if constexpr (std::is_base_of_v<Object, T>)
        info.fromObject = [](Object* object) -> void* { return dynamic_cast<T*>(object); };
    return info;
}

// A class without a description of its own has that of its nearest described base.
template <class T, class B>
void TakeBase(TypeBuilder<T>& type, void (*)(TypeBuilder<B>&)) {
    type.template Base<B>();
}

}  // namespace detail

/// The type's table, made at first use: by its static `Describe(TypeBuilder<T>&)` if it has one of its own.
template <class T>
const TypeInfo& TypeOf() {
    static TypeInfo info = detail::MakeType<T>();
    static const TypeInfo& described = [&]() -> const TypeInfo& {
        // Large families of alike classes keep their tables elsewhere.
        if constexpr (requires { T::FindOwnType(typeid(T)); })
            if (const TypeInfo* own = T::FindOwnType(typeid(T))) return *own;
        TypeBuilder<T> type(info);
        if constexpr (std::is_enum_v<T>)
            type.template Constants<T>();
        else if constexpr (HasDescription<T>)
            T::Describe(type);
        else if constexpr (requires { detail::TakeBase(type, &T::Describe); })
            detail::TakeBase(type, &T::Describe);
        if constexpr (std::is_base_of_v<Component, T> && !std::is_same_v<Component, T>)
            if (!info.base) type.template Base<Component>();
        return detail::Register(info);
    }();
    return described;
}

template <class T>
template <class B>
TypeBuilder<T>& TypeBuilder<T>::Base() {
    m_info.base = &TypeOf<B>();
    m_info.toBase = [](void* self) -> void* { return static_cast<B*>(static_cast<T*>(self)); };
    return *this;
}

/// Makes types known by name, for scene files and scripts; an enumeration with all its values.
template <class... T>
void RegisterTypes() {
    (TypeOf<T>(), ...);
}
/// Null when no registered type has the name.
const TypeInfo* FindType(std::string_view name);
const TypeInfo* FindType(const std::type_info& cpp);
const std::vector<const TypeInfo*>& AllTypes();

}  // namespace engine
