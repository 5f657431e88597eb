#pragma once

#include <map>
#include <vector>

#include "demo/Tables.h"

namespace demo {

/// What the client's tables say of fights.
class SkillBook {
public:
    struct Skill {
        int id = 0;
        float coolDown = 0, groupCoolDown = 0;  // seconds
        int coolDownGroup = 0;
        bool isForPlayers = false;
        bool isOnSelf = false;
        double reach = 0;
        size_t mostTargets = 1;
        double power = 1;          // times the attack of who casts it
        float hitTime = 0;         // seconds from the cast to its hit, wind-up and all
        double push = 0;           // units
        int buff = 0;              // that its targets get
        float buffTime = 0;        // seconds
        int shape = 0;             // that its caster takes on
        float shapeTime = 0;       // seconds
        float prepare = 0;         // seconds of wind-up
        int breakLife = 0;         // damage that breaks the wind-up off
        bool dashes = false;       // its caster, to where the cast says
        std::vector<int> parts{};  // other skills, which it consists of
    };
    struct Monster {
        int life = 100, attack = 10;
        int exp = 0;  // for who kills it
        bool isBoss = false;
        std::vector<int> skills;  // the usual one first
    };

    /// The tables outlive it.
    explicit SkillBook(const Tables& tables);

    /// Null for one that isn't there.
    const Skill* Find(int id) const;
    Monster OfMonster(int config) const;
    /// What that job knows from the start.
    std::vector<int> SkillsOf(int job) const;

private:
    const Tables& m_tables;
    std::map<int, Skill> m_skills;
};

}  // namespace demo
