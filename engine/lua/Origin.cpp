#include "engine/lua/Internal.h"

/// What a script reads out of an object is a copy that knows where it comes from: writing into a record or a list
/// writes it back there. Positions, colours and the like are plain values.
namespace engine::lua::detail {

namespace {

// A list out of an object is an empty table but for these entries, whose addresses are their keys; its metatable reads
// and writes the items.
constexpr char itemsKey = 0, holderKey = 0, nameKey = 0, listMetatable = 0;

// The copy on top belongs at the key of the holder, both at their indices.
void SetOrigin(lua_State* lua, int holder, int key) {
    lua_pushvalue(lua, holder);
    lua_setiuservalue(lua, -2, 1);
    lua_pushvalue(lua, key);
    lua_setiuservalue(lua, -2, 2);
}

int ReadItem(lua_State* lua) {
    lua_rawgetp(lua, 1, &itemsKey);
    lua_pushvalue(lua, 2);
    lua_rawget(lua, -2);
    return 1;
}

int WriteItem(lua_State* lua) {
    lua_settop(lua, 3);
    lua_rawgetp(lua, 1, &holderKey);
    lua_rawgetp(lua, 1, &nameKey);
    auto pushItemsAnew = [lua] {
        lua_pushvalue(lua, 5);
        lua_gettable(lua, 4);
        PushItems(lua, -1);
        lua_remove(lua, -2);
    };
    // The holder gets the list that it has by now, but for this item.
    pushItemsAnew();
    lua_pushvalue(lua, 2);
    lua_pushvalue(lua, 3);
    lua_rawset(lua, 6);
    lua_pushvalue(lua, 5);
    lua_pushvalue(lua, 6);
    lua_settable(lua, 4);
    pushItemsAnew();
    lua_rawsetp(lua, 1, &itemsKey);
    return 0;
}

int CountItems(lua_State* lua) {
    PushItems(lua, 1);
    lua_pushinteger(lua, static_cast<lua_Integer>(lua_rawlen(lua, -1)));
    return 1;
}

int Next(lua_State* lua) {
    luaL_checktype(lua, 1, LUA_TTABLE);
    lua_settop(lua, 2);
    PushItems(lua, 1);
    lua_replace(lua, 1);
    if (lua_next(lua, 1)) return 2;
    lua_pushnil(lua);
    return 1;
}

int EachItem(lua_State* lua) {
    lua_pushcfunction(lua, Next);
    PushItems(lua, 1);
    return 2;
}

void PushListMetatable(lua_State* lua) {
    if (lua_rawgetp(lua, LUA_REGISTRYINDEX, &listMetatable) == LUA_TTABLE) return;
    lua_pop(lua, 1);
    const luaL_Reg functions[] = {
        {"__index", ReadItem}, {"__newindex", WriteItem}, {"__len", CountItems}, {"__pairs", EachItem}, {}};
    luaL_newlib(lua, functions);
    lua_pushvalue(lua, -1);
    lua_rawsetp(lua, LUA_REGISTRYINDEX, &listMetatable);
}

// The items on top become such a list.
void KeepList(lua_State* lua, int holder, int name) {
    const int items = lua_gettop(lua), list = items + 1;
    lua_createtable(lua, 0, 3);
    lua_pushvalue(lua, items);
    lua_rawsetp(lua, list, &itemsKey);
    lua_pushvalue(lua, holder);
    lua_rawsetp(lua, list, &holderKey);
    lua_pushvalue(lua, name);
    lua_rawsetp(lua, list, &nameKey);
    PushListMetatable(lua);
    lua_setmetatable(lua, list);
    for (lua_pushnil(lua); lua_next(lua, items); lua_pop(lua, 1)) {
        Box* box = BoxAt(lua, -1);
        if (!box || !box->isCopy) break;  // they are all of a kind
        SetOrigin(lua, list, list + 1);
    }
    lua_settop(lua, list);
    lua_remove(lua, items);
}

}  // namespace

void PushItems(lua_State* lua, int index) {
    index = lua_absindex(lua, index);
    if (lua_istable(lua, index)) {
        if (lua_rawgetp(lua, index, &itemsKey) != LUA_TNIL) return;
        lua_pop(lua, 1);
    }
    lua_pushvalue(lua, index);
}

void KeepOrigin(lua_State* lua, std::string_view name, bool isList) {
    Box* box = BoxAt(lua, -1);
    if (box ? !box->isCopy : !isList || !lua_istable(lua, -1)) return;
    lua_pushlstring(lua, name.data(), name.size());
    lua_insert(lua, -2);
    const int key = lua_gettop(lua) - 1;
    box ? SetOrigin(lua, 1, key) : KeepList(lua, 1, key);
    lua_remove(lua, key);
}

bool PushOrigin(lua_State* lua, int index) {
    Box* box = BoxAt(lua, index);
    if (!box || !box->isCopy) return false;
    if (lua_getiuservalue(lua, index, 1) == LUA_TNIL) return lua_pop(lua, 1), false;
    lua_getiuservalue(lua, index, 2);
    return true;
}

void OfferListFunctions(lua_State* lua) {
    lua_pushcfunction(lua, Next);
    lua_setglobal(lua, "next");
    lua_pushcfunction(lua, CountItems);
    lua_setglobal(lua, "rawlen");
}

}  // namespace engine::lua::detail
