/*
 * Moves values between scripts and the variant inside Any. Take() picks the kind by the Lua type
 * at an index, and Push() goes the other way by the kind that is held. Number() and PlainAs() do
 * the groundwork for As() in the header, giving 0 or null when the kind doesn't fit.
 */
#include "engine/core/Any.h"

#include "engine/lua/Internal.h"
#include "engine/lua/Stack.h"

namespace engine {

Any::Any(const lua::Value& value) {
    // An empty script value leaves this Any empty too, so operator bool() can follow the stored
    // pointer without asking.
    if (value) m_value = std::make_shared<lua::Value>(value);
}

Any::operator bool() const {
    if (auto* object = std::get_if<Ref<Object>>(&m_value)) return static_cast<bool>(*object);
    if (auto* script = std::get_if<std::shared_ptr<lua::Value>>(&m_value)) return static_cast<bool>(**script);
    // Only emptiness counts here: false, 0 and an empty text are something, while As<bool>() gives
    // false for them.
    return m_value.index() != 0;
}

double Any::Number() const {
    if (auto* flag = std::get_if<bool>(&m_value)) return *flag;
    if (auto* whole = std::get_if<int64_t>(&m_value)) return static_cast<double>(*whole);
    if (auto* number = std::get_if<double>(&m_value)) return *number;
    return 0;
}

void* Any::PlainAs(const TypeInfo& type) const {
    auto* plain = std::get_if<Plain>(&m_value);
    // The recorded type does the cast, as a void pointer knows nothing of what it points at.
    return plain ? plain->type->Cast(plain->object.get(), type) : nullptr;
}

lua::Value Any::AsScriptValue() const {
    auto* script = std::get_if<std::shared_ptr<lua::Value>>(&m_value);
    return script ? **script : lua::Value();
}

void Any::Push(lua_State* lua) const {
    // A plain object stored without an owner has a use count of 0, and is pushed with a null
    // owner.
    std::visit(
        [lua](const auto& value) {
            using V = std::decay_t<decltype(value)>;
            if constexpr (std::is_same_v<V, std::monostate>)
                lua::PushNil(lua);
            else if constexpr (std::is_same_v<V, Plain>)
                if (value.type == &TypeOf<Vec3>())
                    lua::Push(lua, *static_cast<const Vec3*>(value.object.get()));  // scripts know points as tables
                else if (value.type == &TypeOf<std::vector<double>>())
                    lua::Push(lua, *static_cast<const std::vector<double>*>(value.object.get()));  // and numbers
                else
                    lua::PushPointer(lua, value.object.get(), *value.type,
                                     value.object.use_count() ? value.object : nullptr);
            else if constexpr (std::is_same_v<V, std::shared_ptr<lua::Value>>)
                lua::PushValue(lua, *value);
            else
                lua::Push(lua, value);
        },
        m_value);
}

Any Any::Take(lua_State* lua, int index) {
    Any any;
    switch (lua_type(lua, index)) {
        case LUA_TNONE:
        case LUA_TNIL:
            break;
        case LUA_TBOOLEAN:
            any.m_value = lua::Take<bool>(lua, index);
            break;
        case LUA_TSTRING:
            any.m_value = lua::Take<std::string>(lua, index);
            break;
        case LUA_TNUMBER:
            // 3 stays a whole number and 3.5 a fraction, while a text of digits stays a text,
            // since lua_type() tells what a value is and not what it could turn into.
            if (lua_isinteger(lua, index))
                any.m_value = lua::Take<int64_t>(lua, index);
            else
                any.m_value = lua::Take<double>(lua, index);
            break;
        default:
            if (lua::detail::Box* box = lua::detail::BoxAt(lua, index)) {
                // What has a slot is held by Ref, not by the box's owner.
                if (box->id.slot) return Any(lua::Take<Ref<Object>>(lua, index));
                // What has no owner, such as a manager, lives long enough.
                any.m_value = Plain{std::shared_ptr<void>(box->owner, box->pointer), box->type};
                return any;
            }
            any = Any(lua::Take<lua::Value>(lua, index));
    }
    return any;
}

}  // namespace engine
