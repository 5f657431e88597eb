#pragma once

#include <array>
#include <cstdint>
#include <ctime>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "client/net/records/Constants.h"
#include "client/net/records/Guild.h"
#include "client/net/records/GuildAlliance.h"
#include "demo/People.h"

namespace demo {

/// What one member has, gives and gets.
struct GuildMember {
    int32_t position = Orvex::GuildJobType::GUILD_POS_MEM;
    int64_t since = std::time(nullptr);
    int32_t contribution = 0, total = 0;  // to spend, and all that was ever earned
    std::set<int32_t> prayers;
    std::array<int32_t, 8> skills{};  // levels
    int32_t aid = 1;
    Orvex::MsgData_sBackAidBapInfo bonus;                 // that comes with the aid
    std::optional<Orvex::MsgData_sBackAidBapInfo> drawn;  // that the member may take in its place
};

struct Guild {
    int64_t id = 0;
    std::array<uint8_t, 32> name{};
    std::array<uint8_t, 128> notice{};
    int32_t level = 1;
    double funds = 0;
    std::array<Orvex::MsgData_sRespGuildResVo, 3> stock;
    std::array<bool, 8> skills{};  // that members can learn
    std::map<int64_t, GuildMember> members;
    std::map<int64_t, int64_t> applicants;  // when they asked
    int64_t ally = 0;
    std::map<int64_t, int64_t> suitors;  // guilds that want to be its ally, and when they asked
    std::vector<Orvex::MsgData_sRespGuildEventVo> events;
    std::vector<Orvex::MsgData_sPrayVo> prayers;
    bool isOpen = false;  // whoever asks may join, from that level on
    int32_t leastLevel = 1;

    int64_t Master() const;
};

/// Who founds guilds, joins them, has which position, and what the members give and get.
class Guilds {
public:
    explicit Guilds(People people) : m_people(people) {}

    bool AreTogether(int64_t role, int64_t other) {
        const Guild* guild = Of(role);
        return guild && guild == Of(other);
    }
    void Greet(GameLink& link) { TellInfo(link.role); }
    /// What waits for the role's answer.
    void TellQuestions(GameLink& link);
    /// Members hear who of them comes and goes.
    void Watch();
    void Answer(const std::shared_ptr<Guilds>& self);

private:
    enum Event : int32_t { Founded = 1, Joined, Left, Promoted, Donated, Allied, Parted };
    static constexpr int32_t fine = 0, refused = 1, asked = 2;
    static constexpr int32_t yes = 1, accept = 0;

    // The guilds and their members: Guilds.cpp.

    void Info(GameLink& link, const Orvex::MsgData_cQueryMyGuildInfo&) { TellInfo(link.role); }
    void List(GameLink& link, const Orvex::MsgData_cQueryGuildList& request);
    void Search(GameLink& link, const Orvex::MsgData_cSearchGuild& request);
    void Other(GameLink& link, const Orvex::MsgData_cQueryOtherGuildInfo& request);
    void Members(GameLink& link, const Orvex::MsgData_cQueryMyGuildMems&);
    void Events(GameLink& link, const Orvex::MsgData_cQueryMyGuildEvent&);
    void Create(GameLink& link, const Orvex::MsgData_cCreateGuild& request);
    void Quit(GameLink& link, const Orvex::MsgData_cQuitGuild&);
    void Dismiss(GameLink& link, const Orvex::MsgData_cDismissGuild&);
    void ChangePosition(GameLink& link, const Orvex::MsgData_cChangeGuildPos& request);
    void ChangeLeader(GameLink& link, const Orvex::MsgData_cChangeLeader& request);
    void Kick(GameLink& link, const Orvex::MsgData_cKickGuildMem& request);
    void ChangeNotice(GameLink& link, const Orvex::MsgData_cChangeGuildNotice& request);
    void Apply(GameLink& link, const Orvex::MsgData_cApplyGuild& request);
    void Applicants(GameLink& link, const Orvex::MsgData_cQueryMyGuildApplys&);
    void Verify(GameLink& link, const Orvex::MsgData_cVerifyGuildApply& request);
    void SetOpen(GameLink& link, const Orvex::MsgData_cSetAutoVerify& request);
    void Invite(GameLink& link, const Orvex::MsgData_cInviteToGuild& request);
    void AnswerInvitation(GameLink& link, const Orvex::MsgData_cInviteToGuildResult& request);

