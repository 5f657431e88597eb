/*
 * Handles the guild's two currencies: funds, which belong to the guild and pay for its levels and
 * for opening skills, and contribution, which belongs to a member and pays for learning skills,
 * aid and bonuses. Donated items bring both, prayers only contribution. Contribution changes
 * through `Earn` and `Spend`, which also tell the member. A bonus takes two steps: it is drawn and
 * paid for, then kept or dropped.
 */
#include <algorithm>
#include <random>

#include "demo/Guilds.h"

/// What members do for their guild, and what it gives them.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t highestLevel = 10;              // of guilds, their skills and their aid
constexpr int32_t levelPrice = 100;               // of the guild's funds, for each level
constexpr int32_t aidPrice = 10, bonusPrice = 5;  // of the member's contribution

/// The place of a skill that the client counts from 1; -1 for none.
int PlaceOf(int32_t group) { return group >= 1 && group <= 8 ? group - 1 : -1; }

}  // namespace

void Guilds::Earn(Guild& guild, int64_t role, int32_t contribution) {
    GuildMember& member = guild.members.at(role);
    member.contribution += contribution;
    // `Spend` leaves the total alone, so it counts all that was ever earned here.
    member.total += contribution;
    TellOwn(guild, role);
}
// Takes the whole price or nothing. Callers put it last among their conditions, so that nobody
// pays for a step that is then refused.
bool Guilds::Spend(Guild& guild, int64_t role, int32_t contribution) {
    GuildMember& member = guild.members.at(role);
    if (member.contribution < contribution) return false;
    member.contribution -= contribution;
    TellOwn(guild, role);
    return true;
}

void Guilds::LevelUp(GameLink& link, const MsgData_cLvUpGuild&) {
    Guild* guild = Of(link.role);
    MsgData_sLevelUpGuild reply;
    reply.Result = refused;
    if (Is(link.role, GuildJobType::GUILD_POS_DEPUTE_MASTER) && guild->level < highestLevel &&
        guild->funds >= levelPrice * guild->level) {
        // The price goes by the level before the rise: at level 3 with funds of 350, the guild
        // pays 300, keeps 50 and reaches level 4.
        guild->funds -= levelPrice * guild->level++;
        reply.Result = fine;
        TellUpdate(*guild);
    }
    if (guild) reply.Level = guild->level;
    m_people.Send(link.role, reply);
}

void Guilds::Contribute(GameLink& link, const MsgData_cGuildContribute& request) {
    Guild* guild = Of(link.role);
    // A negative count would take items out of the stock and lower the funds.
    if (!guild || request.Count <= 0) return;
    auto stock = std::ranges::find(guild->stock, request.ItemId, &MsgData_sRespGuildResVo::ItemId);
    const GameServer& server = m_people.Server();
    // Only items that the stock already lists are accepted. `Take` comes last because it empties
    // the player's bag; once it succeeds, the donation goes through. A refusal gets no reply.
    if (stock == guild->stock.end() || !server.Take || !server.Take(link, request.ItemId, request.Count)) return;
    stock->Count += request.Count;
    // Three items bring the guild 30 and the member a contribution of 3.
    guild->funds += 10.0 * request.Count;
    Note(*guild, Donated, link.role);
    MsgData_sGuildContribute reply;
    reply.Captial = guild->funds;
    reply.Contribute = request.Count;
    reply.GuildResList = guild->stock;
    m_people.Send(link.role, reply);
    Earn(*guild, link.role, request.Count);
    TellUpdate(*guild);
}

void Guilds::OpenSkill(GameLink& link, const MsgData_cLvUpGuildSkill& request) {
    Guild* guild = Of(link.role);
    const int place = PlaceOf(request.GroupId);
    const double price = link.Rows().Number("t_guildskill", request.GroupId, "funds");
    MsgData_sLvUpGuildSkill reply;
    reply.GroupId = request.GroupId;
    // The place is checked before it serves as an index: group 8 is place 7, while group 9 gives
    // -1 and is refused. A skill that is already open can't be paid for twice.
    const bool isFine = Is(link.role, GuildJobType::GUILD_POS_DEPUTE_MASTER) && place >= 0 &&
                        !guild->skills[static_cast<size_t>(place)] && guild->funds >= price;
    reply.Result = isFine ? fine : refused;
    if (isFine) {
        guild->funds -= price;
        guild->skills[static_cast<size_t>(place)] = true;
        // An open skill is there for the whole guild, so every member is told, not just the one
        // who opened it.
        for (const auto& [id, member] : guild->members) TellInfo(id);
    }
    m_people.Send(link.role, reply);
}
void Guilds::LearnSkill(GameLink& link, const MsgData_cLevelUpMyGuildSkill& request) {
    Guild* guild = Of(link.role);
    const int place = PlaceOf(request.GroupId);
    MsgData_sLevelUpMyGuildSkill reply;
    reply.Id = request.GroupId;
    reply.Result = refused;
    // A member can learn only what the guild has opened.
    if (guild && place >= 0 && guild->skills[static_cast<size_t>(place)]) {
        int32_t& level = guild->members.at(link.role).skills[static_cast<size_t>(place)];
        const auto price = static_cast<int32_t>(link.Rows().Number("t_guildskill", request.GroupId, "price"));
        // Each level costs more: with a price of 20, going from level 2 to 3 takes 60.
        if (level < highestLevel && Spend(*guild, link.role, price * (level + 1))) {
            ++level;
            reply.Result = fine;
        }
    }
    m_people.Send(link.role, reply);
}

