#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "engine/core/Any.h"
#include "engine/core/Callback.h"
#include "engine/core/Delegate.h"
#include "engine/lua/Stack.h"

namespace engine::lua {

class Environment;

namespace detail {
struct Core;
struct Anchor;

/// One call under way: function and arguments go onto the stack, `Run` calls, the result lies on top until the end.
class Call {
public:
    /// Not open when the function is none or its environment is closed. In a question scripts change nothing native.
    explicit Call(const Value& function, bool isQuestion = false);
    ~Call();
    explicit operator bool() const { return m_lua != nullptr; }
    lua_State* Lua() const { return m_lua; }
    /// Throws ScriptError.
    void Run(int arguments, int results);
    /// All results. Throws ScriptError.
    std::vector<Value> RunForAll(int arguments);

private:
    std::shared_ptr<Core> m_core;
    lua_State* m_lua = nullptr;
    int m_top = 0;
    bool m_isQuestion;
};
void LogFailure(const Value& function, std::string_view name, const char* error);

// What a table holds, as people write it: a number may stand there as a text, a fraction loses what an integer can't
// keep, and an odd item of a list is left out with a line in the log. All read the top of the stack.
bool TakeWrittenInteger(lua_State* lua, int64_t& value);
bool TakeWrittenNumber(lua_State* lua, double& value);
void LogOddItem(lua_State* lua, int64_t index);

template <class V>
bool TakeWritten(lua_State* lua, V& value) {
    if (TryTake(lua, -1, value)) return true;
    if constexpr (std::is_same_v<V, bool>) {
        return false;
    } else if constexpr (std::is_integral_v<V>) {
        int64_t number = 0;
        if (!TakeWrittenInteger(lua, number) || !std::in_range<V>(number)) return false;
        value = static_cast<V>(number);
        return true;
    } else if constexpr (std::is_floating_point_v<V>) {
        double number = 0;
        if (!TakeWrittenNumber(lua, number)) return false;
        value = static_cast<V>(number);
        return true;
    } else if constexpr (requires {
                             typename V::value_type;
                             value.push_back({});
                         } && isList<V>) {
        const int64_t count = ListLength(lua, -1);
        if (count < 0) return false;
        value.clear();
        for (int64_t i = 0; i < count; ++i) {
            PushListItem(lua, -1, static_cast<size_t>(i));
            typename V::value_type item{};
            if (TakeWritten(lua, item))
                value.push_back(std::move(item));
            else
                LogOddItem(lua, i + 1);
            Pop(lua);
        }
        return true;
    } else {
        return false;
    }
}

/// "ConfigData.ItemConfig.GetItemCfg(7)"
template <class... A>
std::string CallText(const std::string& name, const A&... arguments) {
    std::string text = name + "(";
    auto add = [&text, first = true](const auto& argument) mutable {
        if (!std::exchange(first, false)) text += ", ";
        if constexpr (std::is_arithmetic_v<std::decay_t<decltype(argument)>>)
            text += std::to_string(argument);
        else if constexpr (std::is_convertible_v<decltype(argument), std::string_view>)
            text += std::string_view(argument);
        else
            text += "...";
    };
    (add(arguments), ...);
    return text + ")";
}
}  // namespace detail

/// What a script raised: its message with the traceback.
struct ScriptError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Any value of a script, held from outside. Empty once its environment is closed.
class Value {
public:
    Value() = default;

    explicit operator bool() const;
    /// The same table, function or object, or equal texts or numbers.
    bool operator==(const Value& other) const;

    template <class V>
    V As(V otherwise = {}) const {
        return Read(Push(), std::move(otherwise));
    }
    bool IsTable() const;
    bool IsFunction() const;
    /// Of a table or of an object; 0, false, empty or none when there is no such field.
    template <class V>
    V Field(std::string_view key, V otherwise = {}) const {
        return Read(PushField(key), std::move(otherwise));
    }

protected:
    friend class Environment;
    friend class detail::Call;
    friend void PushValue(lua_State* lua, const Value& value);
    friend bool TakeValue(lua_State* lua, int index, Value& value);

    /// The stack with the value on top; none when there is no value.
    lua_State* Push() const;
    /// The stack with the field on top, or none.
    lua_State* PushField(std::string_view key) const;

    template <class V>
    static V Read(lua_State* lua, V otherwise) {
        if (!lua) return otherwise;
        V value{};
        bool fits = !IsNil(lua, -1) && TryTake(lua, -1, value);
        Pop(lua);
        return fits ? value : otherwise;
    }

    std::shared_ptr<detail::Anchor> m_anchor;
};

/// A script's table. Reading from none gives empty values; writing to none does nothing.
class Table : public Value {
public:
    Table() = default;
    /// None when the value is no table.
    explicit Table(Value value);

