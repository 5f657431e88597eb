#include <map>
#include <unordered_map>

#include "engine/core/Values.h"
#include "engine/lua/Internal.h"
#include "engine/lua/Stack.h"

/// How the scripts see the described types: a metatable for the boxes of each type, and the type's own table of
/// statics.
namespace engine::lua::detail {

namespace {

constexpr char boxMark = 0;       // its address marks the metatables of boxes
constexpr char metatableKey = 0;  // registry key of the table from type to metatable

/// All that a name of a type can be; overloads are several methods.
struct Member {
    std::string name;
    std::vector<const Method*> methods;
    const Property* property = nullptr;
    const Field* field = nullptr;
};
using Members = std::unordered_map<std::string, Member>;

// Own members hide those of the base. Types live as long as the process, and so do these tables.
const Members& MembersOf(const TypeInfo& type) {
    static std::unordered_map<const TypeInfo*, Members> known;
    if (auto found = known.find(&type); found != known.end()) return found->second;
    Members members;
    if (type.base) members = MembersOf(*type.base);
    auto own = [&](const std::string& name) -> Member& {
        Member& member = members[name];
        member.name = name;
        return member;
    };
    std::map<std::string, std::vector<const Method*>> overloads;
    for (const Method& method : type.methods) overloads[method.name].push_back(&method);
    for (auto& [name, methods] : overloads) own(name) = Member{name, methods};
    for (const Field& field : type.fields) own(field.name) = Member{field.name, {}, nullptr, &field};
    // A property hides the field of its name, which scene files fill.
    for (const Property& property : type.properties) own(property.name) = Member{property.name, {}, &property};
    return known[&type] = std::move(members);
}

// C++ errors become errors of the script's line. Lua's own, which are no std::exception, pass.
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

const Member& Upvalue(lua_State* lua) { return *static_cast<const Member*>(lua_touserdata(lua, lua_upvalueindex(1))); }

int CallMethod(lua_State* lua) {
    const Member& member = Upvalue(lua);
    return Guarded(lua, [&] {
        const Method* chosen = member.methods.front();
        if (member.methods.size() > 1) {
            chosen = nullptr;
            for (const Method* method : member.methods)
                if (!chosen && method->fits(lua, 1)) chosen = method;
            if (!chosen) throw BadValue("no form of " + member.name + " takes these arguments");
        }
        try {
            return chosen->call(lua, 1);
        } catch (const BadValue& e) {
            throw BadValue(member.name + ": " + e.what());
        }
    });
}

// Where the field's class lies in what the box at index 1 holds.
void* Self(lua_State* lua, const Field& field) {
    if (field.isStatic) return nullptr;
    Object* object = nullptr;
    void* self = nullptr;
    if (TakeObject(lua, 1, object)) {
        if (!object) throw BadValue("\"" + field.name + "\" of an object that has been destroyed");
        if (field.owner->fromObject) self = field.owner->fromObject(object);
    } else {
        TakePointer(lua, 1, *field.owner, self);
    }
    if (!self) throw BadValue("\"" + field.name + "\" isn't a field of " + TypeNameAt(lua, 1));
    return self;
}

int Get(lua_State* lua, const Member& member) {
    if (member.property) return member.property->get(lua, 1);
    member.field->value->push(lua, member.field->address(Self(lua, *member.field)));
    return 1;
}

void Set(lua_State* lua, const Member& member, int valueIndex) {
    if (member.field)
        return member.field->value->take(lua, valueIndex, member.field->address(Self(lua, *member.field)));
    if (!member.property || !member.property->set) throw BadValue("\"" + member.name + "\" can't be written");
    lua_pushvalue(lua, valueIndex);
    lua_replace(lua, 2);  // arguments of the setter: self, value
    lua_settop(lua, 2);
    member.property->set(lua, member.property->isStatic ? 2 : 1);
}

// The type's members as Lua sees them: functions, and marks for what is read and written.
void PushMemberTable(lua_State* lua, const TypeInfo& type, bool staticsOnly) {
    lua_newtable(lua);
    for (auto& [name, member] : MembersOf(type)) {
        bool isStatic = member.property ? member.property->isStatic
                        : member.field  ? member.field->isStatic
                                        : member.methods.front()->isStatic;
        auto* entry = const_cast<Member*>(&member);
        // Methods stay reachable through the type's table: Type.Method(object).
        if (staticsOnly && !isStatic && member.methods.empty()) continue;
        lua_pushlightuserdata(lua, entry);
        if (!member.methods.empty()) lua_pushcclosure(lua, CallMethod, 1);
        lua_setfield(lua, -2, name.c_str());
    }
    for (const TypeInfo* t = &type; t; t = t->base)
        for (const Constant& constant : t->constants) {
            lua_pushinteger(lua, constant.value);
            lua_setfield(lua, -2, constant.name.c_str());
        }
}

const TypeInfo& TypeUpvalue(lua_State* lua) {
    return *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(2)));
}

