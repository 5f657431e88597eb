/*
 * Lets guild masters ask for, grant and end alliances, and lets members replace a master who is
 * offline. A request is stored as a suit with the other guild until its master decides; granting
 * it links both guilds by id. A guild has at most one ally, and `ally` is 0 without one. Both
 * sides must change together, as parting finds the second guild through the first.
 */
#include "demo/Guilds.h"

/// Two guilds can stand together. A leader who stays away can be replaced.
namespace demo {

using namespace Orvex;

namespace {

using Job = GuildJobType;

}  // namespace

// An alliance with the own guild ends the one that it has.
void Guilds::Ally(GameLink& link, const MsgData_cCreateAlliance& request) {
    Guild* own = Of(link.role);
    Guild* other = Find(request.GuildId);
    const bool isMaster = Is(link.role, Job::GUILD_POS_MASTER);
    // The notices from `Part` are the only answer to this request.
    if (isMaster && own == other && own->ally) return Part(*own);
    MsgData_sCreateAlliance reply;
    reply.GuildId = static_cast<int32_t>(request.GuildId);
    reply.Result = refused;
    // A master without an ally who names the own guild gets this far, so that case must be refused
    // here.
    if (isMaster && other && own != other && !own->ally && !other->ally) {
        // Asking again keeps the time of the first suit, but the other master is told once more.
        other->suitors.emplace(own->id, std::time(nullptr));
        TellSuitors(other->Master());
        reply.Result = asked;
    }
    m_people.Send(link.role, reply);
}
void Guilds::TellSuitors(int64_t role) {
    if (!Is(role, Job::GUILD_POS_MASTER)) return;
    MsgData_sQueryGuildAllianceApplys reply;
    for (auto [id, time] : Of(role)->suitors) {
        // Throws for an unknown id, so a guild that ceases to exist must not stay among the
        // suitors.
        const Guild& guild = m_guilds.at(id);
        MsgData_sRespGuildAllianceApplysVo& entry = reply.GuildAllianceApplysList.emplace_back();
        entry.Id = id;
        entry.Name = guild.name;
        entry.Time = time;
        entry.Power = PowerOf(guild);
        entry.Level = guild.level;
        entry.MemCnt = static_cast<int32_t>(guild.members.size());
    }
    reply.Size = static_cast<int32_t>(reply.GuildAllianceApplysList.size());
    m_people.Send(role, reply);
}
void Guilds::VerifyAlliance(GameLink& link, const MsgData_cGuildAllianceVerify& request) {
    Guild* own = Of(link.role);
    MsgData_sGuildAllianceVerify reply;
    reply.Verify = request.Verify;
    for (const MsgData_cReqGuildAllianceApplyVo& suitor : request.GuildAllianceApplyList) {
        MsgData_sReqGuildAllianceApplyVo& verdict = reply.GuildAllianceApplyList.emplace_back();
        verdict.GuildId = suitor.GuildId;
        verdict.Result = refused;
        // The position is checked before `own` is used. Erasing also proves that the suit existed:
        // an unknown or repeated id erases nothing and stays refused.
        if (!Is(link.role, Job::GUILD_POS_MASTER) || !own->suitors.erase(suitor.GuildId)) continue;
        Guild& other = m_guilds.at(suitor.GuildId);
        // The suit is gone even when an alliance stands in the way. If suitors 7 and 9 are
        // accepted in one request, 7 becomes the ally, and 9 stays refused.
        if (request.Verify == accept && (own->ally || other.ally)) continue;
        // Tells that the decision was carried out, so turning a suitor down is fine, too.
        verdict.Result = fine;
        if (request.Verify != accept) continue;
        for (auto [guild, ally] : {std::pair(own, &other), std::pair(&other, own)}) {
            guild->ally = ally->id;
            // Drops the suits made to these two guilds. Those that they made elsewhere remain, and
            // the check of `other.ally` refuses them later.
            guild->suitors.clear();
            Note(*guild, Allied, ally->name);
            MsgData_sCreateAlliance alliance;
            alliance.GuildId = static_cast<int32_t>(ally->id);
            Tell(*guild, alliance);
        }
    }
    reply.Size = static_cast<int32_t>(reply.GuildAllianceApplyList.size());
    m_people.Send(link.role, reply);
}
void Guilds::Part(Guild& guild) {
    Guild* ally = Find(guild.ally);
    if (!ally) return;
    // The names and ids are read from the guilds themselves, so clearing one side's `ally` doesn't
    // disturb the second round.
    for (auto [one, other] : {std::pair(&guild, ally), std::pair(ally, &guild)}) {
        one->ally = 0;
        Note(*one, Parted, other->name);
        MsgData_sDismissGuildAlliance end;
        end.GuildId = static_cast<int32_t>(other->id);
        Tell(*one, end);
    }
}
void Guilds::AboutAlly(GameLink& link) {
    const Guild* own = Of(link.role);
    const Guild* ally = own ? Find(own->ally) : nullptr;
    if (!ally) return;
    MsgData_sQueryAllianceGuildInfo info;
    info.Rank = RankOf(*ally);
    info.Level = ally->level;
    info.MemCnt = static_cast<int32_t>(ally->members.size());
    info.Power = static_cast<int32_t>(PowerOf(*ally));
    info.GuildName = ally->name;
    for (const auto& [id, member] : ally->members) {
        // Dereferenced unchecked: each member of a guild must be known to `m_people`.
        const Person person = *m_people.Find(id);
        MsgData_sRespAllianceGuildMemsVo& entry = info.GuildMemList.emplace_back();
        entry.Gid = static_cast<int32_t>(id);
        entry.Name = person.name;
        entry.Level = person.level;
        entry.Power = person.Power();
        entry.Pos = static_cast<int8_t>(member.position);
        entry.Online = person.isOnline;
    }
    info.Size = static_cast<int32_t>(info.GuildMemList.size());
    m_people.Send(link.role, info);
}

bool Guilds::CanImpeach(int64_t role) {
    const Guild* guild = Of(role);
    // Any member may do it, whatever the position, as long as the master is offline.
    return guild && !m_people.Find(guild->Master())->isOnline;
}
void Guilds::QueryImpeachment(GameLink& link, const MsgData_cGuildQueryTanhe&) {
    MsgData_sGuildQueryTanhe reply;
    reply.Result = CanImpeach(link.role) ? fine : refused;
    m_people.Send(link.role, reply);
}
void Guilds::Impeach(GameLink& link, const MsgData_cGuildTanhe&) {
    MsgData_sGuildTanhe reply;
    // Checked anew, since the master may have come back after the query. A fine result also means
    // that there is a guild to crown someone in.
    reply.Result = CanImpeach(link.role) ? fine : refused;
    if (reply.Result == fine) Crown(*Of(link.role), link.role);
    m_people.Send(link.role, reply);
}

}  // namespace demo
