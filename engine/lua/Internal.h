#pragma once

#include <lua.hpp>

#include <deque>
#include <memory>
#include <vector>

#include "engine/core/Type.h"
#include "engine/lua/Script.h"

/// Shared by the sources of the script layer only.
namespace engine::lua::detail {

/// The environment as seen by the values held outside: `lua` is none once it is closed.
struct Core : std::enable_shared_from_this<Core> {
    lua_State* lua = nullptr;
    int depth = 0;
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
/// Null when the value is no box.
Box* BoxAt(lua_State* lua, int index);
/// Leaves the type's metatable on the stack.
void PushMetatable(lua_State* lua, const TypeInfo& type);
/// Puts the type's own table (statics, constants, making) under its dotted name in the globals.
void OfferType(lua_State* lua, const TypeInfo& type);

// Origin.cpp

/// The value on top was read as the member of that name from what lies at index 1. When it is a copy, or with `isList`
/// a table of items, writing into it writes it back there.
void KeepOrigin(lua_State* lua, std::string_view name, bool isList);
/// Leaves holder and key of a copy on the stack; false and nothing for what has none.
bool PushOrigin(lua_State* lua, int index);
/// Leaves the plain table of a list out of an object on the stack, any other value as it is.
void PushItems(lua_State* lua, int index);
/// Those of Lua's own that pass by a table's metatable.
void OfferListFunctions(lua_State* lua);

}  // namespace engine::lua::detail
