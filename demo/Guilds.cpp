/*
 * Keeps the guilds in memory and answers the players' requests about them: founding, joining,
 * positions, invitations and the lists that clients show. A request first finds the sender's guild
 * by searching the one map of guilds, since a role's guild is stored nowhere else. Changes go
 * through a few shared steps that alter the map first, then refresh what others see of the role,
 * then tell the members; the later steps read the map anew, so that order matters. AddGuilds
 * builds the object and ties it to the server, whose hooks share its ownership.
 */
#include "demo/Guilds.h"

#include <algorithm>

#include "demo/SceneWorld.h"

namespace demo {

using namespace Orvex;

namespace {

using Job = GuildJobType;

// Join refuses once a guild has this size: one with 19 members takes another, one with 20 doesn't.
constexpr size_t mostMembers = 20;
constexpr int32_t mostDeputies = 2;
// Create puts these into the slots of a guild's stock in this order. The stock has three slots, so
// a fourth number here would be written past its end.
constexpr int32_t resources[] = {1001, 1002, 1003};

template <size_t size>
bool IsEmpty(const std::array<uint8_t, size>& text) {
    // Only the first byte counts: a zero there means an empty text, whatever follows it.
    return text[0] == 0;
}

}  // namespace

int64_t Guild::Master() const {
    // Compares the positions through the projection and takes the role from the entry found. There
    // must be a master, as the end iterator can't be read: Create sets one, Crown swaps old and
    // new in one go, and Quit holds back a master who still has other members.
    return std::ranges::find(members, Job::GUILD_POS_MASTER, [](auto& m) { return m.second.position; })->first;
}

void Guilds::List(GameLink& link, const MsgData_cQueryGuildList& request) {
    SendList(link.role, request.Page, [&](const Guild& guild) { return !request.OnlyAutoAgree || guild.isOpen; });
}
void Guilds::Search(GameLink& link, const MsgData_cSearchGuild& request) {
    // The arrays are compared as a whole, so only the full name fits and a part of it finds
    // nothing.
    SendList(link.role, 1, [&](const Guild& guild) { return guild.name == request.Name; });
}
void Guilds::Other(GameLink& link, const MsgData_cQueryOtherGuildInfo& request) {
    const Guild* guild = Find(request.GuildId);
    if (!guild) return;
    MsgData_sQueryOtherGuildInfo info;
    info.GuildId = guild->id;
    info.Rank = RankOf(*guild);
    info.Level = guild->level;
    info.MemCnt = static_cast<int32_t>(guild->members.size());
    // Funds are kept as a double; the cast drops any fraction.
    info.Captial = static_cast<int64_t>(guild->funds);
    info.Power = PowerOf(*guild);
    info.GuildName = guild->name;
    info.GuildMasterName = m_people.Find(guild->Master())->name;
    info.GuildNotice = guild->notice;
    m_people.Send(link.role, info);
}

// A role without a guild gets no reply here, whereas TellInfo sends its record even then.
void Guilds::Members(GameLink& link, const MsgData_cQueryMyGuildMems&) {
    if (const Guild* guild = Of(link.role)) TellMembers(*guild, link.role);
}
void Guilds::Events(GameLink& link, const MsgData_cQueryMyGuildEvent&) {
    const Guild* guild = Of(link.role);
    if (!guild) return;
    MsgData_sQueryMyGuildEvent reply;
    reply.GuildEventList = guild->events;
    reply.Size = static_cast<int32_t>(guild->events.size());
    m_people.Send(link.role, reply);
}

void Guilds::Create(GameLink& link, const MsgData_cCreateGuild& request) {
    // Names are unique among the guilds that exist. When End takes a guild out of the map, its
    // name is free again.
    const bool isTaken = std::ranges::any_of(m_guilds, [&](auto& guild) { return guild.second.name == request.Name; });
    MsgData_sCreateGuildRet reply;
    reply.Result = Of(link.role) || IsEmpty(request.Name) || isTaken ? refused : fine;
    if (reply.Result == fine) {
        Guild& guild = m_guilds[m_nextID];
        // The number serves as key and as id before it moves on, so the first guild has 101 for
        // both. It only grows, so the id of a guild that ended isn't given to a new one.
        guild.id = m_nextID++;
        guild.name = request.Name;
        guild.notice = request.Notice;
        for (size_t i = 0; i < std::size(resources); ++i) guild.stock[i].ItemId = resources[i];
        // The founder has to be in the map before Mark runs, because Mark finds the guild through
        // its members.
        guild.members[link.role].position = Job::GUILD_POS_MASTER;
        Note(guild, Founded, link.role);
        Mark(link.role);
        // Invitations that others sent to the founder are dropped, since Join would turn a guild
        // member away.
        std::erase_if(m_invited, [&](auto& invited) { return invited.second == link.role; });
    }
    m_people.Send(link.role, reply);
}
// Leave ends the guild when its last member goes, so the guild pointer must not be used after that
// call.
void Guilds::Quit(GameLink& link, const MsgData_cQuitGuild&) {
    Guild* guild = Of(link.role);
    MsgData_sQuitGuild reply;
    // A master goes last, or names another first.
    reply.Result = guild && (guild->Master() != link.role || guild->members.size() == 1) ? fine : refused;
    if (reply.Result == fine) Leave(*guild, link.role);
    m_people.Send(link.role, reply);
}
void Guilds::Dismiss(GameLink& link, const MsgData_cDismissGuild&) {
    MsgData_sDismissGuild reply;
    if (!Is(link.role, Job::GUILD_POS_MASTER)) {
        reply.Result = refused;
        return m_people.Send(link.role, reply);
    }
    // A copy, because End destroys the guild and the loop still needs its members. End comes
    // before the loop so that Mark finds no guild for them and clears the name they show.
    const Guild gone = *Of(link.role);
    End(gone.id);
    for (const auto& [id, member] : gone.members) {
        Mark(id);
        m_people.Send(id, reply);
    }
}

void Guilds::ChangePosition(GameLink& link, const MsgData_cChangeGuildPos& request) {
    Guild* guild = Of(link.role);
    MsgData_sChangeGuildPos reply;
    reply.MemGid = request.MemGid;
    reply.Pos = static_cast<int8_t>(request.Pos);
    // The master's position can't be given here. That is left to Crown, which lets the old master
    // step down in the same step.
    const bool isPosition = request.Pos >= Job::GUILD_POS_MEM && request.Pos < Job::GUILD_POS_MASTER;
    // The limit concerns deputies alone: with two of them the count is 2, 2 < 2 is false, and a
    // third is refused, while lower positions can still be given.
    const bool isFree = request.Pos != Job::GUILD_POS_DEPUTE_MASTER || CountDeputies(guild) < mostDeputies;
    // The sender must stand above the member and also above the new position, so nobody raises
    // another to his own level. Outranks also proves that both are in one guild, which is why the
    // pointer can be used below.
    reply.Result = isPosition && isFree && Outranks(link.role, request.MemGid) && PositionOf(link.role) > request.Pos
                       ? fine
                       : refused;
    if (reply.Result != fine) return m_people.Send(link.role, reply);
    guild->members[request.MemGid].position = request.Pos;
    Mark(request.MemGid);
    Note(*guild, Promoted, request.MemGid);
    Tell(*guild, reply);
}
void Guilds::ChangeLeader(GameLink& link, const MsgData_cChangeLeader& request) {
    // Outranks demands a member of the same guild and rules out the master himself, since nobody
    // stands above his own position.
    if (Is(link.role, Job::GUILD_POS_MASTER) && Outranks(link.role, request.MemGid))
        return Crown(*Of(link.role), request.MemGid);
    MsgData_sChangeLeader reply;
    reply.OldId = link.role;
    reply.NewId = request.MemGid;
    reply.Result = refused;
    m_people.Send(link.role, reply);
}
void Guilds::Crown(Guild& guild, int64_t role) {
    MsgData_sChangeLeader change;
    // Read before the positions change: once the old master is demoted, Master() finds nobody
    // until the new one is set.
    change.OldId = guild.Master();
    change.NewId = role;
    change.Pos = Job::GUILD_POS_MEM;
    guild.members[change.OldId].position = change.Pos;
    guild.members[role].position = Job::GUILD_POS_MASTER;
    for (int64_t id : {change.OldId, change.NewId}) Mark(id);
    Note(guild, Promoted, role);
    Tell(guild, change);
    MsgData_sUpdateGuildMasterName name;
    name.GuildMasterName = m_people.Find(role)->name;
    Tell(guild, name);
}
void Guilds::Kick(GameLink& link, const MsgData_cKickGuildMem& request) {
    MsgData_sKickGuildMemeber reply;
    reply.MemGid = request.MemGid;
    // A deputy can remove those below him, but not another deputy or the master. Passing this
    // check also means that the sender has a guild, so Of gives no null below.
    if (!Is(link.role, Job::GUILD_POS_DEPUTE_MASTER) || !Outranks(link.role, request.MemGid)) {
        reply.Result = refused;
        return m_people.Send(link.role, reply);
    }
    Guild& guild = *Of(link.role);
    // Goes out before Leave, while the one being kicked is still a member and hears of it too.
    Tell(guild, reply);
    Leave(guild, request.MemGid);
}
void Guilds::ChangeNotice(GameLink& link, const MsgData_cChangeGuildNotice& request) {
    if (!Is(link.role, Job::GUILD_POS_DEPUTE_MASTER)) return;
    Guild& guild = *Of(link.role);
    MsgData_sUpdateGuildNotice update;
    update.GuildNotice = guild.notice = request.Notice;
    Tell(guild, update);
}

void Guilds::Apply(GameLink& link, const MsgData_cApplyGuild& request) {
    Guild* guild = Find(request.GuildId);
    if (!guild || Of(link.role)) return;
    MsgData_sApplyGuild reply;
    reply.GuildId = guild->id;
    reply.Apply = static_cast<int8_t>(request.Apply);
    if (request.Apply != yes) {
        // Anything but yes withdraws the application; without one, erase does nothing.
        guild->applicants.erase(link.role);
    } else if (guild->isOpen && m_people.Find(link.role)->level >= guild->leastLevel) {
        // Sent ahead of Join, which sends the guild's info itself, so the client has its answer
        // first.
        m_people.Send(link.role, reply);
        Join(*guild, link.role);
        return;
    } else {
        // Who asks twice keeps the time of the first request, as emplace leaves an existing entry
        // alone.
        guild->applicants.emplace(link.role, std::time(nullptr));
        reply.ApplyFlag = 1;
    }
    m_people.Send(link.role, reply);
    TellApplicants(*guild);
}
void Guilds::Applicants(GameLink& link, const MsgData_cQueryMyGuildApplys&) {
    const Guild* guild = Of(link.role);
    if (!guild) return;
    MsgData_sQueryMyGuildApplys reply;
    for (auto [id, time] : guild->applicants) {
        const Person person = *m_people.Find(id);
        MsgData_sRespGuildApplysVo& entry = reply.GuildApplysList.emplace_back();
        entry.Gid = id;
        entry.Name = person.name;
        entry.Time = time;
        entry.Level = person.level;
        entry.Power = person.Power();
    }
    reply.Size = static_cast<int32_t>(reply.GuildApplysList.size());
    m_people.Send(link.role, reply);
}
void Guilds::Verify(GameLink& link, const MsgData_cVerifyGuildApply& request) {
    Guild* guild = Of(link.role);
    MsgData_sVerifyGuildApply reply;
    reply.Verify = request.Verify;
    for (const MsgData_cReqGuildApplyVo& applicant : request.GuildApplyList) {
        MsgData_sRespGuildApplyVo& verdict = reply.GuildApplyList.emplace_back();
        verdict.MemGid = applicant.MemGid;
        // The order counts. Without the position nothing is erased, and guild isn't touched when
        // it is null. Erasing shows whether the role had applied at all, so a role named twice in
        // one request is refused the second time. Turning someone down is done with the erasing;
        // accepting also needs Join, and if that fails, the application is gone all the same.
        const bool isDone = Is(link.role, Job::GUILD_POS_ELDER) && guild->applicants.erase(applicant.MemGid) &&
                            (request.Verify != accept || Join(*guild, applicant.MemGid));
        verdict.Result = isDone ? fine : refused;
    }
    reply.Size = static_cast<int32_t>(reply.GuildApplyList.size());
    m_people.Send(link.role, reply);
}
void Guilds::SetOpen(GameLink& link, const MsgData_cSetAutoVerify& request) {
    if (!Is(link.role, Job::GUILD_POS_DEPUTE_MASTER)) return;
    // This matters for later requests only; those who already wait stay in the list.
    Of(link.role)->isOpen = request.Auto;
    Of(link.role)->leastLevel = request.Level;
}
void Guilds::Invite(GameLink& link, const MsgData_cInviteToGuild& request) {
    const std::optional<Person> person = m_people.Find(request.RoleId);
    if (!person) return;
    const bool isFree = !person->isTraveller && !Of(person->id) && Is(link.role, Job::GUILD_POS_ELDER);
    if (!m_people.CanAsk(link.role, *person, isFree)) return;
    // The set holds each pair once, so inviting again shows the question again, but a single
    // answer settles it.
    m_invited.insert({link.role, person->id});
    TellInvitation(link.role, person->id);
}
void Guilds::TellInvitation(int64_t by, int64_t role) {
    const Guild* guild = Of(by);
    if (!guild) return;
    MsgData_sNotifyBeInvitedGuild invitation;
    invitation.Name = m_people.Find(by)->name;
    invitation.InviterId = by;
    invitation.GuildName = guild->name;
    m_people.Send(role, invitation);
}
// A member can have a drawn bonus to decide on, a role without a guild can have invitations. They
// are only shown again here and stay stored until answered.
void Guilds::TellQuestions(GameLink& link) {
    if (const Guild* guild = Of(link.role)) {
        const GuildMember& member = guild->members.at(link.role);
        if (member.drawn) m_people.Send(link.role, *member.drawn);
        return;
    }
    for (auto [by, role] : m_invited)
        if (role == link.role) TellInvitation(by, role);
}
void Guilds::AnswerInvitation(GameLink& link, const MsgData_cInviteToGuildResult& request) {
    // This is the guild the inviter is in now, and null if he has left it without joining another.
    Guild* guild = Of(request.InviterId);
    // Erasing comes first, so any answer uses up the invitation, even a no, and nobody gets in
    // without having been invited.
    if (m_invited.erase({request.InviterId, link.role}) && request.Result == yes && guild) Join(*guild, link.role);
}

void Guilds::Watch() {
    for (const auto& [id, guild] : m_guilds) {
        std::set<int64_t> online;
        for (const auto& [role, member] : guild.members)
            if (m_people.Find(role)->isOnline) online.insert(role);
        // The new set is stored and compared with the old one that exchange hands back. If 7 and 9
        // were online and now only 7 is, the sets differ and 7 gets the list; in the next round
        // they are equal and nothing is sent.
        if (std::exchange(m_online[id], online) == online) continue;
        for (int64_t role : online) TellMembers(guild, role);
    }
}

// Searches guild by guild. The pointer stays good while other guilds come and go, as a map doesn't
// move its entries, but not after End for this guild.
Guild* Guilds::Of(int64_t role) {
    for (auto& [id, guild] : m_guilds)
        if (guild.members.contains(role)) return &guild;
    return nullptr;
}
Guild* Guilds::Find(int64_t id) {
    auto guild = m_guilds.find(id);
    return guild == m_guilds.end() ? nullptr : &guild->second;
}
// Gives 0 for a role without a guild. Is relies on this being lower than any position it is asked
// about.
int32_t Guilds::PositionOf(int64_t role) {
    const Guild* guild = Of(role);
    return guild ? guild->members.at(role).position : 0;
}
// Equal pointers mean the same guild. The comparison is strict, so members of equal position don't
// outrank each other.
bool Guilds::Outranks(int64_t role, int64_t other) {
    return Of(role) && Of(role) == Of(other) && PositionOf(role) > PositionOf(other);
}
int32_t Guilds::CountDeputies(const Guild* guild) {
    // ChangePosition counts before it knows that the sender has a guild.
    if (!guild) return 0;
    return static_cast<int32_t>(std::ranges::count(guild->members, Job::GUILD_POS_DEPUTE_MASTER,
                                                   [](auto& member) { return member.second.position; }));
}
int64_t Guilds::PowerOf(const Guild& guild) const {
    int64_t power = 0;
    for (const auto& [id, member] : guild.members) power += m_people.Find(id)->Power();
    return power;
}
// Counts the guilds with more power, so equals share a rank: powers of 500, 300, 300 and 100 give
// ranks 1, 2, 2 and 4. Nothing is cached; each call adds up the members' power anew.
int32_t Guilds::RankOf(const Guild& guild) const {
    return 1 + static_cast<int32_t>(std::ranges::count_if(
                   m_guilds, [&](auto& other) { return PowerOf(other.second) > PowerOf(guild); }));
}

bool Guilds::Join(Guild& guild, int64_t role) {
    if (Of(role) || guild.members.size() >= mostMembers) return false;
    // Naming the key is enough to add the member, with the lowest position and the present time as
    // defaults.
    guild.members[role];
    // A role can wait at several guilds at once. Now that it has one, it leaves all their lists,
    // this guild's included.
    for (auto& [id, other] : m_guilds) other.applicants.erase(role);
    Note(guild, Joined, role);
    Mark(role);
    TellInfo(role);
    for (const auto& [id, member] : guild.members)
        if (id != role) TellMembers(guild, id);
    TellUpdate(guild);
    return true;
}
void Guilds::Leave(Guild& guild, int64_t role) {
    guild.members.erase(role);
    Mark(role);
    // End destroys the guild that this reference names, so nothing may follow it here.
    if (guild.members.empty()) return End(guild.id);
    Note(guild, Left, role);
    for (const auto& [id, member] : guild.members) TellMembers(guild, id);
    TellUpdate(guild);
}
void Guilds::End(int64_t id) {
    // Part needs the guild while it still exists, so it runs before the erasing. The id comes by
    // value, as callers take it from the very guild that goes.
    Part(m_guilds.at(id));
    m_guilds.erase(id);
    for (auto& [other, guild] : m_guilds) guild.suitors.erase(id);
}
// Looks the guild up afresh, so call it after the map has changed. A role that isn't in the world
// is skipped.
void Guilds::Mark(int64_t role) {
    SceneWorld::Being* being = m_people.World().Find(role);
    if (!being) return;
    const Guild* guild = Of(role);
    being->looks.GuildID = guild ? guild->id : 0;
    being->looks.GuildName = guild ? guild->name : std::array<uint8_t, 32>();
    being->looks.GuildPos = PositionOf(role);
    m_people.World().ShowAnew(*being);  // names are told with those who come
}

void Guilds::Tell(const Guild& guild, const MsgData& record) const {
    for (const auto& [id, member] : guild.members) m_people.Send(id, record);
}
// A role without a guild gets the record with its default values, so the client is answered either
// way.
void Guilds::TellInfo(int64_t role) {
    MsgData_sQueryMyGuildInfo info;
    if (const Guild* guild = Of(role)) {
        const GuildMember& member = guild->members.at(role);
        info.GuidId = guild->id;
        info.AllianceGuildId = guild->ally;
        info.Rank = RankOf(*guild);
        info.Level = guild->level;
        info.MemCnt = static_cast<int32_t>(guild->members.size());
        info.Captial = guild->funds;
        info.Pos = static_cast<int8_t>(member.position);
        info.Autoagree = guild->isOpen;
        info.Contribution = member.contribution;
        info.TotalContribution = member.total;
        info.Power = PowerOf(*guild);
        info.GuildName = guild->name;
        info.ApplyNum = static_cast<int32_t>(guild->applicants.size());
        info.GuildMasterName = m_people.Find(guild->Master())->name;
        info.GuildNotice = guild->notice;
        info.GuildResList = guild->stock;
        for (size_t i = 0; i < member.skills.size(); ++i) {
            constexpr int32_t idsOfGroup = 100;  // the level is the rest
            // Group and level share one number: the third skill (i = 2) at level 7 gives 3 * 100 +
            // 7 = 307. Levels must stay below 100, or they would run into the next group.
            info.GuildSkillList[i].SkillId = (static_cast<int32_t>(i) + 1) * idsOfGroup + member.skills[i];
            info.GuildSkillList[i].OpenFlag = guild->skills[i];
        }
    }
    m_people.Send(role, info);
}
void Guilds::TellOwn(const Guild& guild, int64_t role) const {
    const GuildMember& member = guild.members.at(role);
    MsgData_sUpdateMyGuildMemInfo update;
    update.Pos = static_cast<int8_t>(member.position);
    update.Con = member.contribution;
    update.TotalCon = member.total;
    m_people.Send(role, update);
}
// Holds nothing personal, so one record serves all members; a member's own position and
// contribution go out through TellInfo and TellOwn.
void Guilds::TellUpdate(const Guild& guild) const {
    MsgData_sUpdateGuildInfo update;
    update.GuildId = guild.id;
    update.AllianceGuildId = guild.ally;
    update.Rank = RankOf(guild);
    update.Level = guild.level;
    update.MemCnt = static_cast<int32_t>(guild.members.size());
    update.Captial = guild.funds;
    update.Power = PowerOf(guild);
    update.GuildResList = guild.stock;
    Tell(guild, update);
}
void Guilds::TellMembers(const Guild& guild, int64_t role) const {
    MsgData_sQueryMyGuildMems reply;
    reply.TimeNow = std::time(nullptr);
    for (const auto& [id, member] : guild.members) {
        const Person person = *m_people.Find(id);
        MsgData_sRespGuildMemsVo& entry = reply.GuildMemList.emplace_back();
        entry.Gid = id;
        entry.Name = person.name;
        entry.Jointime = member.since;
        entry.Level = person.level;
        entry.Contribute = member.contribution;
        entry.AllContribute = member.total;
        entry.Power = person.Power();
        entry.Pos = static_cast<int8_t>(member.position);
        entry.Online = person.isOnline;
        entry.Prof = person.job;
        entry.MapID = person.map;
        entry.LineId = 1;
    }
    reply.Size = static_cast<int32_t>(reply.GuildMemList.size());
    m_people.Send(role, reply);
}
void Guilds::TellApplicants(const Guild& guild) const {
    MsgData_sGuildReplyCountTip count;
    count.ReplyNum = static_cast<int32_t>(guild.applicants.size());
    // The same position that Verify asks for, so the count reaches those who can decide.
    for (const auto& [id, member] : guild.members)
        if (member.position >= Job::GUILD_POS_ELDER) m_people.Send(id, count);
}
// The caller's test picks the guilds, and the role is needed to mark those where it already waits.
// The body stands here and not in the header, so List and Search can use it, but other source
// files can't.
template <class Fits>
void Guilds::SendList(int64_t role, int32_t page, const Fits& fits) const {
    MsgData_sGuildList reply;
    reply.Page = page;
    for (const auto& [id, guild] : m_guilds) {
        if (!fits(guild)) continue;
        MsgData_sRespGuildVo& entry = reply.GuildAllianceApplyList.emplace_back();
        entry.GuildId = id;
        entry.Rank = RankOf(guild);
        entry.Level = guild.level;
        entry.MemeCnt = static_cast<int32_t>(guild.members.size());
        entry.Power = PowerOf(guild);
        entry.AppleFlag = guild.applicants.contains(role);
        entry.GuildName = guild.name;
        entry.GuildMasterName = m_people.Find(guild.Master())->name;
    }
    reply.Size = static_cast<uint32_t>(reply.GuildAllianceApplyList.size());
    m_people.Send(role, reply);
}

void Guilds::Answer(const std::shared_ptr<Guilds>& self) {
    People people = m_people;
    // Each handler takes another type of record, so they don't fit into one array to loop over;
    // the fold makes one call for each, from left to right.
    auto answer = [&](auto... calls) { (people.Answer(self, calls), ...); };
    answer(&Guilds::Info, &Guilds::List, &Guilds::Search, &Guilds::Other, &Guilds::Members, &Guilds::Events,
           &Guilds::Create, &Guilds::Quit, &Guilds::Dismiss, &Guilds::ChangePosition, &Guilds::ChangeLeader,
           &Guilds::Kick, &Guilds::ChangeNotice, &Guilds::Apply, &Guilds::Applicants, &Guilds::Verify, &Guilds::SetOpen,
           &Guilds::Invite, &Guilds::AnswerInvitation);
    answer(&Guilds::LevelUp, &Guilds::Contribute, &Guilds::OpenSkill, &Guilds::LearnSkill, &Guilds::Prayers,
           &Guilds::Pray, &Guilds::Aid, &Guilds::RaiseAid, &Guilds::DrawBonus, &Guilds::SettleBonus);
    answer(&Guilds::Ally, &Guilds::Suitors, &Guilds::VerifyAlliance, &Guilds::QueryImpeachment, &Guilds::Impeach);
    // AboutAlly takes no record, so it is tied to its message number directly, and links without a
    // role are passed over here.
    people.Server().On(NetMsgDef::C_GUILD_QUERY_ALLIANCE_INFO, [self](GameLink& link, const Request&) {
        if (link.role) self->AboutAlly(link);
    });
}

// Every hook and the function returned hold the shared pointer, so the guilds live as long as any
// of them does.
AreTogether AddGuilds(People people) {
    auto guilds = std::make_shared<Guilds>(people);
    people.Server().OnLogin([guilds](GameLink& link) { guilds->Greet(link); });
    people.Server().OnReturn([guilds](GameLink& link) { guilds->TellQuestions(link); });
    guilds->Answer(guilds);
    people.Repeat([guilds] { guilds->Watch(); });
    return [guilds](int64_t role, int64_t other) { return guilds->AreTogether(role, other); };
}

}  // namespace demo
