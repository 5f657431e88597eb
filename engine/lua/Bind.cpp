/*
 * Turns TypeInfo descriptions into Lua metatables. OfferType gives the type's own table, found
 * under its dotted global name, access to methods and statics; PushMetatable builds the metatable
 * for boxes, with all members. Both use SetAccess, whose __index and __newindex closures look a
 * name up in a member table: a function or constant is handed out, a light userdata pointing to a
 * Member leads to Get or Set, and an unknown name goes to the type's by-name access. Method calls
 * reach CallMethod, which picks an overload, fills in defaults and calls it. Reads, writes and
 * calls run inside Guarded.
 */
#include <array>
#include <map>
#include <optional>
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
    // Stays the base for an inherited member, since MembersOf copies it as it is.
    const TypeInfo* type;  // that has it
    std::string name;
    // Of methods, property and field just one is set, as `own` starts from a fresh Member each
    // time.
    std::vector<const Method*> methods;
    const Property* property = nullptr;
    const Field* field = nullptr;
};
using Members = std::unordered_map<std::string, Member>;

// Own members hide those of the base. Types live as long as the process, and so do these tables.
const Members& MembersOf(const TypeInfo& type) {
    // Lua holds the addresses of these Members as light userdata, so an entry mustn't be replaced
    // or erased once its type is known. A growing unordered_map leaves its elements in place.
    static std::unordered_map<const TypeInfo*, Members> known;
    if (auto found = known.find(&type); found != known.end()) return found->second;
    Members members;
    if (type.base) members = MembersOf(*type.base);
    // Replaces the whole member: a single own overload hides all that the base has under that
    // name.
    auto own = [&](const std::string& name) -> Member& { return members[name] = Member{&type, name}; };
    std::map<std::string, std::vector<const Method*>> overloads;
    for (const Method& method : type.methods) overloads[method.name].push_back(&method);
    for (auto& [name, methods] : overloads) own(name).methods = methods;
    for (auto* list : {&type.fields, &type.state})
        for (const Field& field : *list) own(field.name).field = &field;
    // A property hides the field of its name, which scene files fill.
    for (const Property& property : type.properties) own(property.name).property = &property;
    return known[&type] = std::move(members);
}

const Member& Upvalue(lua_State* lua) { return *static_cast<const Member*>(lua_touserdata(lua, lua_upvalueindex(1))); }

void PushDefault(lua_State* lua, const Default& value) {
    switch (value.kind) {
        case Default::Nothing:
            return lua_pushnil(lua);
        case Default::Bool:
            return lua_pushboolean(lua, value.whole != 0);
        case Default::Whole:
            return lua_pushinteger(lua, value.whole);
        case Default::Real:
            return lua_pushnumber(lua, value.real);
        case Default::Text:
            lua_pushstring(lua, value.text);
    }
}

bool IsOnObject(lua_State* lua, const TypeInfo& type) {
    void* pointer = nullptr;
    Object* object = nullptr;
    if (TakePointer(lua, 1, type, pointer)) return true;
    // An object counts only while it exists, and only if fromObject finds the type in it.
    return TakeObject(lua, 1, object) && object && type.fromObject && type.fromObject(object);
}

// Where the arguments begin. Scripts needn't know which methods do without their object: `actor:IsInDungeon()`.
int FirstArgument(lua_State* lua, const Member& member, const engine::Function::Signature& signature) {
    if (!signature.isStatic) return 2;
    if (!IsOnObject(lua, *member.type)) return 1;
    // The object may itself be what the static takes. With two parameters, f(a, b) leaves 2 values
    // and a is an argument, if it fits; a:f(a, b) leaves 3, so the arguments begin at 2.
    bool isArgument = signature.count > 0 && lua_gettop(lua) <= signature.count && signature.fits[0](lua, 1);
    return isArgument ? 1 : 2;
}

// How well the arguments on the stack fit a method, the larger the better; none when they don't. It counts, in this
// order: the missing ones without a default (below 0), how well those given fit, the missing ones with a default.
using Fitness = std::optional<std::array<int, 3>>;

