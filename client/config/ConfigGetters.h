#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>

#include "client/config/ConfigRow.h"
#include "engine/lua/Script.h"

namespace Orvex {

// What the scripts' getters look like.
using GetLuaTable = ConfigRow(int key);
using GetLuaTableString = ConfigRow(std::string key);
using GetLuaTableName = ConfigRow(std::string tbleName, int key);
using GetLuaInt = int(int key);
using GetLuaString = std::string(int key);
using GetEmojiIcon = std::string(std::string emojiKey);

/// The getter as the scripts have it now; one that they lack stays without an answer. For getters that are looked for
/// until they are found use lua::LuaFunction. Both are called by `Raw`: an error in a getter reaches the caller.
template <class F>
engine::lua::Function<F> BindNow(const char* path) {
    auto* environment = engine::lua::Environment::Current();
    engine::lua::Function<F> getter(environment ? environment->Find(path) : engine::lua::Value());
    getter.name = path;
    return getter;
}

/// The rows of a whole table by their whole number, as they are now; none when there is no such table.
std::optional<std::map<int, ConfigRow>> ReadRows(const char* path);

/// Columns that hot paths read, kept as typed values beside the scripts' rows. Only for columns that no script writes:
///
///     struct SkillRow {
///         explicit SkillRow(const ConfigRow& row) : cd(row.Get<int>("cd")) {}
///         int cd;
///     };
///     TypedRows<SkillRow> m_skills{"ConfigData.SkillConfig.GetSkillTable"};
///     if (const SkillRow* skill = m_skills.Find(id)) Start(skill->cd);
template <class Row>
class TypedRows {
public:
    explicit TypedRows(const char* getter) : m_getter(getter) {}

    /// Null without such a row, for which the scripts are asked again next time.
    const Row* Find(int id) {
        auto found = m_rows.find(id);
        if (found != m_rows.end()) return &found->second;
        ConfigRow row = m_getter.Raw(id);
        return row ? &m_rows.emplace(id, Row(row)).first->second : nullptr;
    }

private:
    engine::lua::LuaFunction<GetLuaTable> m_getter;
    std::unordered_map<int, Row> m_rows;
};

}  // namespace Orvex