void Guilds::Prayers(GameLink& link, const MsgData_cReqGetUnionPray&) {
    const Guild* guild = Of(link.role);
    if (!guild) return;
    const std::set<int32_t>& made = guild->members.at(link.role).prayers;
    MsgData_sGetUnionPray reply;
    reply.Pray1 = made.contains(1);
    reply.Pray2 = made.contains(2);
    reply.Pray3 = made.contains(3);
    reply.PrayList = guild->prayers;
    reply.PrayCount = static_cast<int32_t>(guild->prayers.size());
    m_people.Send(link.role, reply);
}
void Guilds::Pray(GameLink& link, const MsgData_cReqUnionPray& request) {
    Guild* guild = Of(link.role);
    MsgData_sUnionPray reply;
    reply.PrayID = request.PrayID;
    const bool isPrayer = request.PrayID >= 1 && request.PrayID <= 3;
    reply.Result =
        guild && isPrayer && guild->members[link.role].prayers.insert(request.PrayID).second ? fine : refused;
    if (reply.Result == fine) {
        MsgData_sPrayVo& prayer = guild->prayers.emplace_back();
        prayer.Time = std::time(nullptr);
        prayer.Name = m_people.Find(link.role)->name;
        prayer.PrayID = request.PrayID;
        // Prayer 1 brings 10, prayer 3 brings 30.
        Earn(*guild, link.role, 10 * request.PrayID);
    }
    m_people.Send(link.role, reply);
}

void Guilds::Aid(GameLink& link, const MsgData_cReqAidInfo&) {
    if (const Guild* guild = Of(link.role)) TellAid(*guild, link.role);
}
void Guilds::RaiseAid(GameLink& link, const MsgData_cReqAidUpLevel&) {
    Guild* guild = Of(link.role);
    MsgData_sBackAidUpLevelInfo reply;
    reply.Result = refused;
    if (guild) {
        int32_t& level = guild->members.at(link.role).aid;
        // Here the price goes by the present level, unlike that of skills: from 2 to 3 it is 20.
        if (level < highestLevel && Spend(*guild, link.role, aidPrice * level)) {
            ++level;
            reply.Result = fine;
        }
    }
    m_people.Send(link.role, reply);
    // Follows the reply, so the client hears of the success before the new values. A fine result
    // implies a guild.
    if (reply.Result == fine) TellAid(*guild, link.role);
}
void Guilds::DrawBonus(GameLink& link, const MsgData_cReqUnionBapAid&) {
    // One generator serves all guilds without a lock of its own, which works because answers run
    // one at a time.
    static std::mt19937 random{std::random_device()()};
    Guild* guild = Of(link.role);
    if (!guild) return;
    if (!Spend(*guild, link.role, bonusPrice)) return m_people.Notify(link.role, People::LacksContribution);
    GuildMember& member = guild->members.at(link.role);
    // Both ends can come up, and the range grows with the aid level: at level 3, attack lies
    // between 0 and 15.
    auto draw = [&](int32_t most) { return std::uniform_int_distribution<int32_t>(0, most * member.aid)(random); };
    // Replaces an earlier draw that wasn't settled. The member's values stay as they are until
    // `SettleBonus`.
    MsgData_sBackAidBapInfo& drawn = member.drawn.emplace();
    drawn.Att = draw(5);
    drawn.Def = draw(3);
    drawn.MaxHP = draw(50);
    drawn.SubDef = draw(2);
    m_people.Send(link.role, drawn);
}
void Guilds::SettleBonus(GameLink& link, const MsgData_cReqClearBapAidInfo& request) {
    Guild* guild = Of(link.role);
    if (!guild) return;
    GuildMember& member = guild->members.at(link.role);
    // The draw takes the place of the old bonus, even if that was better; nothing adds up. Without
    // a draw the old one stays.
    if (request.State == yes && member.drawn) member.bonus = *member.drawn;
    // Whatever the choice, the draw is used up and can't be settled twice.
    member.drawn.reset();
    TellAid(*guild, link.role);
}
void Guilds::TellAid(const Guild& guild, int64_t role) const {
    const GuildMember& member = guild.members.at(role);
    MsgData_sBackAidInfo info;
    info.AidLevel = member.aid;
    // With aid level 3 and a bonus of 9 this is 15 + 9 = 24. `SubDef` has no part from the level
    // and comes from the bonus alone.
    info.Att = 5 * member.aid + member.bonus.Att;
    info.Def = 3 * member.aid + member.bonus.Def;
    info.MaxHP = 50 * member.aid + member.bonus.MaxHP;
    info.SubDef = member.bonus.SubDef;
    m_people.Send(role, info);
}

}  // namespace demo