Fitness FitnessOf(lua_State* lua, const Member& member, const Method& method) {
    const engine::Function::Signature& signature = *method.function.signature;
    int first = FirstArgument(lua, member, signature);
    int needed = signature.count - static_cast<int>(method.defaults.size());
    if (!signature.isStatic && !BoxAt(lua, 1)) return {};
    if (CountFrom(lua, first) > signature.count) return {};
    // Too few for the static: the form that needs the object is meant.
    if (signature.isStatic && first == 2 && CountFrom(lua, first) < needed) return {};
    // The array is compared from the left. For one argument given, a form with one parameter gets
    // {0, fit, 0} and a form with a second, defaulted one {0, fit, -1}: when the argument fits
    // both alike, the shorter form wins.
    int missing = 0, fit = 0, defaults = 0;
    for (int i = 0; i < signature.count; ++i) {
        const bool isMissing = lua_isnone(lua, first + i);
        // An explicit nil also takes the default, but doesn't count as missing.
        if (i >= needed && lua_isnoneornil(lua, first + i)) {
            defaults += isMissing;
            continue;
        }
        // A missing text or object may be an empty one.
        int here = signature.fits[i](lua, first + i);
        if (!here) return {};
        isMissing ? ++missing : fit += here;
    }
    return {{-missing, fit, -defaults}};
}

void FillDefaults(lua_State* lua, const Method& method, int first) {
    // One past the last argument. With 3 parameters, 2 defaults and first = 2, end is 5 and index
    // 3: a call with self and one argument is padded from 2 to 4 values, and slots 3 and 4 get the
    // defaults.
    int end = method.function.signature->count + first;
    int index = end - static_cast<int>(method.defaults.size());
    if (index < end && lua_gettop(lua) < end - 1) lua_settop(lua, end - 1);
    for (const Default& value : method.defaults) {
        // A nil that the script passed itself is replaced just like one from the padding.
        if (lua_isnil(lua, index)) {
            PushDefault(lua, value);
            lua_replace(lua, index);
        }
        ++index;
    }
}

std::string NameOf(const Member& member) { return member.type->name + "." + member.name; }
std::string NameOf(const TypeInfo& type) { return type.name; }

// Names the member, or the type, in an error that its use raises.
template <class Used, class Call>
int Named(lua_State* lua, const Used& used, Call&& call) {
    // The longer BadValue is thrown inside the function that Guarded runs, so that Guarded meets
    // the text with the name.
    return Guarded(lua, [&] {
        try {
            return call();
        } catch (const BadValue& e) {
            throw BadValue(NameOf(used) + ": " + e.what());
        }
    });
}

const Method& BestMethod(lua_State* lua, const Member& member) {
    // A lone method is taken without measuring, whatever the arguments are.
    if (member.methods.size() == 1) return *member.methods.front();
    const Method* best = nullptr;
    // An empty optional is less than any filled one, so the first form that fits is taken. Of
    // equally good ones the earliest in the list stays.
    Fitness most;
    for (const Method* method : member.methods)
        if (Fitness fitness = FitnessOf(lua, member, *method); fitness > most) best = method, most = fitness;
    if (best) return *best;
    std::string came;
    // The first form decides whether slot 1 is taken for the self and left out of the message.
    bool hasSelf = !member.methods.front()->function.signature->isStatic;
    for (int i = hasSelf ? 2 : 1; i <= lua_gettop(lua); ++i) came += (came.empty() ? "" : ", ") + TypeNameAt(lua, i);
    throw BadValue("no form takes (" + came + ")");
}