// Upvalues: member table, type.
int ReadMember(lua_State* lua) {
    lua_pushvalue(lua, 2);
    int kind = lua_rawget(lua, lua_upvalueindex(1));
    if (kind == LUA_TLIGHTUSERDATA) {
        const Member& member = *static_cast<const Member*>(lua_touserdata(lua, -1));
        lua_settop(lua, 1);
        return Guarded(lua, [&] { return Get(lua, member); });
    }
    if (kind != LUA_TNIL) return 1;
    for (const TypeInfo* type = &TypeUpvalue(lua); type; type = type->base) {
        void* self = nullptr;
        if (type->getByName && lua_type(lua, 2) == LUA_TSTRING && TakePointer(lua, 1, *type, self))
            return Guarded(lua, [&] { return type->getByName(lua, self, lua_tostring(lua, 2)) ? 1 : 0; });
    }
    return 1;  // nil, as for any name that a table lacks
}

int WriteMember(lua_State* lua) {
    lua_pushvalue(lua, 2);
    if (lua_rawget(lua, lua_upvalueindex(1)) == LUA_TLIGHTUSERDATA) {
        const Member& member = *static_cast<const Member*>(lua_touserdata(lua, -1));
        return Guarded(lua, [&] { return Set(lua, member, 3), 0; });
    }
    for (const TypeInfo* type = &TypeUpvalue(lua); type; type = type->base) {
        void* self = nullptr;
        if (type->setByName && lua_type(lua, 2) == LUA_TSTRING && TakePointer(lua, 1, *type, self) &&
            Guarded(lua, [&] { return static_cast<int>(type->setByName(lua, self, lua_tostring(lua, 2), 3)); }))
            return 0;
    }
    return luaL_error(lua, "%s has no field \"%s\"", TypeUpvalue(lua).name.c_str(), luaL_tolstring(lua, 2, nullptr));
}

int CollectBox(lua_State* lua) {
    static_cast<Box*>(lua_touserdata(lua, 1))->~Box();
    return 0;
}

int EqualBoxes(lua_State* lua) {
    Box *a = BoxAt(lua, 1), *b = BoxAt(lua, 2);
    lua_pushboolean(lua, a && b && a->id == b->id && a->pointer == b->pointer);
    return 1;
}

int BoxText(lua_State* lua) {
    Box* box = BoxAt(lua, 1);
    std::string text = box->type->name;
    if (box->id.slot) {
        Object* object = Find(box->id);
        text += object ? " " + ValueText(object) : " (destroyed)";
    }
    lua_pushlstring(lua, text.data(), text.size());
    return 1;
}

int MakeOne(lua_State* lua) {
    const TypeInfo& type = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    return Guarded(lua, [&] {
        std::shared_ptr<void> made = type.make();
        void* pointer = made.get();
        PushPointer(lua, pointer, type, std::move(made));
        return 1;
    });
}

void SetAccess(lua_State* lua, const TypeInfo& type, bool staticsOnly) {
    PushMemberTable(lua, type, staticsOnly);
    lua_pushlightuserdata(lua, const_cast<TypeInfo*>(&type));
    lua_pushvalue(lua, -2);
    lua_pushvalue(lua, -2);
    lua_pushcclosure(lua, ReadMember, 2);
    lua_setfield(lua, -4, "__index");
    lua_pushcclosure(lua, WriteMember, 2);
    lua_setfield(lua, -2, "__newindex");
}

