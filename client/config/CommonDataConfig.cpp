/*
 * Answers lookups in shared configuration tables by asking the script side and keeping what it
 * returned. Whole tables are read on first use through ReadOnce into optional members, and row
 * lookups then go through At. Camp relations are cached separately, one value for each ordered
 * pair of factions.
 */
#include "client/config/CommonDataConfig.h"

namespace Orvex {

int CommonDataConfig::GetCampRelation(int faction1, int faction2) {
    // The unsigned cast keeps a negative faction2 from filling the upper half with ones. Factions
    // 1 and 2 give 0x100000002.
    int64_t pair = (int64_t{faction1} << 32) | static_cast<uint32_t>(faction2);
    if (auto known = m_campRelations.find(pair); known != m_campRelations.end()) return known->second;
    try {
        ConfigRow camp = GetCampConfig(faction1);
        // The right side is evaluated before the map entry is made, so a script error caches
        // nothing. The 0 for a missing camp isn't cached either.
        return camp ? m_campRelations[pair] = camp.Get<int>("faction" + std::to_string(faction2)) : 0;
    } catch (const engine::lua::ScriptError&) {
        return 0;
    }
}

ConfigRow CommonDataConfig::At(const Rows& rows, int id) {
    auto found = rows.find(id);
    return found == rows.end() ? ConfigRow() : found->second;
}

const CommonDataConfig::Rows& CommonDataConfig::ReadOnce(std::optional<Rows>& rows, const char* path) {
    static const Rows none;
    // A table that isn't there leaves the optional empty, so the next call looks for it again.
    if (!rows) rows = ReadRows(path);
    return rows ? *rows : none;
}

const CommonDataConfig::Rows& CommonDataConfig::FuncOpen() {
    // Must be taken before ReadOnce fills the optional, or the default-open flags would never be
    // collected.
    bool known = m_FuncOpen.has_value();
    const Rows& rows = ReadOnce(m_FuncOpen, "ConfigData.CommonConfig.FuncOpen");
    if (!known)
        for (auto& [id, row] : rows)
            if (row.Get<bool>("defaultOpen")) m_DefaultOpen[id] = true;
    return rows;
}

const std::vector<int>& CommonDataConfig::FuncOpenOrder() {
    static const std::vector<int> none;
    if (auto* environment = engine::lua::Environment::Current(); !m_FuncOpenOrder && environment)
        if (ConfigRow order(environment->Find("ConfigData.CommonConfig.FuncOrder")); order)
            m_FuncOpenOrder = order.As<std::vector<int>>();
    return m_FuncOpenOrder ? *m_FuncOpenOrder : none;
}

const CommonDataConfig::Rows& CommonDataConfig::Animations() {
    return ReadOnce(m_CacheAnimationConfig, "ConfigData.CommonConfig.Animation");
}

ConfigRow CommonDataConfig::GetEventTokenConfig(const std::string& eventname) {
    for (auto& [id, row] : ReadOnce(m_SubmitEventTokenCfg, "t_submittoken"))
        if (row.Get<std::string>("eventname") == eventname) return row;
    return {};
}

}  // namespace Orvex
