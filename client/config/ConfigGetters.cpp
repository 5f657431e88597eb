/*
 * Copies a script table into a map ordered by row number, skipping entries whose key isn't a
 * number or whose value isn't a table.
 */
#include "client/config/ConfigGetters.h"

#include <limits>

namespace Orvex {

std::optional<std::map<int, ConfigRow>> ReadRows(const char* path) {
    // Marks a key that can't be read as int, so a row with this very number is left out too.
    constexpr int noNumber = std::numeric_limits<int>::min();
    auto* environment = engine::lua::Environment::Current();
    ConfigRow table(environment ? environment->Find(path) : engine::lua::Value());
    if (!table) return std::nullopt;
    std::map<int, ConfigRow> rows;
    table.ForEach([&](const engine::lua::Value& key, const engine::lua::Value& value) {
        int id = key.As<int>(noNumber);
        if (ConfigRow row(value); id != noNumber && row) rows[id] = std::move(row);
    });
    return rows;
}

}  // namespace Orvex
