#include <algorithm>
#include <ctime>
#include <map>
#include <set>
#include <utility>

#include "client/net/records/Constants.h"
#include "client/net/records/Guild.h"
#include "client/net/records/GuildAlliance.h"
#include "demo/People.h"
#include "demo/SceneWorld.h"

/// Guilds: who founds them, joins them, has which position, and what the members give and get.
namespace demo {

using namespace Orvex;

namespace {

using Job = GuildJobType;

constexpr int32_t fine = 0, refused = 1;
constexpr int32_t yes = 1;
constexpr size_t mostMembers = 20;
constexpr int32_t mostDeputies = 2, highestLevel = 10;
constexpr int32_t levelPrice = 100;  // of the guild's funds, for each level
constexpr int32_t resources[] = {1001, 1002, 1003};

enum Event : int32_t { Founded = 1, Joined, Left, Promoted, Donated };

template <size_t size>
bool IsEmpty(const std::array<uint8_t, size>& text) {
    return text[0] == 0;
}

struct Member {
    int32_t position = Job::GUILD_POS_MEM;
    int64_t since = std::time(nullptr);
    int32_t contribution = 0;
    std::set<int32_t> prayers;
    int32_t aid = 1;
};

struct Guild {
    int64_t id = 0;
    std::array<uint8_t, 32> name{};
    std::array<uint8_t, 128> notice{};
    int32_t level = 1;
    double funds = 0;
    std::array<MsgData_sRespGuildResVo, 3> stock;
    std::map<int64_t, Member> members;
    std::map<int64_t, int64_t> applicants;  // when they asked
    std::vector<MsgData_sRespGuildEventVo> events;
    std::vector<MsgData_sPrayVo> prayers;
    bool isOpen = false;  // whoever asks may join, from that level on
    int32_t leastLevel = 1;

    int64_t Master() const {
        return std::ranges::find(members, Job::GUILD_POS_MASTER, [](auto& m) { return m.second.position; })->first;
    }
};

class Guilds {
public:
    explicit Guilds(People people) : m_people(people) {}

    bool AreTogether(int64_t role, int64_t other) {
        const Guild* guild = Of(role);
        return guild && guild == Of(other);
    }

    void Greet(GameLink& link) { TellInfo(link.role); }
    void Info(GameLink& link, const MsgData_cQueryMyGuildInfo&) { TellInfo(link.role); }
    void List(GameLink& link, const MsgData_cQueryGuildList& request) {
        SendList(link.role, request.Page, [&](const Guild& guild) { return !request.OnlyAutoAgree || guild.isOpen; });
    }
    void Search(GameLink& link, const MsgData_cSearchGuild& request) {
        SendList(link.role, 1, [&](const Guild& guild) { return guild.name == request.Name; });
    }
    void Other(GameLink& link, const MsgData_cQueryOtherGuildInfo& request) {
        auto guild = m_guilds.find(request.GuildId);
        if (guild == m_guilds.end()) return;
        MsgData_sQueryOtherGuildInfo info;
        info.GuildId = guild->first;
        info.Rank = RankOf(guild->second);
        info.Level = guild->second.level;
        info.MemCnt = static_cast<int32_t>(guild->second.members.size());
        info.Captial = static_cast<int64_t>(guild->second.funds);
        info.Power = PowerOf(guild->second);
        info.GuildName = guild->second.name;
        info.GuildMasterName = m_people.Find(guild->second.Master())->name;
        info.GuildNotice = guild->second.notice;
        m_people.Send(link.role, info);
    }

    void Members(GameLink& link, const MsgData_cQueryMyGuildMems&) {
        if (const Guild* guild = Of(link.role)) TellMembers(*guild, link.role);
    }
    void Events(GameLink& link, const MsgData_cQueryMyGuildEvent&) {
        const Guild* guild = Of(link.role);
        if (!guild) return;
        MsgData_sQueryMyGuildEvent reply;
        reply.GuildEventList = guild->events;
        reply.Size = static_cast<int32_t>(guild->events.size());
        m_people.Send(link.role, reply);
    }