int CallMethod(lua_State* lua) {
    const Member& member = Upvalue(lua);
    return Named(lua, member, [&] {
        const Method& method = BestMethod(lua, member);
        const engine::Function::Signature& signature = *method.function.signature;
        if (!signature.onlyAnswers) CheckMayChange(lua);
        // Must come before FillDefaults: FirstArgument goes by the height of the stack, which the
        // defaults change.
        int first = FirstArgument(lua, member, signature);
        FillDefaults(lua, method, first);
        // A method gets its self along with the arguments, from slot 1. A static starts behind an
        // object that merely served for the call.
        return method.function.Call(lua, signature.isStatic ? first : 1);
    });
}

int Get(lua_State* lua, const Member& member) {
    if (const ItemAccess* items = member.property ? nullptr : member.field->value->items) {
        // Called for its checks alone: it throws when slot 1 holds nothing that has this field.
        SelfAt(lua, 1, *member.field);
        return PushList(lua, {items, nullptr, member.field->owner, member.field}, member.name), 1;
    }
    bool isList = member.property ? member.property->get.signature->givesList : member.field->value->isList;
    if (member.property)
        member.property->get.Call(lua, 1);
    else
        member.field->value->push(lua, member.field->Address(SelfAt(lua, 1, *member.field)));
    KeepOrigin(lua, member.name, isList);
    return 1;
}

// From the bottom: self, name, value.
void Set(lua_State* lua, const Member& member) {
    if (member.field && !member.field->readOnly)
        return member.field->value->take(lua, 3, member.field->Address(SelfAt(lua, 1, *member.field)));
    if (!member.property || !member.property->set.signature) throw BadValue("can't be written");
    // The setter's arguments are pushed anew on top, since Write has left the mark from its lookup
    // above the value. A static setter gets the value alone.
    int first = lua_gettop(lua) + 1;
    if (!member.property->set.signature->isStatic) lua_pushvalue(lua, 1);
    lua_pushvalue(lua, 3);
    member.property->set.Call(lua, first);
}

// The type's members as Lua sees them: functions, and marks for what is read and written.
void PushMemberTable(lua_State* lua, const TypeInfo& type, bool staticsOnly) {
    lua_newtable(lua);
    for (auto& [name, member] : MembersOf(type)) {
        bool isStatic = member.property ? member.property->get.signature->isStatic
                        : member.field  ? member.field->isStatic
                                        : member.methods.front()->function.signature->isStatic;
        auto* entry = const_cast<Member*>(&member);
        // Methods stay reachable through the type's table: Type.Method(object).
        if (staticsOnly && !isStatic && member.methods.empty()) continue;
        // A bare pointer stands for a field or property; a method's pointer goes into a closure
        // instead. ReadMember and Write tell the two apart by the Lua type.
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
        // Leaves just the self for the getter. The Member isn't Lua's memory, so the reference
        // outlives the mark taken off here.
        lua_settop(lua, 1);
        return Named(lua, member, [&] { return Get(lua, member); });
    }
    // A method's closure or a constant, which is the result as it stands.
    if (kind != LUA_TNIL) return 1;
    for (const TypeInfo* type = &TypeUpvalue(lua); type; type = type->base) {
        void* self = nullptr;
        // Keys that are numbers are left out, as lua_tostring would turn them into strings in
        // place.
        if (type->getByName && lua_type(lua, 2) == LUA_TSTRING && TakePointer(lua, 1, *type, self))
            return Guarded(lua, [&] {
                std::string name = lua_tostring(lua, 2);
                if (const void* form = type->listByName ? type->listByName(self, name) : nullptr)
                    return PushList(lua, {type->itemsByName, form, type, nullptr}, name), 1;
                // The nearest type with a getByName that takes the self decides: when it knows no
                // such name, the bases aren't asked.
                if (!type->getByName(lua, self, name)) return 0;
                KeepOrigin(lua, name, true);
                return 1;
            });
    }
    return 1;  // nil, as for any name that a table lacks
}

