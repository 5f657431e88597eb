#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <type_traits>
#include <utility>

namespace engine {

namespace detail {

/// The list of all world values, which a world's end walks.
class WorldValueBase {
public:
    static void RestoreAll() {
        for (WorldValueBase* value = all; value; value = value->m_next) value->Restore();
    }

protected:
    WorldValueBase() : m_next(std::exchange(all, this)) {}
    ~WorldValueBase() = default;
    virtual void Restore() = 0;

private:
    inline static constinit WorldValueBase* all = nullptr;
    WorldValueBase* m_next;
};

/// A number, flag or pointer as a class.
template <class T>
class Plain {
public:
    Plain() = default;
    Plain(T value) : m_value(value) {}
    operator T&() { return m_value; }
    operator const T&() const { return m_value; }
    T& operator=(T value) { return m_value = value; }
    T& operator+=(T value) { return m_value += value; }
    T& operator-=(T value) { return m_value -= value; }
    T operator->() const { return m_value; }

private:
    T m_value{};
};

template <class T>
struct FirstValue {
    using Type = std::conditional_t<std::copyable<T>, T, std::nullptr_t>;  // what can't be copied starts empty
};
template <class T>
struct FirstValue<std::atomic<T>> {
    using Type = T;
};

}  // namespace detail

/// A changeable static that belongs to the running game: `inline static engine::WorldValue<int> lives = 3;`. It is used
/// like a plain `int` and is 3 again when the world ends. Where other threads read it: `WorldValue<std::atomic<int>>`.
template <class T>
class WorldValue final : public std::conditional_t<std::is_class_v<T>, T, detail::Plain<T>>, detail::WorldValueBase {
    using Held = std::conditional_t<std::is_class_v<T>, T, detail::Plain<T>>;
    using First = typename detail::FirstValue<T>::Type;

public:
    using Value = T;

    WorldValue() = default;
    template <class V>
        requires std::convertible_to<V, First>
    WorldValue(const V& first) : Held(first), m_first(first) {}
    WorldValue(const WorldValue&) = delete;
    // No candidate: `value = {}` means the held type's.
    WorldValue& operator=(const WorldValue&)
        requires(sizeof(T) == 0);
    using Held::operator=;

private:
    void Restore() override {
        if constexpr (std::is_null_pointer_v<First>)
            static_cast<Held&>(*this) = Held{};
        else
            static_cast<Held&>(*this) = m_first;
    }

    const First m_first{};
};

}  // namespace engine
