/*
 * Holds one value whose kind is settled at run time, in a variant that the constructors fill and
 * As() reads. Many types are folded into few kinds: integers become int64_t, fractions double, and
 * plain objects a pointer with its TypeInfo. As() answers a wrong kind with an empty result, so
 * whoever needs to tell that from a real 0 or null has to ask IsText(), IsNumber() or the bool
 * operator.
 */
#pragma once

#include <algorithm>
#include <concepts>
#include <limits>
#include <memory>
#include <string>
#include <variant>

#include "engine/core/Ref.h"
#include "engine/core/Type.h"
#include "engine/math/Math.h"

struct lua_State;

namespace engine {

namespace lua {
// Declared only, so that users of this header needn't include Lua's; the variant holds it by
// shared_ptr, which allows that.
class Value;
}

/// Any one thing: a number, a text, a scene object or component, a shared plain object, a script's value, or nothing.
/// For slots whose content only its users know.
class Any {
public:
    Any() = default;
    Any(std::nullptr_t) {}
    Any(bool value) : m_value(value) {}
    Any(std::integral auto value)
        requires(!std::same_as<decltype(value), bool>)
        : m_value(static_cast<int64_t>(value)) {}
    Any(std::floating_point auto value) : m_value(static_cast<double>(value)) {}
    Any(std::string value) : m_value(std::move(value)) {}
    // Without this a literal would become a flag, as a pointer turns into bool before it turns
    // into std::string.
    Any(const char* value) : m_value(std::string(value)) {}
    template <std::derived_from<Object> T>
    Any(T* object) : m_value(Ref<Object>(object)) {}
    template <std::derived_from<Object> T>
    Any(const Ref<T>& object) : m_value(Ref<Object>(object)) {}
    template <class T>
    Any(std::shared_ptr<T> plain) {
        // A null pointer leaves this empty instead of making a Plain without an object.
        if (plain) m_value = Plain{plain, &TypeOf<T>()};
    }
    Any(const lua::Value& value);

    explicit operator bool() const;
    bool IsText() const { return std::holds_alternative<std::string>(m_value); }
    /// Flags count as the numbers 0 and 1.
    bool IsNumber() const { return m_value.index() >= 1 && m_value.index() <= 3; }
    /// Numbers convert into each other, fractions being dropped; what is of another kind gives 0, an empty text or
    /// null.
    template <class T>
    T As() const {
        if constexpr (std::is_same_v<T, std::string>) {
            auto* text = std::get_if<std::string>(&m_value);
            return text ? *text : std::string();
        } else if constexpr (std::is_same_v<T, bool>) {
            return Number() != 0;
        } else if constexpr (std::is_integral_v<T>) {
            // Read directly, since a double holds whole numbers exactly only up to 2^53:
            // 9007199254740993 would lose its last 1.
            if (auto* whole = std::get_if<int64_t>(&m_value)) return static_cast<T>(*whole);
            int64_t number = ToLong(Number());
            using Limits = std::numeric_limits<T>;
            // Fractions are clamped to the narrower type, not wrapped: 70000.0 as int16_t gives
            // 32767.
            if constexpr (sizeof(T) < sizeof(number))
                number = std::clamp<int64_t>(number, Limits::min(), Limits::max());
            return static_cast<T>(number);
        } else if constexpr (std::is_floating_point_v<T>) {
            return static_cast<T>(Number());
        } else if constexpr (std::is_pointer_v<T>) {
            using C = std::remove_pointer_t<T>;
            if constexpr (std::is_base_of_v<Object, C>) {
                auto* object = std::get_if<Ref<Object>>(&m_value);
                // Null, too, when the object is of another class.
                return object ? dynamic_cast<T>(object->Get()) : nullptr;
            } else {
                return static_cast<T>(PlainAs(TypeOf<C>()));
            }
        } else {
            using C = typename T::element_type;
            void* pointer = PlainAs(TypeOf<C>());
            // Shares the ownership of `object` but points at the cast address, which may differ
            // for a base class.
            return pointer ? T(std::get<Plain>(m_value).object, static_cast<C*>(pointer)) : T();
        }
    }
    lua::Value AsScriptValue() const;

    void Push(lua_State* lua) const;
    static Any Take(lua_State* lua, int index);

private:
    struct Plain {
        std::shared_ptr<void> object;
        const TypeInfo* type;
    };
    double Number() const;
    void* PlainAs(const TypeInfo& type) const;

    // The order matters: operator bool() takes index 0 for nothing, and IsNumber() takes 1 to 3
    // for numbers.
    std::variant<std::monostate, bool, int64_t, double, std::string, Ref<Object>, Plain, std::shared_ptr<lua::Value>>
        m_value;
};

}  // namespace engine