    /// 0, false, empty or none for an absent field. Numbers may stand there as texts; an integer drops the fraction.
    template <class V>
    V Get(std::string_view key, V otherwise = {}) const {
        return ReadWritten(PushField(key), std::move(otherwise));
    }
    template <class V>
    V At(int64_t key, V otherwise = {}) const {
        return ReadWritten(PushItem(key), std::move(otherwise));
    }
    template <class V>
    void Set(std::string_view key, const V& value) {
        if (lua_State* lua = Push()) {
            lua::Push(lua, value);
            PutField(lua, key);
        }
    }
    template <class V>
    void SetAt(int64_t key, const V& value) {
        if (lua_State* lua = Push()) {
            lua::Push(lua, value);
            PutItem(lua, key);
        }
    }
    /// Items of the list part.
    int64_t Length() const;
    /// All pairs, in the script's own order.
    void ForEach(const std::function<void(const Value& key, const Value& value)>& visit) const;

private:
    template <class V>
    static V ReadWritten(lua_State* lua, V otherwise) {
        if (!lua) return otherwise;
        V value{};
        bool fits = !IsNil(lua, -1) && detail::TakeWritten(lua, value);
        Pop(lua);
        return fits ? value : otherwise;
    }
    // The stack with the item on top, or none.
    lua_State* PushItem(int64_t key) const;
    static void PutField(lua_State* lua, std::string_view key);
    static void PutItem(lua_State* lua, int64_t key);
};

template <class F>
class Function;

/// A script's function with a C++ signature. An error in it is logged with traceback and gives the default result. One
/// that gives a table is only asked: who calls it may be going through what it would change.
template <class R, class... A>
class Function<R(A...)> : public Value {
public:
    Function() = default;
    explicit Function(Value value) : Value(value.IsFunction() ? std::move(value) : Value()) {}

    R operator()(A... arguments) const
        requires std::is_void_v<R>
    {
        try {
            Raw(arguments...);
        } catch (const std::exception& e) {
            detail::LogFailure(*this, name, e.what());
        }
    }
    R operator()(A... arguments) const
        requires(!std::is_void_v<R>)
    {
        try {
            return Raw(arguments...);
        } catch (const std::exception& e) {
            detail::LogFailure(*this, name, e.what());
            return otherwise;
        }
    }

    /// The error reaches the caller as ScriptError.
    R Raw(const A&... arguments) const {
        detail::Call call(*this, std::is_base_of_v<Table, R>);
        if constexpr (std::is_void_v<R>) {
            if (!call) return;
            (lua::Push(call.Lua(), arguments), ...);
            call.Run(sizeof...(A), 0);
        } else {
            if (!call) return otherwise;
            (lua::Push(call.Lua(), arguments), ...);
            call.Run(sizeof...(A), 1);
            R result{};
            if (IsNil(call.Lua(), -1)) return otherwise;
            if (TryTake(call.Lua(), -1, result)) return result;
            if constexpr (std::is_arithmetic_v<R>)
                if (detail::TakeWritten(call.Lua(), result)) return result;
            // "There is none", as many scripts say it.
            if (bool answer = true; TakeBool(call.Lua(), -1, answer) && !answer) return otherwise;
            throw ScriptError(detail::CallText(name, arguments...) + " should give " + Expected<R>() + ", not " +
                              TypeNameAt(call.Lua(), -1));
        }
    }

    struct Nothing {};
    std::conditional_t<std::is_void_v<R>, Nothing, std::decay_t<std::conditional_t<std::is_void_v<R>, int, R>>>
        otherwise{};
    std::string name;  // for the log
};

/// `LuaFunction<int(int, int)>("Common.GetDefaultModelId")`: found at the first call and kept; a missing one is looked
/// up again and gives the default. Found anew in a new environment.
template <class F>
class LuaFunction;
template <class R, class... A>
class LuaFunction<R(A...)> {
public:
    explicit LuaFunction(std::string path) { m_function.name = std::move(path); }
    template <class V>
    LuaFunction(std::string path, V otherwise) : LuaFunction(std::move(path)) {
        m_function.otherwise = std::move(otherwise);
    }

    R operator()(A... arguments) {
        Find();
        return m_function(static_cast<A&&>(arguments)...);
    }
    R Raw(const A&... arguments) {
        Find();
        return m_function.Raw(arguments...);
    }
    bool Exists() {
        Find();
        return static_cast<bool>(m_function);
    }

private:
    void Find();
    Function<R(A...)> m_function;
};

/// The scripts' world: globals, loaded modules and all offered types. One at a time.
class Environment {
public:
    /// Gives a module's text by the name that a script requires; none when it has no such module.
    using Loader = std::function<std::optional<std::vector<uint8_t>>(const std::string& name)>;

    Environment();
    ~Environment();
    Environment(const Environment&) = delete;
    Environment& operator=(const Environment&) = delete;

    /// Null when there is none or it is closed.
    static Environment* Current();

