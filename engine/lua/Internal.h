#pragma once

#include <lua.hpp>

#include <deque>
#include <exception>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Type.h"
#include "engine/lua/Script.h"

/// Shared by the sources of the script layer only.
namespace engine::lua::detail {

/// The environment as seen by the values held outside: `lua` is none once it is closed.
struct Core : std::enable_shared_from_this<Core> {
    lua_State* lua = nullptr;
    int depth = 0;
    int questions = 0;  // under way, see CheckMayChange
    bool closeAsked = false;
    size_t typesOffered = 0;
    std::deque<Environment::Loader> loaders;

    void Close();
};

/// A value kept in the environment's registry.
struct Anchor {
    std::shared_ptr<Core> core;
    int reference = LUA_NOREF;
    ~Anchor();
};

/// What a script holds of a C++ object.
struct Box {
    const TypeInfo* type = nullptr;
    ObjectId id;              // an engine object, when set
    void* pointer = nullptr;  // else something that lives long enough, or is kept by
    std::shared_ptr<void> owner;
    bool isCopy = false;  // of a value that another holds, or nobody
};

/// Of the environment that the stack belongs to.
Core& CoreOf(lua_State* lua);
/// Throws while a script is only asked for something: who asks may be holding, or going through, what would change.
void CheckMayChange(lua_State* lua);
/// Null when the value is no box.
Box* BoxAt(lua_State* lua, int index);
/// Leaves the type's metatable on the stack.
void PushMetatable(lua_State* lua, const TypeInfo& type);
/// Puts the type's own table (statics, constants, making) under its dotted name in the globals.
void OfferType(lua_State* lua, const TypeInfo& type);

/// Where the field's class lies in what the box at the index holds; throws when that is something else or gone.
void* SelfAt(lua_State* lua, int index, const Field& field);

/// C++ errors become errors of the script's line. Lua's own, which are no std::exception, pass.
template <class Call>
int Guarded(lua_State* lua, Call&& call) {
    std::string message;
    try {
        return call();
    } catch (const std::exception& e) {
        message = e.what();
    }
    return luaL_error(lua, "%s", message.c_str());
}

// Origin.cpp

/// The value on top was read as the member of that name from what lies at index 1. When it is a copy, or with `isList`
/// a table of items, writing into it writes it back there.
void KeepOrigin(lua_State* lua, std::string_view name, bool isList);
/// Leaves holder and key of a copy on the stack; false and nothing for what has none.
bool PushOrigin(lua_State* lua, int index);

/// A list inside what a script holds, whose items are reached there.
struct HeldList {
    const ItemAccess* items;
    const void* form;
    const TypeInfo* type;  // that has the member
    const Field* field;    // none: the type lists it elsewhere
};
/// Leaves it on the stack, as the member of that name of what lies at index 1.
void PushList(lua_State* lua, const HeldList& list, std::string_view name);

// Of any table, lists out of objects included.
int64_t CountItems(lua_State* lua, int index);
void PushItem(lua_State* lua, int index, int64_t item);
/// Replaces the key on top by the next one and its value; without one it goes.
bool PushNext(lua_State* lua, int index);
/// Those of Lua's own that pass by a table's metatable.
void OfferListFunctions(lua_State* lua);

}  // namespace engine::lua::detail
