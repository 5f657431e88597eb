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
};

/// Of the environment that the stack belongs to.
Core& CoreOf(lua_State* lua);
/// Null when the value is no box.
Box* BoxAt(lua_State* lua, int index);
/// Leaves the type's metatable on the stack.
void PushMetatable(lua_State* lua, const TypeInfo& type);
/// Puts the type's own table (statics, constants, making) under its dotted name in the globals.
void OfferType(lua_State* lua, const TypeInfo& type);

}  // namespace engine::lua::detail
