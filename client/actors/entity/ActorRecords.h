#pragma once

#include <cstdint>

namespace Orvex {

/// The cool-down that a group of skills shares.
struct ShareCDData {
    int nSkillID = 0;       // whose cast began it
    double fSkillTime = 0;  // when, in game time
    int cdTime = 0;         // milliseconds
};

/// A creature that an actor's skill summoned.
struct SummonData {
    int SummonID = 0;    // its kind
    int entityid = 0;    // its local id
    float lifeTime = 0;  // seconds; the largest float: unlimited
    double startTime = 0;
    bool deadthToKill = false;  // dies with its summoner
};

/// What a skill is aimed at.
enum SkillFactionType : int { FACTION_SELF = 1, FACTION_FRIEND = 2, FACTION_ENEMY = 4, FACTION_NEUTRAL = 8 };

}  // namespace Orvex
