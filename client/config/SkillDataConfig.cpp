/*
 * Reads the skill lists of the professions once, when the object is made, and answers later
 * lookups from them. Unlock levels are parsed at the first request for a job and then kept.
 */
#include "client/config/SkillDataConfig.h"

#include "client/config/ConfigDataMgr.h"
#include "client/core/ParseNumber.h"
#include "engine/text/Split.h"

namespace Orvex {

SkillDataConfig& ConfigDataMgr::Skill() { return Made(m_Skill); }

SkillDataConfig::SkillDataConfig() {
    auto* environment = engine::lua::Environment::Current();
    if (!environment) return;
    // Whoever asks for the first skill, it changes no more than the scripts' own tables.
    BindNow<engine::lua::Table()>("ConfigData.SkillConfig.InitSkillData").Raw();
    // Has to follow InitSkillData, which prepares the script tables that are read here.
    ConfigRow table(environment->Find("ConfigData.SkillConfig"));
    m_NormalAttack = ReadLists(table, "NormalAttack", "id");
    m_SkillList = ReadLists(table, "SkillList", "group_id");
}

SkillDataConfig::Lists SkillDataConfig::ReadLists(const ConfigRow& table, const char* list, const char* column) {
    Lists lists;
    auto professions = table.Get<std::vector<std::vector<ConfigRow>>>(list);
    for (size_t i = 0; i < professions.size(); ++i) {
        // Professions count from 1, so the list at index 0 is stored under 1.
        std::vector<int>& ids = lists[static_cast<int>(i) + 1];
        for (const ConfigRow& row : professions[i]) ids.push_back(row.Get<int>(column));
    }
    return lists;
}

const std::vector<int>* SkillDataConfig::At(const Lists& lists, int prof) {
    auto found = lists.find(prof);
    return found == lists.end() ? nullptr : &found->second;
}

// Group 0 counts as none and leads to the passive skills.
int SkillDataConfig::GetSkillGroup(int id) const {
    int group = GetSkillConfig(id).Get<int>("group_id");
    return group ? group : GetPassiveSkillConfig(id).Get<int>("group_id");
}

const std::vector<int>& SkillDataConfig::GetSkillLockLevel(int job) {
    // The entry exists before anything is parsed, so an empty result is kept as well.
    auto [found, isNew] = m_CacheSkillLimitDict.try_emplace(job);
    std::vector<int>& levels = found->second;
    if (!isNew) return levels;
    ConfigRow row = GetSkillLimitConfig(job);
    if (!row) return levels = {1, 1, 1, 1};
    auto text = row.Get<std::string>("limit_levels");
    auto fields = engine::Split(text, '#');
    // The first four are those of normal attacks.
    for (size_t i = 4; i < 8 && fields.size() >= 8; ++i)
        if (auto level = ParseNumber<int>(fields[i])) levels.push_back(*level);
    return levels;
}

}  // namespace Orvex