    void Create(GameLink& link, const MsgData_cCreateGuild& request) {
        const bool isTaken =
            std::ranges::any_of(m_guilds, [&](auto& guild) { return guild.second.name == request.Name; });
        MsgData_sCreateGuildRet reply;
        reply.Result = Of(link.role) || IsEmpty(request.Name) || isTaken ? refused : fine;
        if (reply.Result == fine) {
            Guild& guild = m_guilds[m_nextID];
            guild.id = m_nextID++;
            guild.name = request.Name;
            guild.notice = request.Notice;
            for (size_t i = 0; i < std::size(resources); ++i) guild.stock[i].ItemId = resources[i];
            guild.members[link.role].position = Job::GUILD_POS_MASTER;
            Note(guild, Founded, link.role);
            Mark(link.role);
            std::erase_if(m_invited, [&](auto& invited) { return invited.second == link.role; });
        }
        m_people.Send(link.role, reply);
    }
    void Quit(GameLink& link, const MsgData_cQuitGuild&) {
        Guild* guild = Of(link.role);
        MsgData_sQuitGuild reply;
        // A master goes last, or names another first.
        reply.Result = guild && (guild->Master() != link.role || guild->members.size() == 1) ? fine : refused;
        if (reply.Result == fine) Leave(*guild, link.role);
        m_people.Send(link.role, reply);
    }
    void Dismiss(GameLink& link, const MsgData_cDismissGuild&) {
        MsgData_sDismissGuild reply;
        if (!Is(link.role, Job::GUILD_POS_MASTER)) {
            reply.Result = refused;
            return m_people.Send(link.role, reply);
        }
        const Guild gone = *Of(link.role);
        m_guilds.erase(gone.id);
        for (const auto& [id, member] : gone.members) {
            Mark(id);
            m_people.Send(id, reply);
        }
    }
    void LevelUp(GameLink& link, const MsgData_cLvUpGuild&) {
        Guild* guild = Of(link.role);
        MsgData_sLevelUpGuild reply;
        reply.Result = refused;
        if (Is(link.role, Job::GUILD_POS_DEPUTE_MASTER) && guild->level < highestLevel &&
            guild->funds >= levelPrice * guild->level) {
            guild->funds -= levelPrice * guild->level++;
            reply.Result = fine;
            TellUpdate(*guild);
        }
        if (guild) reply.Level = guild->level;
        m_people.Send(link.role, reply);
    }

    void ChangePosition(GameLink& link, const MsgData_cChangeGuildPos& request) {
        Guild* guild = Of(link.role);
        MsgData_sChangeGuildPos reply;
        reply.MemGid = request.MemGid;
        reply.Pos = static_cast<int8_t>(request.Pos);
        const bool isPosition = request.Pos >= Job::GUILD_POS_MEM && request.Pos < Job::GUILD_POS_MASTER;
        const bool isFree = request.Pos != Job::GUILD_POS_DEPUTE_MASTER || CountDeputies(guild) < mostDeputies;
        reply.Result =
            isPosition && isFree && Outranks(link.role, request.MemGid) && PositionOf(link.role) > request.Pos
                ? fine
                : refused;
        if (reply.Result != fine) return m_people.Send(link.role, reply);
        guild->members[request.MemGid].position = request.Pos;
        Note(*guild, Promoted, request.MemGid);
        Tell(*guild, reply);
    }
    void ChangeLeader(GameLink& link, const MsgData_cChangeLeader& request) {
        Guild* guild = Of(link.role);
        MsgData_sChangeLeader reply;
        reply.OldId = link.role;
        reply.NewId = request.MemGid;
        reply.Pos = Job::GUILD_POS_MEM;
        reply.Result = Is(link.role, Job::GUILD_POS_MASTER) && Outranks(link.role, request.MemGid) ? fine : refused;
        if (reply.Result != fine) return m_people.Send(link.role, reply);
        guild->members[link.role].position = reply.Pos;
        guild->members[request.MemGid].position = Job::GUILD_POS_MASTER;
        Tell(*guild, reply);
        MsgData_sUpdateGuildMasterName name;
        name.GuildMasterName = m_people.Find(request.MemGid)->name;
        Tell(*guild, name);
    }
    void Kick(GameLink& link, const MsgData_cKickGuildMem& request) {
        MsgData_sKickGuildMemeber reply;
        reply.MemGid = request.MemGid;
        if (!Is(link.role, Job::GUILD_POS_DEPUTE_MASTER) || !Outranks(link.role, request.MemGid)) {
            reply.Result = refused;
            return m_people.Send(link.role, reply);
        }
        Guild& guild = *Of(link.role);
        Tell(guild, reply);
        Leave(guild, request.MemGid);
    }
    void ChangeNotice(GameLink& link, const MsgData_cChangeGuildNotice& request) {
        if (!Is(link.role, Job::GUILD_POS_DEPUTE_MASTER)) return;
        Guild& guild = *Of(link.role);
        MsgData_sUpdateGuildNotice update;
        update.GuildNotice = guild.notice = request.Notice;
        Tell(guild, update);
    }

