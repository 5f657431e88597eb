/*
 * Keeps a Lua state alive and lets C++ hold, read, write and call what is in it. An Environment
 * and its Values share one Core; each non-empty Value names a registry slot through an Anchor, and
 * turns false once the Core's state is closed. Functions run through Call, which counts how deep
 * calls are nested, so a close asked for meanwhile waits for the outermost one to end. Failures of
 * a called function are thrown as ScriptError, while those of metamethods met in ReadKey and
 * WriteKey are logged and go no further.
 */
#include "engine/lua/Script.h"

#include <cmath>
#include <utility>

#include "engine/core/Log.h"
#include "engine/lua/Internal.h"

namespace engine::lua {

using detail::Anchor;
using detail::Core;

namespace {

// Adds the traceback to what was raised.
int Explain(lua_State* lua) {
    // Makes text of anything raised, tables and nil included, so the traceback has a message to
    // start from.
    const char* message = luaL_tolstring(lua, 1, nullptr);
    // Level 1 leaves this handler itself out of the trace.
    luaL_traceback(lua, lua, message, 1);
    return 1;
}

// These two run inside lua_pcall, because a metamethod may raise an error and C++ callers outside
// a script have nothing that would catch it.
int GetProtected(lua_State* lua) { return lua_gettable(lua, 1), 1; }
int SetProtected(lua_State* lua) { return lua_settable(lua, 1), 0; }

// Of what was raised. A `__tostring` isn't asked: it may fail itself, where nothing catches that.
std::string ErrorText(lua_State* lua) {
    // Only strings and numbers give a text here. The length is passed along so that zeros inside
    // it don't cut it short.
    size_t length = 0;
    const char* text = lua_tolstring(lua, -1, &length);
    return text ? std::string(text, length) : "an error without a text";
}

// The table lies below the key on top; both are replaced by the value. A failing metamethod gives nil.
void ReadKey(lua_State* lua) {
    // Without a metatable no script code can run, so the raw read needs no protected call. A value
    // that is no table then has no fields and gives nil.
    if (!lua_getmetatable(lua, -2)) {
        if (lua_istable(lua, -2)) {
            lua_rawget(lua, -2);
        } else {
            lua_pop(lua, 1);
            lua_pushnil(lua);
        }
        return lua_remove(lua, -2);
    }
    lua_pop(lua, 1);
    lua_pushcfunction(lua, GetProtected);
    // From the bottom: function, table, key, as lua_pcall expects them.
    lua_insert(lua, -3);
    int& questions = detail::CoreOf(lua).questions;
    // While a metamethod answers, CheckMayChange refuses writes. lua_pcall returns failures as a
    // status, so the count is lowered in either case.
    ++questions;
    const int status = lua_pcall(lua, 2, 1, 0);
    --questions;
    if (status == LUA_OK) return;
    log::Error("Reading a script's table failed: " + ErrorText(lua));
    lua_pop(lua, 1);
    lua_pushnil(lua);
}

// From the bottom: table, value, key. All go.
void WriteKey(lua_State* lua) {
    // Now table, key, value: the order that both lua_rawset and lua_settable need.
    lua_insert(lua, -2);
    if (!lua_getmetatable(lua, -3)) {
        lua_rawset(lua, -3);
        return lua_pop(lua, 1);
    }
    lua_pop(lua, 1);
    lua_pushcfunction(lua, SetProtected);
    lua_insert(lua, -4);
    if (lua_pcall(lua, 3, 0, 0) == LUA_OK) return;
    log::Error("Writing a script's table failed: " + ErrorText(lua));
    lua_pop(lua, 1);
}

// Editors may have put a byte order mark before the text.
int LoadText(lua_State* lua, std::string_view text, const std::string& chunkName) {
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    if (text.starts_with(mark)) text.remove_prefix(mark.size());
    // Mode "t" accepts source text only; a precompiled chunk is refused as a load error.
    return luaL_loadbufferx(lua, text.data(), text.size(), chunkName.c_str(), "t");
}

// A searcher for `require`, with its loader's address as upvalue. A script found gives the chunk
// and its file name, one that is missing gives a text and lets `require` try the next searcher,
// and one that is broken raises an error.
int Load(lua_State* lua) {
    auto* loader = static_cast<Environment::Loader*>(lua_touserdata(lua, lua_upvalueindex(1)));
    std::string name = luaL_checkstring(lua, 1), failure;
    try {
        if (auto text = (*loader)(name)) {
            // The "@" marks a file name for Lua's messages: "ui.menu" becomes "@ui.menu.lua", and
            // the second result is "ui.menu.lua" without the mark.
            std::string chunk = "@" + name + ".lua";
            if (LoadText(lua, {reinterpret_cast<const char*>(text->data()), text->size()}, chunk) == LUA_OK) {
                lua_pushstring(lua, chunk.c_str() + 1);
                return 2;
            }
            failure = lua_tostring(lua, -1);
        }
    } catch (const std::exception& e) {
        failure = e.what();
    }
    if (!failure.empty()) return luaL_error(lua, "error loading module '%s': %s", name.c_str(), failure.c_str());
    lua_pushfstring(lua, "no script '%s'", name.c_str());
    return 1;
}

int Print(lua_State* lua) {
    std::string line;
    for (int i = 1, count = lua_gettop(lua); i <= count; ++i) {
        size_t length = 0;
        const char* text = luaL_tolstring(lua, i, &length);
        line.append(i > 1 ? "\t" : "").append(text, length);
        // luaL_tolstring leaves its text on the stack, which must go before the next argument.
        lua_pop(lua, 1);
    }
    log::Info(line);
    return 0;
}

// The environment made last; not an owner.
Environment* current = nullptr;

}  // namespace

namespace detail {

// The constructor stores the pointer in the main state's extra space. Lua copies that space into
// each new coroutine, so this works from inside one as well.
Core& CoreOf(lua_State* lua) { return **static_cast<Core**>(lua_getextraspace(lua)); }

void Core::Close() {
    if (!lua) return;
    // Cleared before lua_close, whose finalizers may destroy Anchors: they then see no state and
    // leave the dying registry alone.
    lua_State* closing = std::exchange(lua, nullptr);
    lua_close(closing);
}

Anchor::~Anchor() {
    if (core->lua) luaL_unref(core->lua, LUA_REGISTRYINDEX, reference);
}

void CheckMayChange(lua_State* lua) {
    if (CoreOf(lua).questions > 0) throw BadValue("who is asked for a value can't change anything");
}

Call::Call(const Value& function, bool isQuestion) : m_isQuestion(isQuestion) {
    if (!function) return;
    // Sharing the Core keeps it alive even if the script's run destroys the Environment.
    m_core = function.m_anchor->core;
    m_lua = m_core->lua;
    // Taken before anything is pushed, so Explain lands at m_top + 1, where Run looks for it. With
    // 5 values on the stack, Explain is at 6 and the function at 7.
    m_top = lua_gettop(m_lua);
    ++m_core->depth;
    m_core->questions += m_isQuestion;
    luaL_checkstack(m_lua, 32, "a call into a script");
    lua_pushcfunction(m_lua, Explain);
    function.Push();
}

Call::~Call() {
    if (!m_lua) return;
    lua_settop(m_lua, m_top);
    m_core->questions -= m_isQuestion;
    // The stack is reset before this, as the state may be gone afterwards. A nested call only
    // brings the depth from 2 to 1, so the outer one keeps its state.
    if (--m_core->depth == 0 && m_core->closeAsked) m_core->Close();
}

void Call::Run(int arguments, int results) {
    // The last whole number is mostly the id of what is asked for: it tells which row or thing is wrong.
    int idAt = 1;
    while (idAt <= arguments && !lua_isinteger(m_lua, -idAt)) ++idAt;
    const bool hasId = idAt <= arguments;
    // Read before the call, which takes the arguments off the stack. For the arguments (7, "x"),
    // idAt ends at 2 and the message begins with "called with 7: ".
    const lua_Integer id = hasId ? lua_tointeger(m_lua, -idAt) : 0;
    if (lua_pcall(m_lua, arguments, results, m_top + 1) == LUA_OK) return;
    throw ScriptError((hasId ? "called with " + std::to_string(id) + ": " : "") + ErrorText(m_lua));
}

std::vector<Value> Call::RunForAll(int arguments) {
    // The function's own slot, where the first result will land. With the function at 7 and no
    // arguments this is 7; three results end at 9, giving 9 - 7 + 1 = 3, and none leave the top at
    // 6, giving 0.
    int first = lua_gettop(m_lua) - arguments;
    Run(arguments, LUA_MULTRET);
    std::vector<Value> results(static_cast<size_t>(lua_gettop(m_lua) - first + 1));
    luaL_checkstack(m_lua, 8, "the results of a script");
    for (Value& result : results) TakeValue(m_lua, first++, result);
    return results;
}

// Reads the value on top. Numeric text counts, and fractions are cut towards zero: 3.7 gives 3,
// -3.7 gives -3. On failure the value is 0, not what it was before.
bool TakeWrittenInteger(lua_State* lua, int64_t& value) {
    int isWhole = 0;
    value = lua_tointegerx(lua, -1, &isWhole);
    if (isWhole) return true;
    double number = 0;
    // Written as a negation so that NaN fails too. The bound lies below 2^63, which keeps the cast
    // within range.
    if (!TakeWrittenNumber(lua, number) || !(std::abs(number) < 9e18)) return false;
    value = static_cast<int64_t>(number);
    return true;
}

bool TakeWrittenNumber(lua_State* lua, double& value) {
    int isNumber = 0;
    value = lua_tonumberx(lua, -1, &isNumber);
    return isNumber;
}

void LogOddItem(lua_State* lua, int64_t index) {
    log::Error("Item " + std::to_string(index) + " of a script's list is left out: " + TypeNameAt(lua, -1));
}

void LogFailure(const Value& function, std::string_view name, const char* error) {
    std::string which(name);
    // Nothing is run: the Call only puts the function on top and tidies the stack afterwards. With
    // ">", lua_getinfo takes the function from there.
    Call call(function);
    if (call && which.empty()) {
        lua_Debug info;
        lua_getinfo(call.Lua(), ">S", &info);
        which = std::string(info.short_src) + ":" + std::to_string(info.linedefined);
    }
    log::Error("Script function " + which + " failed: " + error);
}

}  // namespace detail

Value::operator bool() const { return m_anchor && m_anchor->core->lua; }

// Leaves one value for the caller to pop, or returns null and leaves nothing.
lua_State* Value::Push() const {
    if (!*this) return nullptr;
    lua_State* lua = m_anchor->core->lua;
    luaL_checkstack(lua, LUA_MINSTACK, "reading a script's value");
    lua_rawgeti(lua, LUA_REGISTRYINDEX, m_anchor->reference);
    return lua;
}

bool Value::operator==(const Value& other) const {
    if (m_anchor == other.m_anchor) return true;
    // Values of different environments are never equal unless both are empty, and one whose
    // environment is closed counts as empty.
    if (!*this || !other || m_anchor->core != other.m_anchor->core) return !*this && !other;
    lua_State* lua = Push();
    other.Push();
    // Two anchors may hold the same table under different references, so the values are compared,
    // without asking `__eq`.
    bool equal = lua_rawequal(lua, -1, -2);
    lua_pop(lua, 2);
    return equal;
}

bool Value::IsTable() const {
    lua_State* lua = Push();
    if (!lua) return false;
    bool is = lua_istable(lua, -1);
    lua_pop(lua, 1);
    return is;
}

bool Value::IsFunction() const {
    lua_State* lua = Push();
    if (!lua) return false;
    bool is = lua_isfunction(lua, -1);
    lua_pop(lua, 1);
    return is;
}

// Pushes exactly one value. A non-empty one must belong to this state's environment, since its
// reference is looked up in this registry.
void PushValue(lua_State* lua, const Value& value) {
    if (value)
        lua_rawgeti(lua, LUA_REGISTRYINDEX, value.m_anchor->reference);
    else
        lua_pushnil(lua);
}

bool TakeValue(lua_State* lua, int index, Value& value) {
    value = {};
    // Nil takes no registry slot: it is the same as an empty Value.
    if (lua_isnoneornil(lua, index)) return true;
    auto anchor = std::make_shared<Anchor>();
    anchor->core = detail::CoreOf(lua).shared_from_this();
    // luaL_ref pops what it stores, so it gets a copy and the caller's stack stays as it was.
    lua_pushvalue(lua, index);
    anchor->reference = luaL_ref(lua, LUA_REGISTRYINDEX);
    value.m_anchor = std::move(anchor);
    return true;
}

// Anything but a table becomes an empty Table.
Table::Table(Value value) : Value(value.IsTable() ? std::move(value) : Value()) {}

lua_State* Value::PushField(std::string_view key) const {
    lua_State* lua = Push();
    if (!lua) return nullptr;
    PushText(lua, key);
    ReadKey(lua);
    return lua;
}

lua_State* Table::PushItem(int64_t key) const {
    lua_State* lua = Push();
    if (!lua) return nullptr;
    lua_pushinteger(lua, key);
    ReadKey(lua);
    return lua;
}

// Expects the table with the new value on top of it, and takes both off.
void Table::PutField(lua_State* lua, std::string_view key) {
    PushText(lua, key);
    WriteKey(lua);
}

void Table::PutItem(lua_State* lua, int64_t key) {
    lua_pushinteger(lua, key);
    WriteKey(lua);
}

int64_t Table::Length() const {
    lua_State* lua = Push();
    if (!lua) return 0;
    int64_t length = ListLength(lua, -1);
    lua_pop(lua, 1);
    return length;
}

void Table::ForEach(const std::function<void(const Value& key, const Value& value)>& visit) const {
    lua_State* lua = Push();
    if (!lua) return;
    // Keys and values are taken out first: a visit may change the table.
    std::vector<std::pair<Value, Value>> pairs;
    lua_pushnil(lua);
    while (PushNextPair(lua, -2)) {
        auto& [key, value] = pairs.emplace_back();
        TakeValue(lua, -1, value);
        TakeValue(lua, -2, key);
        // Only the value goes; the key stays, as the next step starts from it.
        lua_pop(lua, 1);
    }
    lua_pop(lua, 1);
    for (auto& [key, value] : pairs) visit(key, value);
}

Environment::Environment() : m_core(std::make_shared<Core>()) {
    lua_State* lua = m_core->lua = luaL_newstate();
    *static_cast<Core**>(lua_getextraspace(lua)) = m_core.get();
    current = this;
    luaL_openlibs(lua);
    // Has to follow luaL_openlibs, which would put Lua's own `next`, `pairs` and `rawlen` back.
    detail::OfferListFunctions(lua);
    lua_pushcfunction(lua, Print);
    lua_setglobal(lua, "print");
    // Scripts come from the loaders alone, never from the folder in which the program happens to run.
    lua_getglobal(lua, "package");
    lua_getfield(lua, -1, "searchers");
    // Slot 1, which looks into package.preload, stays. The rest go from the end, so the list has
    // no holes and AddLoader can append by length.
    for (lua_Integer file = static_cast<lua_Integer>(lua_rawlen(lua, -1)); file > 1; --file) {
        lua_pushnil(lua);
        lua_rawseti(lua, -2, file);
    }
    lua_pop(lua, 2);
    OfferTypes();
}

Environment::~Environment() {
    // During a call this only leaves a request, and the Call's share of the Core carries it out.
    Close();
    if (current == this) current = nullptr;
}

Environment* Environment::Current() { return current && current->m_core->lua ? current : nullptr; }

void Environment::AddLoader(Loader loader) {
    lua_State* lua = m_core->lua;
    if (!lua) return;
    // Earlier searchers hold addresses of their loaders; a deque doesn't move its elements when
    // one is added at the end.
    m_core->loaders.push_back(std::move(loader));
    lua_getglobal(lua, "package");
    lua_getfield(lua, -1, "searchers");
    lua_pushlightuserdata(lua, &m_core->loaders.back());
    lua_pushcclosure(lua, Load, 1);
    // Appended, so loaders are asked in the order they were added.
    lua_rawseti(lua, -2, static_cast<lua_Integer>(lua_rawlen(lua, -2)) + 1);
    lua_pop(lua, 2);
}

std::vector<Value> Environment::RunAll(std::string_view text, const std::string& chunkName, const Table& globals) {
    lua_State* lua = m_core->lua;
    if (!lua) return {};
    if (LoadText(lua, text, chunkName) != LUA_OK) {
        std::string message = lua_tostring(lua, -1);
        lua_pop(lua, 1);
        throw ScriptError(message);
    }
    if (globals) {
        PushValue(lua, globals);
        // The first upvalue of a loaded chunk is its `_ENV`, so this table takes the place of the
        // globals for this chunk alone.
        lua_setupvalue(lua, -2, 1);
    }
    Value chunk;
    TakeValue(lua, -1, chunk);
    lua_pop(lua, 1);
    // The temporary Call lives until the results are taken, then clears the stack.
    return detail::Call(chunk).RunForAll(0);
}

Value Environment::Run(std::string_view text, const std::string& chunkName, const Table& globals) {
    auto results = RunAll(text, chunkName, globals);
    return results.empty() ? Value() : std::move(results.front());
}

Table Environment::Globals() const {
    if (!m_core->lua) return {};
    lua_pushglobaltable(m_core->lua);
    Value globals;
    TakeValue(m_core->lua, -1, globals);
    lua_pop(m_core->lua, 1);
    return Table(globals);
}

// "ui.menu" reads `ui` from the globals, then `menu` from that. An empty path gives the globals
// themselves.
Value Environment::Find(std::string_view path) const {
    Value at = Globals();
    while (at && !path.empty()) {
        size_t dot = path.find('.');
        at = Table(at).Get<Value>(path.substr(0, dot));
        path = dot == std::string_view::npos ? std::string_view{} : path.substr(dot + 1);
    }
    return at;
}

Table Environment::NewTable() {
    if (!m_core->lua) return {};
    lua_newtable(m_core->lua);
    Value table;
    TakeValue(m_core->lua, -1, table);
    lua_pop(m_core->lua, 1);
    return Table(table);
}

// Reading a name that the scope lacks falls through to the globals, while assigning one stays in
// the scope.
Table Environment::NewScope() {
    Table scope = NewTable();
    lua_State* lua = scope.Push();
    if (!lua) return {};
    lua_createtable(lua, 0, 1);
    lua_pushglobaltable(lua);
    lua_setfield(lua, -2, "__index");
    lua_setmetatable(lua, -2);
    lua_pop(lua, 1);
    return scope;
}

// May be called again: the Core remembers how many types were offered, so only new ones are added.
void Environment::OfferTypes() {
    if (!m_core->lua) return;
    auto& types = AllTypes();
    // Describing a type may register others behind it.
    for (size_t& next = m_core->typesOffered; next < types.size(); ++next) detail::OfferType(m_core->lua, *types[next]);
}

void Environment::CollectStep(int size) {
    if (m_core->lua) lua_gc(m_core->lua, LUA_GCSTEP, size);
}

void Environment::Close() {
    if (m_core->depth > 0)
        m_core->closeAsked = true;
    else
        m_core->Close();
}

}  // namespace engine::lua
