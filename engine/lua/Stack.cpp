/*
 * Carries values between C++ and the Lua stack: pushes put one value on top, takes read the value
 * at an index and return false when it doesn't fit. Plain values become Lua's own, while objects
 * and described classes travel in a Box, a userdata with a type and either an object's id or a
 * pointer with its owner. Boxes of objects and pointers go through a cache in the registry, so the
 * same thing pushed again gives the same userdata as long as the first is alive. Copies go around
 * that cache.
 */
#include "engine/lua/Stack.h"

#include <cmath>

#include "engine/lua/Internal.h"

namespace engine::lua {

using detail::Box;

namespace {

constexpr char boxCache = 0;  // its address is the registry key of the table from address or id to box

void PushBoxCache(lua_State* lua) {
    if (lua_rawgetp(lua, LUA_REGISTRYINDEX, &boxCache) == LUA_TTABLE) return;
    lua_pop(lua, 1);
    lua_newtable(lua);
    // Weak values let the collector take a box that no script holds; a strong cache would keep
    // each box, and the owner in it, for good.
    lua_createtable(lua, 0, 1);
    lua_pushliteral(lua, "v");
    lua_setfield(lua, -2, "__mode");
    lua_setmetatable(lua, -2);
    lua_pushvalue(lua, -1);
    lua_rawsetp(lua, LUA_REGISTRYINDEX, &boxCache);
}

// The type is read before the box is moved into Lua's memory. Only copies get the two user values.
void PushNewBox(lua_State* lua, Box box) {
    const TypeInfo& type = *box.type;
    new (lua_newuserdatauv(lua, sizeof(Box), box.isCopy ? 2 : 0)) Box(std::move(box));
    detail::PushMetatable(lua, type);
    lua_setmetatable(lua, -2);
}

// One box for each object, so that scripts can compare them and use them as keys.
void PushBox(lua_State* lua, lua_Integer key, Box box) {
    PushBoxCache(lua);
    if (lua_rawgeti(lua, -1, key) == LUA_TUSERDATA) {
        auto* known = static_cast<Box*>(lua_touserdata(lua, -1));
        // An address alone doesn't identify a thing: a first member shares its whole's address,
        // and freed memory is used again. On a mismatch a new box takes over the key.
        if (known->type == box.type && known->owner == box.owner) return lua_remove(lua, -2);
    }
    lua_pop(lua, 1);
    PushNewBox(lua, std::move(box));
    lua_pushvalue(lua, -1);
    lua_rawseti(lua, -3, key);
    lua_remove(lua, -2);
}

}  // namespace

void PushNil(lua_State* lua) { lua_pushnil(lua); }
void PushBool(lua_State* lua, bool value) { lua_pushboolean(lua, value); }
void PushInteger(lua_State* lua, int64_t value) { lua_pushinteger(lua, value); }
void PushNumber(lua_State* lua, double value) { lua_pushnumber(lua, value); }
void PushText(lua_State* lua, std::string_view value) { lua_pushlstring(lua, value.data(), value.size()); }

void PushObject(lua_State* lua, Object* object) {
    if (!object) return lua_pushnil(lua);
    Box box;
    auto* component = dynamic_cast<Component*>(object);
    box.type = component ? &component->Type() : FindType(typeid(*object));
    // An object of an unregistered class still goes over, as a plain Object.
    if (!box.type) box.type = &TypeOf<Object>();
    // The box gets the id and no address, so each take looks the object up anew. Generation 1 and
    // slot 5 make 2147483653, thus the key -2147483654; the extra 1 keeps even zero negative.
    box.id = object->Id();
    // Objects count as negative keys, addresses are positive.
    const lua_Integer key = -static_cast<lua_Integer>(uint64_t{box.id.generation} << 31 | box.id.slot) - 1;
    PushBox(lua, key, std::move(box));
}

// The box shares the owner and so keeps the pointer valid; without an owner the caller must see to
// it that the thing outlives the box.
void PushPointer(lua_State* lua, void* pointer, const TypeInfo& type, std::shared_ptr<void> owner) {
    if (!pointer) return lua_pushnil(lua);
    auto key = reinterpret_cast<lua_Integer>(pointer);
    PushBox(lua, key, Box{&type, {}, pointer, std::move(owner)});
}

void PushCopy(lua_State* lua, std::shared_ptr<void> copy, const TypeInfo& type) {
    void* pointer = copy.get();
    PushNewBox(lua, Box{&type, {}, pointer, std::move(copy), true});
}

void PushNumbers(lua_State* lua, std::span<const char* const> names, std::span<const float> numbers) {
    lua_createtable(lua, 0, static_cast<int>(names.size()));
    for (size_t i = 0; i < names.size(); ++i) {
        lua_pushnumber(lua, static_cast<double>(numbers[i]));
        lua_setfield(lua, -2, names[i]);
    }
}

void NewList(lua_State* lua, size_t count) { lua_createtable(lua, static_cast<int>(count), 0); }
// The index counts from 0 and Lua's lists from 1.
void PutInList(lua_State* lua, size_t index) { lua_rawseti(lua, -2, static_cast<lua_Integer>(index) + 1); }
void PutInTable(lua_State* lua) { lua_rawset(lua, -3); }

bool TakeBool(lua_State* lua, int index, bool& value) {
    if (!lua_isboolean(lua, index)) return false;
    value = lua_toboolean(lua, index);
    return true;
}

bool TakeInteger(lua_State* lua, int index, int64_t& value) {
    // The type is checked first because lua_tointegerx would also convert a text such as "7". Then
    // 3.0 gives 3, and 3.5 fails.
    if (lua_type(lua, index) != LUA_TNUMBER) return false;
    int whole = 0;
    value = lua_tointegerx(lua, index, &whole);
    return whole;
}

bool TakeNumber(lua_State* lua, int index, double& value) {
    if (lua_type(lua, index) != LUA_TNUMBER) return false;
    value = lua_tonumber(lua, index);
    return true;
}

bool TakeText(lua_State* lua, int index, std::string& value) {
    if (lua_isnoneornil(lua, index)) return value.clear(), true;
    if (!lua_isstring(lua, index)) return false;
    // As a key in a traversal, a number turned into text would also confuse lua_next.
    lua_pushvalue(lua, index);  // a number would be changed in its place
    size_t length = 0;
    const char* text = lua_tolstring(lua, -1, &length);
    value.assign(text, length);
    lua_pop(lua, 1);
    return true;
}

// True with a null value means nil or a destroyed object; callers that care must tell them apart,
// as LivingObject does.
bool TakeObject(lua_State* lua, int index, Object*& value) {
    value = nullptr;
    if (lua_isnoneornil(lua, index)) return true;
    Box* box = detail::BoxAt(lua, index);
    // Slot 0 marks a box that holds a pointer instead of an object.
    if (!box || !box->id.slot) return false;
    value = Find(box->id);
    return true;
}

// On failure neither the value nor the owner is touched.
bool TakePointer(lua_State* lua, int index, const TypeInfo& type, void*& value, std::shared_ptr<void>* owner) {
    Box* box = detail::BoxAt(lua, index);
    void* pointer = box && box->pointer ? box->type->Cast(box->pointer, type) : nullptr;
    if (!pointer) return false;
    value = pointer;
    if (owner) *owner = box->owner;
    return true;
}

bool TakeNumbers(lua_State* lua, int index, std::span<const char* const> names, std::span<float> numbers) {
    if (!lua_istable(lua, index)) return false;
    // The pushes below would shift what a negative index points to.
    index = lua_absindex(lua, index);
    for (size_t i = 0; i < names.size(); ++i) {
        lua_pushstring(lua, names[i]);
        lua_rawget(lua, index);
        // An absent field, or one that is no number, leaves what the caller had there: {x=1}
        // changes only x.
        if (lua_type(lua, -1) == LUA_TNUMBER) numbers[i] = static_cast<float>(lua_tonumber(lua, -1));
        lua_pop(lua, 1);
    }
    return true;
}

bool IsNil(lua_State* lua, int index) { return lua_isnoneornil(lua, index); }

int64_t ListLength(lua_State* lua, int index) { return lua_istable(lua, index) ? detail::CountItems(lua, index) : -1; }

void PushListItem(lua_State* lua, int index, size_t item) {
    detail::PushItem(lua, index, static_cast<int64_t>(item) + 1);
}

bool PushNextPair(lua_State* lua, int index) { return detail::PushNext(lua, index); }

void Pop(lua_State* lua) { lua_pop(lua, 1); }

int CountFrom(lua_State* lua, int first) { return lua_gettop(lua) - first + 1; }

bool IsNumber(lua_State* lua, int index) { return lua_type(lua, index) == LUA_TNUMBER; }

// For a 32-bit parameter 7 gives 4, 7.0 gives 1 and 7.5 gives 0; a 64-bit one gives 3 for 7, so
// the narrower overload wins. A real parameter gives 2 for 7 and 4 for 7.0.
int NumberFit(lua_State* lua, int index, bool isReal, size_t bytes) {
    if (!IsNumber(lua, index)) return 0;
    if (isReal) return lua_isinteger(lua, index) ? 2 : 4;
    int isWhole = 0;
    int64_t number = lua_tointegerx(lua, index, &isWhole);
    if (!isWhole) return 0;
    int bits = static_cast<int>(8 * bytes);
    // The test for 64 bits comes first, since the bounds can't be computed in int64_t at that
    // width.
    bool isInside = bits == 64 || (number >= -(int64_t{1} << (bits - 1)) && number < int64_t{1} << (bits - 1));
    if (lua_isinteger(lua, index) && isInside) return bits == 64 ? 3 : 4;
    // Whole floats and numbers that fit only as unsigned come last: 0xFF0000FF is beyond a signed
    // 32-bit range but below 2^32.
    return isInside || (number > 0 && number < int64_t{1} << bits) ? 1 : 0;
}

std::string TypeNameAt(lua_State* lua, int index) {
    if (Box* box = detail::BoxAt(lua, index))
        return box->type->name + (box->id.slot && !Find(box->id) ? " that was destroyed" : "");
    if (!lua_isstring(lua, index)) return luaL_typename(lua, index);
    lua_pushvalue(lua, index);  // a number would be changed in its place
    std::string text = lua_tostring(lua, -1);
    lua_pop(lua, 1);
    // With the copy popped, a negative index is right again. Numbers stand bare, texts in quotes
    // and cut to 40 bytes.
    return IsNumber(lua, index) ? text : "\"" + text.substr(0, 40) + "\"";
}

namespace {

// As the script's author counts: without the object before the colon.
std::string ArgumentAt(lua_State* lua, int index) {
    // Level 0 is the running C++ function; "n" tells how the script called it.
    lua_Debug call{};
    if (!lua_getstack(lua, 0, &call) || !lua_getinfo(lua, "n", &call)) return "the value";
    std::string_view form = call.namewhat;
    if (form == "metamethod") return "the value";
    // In object:Move(5) the 5 lies at index 2 but is reported as argument 1.
    return "argument " + std::to_string(index - (form == "method"));
}

}  // namespace

void ThrowBadArgument(lua_State* lua, int index, std::string_view expected) {
    throw BadValue(ArgumentAt(lua, index) + " should be " + std::string(expected) + ", not " + TypeNameAt(lua, index));
}

void ThrowBadSelf(lua_State* lua, int index) {
    // With a dot in place of the colon, the first argument lands where the object belongs.
    throw BadValue("called on " + TypeNameAt(lua, index) + " (a colon missing?)");
}

Object& LivingObject(lua_State* lua, int index) {
    Object* object = nullptr;
    // TakeObject accepts nil too, so nil is sorted out here and a null that remains means a
    // destroyed object.
    if (!TakeObject(lua, index, object) || (!object && IsNil(lua, index))) ThrowBadSelf(lua, index);
    if (!object) throw BadValue("the object was destroyed");
    return *object;
}

void PushPart(lua_State* lua, void* part, const TypeInfo& type, void* whole, const std::type_info& wholeType,
              std::shared_ptr<void> owner) {
    const TypeInfo* known = FindType(wholeType);
    // Pointer and type must be chosen together, as TakePointer casts from the box's type. Taking
    // the whole also gives one key, and so one box, whichever base the object was pushed through.
    PushPointer(lua, known ? whole : part, known ? *known : type, std::move(owner));
}

}  // namespace engine::lua