    // What members do for the guild, and it for them: GuildDeeds.cpp.

    void LevelUp(GameLink& link, const Orvex::MsgData_cLvUpGuild&);
    void Contribute(GameLink& link, const Orvex::MsgData_cGuildContribute& request);
    void OpenSkill(GameLink& link, const Orvex::MsgData_cLvUpGuildSkill& request);
    void LearnSkill(GameLink& link, const Orvex::MsgData_cLevelUpMyGuildSkill& request);
    void Prayers(GameLink& link, const Orvex::MsgData_cReqGetUnionPray&);
    void Pray(GameLink& link, const Orvex::MsgData_cReqUnionPray& request);
    void Aid(GameLink& link, const Orvex::MsgData_cReqAidInfo&);
    void RaiseAid(GameLink& link, const Orvex::MsgData_cReqAidUpLevel&);
    void DrawBonus(GameLink& link, const Orvex::MsgData_cReqUnionBapAid&);
    void SettleBonus(GameLink& link, const Orvex::MsgData_cReqClearBapAidInfo& request);

    // Guilds among themselves, and leaders who stay away: GuildAlliances.cpp.

    void Ally(GameLink& link, const Orvex::MsgData_cCreateAlliance& request);
    void Suitors(GameLink& link, const Orvex::MsgData_cQueryGuildAllianceApplys&) { TellSuitors(link.role); }
    void VerifyAlliance(GameLink& link, const Orvex::MsgData_cGuildAllianceVerify& request);
    void AboutAlly(GameLink& link);
    void QueryImpeachment(GameLink& link, const Orvex::MsgData_cGuildQueryTanhe&);
    void Impeach(GameLink& link, const Orvex::MsgData_cGuildTanhe&);

    Guild* Of(int64_t role);
    Guild* Find(int64_t id);
    int32_t PositionOf(int64_t role);
    /// At least in that position.
    bool Is(int64_t role, int32_t position) { return PositionOf(role) >= position; }
    bool Outranks(int64_t role, int64_t other);
    static int32_t CountDeputies(const Guild* guild);
    int64_t PowerOf(const Guild& guild) const;
    int32_t RankOf(const Guild& guild) const;

    bool Join(Guild& guild, int64_t role);
    void Leave(Guild& guild, int64_t role);
    void End(int64_t id);
    void Crown(Guild& guild, int64_t role);
    void Part(Guild& guild);
    bool CanImpeach(int64_t role);
    void Earn(Guild& guild, int64_t role, int32_t contribution);
    /// False when the member hasn't got so much.
    bool Spend(Guild& guild, int64_t role, int32_t contribution);
    /// What others see of it over the player's head.
    void Mark(int64_t role);
    template <size_t size>
    static void Note(Guild& guild, Event event, const std::array<uint8_t, size>& name) {
        Orvex::MsgData_sRespGuildEventVo& entry = guild.events.emplace_back();
        entry.Id = event;
        entry.Time = std::time(nullptr);
        std::ranges::copy(name, entry.Param.begin());
    }
    void Note(Guild& guild, Event event, int64_t role) const { Note(guild, event, m_people.Find(role)->name); }

    void Tell(const Guild& guild, const Orvex::MsgData& record) const;
    void TellInfo(int64_t role);
    void TellOwn(const Guild& guild, int64_t role) const;
    void TellUpdate(const Guild& guild) const;
    void TellMembers(const Guild& guild, int64_t role) const;
    void TellApplicants(const Guild& guild) const;
    void TellAid(const Guild& guild, int64_t role) const;
    void TellSuitors(int64_t role);
    void TellInvitation(int64_t by, int64_t role);
    template <class Fits>
    void SendList(int64_t role, int32_t page, const Fits& fits) const;

    const People m_people;
    std::map<int64_t, Guild> m_guilds;
    std::set<std::pair<int64_t, int64_t>> m_invited;  // by whom, and who
    std::map<int64_t, std::set<int64_t>> m_online;    // by guild, as the members were last told
    int64_t m_nextID = 101;
};

}  // namespace demo