// Upvalues as above; from the bottom: self, name, value.
void Write(lua_State* lua) {
    Guarded(lua, [&] { return CheckMayChange(lua), 0; });
    // Success brings the stack back to this height, because WriteMember counts on its slots and
    // calls Write a second time.
    const int top = lua_gettop(lua);
    lua_pushvalue(lua, 2);
    if (lua_rawget(lua, lua_upvalueindex(1)) == LUA_TLIGHTUSERDATA) {
        const Member& member = *static_cast<const Member*>(lua_touserdata(lua, -1));
        Named(lua, member, [&] { return Set(lua, member), 0; });
        return lua_settop(lua, top);
    }
    for (const TypeInfo* type = &TypeUpvalue(lua); type; type = type->base) {
        void* self = nullptr;
        // Unlike in reading, a setByName that returns false passes the name on to the base; when
        // nobody takes it, the error below is raised.
        if (type->setByName && lua_type(lua, 2) == LUA_TSTRING && TakePointer(lua, 1, *type, self) &&
            Guarded(lua, [&] { return static_cast<int>(type->setByName(lua, self, lua_tostring(lua, 2), 3)); }))
            return lua_settop(lua, top);
    }
    luaL_error(lua, "%s has no field \"%s\"", TypeUpvalue(lua).name.c_str(), luaL_tolstring(lua, 2, nullptr));
}

int WriteMember(lua_State* lua) {
    Write(lua);
    // A copy out of an object (4), where it lies under a key (5): what is there by now gets the same value.
    if (!PushOrigin(lua, 1)) return 0;
    // The value is read afresh instead of storing the old copy, which would undo other changes. A
    // copy read as (1, 2), whose original has become (1, 7) since, stores (5, 7) when its first
    // part is set to 5.
    lua_pushvalue(lua, 5);
    lua_gettable(lua, 4);
    Box *copy = BoxAt(lua, 1), *present = BoxAt(lua, 6);
    // The upvalues belong to the copy's type, so Write can be repeated only on a box of that same
    // type.
    if (!present || present->type != copy->type)
        return luaL_error(lua, "the %s isn't where it was read any more", copy->type->name.c_str());
    lua_replace(lua, 1);
    Write(lua);
    lua_pushvalue(lua, 1);
    // Runs the __newindex of what is in slot 4. If that is a copy out of something else,
    // WriteMember carries the change one step further out.
    lua_settable(lua, 4);
    return 0;
}

int CollectBox(lua_State* lua) {
    static_cast<Box*>(lua_touserdata(lua, 1))->~Box();
    // A script's own finalizer may still reach it: no box any more.
    lua_pushnil(lua);
    lua_setmetatable(lua, 1);
    return 0;
}

int EqualBoxes(lua_State* lua) {
    Box *a = BoxAt(lua, 1), *b = BoxAt(lua, 2);
    // Compares what the boxes refer to, so two boxes of one object are equal. Userdata that is no
    // box, on either side, gives false.
    lua_pushboolean(lua, a && b && a->id == b->id && a->pointer == b->pointer);
    return 1;
}

int BoxText(lua_State* lua) {
    Box* box = BoxAt(lua, 1);
    std::string text = box->type->name;
    // Without a slot the box isn't one of an object, and the type's name is the whole text.
    if (box->id.slot) {
        Object* object = Find(box->id);
        text += object ? " " + ValueText(object) : " (destroyed)";
    }
    lua_pushlstring(lua, text.data(), text.size());
    return 1;
}

int MakeOne(lua_State* lua) {
    const TypeInfo& type = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    lua_remove(lua, 1);  // the type's table
    return Named(lua, type, [&] {
        // Without arguments, or for a type that has no makeFrom, `make` gives a default one.
        if (type.makeFrom.signature && lua_gettop(lua) > 0) return type.makeFrom.Call(lua, 1);
        std::shared_ptr<void> made = type.make();
        // Read before the move below, as the order in which arguments are evaluated isn't fixed.
        void* pointer = made.get();
        PushPointer(lua, pointer, type, std::move(made));
        return 1;
    });
}

// Expects the metatable on top of the stack and leaves it there. Member table and type are pushed
// twice, since each closure takes its two upvalues off the stack; both closures share the one
// member table.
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
    // Nothing tells whether such a function changes anything, so the check is made for each call.
    return Guarded(lua, [&] { return CheckMayChange(lua), function(lua); });
}