int CallNative(lua_State* lua) {
    auto& function = *static_cast<std::function<int(lua_State*)>*>(lua_touserdata(lua, lua_upvalueindex(1)));
    return Guarded(lua, [&] { return function(lua); });
}

int CollectNative(lua_State* lua) {
    using Native = std::function<int(lua_State*)>;
    static_cast<Native*>(lua_touserdata(lua, 1))->~Native();
    return 0;
}

}  // namespace

Box* BoxAt(lua_State* lua, int index) {
    if (lua_type(lua, index) != LUA_TUSERDATA || !lua_getmetatable(lua, index)) return nullptr;
    bool isBox = lua_rawgetp(lua, -1, &boxMark) != LUA_TNIL;
    lua_pop(lua, 2);
    return isBox ? static_cast<Box*>(lua_touserdata(lua, index)) : nullptr;
}

void PushMetatable(lua_State* lua, const TypeInfo& type) {
    if (lua_rawgetp(lua, LUA_REGISTRYINDEX, &metatableKey) != LUA_TTABLE) {
        lua_pop(lua, 1);
        lua_newtable(lua);
        lua_pushvalue(lua, -1);
        lua_rawsetp(lua, LUA_REGISTRYINDEX, &metatableKey);
    }
    if (lua_rawgetp(lua, -1, &type) != LUA_TTABLE) {
        lua_pop(lua, 1);
        lua_newtable(lua);
        lua_pushboolean(lua, true);
        lua_rawsetp(lua, -2, &boxMark);
        SetAccess(lua, type, false);
        const luaL_Reg functions[] = {{"__gc", CollectBox}, {"__eq", EqualBoxes}, {"__tostring", BoxText}, {}};
        luaL_setfuncs(lua, functions, 0);
        lua_pushstring(lua, type.name.c_str());
        lua_setfield(lua, -2, "__metatable");  // the scripts can't take it apart
        lua_pushvalue(lua, -1);
        lua_rawsetp(lua, -3, &type);
    }
    lua_remove(lua, -2);
}

void OfferType(lua_State* lua, const TypeInfo& type) {
    lua_pushglobaltable(lua);
    std::string_view rest = type.name;
    for (size_t dot; (dot = rest.find('.')) != std::string_view::npos; rest.remove_prefix(dot + 1)) {
        std::string step(rest.substr(0, dot));
        lua_pushstring(lua, step.c_str());
        if (lua_rawget(lua, -2) != LUA_TTABLE) {
            lua_pop(lua, 1);
            lua_newtable(lua);
            lua_pushstring(lua, step.c_str());
            lua_pushvalue(lua, -2);
            lua_rawset(lua, -4);
        }
        lua_remove(lua, -2);
    }
    lua_pushlstring(lua, rest.data(), rest.size());
    if (lua_rawget(lua, -2) != LUA_TTABLE) {  // a namespace of that name may hold nested types already
        lua_pop(lua, 1);
        lua_newtable(lua);
        lua_pushlstring(lua, rest.data(), rest.size());
        lua_pushvalue(lua, -2);
        lua_rawset(lua, -4);
    }
    lua_newtable(lua);
    SetAccess(lua, type, true);
    if (type.make) {
        lua_pushlightuserdata(lua, const_cast<TypeInfo*>(&type));
        lua_pushcclosure(lua, MakeOne, 1);
        lua_setfield(lua, -2, "__call");
    }
    lua_setmetatable(lua, -2);
    lua_pop(lua, 2);
}

}  // namespace engine::lua::detail

namespace engine::lua {

void PushFunction(lua_State* lua, std::function<int(lua_State*)> function) {
    using Native = std::function<int(lua_State*)>;
    new (lua_newuserdatauv(lua, sizeof(Native), 0)) Native(std::move(function));
    if (luaL_newmetatable(lua, "native function")) {
        lua_pushcfunction(lua, detail::CollectNative);
        lua_setfield(lua, -2, "__gc");
    }
    lua_setmetatable(lua, -2);
    lua_pushcclosure(lua, detail::CallNative, 1);
}

}  // namespace engine::lua
