/*
 * Runs the client's configuration scripts once in a Lua state of its own and then reads single
 * cells, lists and row numbers from the global tables they leave behind. The cell readers go
 * through Push, which clears the Lua stack and leaves one value on top for them to convert. They
 * all share that one stack although they are const, so calls must not overlap.
 */
#include "demo/Tables.h"

#include <algorithm>
#include <lua.hpp>
#include <sstream>
#include <stdexcept>

namespace demo {

Tables::Tables(const std::string& contentFolder) : contentFolder(contentFolder), m_state(luaL_newstate(), lua_close) {
    lua_State* lua = m_state.get();
    luaL_openlibs(lua);
    lua_getglobal(lua, "package");
    // Replaces the search path, so that 'Lua/ConfigData' is found as Lua/ConfigData.lua under the
    // content folder.
    lua_pushstring(lua, (contentFolder + "/?.lua").c_str());
    lua_setfield(lua, -2, "path");
    lua_settop(lua, 0);
    if (luaL_dostring(lua, "require 'Lua/ConfigData'") != LUA_OK)
        throw std::runtime_error(std::string("Game server: ") + lua_tostring(lua, -1));
}

void Tables::Push(const char* table, int row, const char* column) const {
    lua_State* lua = m_state.get();
    lua_settop(lua, 0);
    // A missing table or row ends in nil instead of a Lua error, and the readers turn that nil
    // into their own default.
    if (lua_getglobal(lua, table) != LUA_TTABLE || lua_geti(lua, -1, row) != LUA_TTABLE)
        lua_pushnil(lua);
    else
        lua_getfield(lua, -1, column);
}

double Tables::Number(const char* table, int row, const char* column, double otherwise) const {
    Push(table, row, column);
    // Lua doesn't convert booleans to numbers, so they come first. A text such as "12" does count
    // as 12.
    if (lua_isboolean(m_state.get(), -1)) return lua_toboolean(m_state.get(), -1);
    int isNumber = 0;
    const double value = lua_tonumberx(m_state.get(), -1, &isNumber);
    return isNumber ? value : otherwise;
}

std::string Tables::Text(const char* table, int row, const char* column) const {
    Push(table, row, column);
    const char* text = lua_tostring(m_state.get(), -1);
    return text ? text : "";
}

std::vector<int> Tables::List(const char* table, int row, const char* column) const {
    Push(table, row, column);
    lua_State* lua = m_state.get();
    std::vector<int> numbers;
    if (lua_istable(lua, -1)) {
        // Stops at the first gap in the list.
        for (int i = 1; lua_geti(lua, -1, i) != LUA_TNIL; ++i) {
            numbers.push_back(static_cast<int>(lua_tointeger(lua, -1)));
            lua_pop(lua, 1);
        }
        return numbers;
    }
    // A cell with a plain number becomes text too, so 9002 gives a list of one; nil gives an empty
    // list.
    const char* text = lua_tostring(lua, -1);
    std::istringstream words(text ? text : "");
    for (std::string word; std::getline(words, word, ',');) numbers.push_back(std::stoi(word));
    return numbers;
}

std::vector<int> Tables::Rows(const char* table) const {
    lua_State* lua = m_state.get();
    lua_settop(lua, 0);
    std::vector<int> rows;
    if (lua_getglobal(lua, table) != LUA_TTABLE) return rows;
    // The pop takes the value and leaves the key, which lua_next needs to go on. Lua promises no
    // order, hence the sort.
    for (lua_pushnil(lua); lua_next(lua, 1); lua_pop(lua, 1)) rows.push_back(static_cast<int>(lua_tointeger(lua, -2)));
    std::ranges::sort(rows);
    return rows;
}

}  // namespace demo