int CollectNative(lua_State* lua) {
    // Emptied, not destroyed, which comes to the same: a script's own finalizer may still call it.
    *static_cast<std::function<int(lua_State*)>*>(lua_touserdata(lua, 1)) = nullptr;
    return 0;
}

}  // namespace

// Null is returned for a static field alone, which needs no object; where a self is needed but not
// found, this throws.
void* SelfAt(lua_State* lua, int index, const Field& field) {
    if (field.isStatic) return nullptr;
    Object* object = nullptr;
    void* self = nullptr;
    if (TakeObject(lua, index, object)) {
        if (!object) throw BadValue("the object was destroyed");
        // fromObject may give null for an object of another class; that ends in the error below,
        // as does an owner without a fromObject.
        if (field.owner->fromObject) self = field.owner->fromObject(object);
    } else {
        TakePointer(lua, index, *field.owner, self);
    }
    if (!self) throw BadValue("isn't a field of " + TypeNameAt(lua, index));
    return self;
}

Box* BoxAt(lua_State* lua, int index) {
    if (lua_type(lua, index) != LUA_TUSERDATA || !lua_getmetatable(lua, index)) return nullptr;
    // Native functions and files of Lua's io library are userdata with a metatable, too; the mark
    // is what tells a box from them.
    bool isBox = lua_rawgetp(lua, -1, &boxMark) != LUA_TNIL;
    // Takes off metatable and mark before `index` is used again, so that a negative index works as
    // well.
    lua_pop(lua, 2);
    return isBox ? static_cast<Box*>(lua_touserdata(lua, index)) : nullptr;
}

void PushMetatable(lua_State* lua, const TypeInfo& type) {
    // Kept in the registry, so one for each Lua state: a type's metatable is built at its first
    // use and then shared by all its boxes.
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
    // For a type "A.B.C" the loop finds or makes the tables A and A.B, and C becomes the type's
    // own table. Each round leaves one table more than before it only until the outer one is
    // removed.
    lua_pushglobaltable(lua);
    std::string_view rest = type.name;
    for (size_t dot; (dot = rest.find('.')) != std::string_view::npos; rest.remove_prefix(dot + 1)) {
        std::string step(rest.substr(0, dot));
        lua_pushstring(lua, step.c_str());
        // Raw access, because the outer table may belong to an offered type: its __newindex would
        // refuse a name that the type doesn't have.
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
    // The statics go behind the metatable, not into the type's table. A static found there
    // directly would bypass ReadMember and WriteMember, while nested types do lie in the table
    // itself.
    lua_newtable(lua);
    SetAccess(lua, type, true);
    if (type.make) {
        lua_pushlightuserdata(lua, const_cast<TypeInfo*>(&type));
        lua_pushcclosure(lua, MakeOne, 1);
        lua_setfield(lua, -2, "__call");
    }
    lua_pushstring(lua, type.name.c_str());
    lua_setfield(lua, -2, "__metatable");
    lua_setmetatable(lua, -2);
    lua_pop(lua, 2);
}

}  // namespace engine::lua::detail

namespace engine::lua {

void PushFunction(lua_State* lua, std::function<int(lua_State*)> function) {
    using Native = std::function<int(lua_State*)>;
    new (lua_newuserdatauv(lua, sizeof(Native), 0)) Native(std::move(function));
    // True only the first time in a Lua state. __gc has to be there before lua_setmetatable, as
    // Lua marks a value for finalizing at that moment.
    if (luaL_newmetatable(lua, "native function")) {
        lua_pushcfunction(lua, detail::CollectNative);
        lua_setfield(lua, -2, "__gc");
    }
    lua_setmetatable(lua, -2);
    // As an upvalue the userdata lives as long as the closure that calls it.
    lua_pushcclosure(lua, detail::CallNative, 1);
}

}  // namespace engine::lua
