/*
 * Works out the damage of one hit and how much of it counts. The constructor reads the constants
 * over their defaults, Strike rolls the damage from both records, and Loss bends it toward the
 * decided result. No state of the duel is kept here: hit points are handed in.
 */
#include "client/features/quests/ArenaFight.h"

#include <algorithm>
#include <initializer_list>

#include "client/config/ConfigDataMgr.h"
#include "client/core/ParseNumber.h"
#include "client/net/records/Arena.h"
#include "engine/math/Random.h"
#include "engine/text/Split.h"

namespace Orvex {

namespace {

template <class Number>
void ReadGroup(std::string_view text, std::initializer_list<Number*> numbers) {
    const auto parts = engine::Split(text, ',');
    // A wrong count leaves the whole group alone; with the right one, "5,x" sets the first number
    // and keeps the second.
    if (parts.size() != numbers.size()) return;
    auto part = parts.begin();
    for (Number* number : numbers) *number = ParseNumber<Number>(*part++).value_or(*number);
}

}  // namespace

ArenaFight::ArenaFight(std::string_view factors, std::string_view formula, float loserFactor)
    : m_loserFactor(std::max(loserFactor, 1.0f)) {
    ReadGroup(factors, {&m_lo, &m_hi});
    auto groups = engine::Split(formula, '#');
    groups.resize(4);
    ReadGroup(groups[1], {&m_k1, &m_k0});
    ReadGroup(groups[2], {&m_c1, &m_c0, &m_c2});
    ReadGroup(groups[3], {&m_m0, &m_m1});
}

ArenaFight ArenaFight::FromTables() {
    constexpr int attack = 3, formula = 61;
    ConstsDataConfig& consts = ConfigDataMgr::Instance().Consts();
    return {consts.GetValue<std::string>(attack, "param"), consts.GetValue<std::string>(formula, "param"),
            consts.GetValue<float>(attack, "fval")};
}

ArenaFight::Hit ArenaFight::Strike(const MsgData_sResArenaMemVo& attacker, const MsgData_sResArenaMemVo& defender,
                                   double defencePerLevel) const {
    constexpr double percent = 0.01f, least = 100;
    const double defence = std::max(defender.Def - attacker.SubDef, 1.0);
    // With the defaults, defence 500 at level 50 and 30 per level gives 0.8 * 500 / 2000 = 0.2, so
    // 80% of the attack passes.
    const double reduction = m_k0 + m_k1 * defence / (defender.Level * defencePerLevel + defence);
    const double base = (1 - reduction) * attacker.Atk * engine::RandomFloat(m_lo, m_hi) + attacker.AbsAtk;
    // If both critical values are 0 this is no number, and the comparison below yields no critical
    // hit.
    const double chance = m_c0 + m_c1 * attacker.Cri / (attacker.Cri + defender.DefCri * m_c2);
    const double bonus = std::max(attacker.CriValue - defender.SubCri + m_m0, m_m1);
    const bool isCritical = engine::RandomFloat() < chance;
    // In this order what is no number stays so, down to the least damage.
    double damage = std::max(isCritical ? base * (1 + bonus) : base, attacker.Level * 0.5);
    damage *= (1 + attacker.DmgAdd * percent) * (1 - defender.DmgSub * percent);
    // A damage of 0.8, or one that is no number, becomes 100.
    return {damage > 1 ? damage : least, isCritical};
}

std::optional<int64_t> ArenaFight::Loss(int64_t hp, double damage, bool isLoser) const {
    // With factor 2 a hit of 30 costs the loser 60, or 50 if only 50 are left.
    const int64_t loss = engine::ToLong(isLoser ? m_loserFactor * damage : damage);
    if (hp >= loss) return loss;
    return isLoser ? std::optional(hp) : std::nullopt;
}

}  // namespace Orvex
