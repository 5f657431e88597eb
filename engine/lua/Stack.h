#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/Delegate.h"
#include "engine/core/Ref.h"
#include "engine/core/Type.h"
#include "engine/math/Math.h"
#include "engine/resource/Asset.h"

/// Values on their way between C++ and the scripts. Nothing here raises a Lua error: what doesn't fit throws, and the
/// binding turns that into an error of the script's line.
namespace engine::lua {

class Value;
class Table;

struct BadValue : std::runtime_error {
    using std::runtime_error::runtime_error;
};

void PushNil(lua_State* lua);
void PushBool(lua_State* lua, bool value);
void PushInteger(lua_State* lua, int64_t value);
void PushNumber(lua_State* lua, double value);
void PushText(lua_State* lua, std::string_view value);
void PushObject(lua_State* lua, Object* object);
void PushPointer(lua_State* lua, void* pointer, const TypeInfo& type, std::shared_ptr<void> owner = nullptr);
/// The script's own, or where it reads a member: one that it changes there.
void PushCopy(lua_State* lua, std::shared_ptr<void> copy, const TypeInfo& type);
void PushValue(lua_State* lua, const Value& value);
/// A C++ function: takes its arguments from the stack's bottom, pushes its results and returns their number.
void PushFunction(lua_State* lua, std::function<int(lua_State*)> function);
void PushNumbers(lua_State* lua, std::span<const char* const> names, std::span<const float> numbers);
void NewList(lua_State* lua, size_t count);
/// Takes the value on top of the stack into the list below it.
void PutInList(lua_State* lua, size_t index);
/// Takes the value on top of the stack and the key below it into the table below them.
void PutInTable(lua_State* lua);

// Each is false when the value at the index is something else; nil is never taken but for texts, objects and the like.
bool TakeBool(lua_State* lua, int index, bool& value);
/// Whole floats are accepted.
bool TakeInteger(lua_State* lua, int index, int64_t& value);
bool TakeNumber(lua_State* lua, int index, double& value);
bool TakeText(lua_State* lua, int index, std::string& value);
bool TakeObject(lua_State* lua, int index, Object*& value);
/// The pointer as one to the given type, which the held one is or derives from.
bool TakePointer(lua_State* lua, int index, const TypeInfo& type, void*& value, std::shared_ptr<void>* owner = nullptr);
bool TakeValue(lua_State* lua, int index, Value& value);
bool TakeNumbers(lua_State* lua, int index, std::span<const char* const> names, std::span<float> numbers);
bool IsNil(lua_State* lua, int index);
/// -1 when it is no table.
int64_t ListLength(lua_State* lua, int index);
void PushListItem(lua_State* lua, int index, size_t item);
/// Replaces the key on top of the stack by the next key and its value; without one it goes. Nil is before the first.
bool PushNextPair(lua_State* lua, int index);
void Pop(lua_State* lua);
/// What lies there, for messages.
std::string TypeNameAt(lua_State* lua, int index);
int CountFrom(lua_State* lua, int first);
// Outside the templates, which every described member repeats.
[[noreturn]] void ThrowBadArgument(lua_State* lua, int index, std::string_view expected);
/// How well a number at the index fits, as Argument::Fits tells it.
int NumberFit(lua_State* lua, int index, bool isReal, size_t bytes);
bool IsNumber(lua_State* lua, int index);
[[noreturn]] void ThrowBadSelf(lua_State* lua, int index);
Object& LivingObject(lua_State* lua, int index);
/// A value that is part of a whole: as the whole where that one's type is registered, else as the part.
void PushPart(lua_State* lua, void* part, const TypeInfo& type, void* whole, const std::type_info& wholeType,
              std::shared_ptr<void> owner = nullptr);

template <class V>
concept ClassType = std::is_class_v<V>;

template <class V>
struct Stack;

template <class V>
void Push(lua_State* lua, const V& value) {
    Stack<V>::Push(lua, value);
}
template <class V>
bool TryTake(lua_State* lua, int index, V& value) {
    return Stack<V>::TryTake(lua, index, value);
}
/// What a script has to give for a V.
template <class V>
std::string Expected() {
    if constexpr (requires { typename Stack<V>::Item; })
        return "a list, each item " + Expected<typename Stack<V>::Item>();
    else if constexpr (requires { typename Stack<V>::Target; })
        return TypeOf<std::remove_const_t<typename Stack<V>::Target>>().name;
    else if constexpr (requires { typename Stack<V>::Inner; })
        return Expected<typename Stack<V>::Inner>();
    else
        return Stack<V>::expected;
}
template <class V>
V Take(lua_State* lua, int index) {
    V value{};
    if (!Stack<V>::TryTake(lua, index, value)) ThrowBadArgument(lua, index, Expected<V>());
    return value;
}

/// The object that a member function is called on.
template <class T>
T& Self(lua_State* lua, int index) {
    if constexpr (std::is_base_of_v<Object, T>) {
        if (auto* self = dynamic_cast<T*>(&LivingObject(lua, index))) return *self;
    } else {
        void* pointer = nullptr;
        if (TakePointer(lua, index, TypeOf<T>(), pointer) && pointer) return *static_cast<T*>(pointer);
    }
    ThrowBadSelf(lua, index);
}

/// An argument for a parameter of type A, kept between the stack and the call.
template <class A>
struct Argument {
    std::decay_t<A> value;

