#pragma once

#include <nlohmann/json_fwd.hpp>

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/core/Component.h"

struct lua_State;

namespace engine {

class TypeInfo;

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
};

struct Field {
    std::string name;
    const ValueType* value;
    void* (*address)(void* self);  // of the described class; self is none for a static field
    const TypeInfo* owner;
    bool isStatic;
};

/// A function as the scripts call it: arguments from the stack, results onto it.
struct Method {
    std::string name;
    int (*call)(lua_State* lua, int first);
    bool (*fits)(lua_State* lua, int first);  // tells overloads apart
    bool isStatic;
};

/// A value read and written by functions.
struct Property {
    std::string name;
    int (*get)(lua_State* lua, int first);
    int (*set)(lua_State* lua, int first);  // none: read only
    bool isStatic;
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
    bool fixedStep = false, frameStep = false, lateStep = false;
    std::vector<Field> fields;
    std::vector<Method> methods;
    std::vector<Property> properties;
    std::vector<Constant> constants;
    /// From what a Ref or a script holds to the described class; null when the object is no such thing.
    void* (*fromObject)(Object*) = nullptr;
    void* (*toBase)(void*) = nullptr;
    /// For types whose members are listed elsewhere: called for a name that no table here has. True when it is known.
    bool (*getByName)(lua_State* lua, void* self, std::string_view member) = nullptr;
    bool (*setByName)(lua_State* lua, void* self, std::string_view member, int valueIndex) = nullptr;

    bool Is(const TypeInfo& other) const;
    /// A pointer to this type as one to `other`; null when that is neither this type nor a base of it.
    void* Cast(void* pointer, const TypeInfo& other) const;
    /// Also those of the base types.
    const Field* FindField(std::string_view fieldName) const;
};

/// Fills a type's table inside its `Describe`; include engine/core/Describe.h there. Names may repeat for overloads.
template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(TypeInfo& info) : m_info(info) {}

    TypeBuilder& Name(std::string name) {
        m_info.name = std::move(name);
        return *this;
    }
    /// Component for components that name none.
    template <class B>
    TypeBuilder& Base();
    /// Data member, static or not: read and written by scene files, copies and scripts.
    template <auto Member>
    TypeBuilder& Field(std::string name);
    /// Member or static function.
    template <auto Function>
    TypeBuilder& Method(std::string name);
    /// Function to read and, unless read only, function to write.
    template <auto Get, auto Set = nullptr>
    TypeBuilder& Property(std::string name);
    TypeBuilder& Constant(std::string name, int64_t value) {
        m_info.constants.push_back({std::move(name), value});
        return *this;
    }
    TypeInfo& Info() { return m_info; }

private:
    TypeInfo& m_info;
};

template <class T>
concept HasDescription = requires(TypeBuilder<T>& type) {
    T::Describe(type);
};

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

template <class T>
TypeInfo MakeType() {
    TypeInfo info;
    info.cpp = &typeid(T);
    if constexpr (std::is_base_of_v<Component, T>) {
        info.fixedStep = Overrides<T, &Component::FixedStep, fixedHook>();
        info.frameStep = Overrides<T, &Component::FrameStep, frameHook>();
        info.lateStep = Overrides<T, &Component::LateStep, lateHook>();
        if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            info.create = []() -> Component* { return new T; };
    }
    if constexpr (!std::is_base_of_v<Object, T> && std::is_default_constructible_v<T>)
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
        if constexpr (HasDescription<T>)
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

/// Makes a type known by name, for scene files and scripts.
template <class... T>
void RegisterTypes() {
    (TypeOf<T>(), ...);
}
/// Null when no registered type has the name.
const TypeInfo* FindType(std::string_view name);
const TypeInfo* FindType(const std::type_info& cpp);
const std::vector<const TypeInfo*>& AllTypes();

}  // namespace engine
