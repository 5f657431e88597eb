/*
 * Copies Lua rows of skills, effects, actions and buffs into typed records, and finds such records
 * by id. Find goes through the ConfigDataMgr singleton to the typed table inside SkillDataConfig,
 * while the constructors fetch every column by its name. The configuration must therefore be
 * reachable before the first lookup.
 */
#include "client/config/SkillRows.h"

#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/ParseNumber.h"

namespace Orvex {

// The result may be null, so check it as SkillActionRow::Of does.
const SkillRow* SkillRow::Find(int id) { return ConfigDataMgr::Instance().Skill().m_skills.Find(id); }
const EffectRow* EffectRow::Find(int id) { return ConfigDataMgr::Instance().Skill().m_effects.Find(id); }
const SkillActionRow* SkillActionRow::Find(int id) { return ConfigDataMgr::Instance().Skill().m_actions.Find(id); }
const BuffRow* BuffRow::Find(int id) { return ConfigDataMgr::Instance().Skill().m_buffs.Find(id); }

// Takes two lookups: if skill 101 has skill_action 7, the result is action row 7. Null if either
// the skill or its action is unknown.
const SkillActionRow* SkillActionRow::Of(int skillID) {
    const SkillRow* skill = SkillRow::Find(skillID);
    return skill ? Find(skill->skill_action) : nullptr;
}

// The strings must match the column names in Lua exactly. skill_action is fetched as text and
// parsed, so empty or unreadable text becomes 0 instead of failing. The numbered columns become
// arrays counted from 0: effect_2 ends up in effect[1].
SkillRow::SkillRow(const ConfigRow& row)
    : id(row.Get<int>("id")),
      name(row.Get<std::string>("name")),
      showtype(row.Get<int>("showtype")),
      subtype(row.Get<int>("subtype")),
      group_id(row.Get<int>("group_id")),
      skillDisplayID(row.Get<int>("skillDisplayID")),
      skill_action(ParseNumber<int>(row.Get<std::string>("skill_action")).value_or(0)),
      skill_end(row.Get<int>("skill_end")),
      stiff_time(row.Get<int>("stiff_time")),
      cd(row.Get<int>("cd")),
      group_cd(row.Get<int>("group_cd")),
      group_cd_id(row.Get<int>("group_cd_id")),
      min_dis(row.Get<float>("min_dis")),
      min_dispk(row.Get<float>("min_dispk")),
      target_cast(row.Get<int>("target_cast")),
      faction_limit(row.Get<int>("faction_limit")),
      skillweight(row.Get<int>("skillweight")),
      needLvl(row.Get<int>("needLvl")),
      priority(row.Get<int>("priority")),
      stop_casting(row.Get<bool>("stop_casting")),
      e_type{row.Get<int>("e_type_1"), row.Get<int>("e_type_2"), row.Get<int>("e_type_3")},
      effect{row.Get<int>("effect_1"), row.Get<int>("effect_2"), row.Get<int>("effect_3")},
      sound_id(row.Get<int>("sound_id")),
      talk_sound_id(row.Get<int>("talk_sound_id")),
      pfx_hurt(row.Get<std::string>("pfx_hurt")),
      behitEfxPos(row.Get<int>("behitEfxPos")) {}

// Takes no id from the row, so whoever needs it later must keep the id used for the lookup.
// skill_param stays text for its users to parse.
EffectRow::EffectRow(const ConfigRow& row)
    : range(row.Get<int>("range")),
      distance(row.Get<float>("distance")),
      angle(row.Get<float>("angle")),
      max_num(row.Get<int>("max_num")),
      skill_eff(row.Get<int>("skill_eff")),
      skill_param(row.Get<std::string>("skill_param")) {}

// Takes no id either. The effect, hang point and remain columns are kept as strings; nothing is
// loaded or looked up here.
SkillActionRow::SkillActionRow(const ConfigRow& row)
    : animation(row.Get<std::string>("animation")),
      skilleffect(row.Get<std::string>("skilleffect")),
      skilleffect2(row.Get<std::string>("skilleffect2")),
      transfer_skilleffect(row.Get<std::string>("transfer_skilleffect")),
      skillEfxDelay(row.Get<float>("skillEfxDelay")),
      skillEfxLength(row.Get<float>("skillEfxLength")),
      skillWarning(row.Get<float>("skillWarning")),
      skillEfxPos(row.Get<int>("skillEfxPos")),
      isBind(row.Get<bool>("isBind")),
      resetRotation(row.Get<bool>("resetRotation")),
      hangPoint(row.Get<std::string>("hangPoint")),
      hangPoint2(row.Get<std::string>("hangPoint2")),
      remain(row.Get<std::string>("remain")) {}

// The four parameters stay unparsed text. fly_id is only a number here; the row it refers to has
// to be fetched separately.
BuffRow::BuffRow(const ConfigRow& row)
    : id(row.Get<int>("id")),
      name(row.Get<std::string>("name")),
      buffword(row.Get<int>("buffword")),
      fly_id(row.Get<int>("fly_id")),
      buff_type(row.Get<int>("buff_type")),
      action_type(row.Get<int>("action_type")),
      mutex(row.Get<int>("mutex")),
      priority(row.Get<int>("priority")),
      limitType(row.Get<int>("limitType")),
      showIcon(row.Get<bool>("showIcon")),
      icon(row.Get<std::string>("icon")),
      buff_param(row.Get<std::string>("buff_param")),
      buff_param2(row.Get<std::string>("buff_param2")),
      buff_param3(row.Get<std::string>("buff_param3")),
      buff_param4(row.Get<std::string>("buff_param4")) {}

}  // namespace Orvex
