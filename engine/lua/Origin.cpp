#include "engine/lua/Internal.h"
#include "engine/lua/Stack.h"

/// What a script reads out of an object is a copy that knows where it comes from: writing into a record writes it back
/// there. A list that lies in an object is no copy, but reaches each item there; one that a function returned is a
/// table of copies, written back as a whole. Positions, colours and the like are plain values.
namespace engine::lua::detail {

namespace {

// A list out of an object is an empty table but for these entries, whose addresses are their keys; its metatable reads
// and writes the items. It has either a HeldList or items of its own.
constexpr char heldKey = 0, itemsKey = 0, holderKey = 0, nameKey = 0, listMetatable = 0;

// The copy on top belongs at the key of the holder, both at their indices.
void SetOrigin(lua_State* lua, int holder, int key) {
    lua_pushvalue(lua, holder);
    lua_setiuservalue(lua, -2, 1);
    lua_pushvalue(lua, key);
    lua_setiuservalue(lua, -2, 2);
}

// Null when the table at the index is none.
const HeldList* HeldAt(lua_State* lua, int index) {
    lua_rawgetp(lua, index, &heldKey);
    auto* held = static_cast<const HeldList*>(lua_touserdata(lua, -1));
    lua_pop(lua, 1);
    return held;
}

// Where the list lies by now in what is at the index.
void* ListIn(lua_State* lua, int holder, const HeldList& held) {
    if (held.field) return held.field->Address(SelfAt(lua, holder, *held.field));
    void* self = nullptr;
    if (!TakePointer(lua, holder, *held.type, self)) throw BadValue("the list isn't where it was read any more");
    return self;
}

void* ListAt(lua_State* lua, int index, const HeldList& held) {
    lua_rawgetp(lua, index, &holderKey);
    void* list = ListIn(lua, -1, held);
    lua_pop(lua, 1);
    return list;
}

void PushHeldItem(lua_State* lua, int index, const HeldList& held, int64_t item) {
    index = lua_absindex(lua, index);
    const void* list = ListAt(lua, index, held);
    if (item < 1 || item > static_cast<int64_t>(held.items->count(list, held.form))) return lua_pushnil(lua);
    held.items->push(lua, list, held.form, static_cast<size_t>(item) - 1);
    Box* box = BoxAt(lua, -1);
    if (!box || !box->isCopy) return;
    lua_pushvalue(lua, index);
    lua_setiuservalue(lua, -2, 1);
    lua_pushinteger(lua, item);
    lua_setiuservalue(lua, -2, 2);
}

// The value at index 3 becomes the item at index 2; nil takes the last one away.
void SetHeldItem(lua_State* lua, void* list, const HeldList& held) {
    int64_t item = 0;
    const auto count = static_cast<int64_t>(held.items->count(list, held.form));
    if (!TakeInteger(lua, 2, item) || item < 1 || item > count + 1)
        throw BadValue("it has " + std::to_string(count) + " items, and none at " + TypeNameAt(lua, 2));
    if (!lua_isnil(lua, 3) || item < count)
        held.items->take(lua, 3, list, held.form, static_cast<size_t>(item) - 1);
    else if (item == count)
        held.items->dropLast(list, held.form);
}

int WriteHeldItem(lua_State* lua, const HeldList& held) {
    lua_rawgetp(lua, 1, &holderKey);  // 4
    try {
        CheckMayChange(lua);
        if (held.field && held.field->readOnly) throw BadValue("can't be written");
        SetHeldItem(lua, ListIn(lua, 4, held), held);
        // The holder is a copy of what lies in another (5), under a key (6): what is there by now (7) gets the same.
        if (!PushOrigin(lua, 4)) return 0;
        lua_pushvalue(lua, 6);
        lua_gettable(lua, 5);
        SetHeldItem(lua, ListIn(lua, 7, held), held);
        lua_settable(lua, 5);
        return 0;
    } catch (const BadValue& e) {
        lua_rawgetp(lua, 1, &nameKey);
        throw BadValue(TypeNameAt(lua, 4) + "." + lua_tostring(lua, -1) + ": " + e.what());
    }
}

int ReadItem(lua_State* lua) {
    if (const HeldList* held = HeldAt(lua, 1))
        return Guarded(lua, [&] {
            int64_t item = 0;
            TakeInteger(lua, 2, item);
            return PushHeldItem(lua, 1, *held, item), 1;
        });
    lua_rawgetp(lua, 1, &itemsKey);
    lua_pushvalue(lua, 2);
    lua_rawget(lua, -2);
    return 1;
}

// Leaves the plain table of a list of copies on the stack, any other value as it is.
void PushItems(lua_State* lua, int index) {
    index = lua_absindex(lua, index);
    if (lua_istable(lua, index)) {
        if (lua_rawgetp(lua, index, &itemsKey) != LUA_TNIL) return;
        lua_pop(lua, 1);
    }
    lua_pushvalue(lua, index);
}

int WriteItem(lua_State* lua) {
    lua_settop(lua, 3);
    if (const HeldList* held = HeldAt(lua, 1)) return Guarded(lua, [&] { return WriteHeldItem(lua, *held); });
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

int Count(lua_State* lua) {
    return Guarded(lua, [&] { return lua_pushinteger(lua, CountItems(lua, 1)), 1; });
}

int Next(lua_State* lua) {
    luaL_checktype(lua, 1, LUA_TTABLE);
    lua_settop(lua, 2);
    if (!lua_getmetatable(lua, 1)) return lua_next(lua, 1) ? 2 : (lua_pushnil(lua), 1);  // most tables are no lists
    lua_pop(lua, 1);
    return Guarded(lua, [&] {
        if (PushNext(lua, 1)) return 2;
        return lua_pushnil(lua), 1;
    });
}

int ThreeResults(lua_State*, int, lua_KContext) { return 3; }

// Lua's own hands out a `next` that sees what a list hides.
int Pairs(lua_State* lua) {
    luaL_checkany(lua, 1);
    if (luaL_getmetafield(lua, 1, "__pairs") == LUA_TNIL) {
        lua_pushcfunction(lua, Next);
        lua_pushvalue(lua, 1);
        lua_pushnil(lua);
    } else {
        lua_pushvalue(lua, 1);
        lua_callk(lua, 1, 3, 0, ThreeResults);
    }
    return 3;
}

// The items as they are now: the loop may change the list.
int EachItem(lua_State* lua) {
    return Guarded(lua, [&] {
        lua_pushcfunction(lua, Next);
        const HeldList* held = HeldAt(lua, 1);
        if (!held) return PushItems(lua, 1), 2;
        const int64_t count = CountItems(lua, 1);
        lua_createtable(lua, static_cast<int>(count), 0);
        for (int64_t item = 1; item <= count; ++item) {
            PushHeldItem(lua, 1, *held, item);
            lua_rawseti(lua, -2, item);
        }
        return 2;
    });
}

void PushListMetatable(lua_State* lua) {
    if (lua_rawgetp(lua, LUA_REGISTRYINDEX, &listMetatable) == LUA_TTABLE) return;
    lua_pop(lua, 1);
    const luaL_Reg functions[] = {
        {"__index", ReadItem}, {"__newindex", WriteItem}, {"__len", Count}, {"__pairs", EachItem}, {}};
    luaL_newlib(lua, functions);
    lua_pushliteral(lua, "list");
    lua_setfield(lua, -2, "__metatable");  // its functions trust what they are called on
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

void PushList(lua_State* lua, const HeldList& held, std::string_view name) {
    lua_createtable(lua, 0, 3);
    *static_cast<HeldList*>(lua_newuserdatauv(lua, sizeof(HeldList), 0)) = held;
    lua_rawsetp(lua, -2, &heldKey);
    lua_pushvalue(lua, 1);
    lua_rawsetp(lua, -2, &holderKey);
    lua_pushlstring(lua, name.data(), name.size());
    lua_rawsetp(lua, -2, &nameKey);
    PushListMetatable(lua);
    lua_setmetatable(lua, -2);
}

int64_t CountItems(lua_State* lua, int index) {
    const HeldList* held = lua_istable(lua, index) ? HeldAt(lua, index) : nullptr;
    if (held) return static_cast<int64_t>(held->items->count(ListAt(lua, index, *held), held->form));
    PushItems(lua, index);
    const auto count = static_cast<int64_t>(lua_rawlen(lua, -1));
    lua_pop(lua, 1);
    return count;
}

void PushItem(lua_State* lua, int index, int64_t item) {
    if (const HeldList* held = HeldAt(lua, index)) return PushHeldItem(lua, index, *held, item);
    PushItems(lua, index);
    lua_rawgeti(lua, -1, item);
    lua_remove(lua, -2);
}

bool PushNext(lua_State* lua, int index) {
    index = lua_absindex(lua, index);
    if (const HeldList* held = HeldAt(lua, index)) {
        const int64_t last = lua_tointeger(lua, -1);
        lua_pop(lua, 1);
        if (last >= CountItems(lua, index)) return false;
        lua_pushinteger(lua, last + 1);
        PushHeldItem(lua, index, *held, last + 1);
        return true;
    }
    PushItems(lua, index);
    lua_insert(lua, -2);
    const bool found = lua_next(lua, -2);
    lua_remove(lua, found ? -3 : -1);
    return found;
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
    lua_register(lua, "next", Next);
    lua_register(lua, "pairs", Pairs);
    lua_register(lua, "rawlen", Count);
}

}  // namespace engine::lua::detail
