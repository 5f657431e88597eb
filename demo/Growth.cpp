/*
 * Keeps each role's level, experience, gold and strength, and tells the client of changes. Gold
 * and experience pass through `Earn`, which alone raises levels here and then runs the level
 * greetings. Two of these are added at the end: one opens functions, the other works out the
 * body's strength anew and hands it to `Strengthen`. The growth lies in the server's map by role,
 * so it outlives a lost link.
 */
#include <algorithm>
#include <utility>
#include <vector>

#include "client/net/records/Login.h"
#include "client/net/records/Progression.h"
#include "demo/Attributes.h"
#include "demo/Features.h"
#include "demo/RoleState.h"

/// Levels, money, and what they open; whom a role may fight.
namespace demo {

using namespace Orvex;

namespace {

using Functions = std::vector<uint16_t>;  // that are open

/// Those that opened since the last time.
void Open(GameLink& link, Functions& open) {
    for (int id : link.Rows().Rows("t_funcopen")) {
        MsgData_sFunctionOpen news;
        news.functionID = static_cast<uint16_t>(id);
        const double level = link.Rows().Number("t_funcopen", id, "level");
        // Rows with level 0 are never announced here. The list is kept by role, so a function that
        // it already holds isn't announced again when the greeting runs for a new link.
        if (level == 0 || link.Gained().level < level || std::ranges::count(open, news.functionID)) continue;
        open.push_back(news.functionID);
        link.Send(news);
    }
}

void Greet(GameLink& link, const Functions& open) {
    MsgData_sFunctionList functions;
    functions.functionList = open;
    functions.count = static_cast<uint16_t>(open.size());
    link.Send(functions);
    MsgData_sWorldLevel world;
    world.level = 12;
    link.Send(world);
    MsgData_sTeleportFreeTime teleports;
    teleports.Time = 3;
    link.Send(teleports);
    MsgData_sSetPKRule rule;
    rule.ID = link.pkMode;
    link.Send(rule);
}

void ChangePKRule(GameLink& link, const MsgData_cSetPKRule& request, Functions&) {
    // `HasPKMode` looks at the link's own mode, so the new one is put in first and taken back if
    // the map doesn't list it. The reply then names the mode that holds, whether changed or not.
    const int32_t before = std::exchange(link.pkMode, request.ID);
    if (!link.HasPKMode()) link.pkMode = before;
    MsgData_sSetPKRule rule;
    rule.ID = link.pkMode;
    rule.SelfPK = request.SelfPK;
    link.Send(rule);
}
/// A mode that the new map doesn't know ends.
void CheckPKRule(GameLink& link) {
    constexpr int32_t peace = 0;
    // Peace holds even on a map that doesn't list it.
    if (link.pkMode == peace || link.HasPKMode()) return;
    link.pkMode = peace;
    link.Send(MsgData_sSetPKRule());
}

}  // namespace

bool GameLink::HasPKMode() const {
    const std::vector<int> modes = Rows().List("t_map", view.map, "can_changePK");
    return std::ranges::count(modes, pkMode) > 0;
}

// Both ends count, so first = last reads one row, and first > last gives zero strength. Crit and
// dodge stay 0.
Strength Strength::Of(const Tables& rows, const char* table, int32_t first, int32_t last) {
    Strength all;
    for (int32_t row = first; row <= last; ++row) {
        all.attack += rows.Number(table, row, "atk");
        all.defence += rows.Number(table, row, "def");
    }
    return all;
}
Strength& Strength::operator+=(const Strength& more) {
    attack += more.attack;
    defence += more.defence;
    crit += more.crit;
    dodge += more.dodge;
    return *this;
}

Strength Growth::InFights() const {
    Strength all;
    for (const auto& [source, strength] : sources) all += strength;
    return all;
}

// A role that isn't in the map yet gets a fresh entry here: level 1 and 100 gold.
const Growth& GameLink::Gained() const { return m_server.m_growth[role]; }

void GameLink::Strengthen(Source source, const Strength& strength) {
    Growth& growth = m_server.m_growth[role];
    // Replaces what this source gave before, so callers pass its whole strength, not the
    // difference.
    growth.sources[source] = strength;
    const Strength all = growth.InFights();
    Send(Attributes(role, EnEntType_Player,
                    {{EStatType::eaAtk, all.attack},
                     {EStatType::eaDef, all.defence},
                     {EStatType::eaDodge, all.dodge},
                     {EStatType::eaCri, all.crit},
                     {EStatType::eaPower, growth.Power()}}));
    // Body and Equipment, 0 and 1, have no message of their own. For the others the client also
    // gets the power of this source alone.
    if (source < Source::MagicKeys) return;
    MsgData_sModleFightChange power;
    power.ModleType = static_cast<int32_t>(source);
    power.Value = static_cast<int64_t>(strength.Power());
    Send(power);
}

bool GameLink::Pay(double gold) {
    // Exactly enough gold will do. The check comes first because `Earn` itself would let the gold
    // fall below zero.
    if (Gained().gold < gold) return false;
    Earn(0, -gold);
    return true;
}
bool GameLink::Pay(Price price) { return Pay(Rows().Number("t_consts", static_cast<int32_t>(price), "val1")); }
bool GameLink::Pay(const char* table, int32_t row) {
    // A row without a level yields -1 and can't be bought, rather than being free. The gold is
    // checked and taken last, so a role of too low a level pays nothing.
    const double level = Rows().Number(table, row, "level", -1);
    return level >= 0 && Gained().level >= level && Pay(Rows().Number(table, row, "gold"));
}

void GameLink::Earn(double exp, double gold) {
    Growth& growth = m_server.m_growth[role];
    const int32_t before = growth.level;
    growth.gold += gold;
    growth.exp += exp;
    // One gain can raise several levels. If level 1 needs 100 and level 2 needs 200, then 350
    // experience leads to level 3 with 50 left. A level without a need ends the loop, which would
    // otherwise go on forever.
    for (;;) {
        const double need = Rows().Number("t_levelup", growth.level, "exp");
        if (need <= 0 || growth.exp < need) break;
        // The last level is the one whose successor has no need of its own; experience beyond its
        // bar is lost.
        const bool isLast = Rows().Number("t_levelup", growth.level + 1, "exp") <= 0;
        if (isLast) {
            growth.exp = need;  // a full bar
            break;
        }
        growth.exp -= need;
        ++growth.level;
    }
    Send(Attributes(role, EnEntType_Player,
                    {{EStatType::eaLevel, growth.level},
                     {EStatType::eaExp, growth.exp},
                     {EStatType::eaUnBindGold, growth.gold},
                     {EStatType::eaPower, growth.Power()}}));
    if (growth.level == before) return;
    // A dead player isn't revived by a new level.
    if (life > 0) Heal(fullLife);
    // The account's record of the role has a level of its own, which must follow.
    for (MsgData_sLoginRole& own : m_server.m_accounts[account])
        if (own.ID == role) own.Level = growth.level;
    // Runs once even after several levels, so a greeting must go by the level reached and not
    // count its calls.
    for (auto& greeting : m_server.m_levelGreetings) greeting(*this);
}

void AddGrowth(GameServer& server) {
    auto all = MakeRoles<Functions>();
    server.OnLink([all](GameLink& link) { Greet(link, (*all)[link.role]); });
    server.OnLevel([all](GameLink& link) { Open(link, (*all)[link.role]); });
    server.OnLevel([](GameLink& link) {
        Strength body = Strength::Of(link.Rows(), "t_playerinfo", link.job);
        body += Strength::Of(link.Rows(), "t_levelup", link.Gained().level);
        link.Strengthen(Source::Body, body);
    });
    server.OnEnter(CheckPKRule);
    Answer(server, all, ChangePKRule);
}

}  // namespace demo