    void Apply(GameLink& link, const MsgData_cApplyGuild& request) {
        auto found = m_guilds.find(request.GuildId);
        if (found == m_guilds.end() || Of(link.role)) return;
        Guild& guild = found->second;
        MsgData_sApplyGuild reply;
        reply.GuildId = guild.id;
        reply.Apply = static_cast<int8_t>(request.Apply);
        if (request.Apply != yes) {
            guild.applicants.erase(link.role);
        } else if (guild.isOpen && m_people.Find(link.role)->level >= guild.leastLevel) {
            m_people.Send(link.role, reply);
            Join(guild, link.role);
            return;
        } else {
            guild.applicants.emplace(link.role, std::time(nullptr));
            reply.ApplyFlag = 1;
        }
        m_people.Send(link.role, reply);
        TellApplicants(guild);
    }
    void Applicants(GameLink& link, const MsgData_cQueryMyGuildApplys&) {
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
    void Verify(GameLink& link, const MsgData_cVerifyGuildApply& request) {
        constexpr int32_t accept = 0;
        Guild* guild = Of(link.role);
        MsgData_sVerifyGuildApply reply;
        reply.Verify = request.Verify;
        for (const MsgData_cReqGuildApplyVo& applicant : request.GuildApplyList) {
            MsgData_sRespGuildApplyVo& verdict = reply.GuildApplyList.emplace_back();
            verdict.MemGid = applicant.MemGid;
            const bool isDone = Is(link.role, Job::GUILD_POS_ELDER) && guild->applicants.erase(applicant.MemGid) &&
                                (request.Verify != accept || Join(*guild, applicant.MemGid));
            verdict.Result = isDone ? fine : refused;
        }
        reply.Size = static_cast<int32_t>(reply.GuildApplyList.size());
        m_people.Send(link.role, reply);
    }
    void SetOpen(GameLink& link, const MsgData_cSetAutoVerify& request) {
        if (!Is(link.role, Job::GUILD_POS_DEPUTE_MASTER)) return;
        Of(link.role)->isOpen = request.Auto;
        Of(link.role)->leastLevel = request.Level;
    }
    void Invite(GameLink& link, const MsgData_cInviteToGuild& request) {
        const std::optional<Person> person = m_people.Find(request.RoleId);
        if (!person || person->isTraveller || Of(person->id) || !Is(link.role, Job::GUILD_POS_ELDER)) return;
        m_invited.insert({link.role, person->id});
        MsgData_sNotifyBeInvitedGuild invitation;
        invitation.Name = m_people.Find(link.role)->name;
        invitation.InviterId = link.role;
        invitation.GuildName = Of(link.role)->name;
        m_people.Send(person->id, invitation);
    }
    void AnswerInvitation(GameLink& link, const MsgData_cInviteToGuildResult& request) {
        Guild* guild = Of(request.InviterId);
        if (m_invited.erase({request.InviterId, link.role}) && request.Result == yes && guild) Join(*guild, link.role);
    }

    void Contribute(GameLink& link, const MsgData_cGuildContribute& request) {
        Guild* guild = Of(link.role);
        if (!guild || request.Count <= 0 || request.Count > 1000) return;
        auto stock = std::ranges::find(guild->stock, request.ItemId, &MsgData_sRespGuildResVo::ItemId);
        if (stock == guild->stock.end()) return;
        stock->Count += request.Count;
        guild->funds += 10.0 * request.Count;
        guild->members[link.role].contribution += request.Count;
        Note(*guild, Donated, link.role);
        MsgData_sGuildContribute reply;
        reply.Captial = guild->funds;
        reply.Contribute = request.Count;
        reply.GuildResList = guild->stock;
        m_people.Send(link.role, reply);
        TellOwn(*guild, link.role);
        TellUpdate(*guild);
    }
    void Prayers(GameLink& link, const MsgData_cReqGetUnionPray&) {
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
    void Pray(GameLink& link, const MsgData_cReqUnionPray& request) {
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
            guild->members[link.role].contribution += 10 * request.PrayID;
            TellOwn(*guild, link.role);
        }
        m_people.Send(link.role, reply);
    }
    void Aid(GameLink& link, const MsgData_cReqAidInfo&) {
        const Guild* guild = Of(link.role);
        if (!guild) return;
        MsgData_sBackAidInfo info;
        info.AidLevel = guild->members.at(link.role).aid;
        info.Att = 5 * info.AidLevel;
        info.Def = 3 * info.AidLevel;
        info.MaxHP = 50 * info.AidLevel;
        m_people.Send(link.role, info);
    }

private:
    Guild* Of(int64_t role) {
        for (auto& [id, guild] : m_guilds)
            if (guild.members.contains(role)) return &guild;
        return nullptr;
    }
    int32_t PositionOf(int64_t role) {
        const Guild* guild = Of(role);
        return guild ? guild->members.at(role).position : 0;
    }
    /// At least in that position.
    bool Is(int64_t role, int32_t position) { return PositionOf(role) >= position; }
    bool Outranks(int64_t role, int64_t other) {
        return Of(role) && Of(role) == Of(other) && PositionOf(role) > PositionOf(other);
    }
    static int32_t CountDeputies(const Guild* guild) {
        if (!guild) return 0;
        return static_cast<int32_t>(std::ranges::count(guild->members, Job::GUILD_POS_DEPUTE_MASTER,
                                                       [](auto& member) { return member.second.position; }));
    }
    int64_t PowerOf(const Guild& guild) const {
        int64_t power = 0;
        for (const auto& [id, member] : guild.members) power += m_people.Find(id)->Power();
        return power;
    }
    int32_t RankOf(const Guild& guild) const {
        return 1 + static_cast<int32_t>(std::ranges::count_if(
                       m_guilds, [&](auto& other) { return PowerOf(other.second) > PowerOf(guild); }));
    }

    bool Join(Guild& guild, int64_t role) {
        if (Of(role) || guild.members.size() >= mostMembers) return false;
        guild.members[role];
        for (auto& [id, other] : m_guilds) other.applicants.erase(role);
        Note(guild, Joined, role);
        Mark(role);
        TellInfo(role);
        for (const auto& [id, member] : guild.members)
            if (id != role) TellMembers(guild, id);
        TellUpdate(guild);
        return true;
    }
    void Leave(Guild& guild, int64_t role) {
        guild.members.erase(role);
        Mark(role);
        if (guild.members.empty()) {
            m_guilds.erase(guild.id);
            return;
        }
        Note(guild, Left, role);
        for (const auto& [id, member] : guild.members) TellMembers(guild, id);
        TellUpdate(guild);
    }
    /// What others see of it over the player's head.
    void Mark(int64_t role) {
        SceneWorld::Being* being = m_people.World().Find(role);
        if (!being) return;
        const Guild* guild = Of(role);
        being->looks.GuildID = guild ? guild->id : 0;
        being->looks.GuildName = guild ? guild->name : std::array<uint8_t, 32>();
        being->looks.GuildPos = PositionOf(role);
    }
    void Note(Guild& guild, Event event, int64_t role) const {
        MsgData_sRespGuildEventVo& entry = guild.events.emplace_back();
        entry.Id = event;
        entry.Time = std::time(nullptr);
        std::ranges::copy(m_people.Find(role)->name, entry.Param.begin());
    }

    void Tell(const Guild& guild, const MsgData& record) const {
        for (const auto& [id, member] : guild.members) m_people.Send(id, record);
    }
    void TellInfo(int64_t role) {
        MsgData_sQueryMyGuildInfo info;
        if (const Guild* guild = Of(role)) {
            const Member& member = guild->members.at(role);
            info.GuidId = guild->id;
            info.Rank = RankOf(*guild);
            info.Level = guild->level;
            info.MemCnt = static_cast<int32_t>(guild->members.size());
            info.Captial = guild->funds;
            info.Pos = static_cast<int8_t>(member.position);
            info.Autoagree = guild->isOpen;
            info.Contribution = info.TotalContribution = member.contribution;
            info.Power = PowerOf(*guild);
            info.GuildName = guild->name;
            info.ApplyNum = static_cast<int32_t>(guild->applicants.size());
            info.GuildMasterName = m_people.Find(guild->Master())->name;
            info.GuildNotice = guild->notice;
            info.GuildResList = guild->stock;
        }
        m_people.Send(role, info);
    }
    void TellOwn(const Guild& guild, int64_t role) const {
        const Member& member = guild.members.at(role);
        MsgData_sUpdateMyGuildMemInfo update;
        update.Pos = static_cast<int8_t>(member.position);
        update.Con = update.TotalCon = member.contribution;
        m_people.Send(role, update);
    }
    void TellUpdate(const Guild& guild) const {
        MsgData_sUpdateGuildInfo update;
        update.GuildId = guild.id;
        update.Rank = RankOf(guild);
        update.Level = guild.level;
        update.MemCnt = static_cast<int32_t>(guild.members.size());
        update.Captial = guild.funds;
        update.Power = PowerOf(guild);
        update.GuildResList = guild.stock;
        Tell(guild, update);
    }
    void TellMembers(const Guild& guild, int64_t role) const {
        MsgData_sQueryMyGuildMems reply;
        reply.TimeNow = std::time(nullptr);
        for (const auto& [id, member] : guild.members) {
            const Person person = *m_people.Find(id);
            MsgData_sRespGuildMemsVo& entry = reply.GuildMemList.emplace_back();
            entry.Gid = id;
            entry.Name = person.name;
            entry.Jointime = member.since;
            entry.Level = person.level;
            entry.Contribute = entry.AllContribute = member.contribution;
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
    void TellApplicants(const Guild& guild) const {
        MsgData_sGuildReplyCountTip count;
        count.ReplyNum = static_cast<int32_t>(guild.applicants.size());
        for (const auto& [id, member] : guild.members)
            if (member.position >= Job::GUILD_POS_ELDER) m_people.Send(id, count);
    }
    template <class Fits>
    void SendList(int64_t role, int32_t page, const Fits& fits) const {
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

    const People m_people;
    std::map<int64_t, Guild> m_guilds;
    std::set<std::pair<int64_t, int64_t>> m_invited;  // by whom, and who
    int64_t m_nextID = 101;
};

}  // namespace

void AddGuilds(People people) {
    auto guilds = std::make_shared<Guilds>(people);
    people.LimitChat([guilds](int64_t listener, int64_t speaker, int32_t channel) {
        return channel != ChatChannel::CHAT_CHANNEL_GUILD || guilds->AreTogether(listener, speaker);
    });
    people.Server().OnLogin([guilds](GameLink& link) { guilds->Greet(link); });
    people.Answer(guilds, &Guilds::Info);
    people.Answer(guilds, &Guilds::List);
    people.Answer(guilds, &Guilds::Search);
    people.Answer(guilds, &Guilds::Other);
    people.Answer(guilds, &Guilds::Members);
    people.Answer(guilds, &Guilds::Events);
    people.Answer(guilds, &Guilds::Create);
    people.Answer(guilds, &Guilds::Quit);
    people.Answer(guilds, &Guilds::Dismiss);
    people.Answer(guilds, &Guilds::LevelUp);
    people.Answer(guilds, &Guilds::ChangePosition);
    people.Answer(guilds, &Guilds::ChangeLeader);
    people.Answer(guilds, &Guilds::Kick);
    people.Answer(guilds, &Guilds::ChangeNotice);
    people.Answer(guilds, &Guilds::Apply);
    people.Answer(guilds, &Guilds::Applicants);
    people.Answer(guilds, &Guilds::Verify);
    people.Answer(guilds, &Guilds::SetOpen);
    people.Answer(guilds, &Guilds::Invite);
    people.Answer(guilds, &Guilds::AnswerInvitation);
    people.Answer(guilds, &Guilds::Contribute);
    people.Answer(guilds, &Guilds::Prayers);
    people.Answer(guilds, &Guilds::Pray);
    people.Answer(guilds, &Guilds::Aid);
}

}  // namespace demo
