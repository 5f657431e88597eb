/*
 * Turns rows of the game's tables into skills and monsters that other code can use directly. The
 * constructor reads all skills once, and Find then only looks them up, while OfMonster and
 * SkillsOf go to the tables at each call.
 */
#include "demo/SkillBook.h"

namespace demo {

SkillBook::SkillBook(const Tables& tables) : m_tables(tables) {
    for (int id : m_tables.Rows("t_skill")) {
        auto number = [&](const char* column, double otherwise = 0) {
            return m_tables.Number("t_skill", id, column, otherwise);
        };
        // The table counts in milliseconds: 1500 becomes 1.5.
        auto seconds = [&](const char* column) { return static_cast<float>(number(column) / 1000); };
        const int effect = static_cast<int>(number("effect_1"));
        // Reach and mostTargets come from the t_effect row that effect_1 names, the other values
        // from t_skill itself. The initializers below must keep the order in which Skill declares
        // its fields, or they don't compile.
        m_skills[id] = {.id = id,
                        .coolDown = seconds("cd"),
                        .groupCoolDown = seconds("group_cd"),
                        .coolDownGroup = static_cast<int>(number("group_cd_id")),
                        .isForPlayers = number("group_id") > 0,
                        .isOnSelf = number("e_type_1") == 2,
                        .reach = m_tables.Number("t_effect", effect, "distance"),
                        .mostTargets = static_cast<size_t>(m_tables.Number("t_effect", effect, "max_num", 1)),
                        .power = number("power", 1),
                        .hitTime = seconds("hit_time"),
                        .push = number("push"),
                        .buff = static_cast<int>(number("buff")),
                        .buffTime = seconds("buff_time"),
                        .shape = static_cast<int>(number("change")),
                        .shapeTime = seconds("change_time"),
                        .prepare = seconds("prepare"),
                        .breakLife = static_cast<int>(number("break_hp")),
                        .dashes = number("e_type_2") == 3,
                        .parts = m_tables.List("t_skill", id, "parts")};
    }
}

// Null for an unknown id, so callers must check before they use the skill.
const SkillBook::Skill* SkillBook::Find(int id) const {
    auto skill = m_skills.find(id);
    return skill == m_skills.end() ? nullptr : &skill->second;
}

SkillBook::Monster SkillBook::OfMonster(int config) const {
    auto number = [&](const char* column, int otherwise) {
        return static_cast<int>(m_tables.Number("t_monster", config, column, otherwise));
    };
    // The braces fill Monster's fields by position, so they must follow the order of its
    // declaration. The default skill comes first, and the listed ones are added behind it without
    // a check for doubles.
    Monster monster{number("hp", 100),
                    number("atk", 10),
                    number("exp", 0),
                    number("hpCount", 0) > 0,
                    {number("default_skill_id", 9001)}};
    for (int skill : m_tables.List("t_monster", config, "skill_id")) monster.skills.push_back(skill);
    return monster;
}

std::vector<int> SkillBook::SkillsOf(int job) const { return m_tables.List("t_playerinfo", job, "skills"); }

}  // namespace demo
