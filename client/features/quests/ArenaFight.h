#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace Orvex {

struct MsgData_sResArenaMemVo;

/// The figures of a duel, out of the two fighters' records and the constants alone. Who wins has been decided: hit
/// points are bent so that the winner can't fall.
class ArenaFight {
public:
    /// `factors` is the constants' "lo,hi" of the random share of an attack, `formula` their "?#k1,k0#c1,c0,c2#m0,m1".
    /// A group that hasn't as many numbers keeps its defaults, and so does each part that is no number.
    ArenaFight(std::string_view factors, std::string_view formula, float loserFactor);
    /// Out of the game's tables.
    static ArenaFight FromTables();

    struct Hit {
        double damage;
        bool isCritical;
    };
    /// `defencePerLevel` goes by the defender's level.
    Hit Strike(const MsgData_sResArenaMemVo& attacker, const MsgData_sResArenaMemVo& defender,
               double defencePerLevel) const;
    /// What the hit takes off so many hit points; none when the winner can't stand it.
    std::optional<int64_t> Loss(int64_t hp, double damage, bool isLoser) const;

private:
    float m_lo = 0, m_hi = 0;
    double m_k1 = 0.8, m_k0 = 0;            // how much defence takes off
    double m_c1 = 0.6, m_c0 = 0, m_c2 = 3;  // chance of a critical hit
    double m_m0 = 0.5, m_m1 = 0.2;          // what it adds, and at least
    float m_loserFactor;
};

}  // namespace Orvex