    void AddLoader(Loader loader);
    /// Runs a chunk; its first result. Throws ScriptError. In a table of its own unless `globals` is none.
    Value Run(std::string_view text, const std::string& chunkName, const Table& globals = {});
    /// The same with all its results.
    std::vector<Value> RunAll(std::string_view text, const std::string& chunkName, const Table& globals = {});
    Table Globals() const;
    /// A global, or a field by dotted path "Common.GetDoc"; none when any step is missing.
    Value Find(std::string_view path) const;
    Table NewTable();
    /// A table whose missing names are looked up in the globals.
    Table NewScope();
    /// Makes all registered types known to the scripts, under their names: also those registered since the last call.
    void OfferTypes();
    /// One incremental step of the collector.
    void CollectStep(int size);
    /// Values and functions held outside are empty from now on. Inside a script's call it waits for the outermost one
    /// to end.
    void Close();

private:
    std::shared_ptr<detail::Core> m_core;
};

template <class R, class... A>
void LuaFunction<R(A...)>::Find() {
    if (m_function) return;
    if (Environment* environment = Environment::Current()) {
        auto otherwise = m_function.otherwise;
        std::string name = m_function.name;
        m_function = Function<R(A...)>(environment->Find(name));
        m_function.otherwise = std::move(otherwise);
        m_function.name = std::move(name);
    }
}

template <class V>
    requires ClassType<V> && std::is_base_of_v<Value, V>
struct Stack<V> {
    static constexpr const char* expected = std::is_same_v<V, Value>   ? "a value"
                                            : std::is_same_v<V, Table> ? "a table"
                                                                       : "a function";
    static void Push(lua_State* lua, const V& value) { PushValue(lua, value); }
    static bool TryTake(lua_State* lua, int index, V& value) {
        Value any;
        if (!TakeValue(lua, index, any)) return false;
        bool wasNil = !any;
        if constexpr (std::is_same_v<V, Value>)
            value = std::move(any);
        else
            value = V(std::move(any));
        return wasNil || value;
    }
};

template <>
struct Stack<Any> {
    static constexpr const char* expected = "a value";
    static void Push(lua_State* lua, const Any& value) { value.Push(lua); }
    static bool TryTake(lua_State* lua, int index, Any& value) { return value = Any::Take(lua, index), true; }
};

namespace detail {
/// A C++ callable as the scripts call it.
template <class R, class... A, class F>
std::function<int(lua_State*)> Callable(F function) {
    return [function = std::move(function)](lua_State* lua) {
        auto withArguments = [&]<size_t... I>(std::index_sequence<I...>) {
            if constexpr (std::is_void_v<R>) {
                function(Argument<A>(lua, static_cast<int>(I) + 1).Pass()...);
                return 0;
            } else {
                lua::Push<std::remove_cvref_t<R>>(lua, function(Argument<A>(lua, static_cast<int>(I) + 1).Pass()...));
                return 1;
            }
        };
        return withArguments(std::index_sequence_for<A...>());
    };
}
}  // namespace detail

/// Callables cross both ways; none is nil.
template <class R, class... A>
struct Stack<std::function<R(A...)>> {
    static constexpr const char* expected = "a function";
    static void Push(lua_State* lua, const std::function<R(A...)>& value) {
        value ? PushFunction(lua, detail::Callable<R, A...>(value)) : PushNil(lua);
    }
    static bool TryTake(lua_State* lua, int index, std::function<R(A...)>& value) {
        Function<R(A...)> function;
        if (!lua::TryTake(lua, index, function)) return false;
        value = nullptr;
        // Kept while it runs: a script's function may replace the one that calls it.
        if (function)
            value = [kept = std::make_shared<Function<R(A...)>>(std::move(function))](A... arguments) {
                auto running = kept;
                return (*running)(static_cast<A&&>(arguments)...);
            };
        return true;
    }
};
template <class R, class... A>
struct Stack<Delegate<R(A...)>> {
    static constexpr const char* expected = "a function";
    struct Script final : ScriptCall<R(A...)> {
        explicit Script(Function<R(A...)> f) : function(std::move(f)) {}
        R operator()(A... arguments) override { return function(static_cast<A&&>(arguments)...); }
        bool Equals(const ScriptCall<R(A...)>& other) const override {
            return function == static_cast<const Script&>(other).function;
        }
        Function<R(A...)> function;
    };
    static void Push(lua_State* lua, const Delegate<R(A...)>& value) {
        value ? PushFunction(lua, detail::Callable<R, A...>(value)) : PushNil(lua);
    }
    static bool TryTake(lua_State* lua, int index, Delegate<R(A...)>& value) {
        Function<R(A...)> function;
        if (!lua::TryTake(lua, index, function)) return false;
        value = nullptr;
        if (function) value = Delegate<R(A...)>(std::make_shared<Script>(std::move(function)));
        return true;
    }
};

template <class... A>
struct Stack<Callback<void(A...)>> {
    static constexpr const char* expected = "a function";
    static void Push(lua_State* lua, const Callback<void(A...)>& value) {
        value ? PushFunction(lua, detail::Callable<void, A...>(value)) : PushNil(lua);
    }
    static bool TryTake(lua_State* lua, int index, Callback<void(A...)>& value) {
        Function<void(A...)> function;
        if (!lua::TryTake(lua, index, function)) return false;
        value = nullptr;
        using Script = typename Stack<Delegate<void(A...)>>::Script;
        if (function) value = Callback<void(A...)>(std::make_shared<Script>(std::move(function)));
        return true;
    }
};

}  // namespace engine::lua
