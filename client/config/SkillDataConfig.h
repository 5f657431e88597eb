/*
 * Serves the Lua tables of skills, effects and buffs to the client along two paths. The
 * Get...Config methods hand a number to a bound Lua function and return the raw row, while the
 * typed records reach the private TypedRows members through friendship and their own Find. Lists
 * by profession sit beside them in maps and are looked up through one shared helper.
 */
#pragma once

#include <unordered_map>
#include <vector>

#include "client/config/ConfigGetters.h"
#include "client/config/SkillRows.h"

namespace Orvex {

/// Skills, their effects and buffs. Fights read the typed rows: `SkillRow::Find(id)`.
class SkillDataConfig {
public:
    SkillDataConfig();

    ConfigRow GetSkillConfig(int id) const { return m_CacheSkillFunc.Raw(id); }
    ConfigRow GetPassiveSkillConfig(int id) const { return m_CachePassiveSkillFunc.Raw(id); }
    ConfigRow GetSkillGroupIndexConfig(int id) const { return m_CacheSkillGroupIndexFunc.Raw(id); }
    ConfigRow GetEffectConfig(int id) const { return m_CacheEffectFunc.Raw(id); }
    ConfigRow GetBuffConfig(int id) const { return m_CacheBuffFunc.Raw(id); }
    ConfigRow GetBuffFlyConfig(int id) const { return m_CacheBuffFlyFunc.Raw(id); }
    ConfigRow GetMonsterSkillConfig(int id) const { return m_CacheMonsterSkillFunc.Raw(id); }
    ConfigRow GetSkillActionConfig(int id) const { return m_CacheSkillActionFunc.Raw(id); }
    // The key here is a job, not the id of a skill.
    ConfigRow GetSkillLimitConfig(int job) const { return m_CacheSkillLimitFunc.Raw(job); }
    // Not const, unlike the getters above, so a const SkillDataConfig can't call it. Its function
    // member is of another type too.
    ConfigRow GetNeigongConfig(int id) { return m_CacheNeigongFunc.Raw(id); }

    /// Ids of a profession's normal attacks, and the groups of its skills. Null for an unknown profession.
    const std::vector<int>* GetNormalAttack(int prof) const { return At(m_NormalAttack, prof); }
    const std::vector<int>* GetSkillList(int prof) const { return At(m_SkillList, prof); }
    /// Of a skill or a passive skill; 0 without either.
    int GetSkillGroup(int id) const;
    /// The levels at which the job's skills open.
    const std::vector<int>& GetSkillLockLevel(int job);

private:
    // Each record's static Find uses a private TypedRows member below, so a new typed record needs
    // its own friend line here.
    friend struct SkillRow;
    friend struct EffectRow;
    friend struct SkillActionRow;
    friend struct BuffRow;
    using Getter = engine::lua::Function<GetLuaTable>;
    using Lists = std::unordered_map<int, std::vector<int>>;  // by profession, from 1 on

    // Static, so it works only on the map it is given; that lets one lookup serve both the normal
    // attacks and the skill lists.
    static const std::vector<int>* At(const Lists& lists, int prof);
    static Lists ReadLists(const ConfigRow& table, const char* list, const char* column);

    // Members are initialised in the order of their declaration, so these getters exist before the
    // lists and before the constructor's body runs. Keep them above the lists.
    Getter m_CacheSkillFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetSkillTable");
    Getter m_CachePassiveSkillFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetPassiveSkillTable");
    Getter m_CacheSkillGroupIndexFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetSkillGroupIndexTable");
    Getter m_CacheEffectFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetEffectTable");
    Getter m_CacheBuffFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetBuffTable");
    Getter m_CacheBuffFlyFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetBuffFlyTable");
    Getter m_CacheMonsterSkillFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetMonsterSkillTable");
    Getter m_CacheSkillActionFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetSkillActionTable");
    Getter m_CacheSkillLimitFunc = BindNow<GetLuaTable>("ConfigData.SkillConfig.GetSkilllimitTable");
    engine::lua::LuaFunction<GetLuaTable> m_CacheNeigongFunc{"ConfigData.NeigongConfig.GetNeigongTable"};
    Lists m_NormalAttack, m_SkillList, m_CacheSkillLimitDict;

    // These name the same Lua functions as four of the getters above. If a function is renamed in
    // Lua, change both strings, or the raw and the typed path part ways.
    TypedRows<SkillRow> m_skills{"ConfigData.SkillConfig.GetSkillTable"};
    TypedRows<EffectRow> m_effects{"ConfigData.SkillConfig.GetEffectTable"};
    TypedRows<SkillActionRow> m_actions{"ConfigData.SkillConfig.GetSkillActionTable"};
    TypedRows<BuffRow> m_buffs{"ConfigData.SkillConfig.GetBuffTable"};
};

}  // namespace Orvex
