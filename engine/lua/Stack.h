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
void PushValue(lua_State* lua, const Value& value);
/// A C++ function: takes its arguments from the stack's bottom, pushes its results and returns their number.
void PushFunction(lua_State* lua, std::function<int(lua_State*)> function);
void PushNumbers(lua_State* lua, std::span<const char* const> names, std::span<const float> numbers);
void NewList(lua_State* lua, size_t count);
/// Takes the value on top of the stack into the list below it.
void PutInList(lua_State* lua, size_t index);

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
bool IsFunction(lua_State* lua, int index);
/// -1 when it is no table.
int64_t ListLength(lua_State* lua, int index);
void PushListItem(lua_State* lua, int index, size_t item);
void Pop(lua_State* lua);
std::string TypeNameAt(lua_State* lua, int index);
int CountFrom(lua_State* lua, int first);
/// The type of what the pointer really points to, where that is registered.
const TypeInfo& DynamicType(const std::type_info& dynamic, const TypeInfo& fallback);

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
template <class V>
V Take(lua_State* lua, int index) {
    V value{};
    if (!Stack<V>::TryTake(lua, index, value))
        throw BadValue("bad argument #" + std::to_string(index) + " (" + TypeNameAt(lua, index) + ")");
    return value;
}

/// The object that a member function is called on.
template <class T>
T& Self(lua_State* lua, int index) {
    if constexpr (std::is_base_of_v<Object, T>) {
        Object* object = nullptr;
        TakeObject(lua, index, object);
        if (!object) throw BadValue("the object is none or has been destroyed");
        if (auto* self = dynamic_cast<T*>(object)) return *self;
    } else {
        void* pointer = nullptr;
        if (TakePointer(lua, index, TypeOf<T>(), pointer) && pointer) return *static_cast<T*>(pointer);
    }
    throw BadValue("called on " + TypeNameAt(lua, index) + " (a colon missing?)");
}

/// How a parameter of type A is kept between the stack and the call.
template <class A>
struct Argument {
    using Stored = std::decay_t<A>;
    static Stored Take(lua_State* lua, int index) { return lua::Take<Stored>(lua, index); }
    static bool Fits(lua_State* lua, int index) {
        Stored value{};
        return TryTake(lua, index, value);
    }
    static A Pass(Stored& value) { return static_cast<A>(value); }
};
template <class T>
concept HeldByPointer = std::is_class_v<T> &&(std::is_base_of_v<Object, T> || !std::is_copy_constructible_v<T>);
template <class T>
requires HeldByPointer<std::remove_const_t<T>>
struct Argument<T&> {
    using Stored = T*;
    static Stored Take(lua_State* lua, int index) { return &Self<std::remove_const_t<T>>(lua, index); }
    static bool Fits(lua_State* lua, int index) {
        std::remove_const_t<T>* value = nullptr;
        return TryTake(lua, index, value) && value;
    }
    static T& Pass(Stored value) { return *value; }
};
template <>
struct Argument<std::string_view> {
    using Stored = std::string;
    static Stored Take(lua_State* lua, int index) { return lua::Take<std::string>(lua, index); }
    static bool Fits(lua_State* lua, int index) { return Argument<std::string>::Fits(lua, index); }
    static std::string_view Pass(Stored& value) { return value; }
};

template <>
struct Stack<bool> {
    static void Push(lua_State* lua, bool value) { PushBool(lua, value); }
    static bool TryTake(lua_State* lua, int index, bool& value) { return TakeBool(lua, index, value); }
};
template <class V>
requires((std::is_integral_v<V> && !std::is_same_v<V, bool>) || std::is_enum_v<V>) struct Stack<V> {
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
template <class T>
struct Stack<std::vector<T>> {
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
            bool fits = lua::TryTake(lua, -1, item);
            Pop(lua);
            if (!fits) return false;
            values.push_back(std::move(item));
        }
        return true;
    }
};
template <class T>
struct Stack<std::optional<T>> {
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
    static void Push(lua_State* lua, T* value) {
        if constexpr (std::is_base_of_v<Object, T>) {
            PushObject(lua, const_cast<std::remove_const_t<T>*>(value));
        } else if (!value) {
            PushNil(lua);
        } else if constexpr (requires { value->weak_from_this(); }) {
            // Kept alive as long as the script holds it.
            if (auto owner = value->weak_from_this().lock())
                lua::Push(lua, std::shared_ptr<T>(owner, value));
            else
                PushPointer(lua, const_cast<std::remove_const_t<T>*>(value), TypeOf<std::remove_const_t<T>>());
        } else if constexpr (std::is_polymorphic_v<T>) {
            PushPointer(lua, const_cast<void*>(dynamic_cast<const void*>(value)),
                        DynamicType(typeid(*value), TypeOf<T>()));
        } else {
            PushPointer(lua, const_cast<std::remove_const_t<T>*>(value), TypeOf<T>());
        }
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
    static void Push(lua_State* lua, const std::shared_ptr<T>& value) {
        if (!value) return PushNil(lua);
        auto owner = std::const_pointer_cast<std::remove_const_t<T>>(value);
        if constexpr (std::is_polymorphic_v<T>)
            PushPointer(lua, dynamic_cast<void*>(owner.get()),
                        DynamicType(typeid(*value), TypeOf<std::remove_const_t<T>>()), owner);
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

/// Any other class: objects are pushed as references, described values as copies of their own.
template <ClassType V>
struct Stack<V> {
    static void Push(lua_State* lua, const V& value) {
        if constexpr (std::is_base_of_v<Object, V>)
            PushObject(lua, const_cast<V*>(&value));
        else if constexpr (std::is_copy_constructible_v<V>)
            lua::Push(lua, std::make_shared<V>(value));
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
