#pragma once

#include <array>
#include <string>

#include "client/config/ConfigRow.h"

/// The columns of the skill tables that fights read, as typed values beside the scripts' rows. `SkillRow::Find(id)` is
/// null without such a row, and holds until the world ends.
namespace Orvex {

/// What `showtype` says about a skill, where code asks for it.
enum SkillShowType : int {
    SST_NORMAL_ATTACK = 2,
    SST_MAGIC_KEY = 63,  // its cool-downs start with the cast
    SST_FLY_NAME = 69,   // its name flies over the caster
    SST_SPECIAL = 96,    // shown without a change of state
    SST_AT_ONCE = 97,    // cast where the actor stands, in place of what it is casting
};

/// What one of a skill's three effects is.
enum SkillEffectKind : int { SEK_NONE, SEK_AREA, SEK_SELF, SEK_MOVE };

struct SkillRow {
    static const SkillRow* Find(int id);
    explicit SkillRow(const ConfigRow& row);

    int id;
    std::string name;
    int showtype, subtype, group_id, skillDisplayID;
    int skill_action;  // row of what it shows
    int skill_end;     // milliseconds; 0: as long as its clip
    int stiff_time;    // milliseconds in which nothing interrupts it
    int cd, group_cd, group_cd_id;
    float min_dis;    // its reach
    float min_dispk;  // how near the local player goes before it casts
    int target_cast, faction_limit;
    int skillweight;    // of its hits
    int needLvl;        // of the role
    int priority;       // among those that an actor picks by itself
    bool stop_casting;  // its hits interrupt
    std::array<int, 3> e_type, effect;
    int sound_id, talk_sound_id;
    std::string pfx_hurt;  // effects of its hits, separated by ';'
    int behitEfxPos;       // 0: on the target's root, 1: at its feet, 2: at its body
};

struct EffectRow {
    static const EffectRow* Find(int id);
    explicit EffectRow(const ConfigRow& row);

    int range;  // 1, 2: round a target, 3: sector, 4: rectangle, 5: round the caster
    float distance, angle;
    int max_num;  // of targets
    int skill_eff;
    std::string skill_param;  // separated by ','
};

struct SkillActionRow {
    static const SkillActionRow* Find(int id);
    /// Of a skill.
    static const SkillActionRow* Of(int skillID);
    explicit SkillActionRow(const ConfigRow& row);

    std::string animation;
    std::string skilleffect, skilleffect2;
    std::string transfer_skilleffect;  // by transfer level, separated by '#'
    float skillEfxDelay, skillEfxLength, skillWarning;
    int skillEfxPos;  // 0: at the caster, 1: at its target
    bool isBind, resetRotation;
    std::string hangPoint, hangPoint2;
    std::string remain;  // effect that a hit leaves behind
};

struct BuffRow {
    static const BuffRow* Find(int id);
    explicit BuffRow(const ConfigRow& row);

    int id;
    std::string name;
    int buffword;     // 1: the name flies over the actor
    int fly_id;       // row of the image that flies over it
    int buff_type;    // 0 neutral, 1 good, 2 bad; a set of bits for removals
    int action_type;  // kind of its effect
    int mutex, priority;
    int limitType;
    bool showIcon;     // in the row over a head
    std::string icon;  // sprite
    std::string buff_param, buff_param2, buff_param3, buff_param4;
};

}  // namespace Orvex