    Argument(lua_State* lua, int index) : value(Take<std::decay_t<A>>(lua, index)) {}
    A Pass() {
        if constexpr (std::is_lvalue_reference_v<A>)
            return value;
        else
            return std::move(value);
    }
    /// 0: not at all. Among overloads the one whose arguments fit best is called, of equals the first.
    static int Fits(lua_State* lua, int index) {
        using V = std::decay_t<A>;
        if constexpr ((std::is_arithmetic_v<V> && !std::is_same_v<V, bool>) || std::is_enum_v<V>) {
            return NumberFit(lua, index, std::is_floating_point_v<V>, sizeof(V));
        } else {
            V value{};
            return !TryTake(lua, index, value) ? 0 : IsNumber(lua, index) ? 1 : 2;
        }
    }
};
/// A described class that scripts hold as it is or as a copy.
template <class V>
concept Record = requires { Stack<V>::isRecord; };
template <class T>
concept HeldByPointer = Record<std::remove_const_t<T>> &&
                        (std::is_base_of_v<Object, T> || !std::is_const_v<T> || !std::is_copy_constructible_v<T>);
template <HeldByPointer T>
struct Argument<T&> {
    T* value = nullptr;

    Argument(lua_State* lua, int index) {
        if (!TryTake(lua, index, value) || !value) ThrowBadArgument(lua, index, TypeOf<std::remove_const_t<T>>().name);
    }
    T& Pass() { return *value; }
    static int Fits(lua_State* lua, int index) {
        T* value = nullptr;
        return TryTake(lua, index, value) && value ? 2 : 0;
    }
};
/// What a function returned. A static one gives a manager by reference: that one, never a copy.
template <bool isStatic, class R>
void PushResult(lua_State* lua, R&& result) {
    using V = std::remove_cvref_t<R>;
    if constexpr (isStatic && std::is_lvalue_reference_v<R> && HeldByPointer<std::remove_reference_t<R>>)
        Stack<V*>::PushLasting(lua, const_cast<V*>(&result));
    else
        lua::Push<V>(lua, result);
}

template <>
struct Argument<std::string_view> : Argument<std::string> {
    using Argument<std::string>::Argument;
    std::string_view Pass() { return value; }
};

/// Whether a parameter of type V can have the default.
template <class V>
constexpr bool TakesDefault(const Default& value) {
    switch (value.kind) {
        case Default::Nothing:
            return !std::is_arithmetic_v<V> && !std::is_enum_v<V>;
        case Default::Bool:
            return std::is_same_v<V, bool>;
        case Default::Whole:
            return (std::is_arithmetic_v<V> && !std::is_same_v<V, bool>) || std::is_enum_v<V>;
        case Default::Real:
            return std::is_floating_point_v<V>;
        case Default::Text:
            return std::is_convertible_v<const char*, V>;
    }
    return false;
}

template <>
struct Stack<bool> {
    static constexpr const char* expected = "true or false";
    static void Push(lua_State* lua, bool value) { PushBool(lua, value); }
    static bool TryTake(lua_State* lua, int index, bool& value) { return TakeBool(lua, index, value); }
};
template <class V>
    requires((std::is_integral_v<V> && !std::is_same_v<V, bool>) || std::is_enum_v<V>)
struct Stack<V> {
    static_assert(!std::is_enum_v<V> || requires { V{0}; }, "scripts may give any number: write \"enum Kind : int\"");
    static constexpr const char* expected = "a whole number";
    static void Push(lua_State* lua, V value) { PushInteger(lua, static_cast<int64_t>(value)); }
    static bool TryTake(lua_State* lua, int index, V& value) {
        int64_t number = 0;
        if (!TakeInteger(lua, index, number)) return false;
        if constexpr (sizeof(V) < sizeof(number)) {
            // Signed and unsigned forms of a number are one to scripts: a colour 0xFF0000FF, a byte -1.
            constexpr int bits = 8 * sizeof(V);
            if (number < -(int64_t{1} << (bits - 1)) || number >= int64_t{1} << bits) return false;
        }
        value = static_cast<V>(number);
        return true;
    }
};
template <std::floating_point V>
struct Stack<V> {
    static constexpr const char* expected = "a number";
    static void Push(lua_State* lua, V value) { PushNumber(lua, static_cast<double>(value)); }
    static bool TryTake(lua_State* lua, int index, V& value) {
        double number = 0;
        if (!TakeNumber(lua, index, number)) return false;
        value = static_cast<V>(number);
        return true;
    }
};
template <>
struct Stack<std::string> {
    static constexpr const char* expected = "a text";
    static void Push(lua_State* lua, const std::string& value) { PushText(lua, value); }
    static bool TryTake(lua_State* lua, int index, std::string& value) { return TakeText(lua, index, value); }
};
template <>
struct Stack<std::string_view> {
    static void Push(lua_State* lua, std::string_view value) { PushText(lua, value); }
};
template <>
struct Stack<const char*> {
    static void Push(lua_State* lua, const char* value) { value ? PushText(lua, value) : PushNil(lua); }
};
template <size_t N>
struct Stack<char[N]> : Stack<const char*> {};

/// A Lua string: bytes of the wire and of files.
template <>
struct Stack<std::vector<uint8_t>> {
    static constexpr const char* expected = "a text";
    static void Push(lua_State* lua, const std::vector<uint8_t>& value) {
        PushText(lua, {reinterpret_cast<const char*>(value.data()), value.size()});
    }
    static bool TryTake(lua_State* lua, int index, std::vector<uint8_t>& value) {
        std::string text;
        if (!TakeText(lua, index, text)) return false;
        value.assign(text.begin(), text.end());
        return true;
    }
};
/// Lists of plain objects have no gaps: who goes through one doesn't ask.
template <class T>
bool IsGap(const T&) {
    return false;
}
template <class T>
    requires(!std::is_base_of_v<Asset, T>)
bool IsGap(const std::shared_ptr<T>& item) {
    return !item;
}
template <class T>
struct Stack<std::vector<T>> {
    using Item = T;
    static void Push(lua_State* lua, const std::vector<T>& values) {
        NewList(lua, values.size());
        for (size_t i = 0; i < values.size(); ++i) {
            lua::Push<T>(lua, values[i]);
            PutInList(lua, i);
        }
    }
    static bool TryTake(lua_State* lua, int index, std::vector<T>& values) {
        if (IsNil(lua, index)) return true;
        int64_t count = ListLength(lua, index);
        if (count < 0) return false;
        values.clear();
        for (int64_t i = 0; i < count; ++i) {
            PushListItem(lua, index, static_cast<size_t>(i));
            T item{};
            bool fits = lua::TryTake(lua, -1, item) && !IsGap(item);
            Pop(lua);
            if (!fits) return false;
            values.push_back(std::move(item));
        }
        return true;
    }
};
template <class T>
struct Stack<std::optional<T>> {
    using Inner = T;
    static void Push(lua_State* lua, const std::optional<T>& value) {
        value ? lua::Push<T>(lua, *value) : PushNil(lua);
    }
    static bool TryTake(lua_State* lua, int index, std::optional<T>& value) {
        if (IsNil(lua, index)) return true;
        return lua::TryTake(lua, index, value.emplace());
    }
};

template <class T>
    requires std::is_base_of_v<Object, T>
struct Stack<Ref<T>> {
    using Target = T;
    static void Push(lua_State* lua, const Ref<T>& value) { PushObject(lua, value.Get()); }
    static bool TryTake(lua_State* lua, int index, Ref<T>& value) {
        T* object = nullptr;
        if (!lua::TryTake(lua, index, object)) return false;
        value = object;
        return true;
    }
};
template <class T>
    requires std::is_class_v<T>
struct Stack<T*> {
    using Target = T;
    static void Push(lua_State* lua, T* value) {
        using V = std::remove_const_t<T>;
        if (!value) return PushNil(lua);
        // A script may keep it for longer than what holds it does.
        if constexpr (requires { value->weak_from_this(); })
            if (auto owner = value->weak_from_this().lock()) return lua::Push(lua, std::shared_ptr<T>(owner, value));
        if constexpr (!std::is_base_of_v<Object, T> && std::is_copy_constructible_v<V>)
            lua::Push<V>(lua, *value);
        else
            PushLasting(lua, const_cast<V*>(value));
    }
    /// An object, or what lasts as long as the world.
    static void PushLasting(lua_State* lua, std::remove_const_t<T>* value) {
        using V = std::remove_const_t<T>;
        if constexpr (std::is_base_of_v<Object, T>)
            PushObject(lua, value);
        else if constexpr (std::is_polymorphic_v<T>)
            PushPart(lua, value, TypeOf<V>(), dynamic_cast<void*>(value), typeid(*value));
        else
            PushPointer(lua, value, TypeOf<V>());
    }
    static bool TryTake(lua_State* lua, int index, T*& value) {
        if (IsNil(lua, index)) return true;
        if constexpr (std::is_base_of_v<Object, T>) {
            Object* object = nullptr;
            if (!TakeObject(lua, index, object)) return false;
            value = dynamic_cast<T*>(object);
            return value || !object;
        } else {
            void* pointer = nullptr;
            if (!TakePointer(lua, index, TypeOf<std::remove_const_t<T>>(), pointer)) return false;
            value = static_cast<T*>(pointer);
            return true;
        }
    }
};
template <class T>
struct Stack<std::shared_ptr<T>> {
    using Target = T;
    static void Push(lua_State* lua, const std::shared_ptr<T>& value) {
        if (!value) return PushNil(lua);
        auto owner = std::const_pointer_cast<std::remove_const_t<T>>(value);
        if constexpr (std::is_polymorphic_v<T>)
            PushPart(lua, owner.get(), TypeOf<std::remove_const_t<T>>(), dynamic_cast<void*>(owner.get()),
                     typeid(*value), owner);
        else
            PushPointer(lua, owner.get(), TypeOf<std::remove_const_t<T>>(), owner);
    }
    static bool TryTake(lua_State* lua, int index, std::shared_ptr<T>& value) {
        if (IsNil(lua, index)) return true;
        void* pointer = nullptr;
        std::shared_ptr<void> owner;
        if (!TakePointer(lua, index, TypeOf<std::remove_const_t<T>>(), pointer, &owner) || !owner) return false;
        value = std::shared_ptr<T>(std::move(owner), static_cast<T*>(pointer));
        return true;
    }
};

/// Tables with named numbers: {x=, y=, z=} and the like.
template <class V, size_t N, const char* const (&names)[N]>
struct NumbersStack {
    static constexpr const char* expected = "a table with numbers";
    static void Push(lua_State* lua, const V& value) {
        PushNumbers(lua, names, {reinterpret_cast<const float*>(&value), N});
    }
    static bool TryTake(lua_State* lua, int index, V& value) {
        return TakeNumbers(lua, index, names, {reinterpret_cast<float*>(&value), N});
    }
};
inline constexpr const char* axisNames[4] = {"x", "y", "z", "w"};
inline constexpr const char* planeNames[2] = {"x", "y"};
inline constexpr const char* spaceNames[3] = {"x", "y", "z"};
inline constexpr const char* colorNames[4] = {"r", "g", "b", "a"};
inline constexpr const char* rectNames[4] = {"x", "y", "width", "height"};
template <>
struct Stack<Vec2> : NumbersStack<Vec2, 2, planeNames> {};
template <>
struct Stack<Vec3> : NumbersStack<Vec3, 3, spaceNames> {};
template <>
struct Stack<Vec4> : NumbersStack<Vec4, 4, axisNames> {};
template <>
struct Stack<Quat> : NumbersStack<Quat, 4, axisNames> {};
template <>
struct Stack<Color> : NumbersStack<Color, 4, colorNames> {};
template <>
struct Stack<Rect> : NumbersStack<Rect, 4, rectNames> {};

template <class M>
concept MapType = ClassType<M> && requires { typename M::mapped_type; };
template <class S>
concept SetType = ClassType<S> && !MapType<S> && requires { typename S::key_type; };

template <MapType M>
struct Stack<M> {
    static constexpr const char* expected = "a table";
    static void Push(lua_State* lua, const M& values) {
        NewList(lua, 0);
        for (const auto& [key, value] : values) {
            lua::Push<typename M::key_type>(lua, key);
            lua::Push<typename M::mapped_type>(lua, value);
            PutInTable(lua);
        }
    }
    static bool TryTake(lua_State* lua, int index, M& values) {
        if (IsNil(lua, index)) return true;
        if (ListLength(lua, index) < 0) return false;
        values.clear();
        PushNil(lua);
        while (PushNextPair(lua, index < 0 ? index - 1 : index)) {
            typename M::key_type key{};
            typename M::mapped_type value{};
            bool fits = lua::TryTake(lua, -2, key) && lua::TryTake(lua, -1, value) && !IsGap(value);
            Pop(lua);
            if (!fits) return Pop(lua), false;
            values.insert_or_assign(std::move(key), std::move(value));
        }
        return true;
    }
};
/// A list of its items.
template <SetType S>
struct Stack<S> {
    using Item = typename S::key_type;
    using List = std::vector<Item>;
    static void Push(lua_State* lua, const S& values) { lua::Push(lua, List(values.begin(), values.end())); }
    static bool TryTake(lua_State* lua, int index, S& values) {
        if (IsNil(lua, index)) return true;
        List list;
        if (!lua::TryTake(lua, index, list)) return false;
        values = S(list.begin(), list.end());
        return true;
    }
};
/// A list of two.
template <class A, class B>
struct Stack<std::pair<A, B>> {
    static constexpr const char* expected = "a list of two";
    static void Push(lua_State* lua, const std::pair<A, B>& value) {
        NewList(lua, 2);
        lua::Push<A>(lua, value.first);
        PutInList(lua, 0);
        lua::Push<B>(lua, value.second);
        PutInList(lua, 1);
    }
    static bool TryTake(lua_State* lua, int index, std::pair<A, B>& value) {
        if (ListLength(lua, index) != 2) return false;
        PushListItem(lua, index, 0);
        bool fits = lua::TryTake(lua, -1, value.first);
        Pop(lua);
        PushListItem(lua, index, 1);
        fits = lua::TryTake(lua, -1, value.second) && fits;
        Pop(lua);
        return fits;
    }
};
/// Tables that stand for what an object holds: a script that writes into one writes into the object.
template <class V>
constexpr bool isList = MapType<V> || SetType<V>;
template <class T>
constexpr bool isList<std::vector<T>> = !std::is_same_v<T, uint8_t>;
template <class A, class B>
constexpr bool isList<std::pair<A, B>> = true;

/// Any other class: objects are pushed as references, described values as copies of their own.
template <ClassType V>
struct Stack<V> {
    static_assert(!requires(V v) { v.begin(); }, "this container has no form in scripts yet");
    static constexpr bool isRecord = true;
    using Target = V;
    static void Push(lua_State* lua, const V& value) {
        if constexpr (std::is_base_of_v<Object, V>)
            PushObject(lua, const_cast<V*>(&value));
        else if constexpr (std::is_copy_constructible_v<V>)
            PushCopy(lua, std::make_shared<V>(value), TypeOf<V>());
        else
            lua::Push(lua, const_cast<V*>(&value));
    }
    static bool TryTake(lua_State* lua, int index, V& value) {
        void* pointer = nullptr;
        if (!TakePointer(lua, index, TypeOf<V>(), pointer) || !pointer) return false;
        if constexpr (std::is_copy_assignable_v<V>) value = *static_cast<V*>(pointer);
        return std::is_copy_assignable_v<V>;
    }
};

}  // namespace engine::lua

#include "engine/lua/Script.h"
