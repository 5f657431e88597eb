/*
 * Keeps the teams in memory and answers the client's requests about them. A role is in at most one
 * team, found by searching the member lists; invitations and applications wait in m_asked and
 * m_applied until they are answered, and both end in Join, which checks again whether there is
 * room. Leave hands the captaincy on or dissolves the team. Watch runs again and again and tells
 * the members what changed in one another's place and life. AddTeams ties the handlers to the
 * server and returns the test for being in the same team.
 */
#include <algorithm>
#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "client/net/records/Constants.h"
#include "client/net/records/Team.h"
#include "demo/People.h"
#include "demo/SceneWorld.h"

/// Teams of up to three. The travellers who stay on their map accept every invitation.
namespace demo {

using namespace Orvex;

namespace {

constexpr size_t mostMembers = 3;
constexpr int32_t noTarget = 1000, yes = 1;

// A team in the map has at least one member, which Captain relies on. Who leads is a matter of
// order alone: Leave and Transfer change the captain by swapping someone to the front, and neither
// picks a traveller.
struct Team {
    int64_t id = 0;
    std::vector<int64_t> members;  // the captain first
    int32_t target = noTarget, powerLimit = 0, gloryLimit = 0;
    bool isOpen = false;  // whoever asks may join

    int64_t Captain() const { return members.front(); }
};

class Teams {
public:
    explicit Teams(People people) : m_people(people) {}

    // Compares addresses, which works because a role is in one team at most. Who has no team is
    // together with nobody.
    bool AreTogether(int64_t role, int64_t other) {
        const Team* team = Of(role);
        return team && team == Of(other);
    }

    void Info(GameLink& link, const MsgData_cTeamInfo&) { TellAll(link.role); }

    // A role that has a team already goes on with that one. A target of 0 leaves the team's target
    // as it is, and a role of 0 invites nobody.
    void Create(GameLink& link, const MsgData_cTeamCreate& request) {
        Team& team = OwnOrNew(link.role);
        if (request.targetID) SetTarget(team, request.targetID, team.powerLimit, team.gloryLimit);
        if (request.TargetRoleID) Ask(link.role, team, request.TargetRoleID, 0);
    }
    // An inviter without a team gets one first, and keeps it even if the invitation is turned
    // down.
    void Invite(GameLink& link, const MsgData_cTeamInvite& request) {
        Ask(link.role, OwnOrNew(link.role), request.TargetRoleID, request.Type);
    }
    void AnswerInvitation(GameLink& link, const MsgData_cTeamInviteApprove& request) {
        auto team = m_teams.find(request.TeamID);
        // The invitation is used up by either answer, and nobody gets in without one. The team may
        // have been dissolved since; as ids aren't given out twice, an old invitation can't lead
        // into a newer team.
        const bool wasAsked = m_asked.erase({request.TeamID, link.role});
        if (wasAsked && request.Operate == yes && team != m_teams.end()) Join(team->second, link.role);
    }

    void Apply(GameLink& link, const MsgData_cTeamApply& request) {
        auto found = m_teams.find(request.TeamID);
        // Unlike with an invitation, even a role that is alone in its own team has to quit it
        // before it applies.
        if (found == m_teams.end() || Of(link.role)) return;
        Team& team = found->second;
        if (team.isOpen) return Join(team, link.role);
        if (!m_people.CanAsk(link.role, *m_people.Find(team.Captain()), true)) return;
        // Applying again adds no second entry, but the captain is told once more.
        m_applied.insert({team.id, link.role});
        TellApplication(team, link.role);
    }
    void AnswerApplication(GameLink& link, const MsgData_cTeamJoinApprove& request) {
        Team* team = OfCaptain(link.role);
        // The erase comes before the look at the answer, so a refusal removes the application as
        // well. An answer to someone who never applied does nothing.
        if (team && m_applied.erase({team->id, request.TargetRoleID}) && request.Operate == yes)
            Join(*team, request.TargetRoleID);
    }

    /// What waits for the role's answer.
    void TellQuestions(GameLink& link) {
        // A question stays stored while it can't be met, for instance because the team is full or
        // the applicant has joined another. It is just not shown now, and may be at a later
        // return.
        if (const Team* own = OfCaptain(link.role))
            for (auto [team, role] : m_applied)
                if (team == own->id && CanJoin(*own, role)) TellApplication(*own, role);
        for (const auto& [asked, type] : m_asked)
            if (auto team = m_teams.find(asked.first);
                asked.second == link.role && team != m_teams.end() && CanJoin(team->second, link.role))
                TellInvitation(team->second, link.role, type);
    }

    void Quit(GameLink& link, const MsgData_cTeamQuit&) { Leave(link.role); }
    void Fire(GameLink& link, const MsgData_cTeamFire& request) {
        const Team* team = OfCaptain(link.role);
        if (team && team == Of(request.TargetRoleID)) Leave(request.TargetRoleID);
    }
    void Transfer(GameLink& link, const MsgData_cTeamTransfer& request) {
        Team* team = OfCaptain(link.role);
        // Being in the same team is tested first: it makes sure that the find below hits a member.
        if (!team || Of(request.TargetRoleID) != team || m_people.Find(request.TargetRoleID)->isTraveller) return;
        // The old captain takes the place of the new one. The swap comes before the messages,
        // because Fill reads the captain from the order; both roles are told of, since both their
        // positions change.
        std::iter_swap(team->members.begin(), std::ranges::find(team->members, request.TargetRoleID));
        for (int64_t member : {link.role, request.TargetRoleID}) TellChange(*team, *m_people.Find(member));
    }

    void Set(GameLink& link, const MsgData_cTeamSetting& request) {
        // Opening the team doesn't let in those whose applications already wait; they still need
        // an answer.
        if (Team* team = OfCaptain(link.role)) team->isOpen = request.AutoAgreeEnter;
    }
    void SetTarget(GameLink& link, const MsgData_cUpdateTeamTarget& request) {
        // Keeps the limits, which travel in the same record as the target.
        if (Team* team = OfCaptain(link.role))
            SetTarget(*team, request.teamTargetID, team->powerLimit, team->gloryLimit);
    }
    void SetLimit(GameLink& link, const MsgData_cUpdateTeamLimit& request) {
        if (Team* team = OfCaptain(link.role))
            SetTarget(*team, request.teamTargetID, request.powerLimit, request.gloryLevelLimit);
    }
    // There is nobody to match with: it only goes on and off.
    void Match(GameLink& link, const MsgData_cSetAutoTeam&) { TellMatching(link, true); }
    void Match(GameLink& link, const MsgData_cAutoTeam& request) { TellMatching(link, request.Type == yes); }

    void Nearby(GameLink& link, const MsgData_cTeamNearbyTeam&) {
        MsgData_sTeamNearbyTeam reply;
        for (const auto& [id, team] : m_teams) {
            const Person captain = *m_people.Find(team.Captain());
            // The captain's map counts as the team's, wherever the other members are. The asker's
            // own team is left out.
            if (captain.map != link.view.map || std::ranges::count(team.members, link.role)) continue;
            MsgData_sTeamCase& entry = reply.TeamList.emplace_back();
            entry.TeamID = id;
            entry.LeaderName = captain.name;
            // The captain's level and power stand for the whole team, as maximum and average
            // alike.
            entry.MaxRoleLevel = entry.AverageRoleLevel = captain.level;
            entry.MaxRolePower = entry.AverageRolePower = captain.Power();
            entry.RoleNum = static_cast<int32_t>(team.members.size());
        }
        reply.TeamListCount = static_cast<uint32_t>(reply.TeamList.size());
        m_people.Send(link.role, reply);
    }
    void Nearby(GameLink& link, const MsgData_cTeamNearbyRole&) {
        MsgData_sTeamNearbyRole reply;
        for (const Person& person : m_people.Around(link)) {
            MsgData_sTeamNearbyRoleInfo& entry = reply.RoleList.emplace_back();
            entry.RoleID = person.id;
            entry.RoleName = person.name;
            entry.Level = person.level;
            entry.Prof = person.job;
            entry.Power = person.Power();
            entry.TeamState = Of(person.id) ? 1 : 0;
        }
        reply.RoleListCount = static_cast<uint32_t>(reply.RoleList.size());
        m_people.Send(link.role, reply);
    }
    void ForTarget(GameLink& link, const MsgData_cTargetTeamList& request) {
        MsgData_sTargetTeamList reply;
        for (const auto& [id, team] : m_teams) {
            // Here the map doesn't matter, and the asker's own team may be listed.
            if (team.target != request.TargetID) continue;
            const Person captain = *m_people.Find(team.Captain());
            MsgData_sTargetTeamInfo& entry = reply.TeamList.emplace_back();
            entry.TeamID = id;
            entry.LeaderName = captain.name;
            entry.LeaderProf = captain.job;
            entry.TargetID = team.target;
            entry.AverageLevel = captain.level;
            entry.AveragePower = captain.Power();
            entry.RoleNum = static_cast<int32_t>(team.members.size());
        }
        reply.TeamListCount = static_cast<uint32_t>(reply.TeamList.size());
        m_people.Send(link.role, reply);
    }

    /// Members hear how the others fare.
    void Watch() {
        for (const auto& [id, team] : m_teams) {
            for (int64_t member : team.members) {
                const Person person = *m_people.Find(member);
                const std::tuple now(person.isOnline, person.map);
                const std::tuple life(person.life, person.fullLife);
                // Made with zeros at first sight, so a new member's real values differ and are
                // told on the next round.
                State& known = m_known[member];
                // exchange stores the new value and returns the old one, so each change is told
                // once. If life falls from 80 to 60 of 100, this round sends the short life record
                // and the next sends nothing.
                if (std::exchange(known.place, now) != now) TellChange(team, person);
                if (std::exchange(known.life, life) != life) TellLife(team, person);
            }
        }
    }

private:
    // Kept in two parts, because a change of place needs the full record and a change of life just
    // the short one.
    struct State {
        std::tuple<bool, int32_t> place;
        std::tuple<int32_t, int32_t> life;
    };

    // The pointer holds until that very team is erased: other entries of a std::map can come and
    // go without moving it.
    Team* Of(int64_t role) {
        for (auto& [id, team] : m_teams)
            if (std::ranges::count(team.members, role)) return &team;
        return nullptr;
    }
    // Null both for who has no team and for who doesn't lead one, so the captain's requests from
    // anyone else are dropped without a reply.
    Team* OfCaptain(int64_t role) {
        Team* team = Of(role);
        return team && team->Captain() == role ? team : nullptr;
    }
    Team& OwnOrNew(int64_t role) {
        if (Team* team = Of(role)) return *team;
        const int64_t id = m_nextID++;
        m_teams[id] = {.id = id, .members = {role}};
        // Comes after the team is stored, as TellAll looks it up by the role.
        TellAll(role);
        return m_teams[id];
    }

    /// Who is away is told later.
    void Ask(int64_t by, Team& team, int64_t role, int32_t type) {
        const std::optional<Person> person = m_people.Find(role);
        if (!person) return;
        // A player counts as willing, since they answer for themselves. A traveller must be online
        // and stay on the map; the order of the tests keeps the scene from being searched for one
        // who is offline.
        const bool isWilling = !person->isTraveller || (person->isOnline && m_people.World().Find(role)->stays);
        if (!m_people.CanAsk(by, *person, isWilling && CanJoin(team, role))) return;
        // Travellers join at once, without a stored invitation.
        if (person->isTraveller) return Join(team, role);
        // A second invitation to the same team replaces the kind of the first.
        m_asked[{team.id, role}] = type;
        TellInvitation(team, role, type);
    }
    void TellInvitation(const Team& team, int64_t role, int32_t type) const {
        MsgData_sTeamInviteRequest invitation;
        invitation.TeamID = team.id;
        invitation.LeaderName = m_people.Find(team.Captain())->name;
        invitation.Type = type;
        m_people.Send(role, invitation);
    }
    void TellApplication(const Team& team, int64_t role) const {
        const Person person = *m_people.Find(role);
        MsgData_sTeamJoinRequest asked;
        asked.RoleID = person.id;
        asked.RoleName = person.name;
        asked.Power = person.Power();
        asked.Level = person.level;
        asked.Prof = person.job;
        m_people.Send(team.Captain(), asked);
    }

    /// Who is still alone in a team of its own may leave it for another.
    bool CanJoin(const Team& team, int64_t role) {
        const Team* own = Of(role);
        // With a limit of 3, a team of two has room and a team of three has none. The test against
        // the own team keeps someone who is alone in it from joining it again.
        return team.members.size() < mostMembers && (!own || (own != &team && own->members.size() == 1));
    }
    void Join(Team& team, int64_t role) {
        // Time may have passed between question and answer: the team may be full by now, or the
        // role bound to another one.
        if (!CanJoin(team, role)) return;
        // Leaving first keeps the role out of two teams at once. It can dissolve the role's old
        // team, but not this one, which CanJoin made sure is another, so the reference stays good.
        Leave(role);
        MsgData_sTeamRoleJoin joined;
        joined.TeamID = team.id;
        Fill(joined, team, *m_people.Find(role));
        // Sent before the role is added: the others hear of one newcomer, while the newcomer gets
        // the full list from TellAll.
        Tell(team, joined);
        team.members.push_back(role);
        TellAll(role);
    }
    void Leave(int64_t role) {
        Team* team = Of(role);
        if (!team) return;
        MsgData_sTeamRoleExit left;
        left.RoleID = role;
        // Goes out before the removal, so that who leaves hears it too.
        Tell(*team, left);
        // Has to be read before the erase, which may put someone else in front.
        const bool wasCaptain = team->Captain() == role;
        std::erase(team->members, role);
        // Travellers don't stay among themselves.
        auto next = std::ranges::find_if(team->members, [&](int64_t id) { return !m_people.Find(id)->isTraveller; });
        // No player is left, so the team goes, along with any travellers in it.
        if (next == team->members.end()) {
            m_teams.erase(team->id);
            return;
        }
        // Brings the first remaining player to the front. If the captain leaves a traveller and a
        // player behind, in that order, the two change places and the player leads. If the captain
        // stays, the swap changes nothing.
        std::iter_swap(team->members.begin(), next);
        if (wasCaptain) TellChange(*team, *m_people.Find(team->Captain()));
    }
    void SetTarget(Team& team, int32_t target, int32_t power, int32_t glory) {
        team.target = target;
        team.powerLimit = power;
        team.gloryLimit = glory;
        for (int64_t member : team.members) TellTarget(team, member);
    }

    void Tell(const Team& team, const MsgData& record) const {
        for (int64_t member : team.members) m_people.Send(member, record);
    }
    // For a role without a team the list goes out empty and no target follows.
    void TellAll(int64_t role) {
        MsgData_sTeamInfo info;
        const Team* team = Of(role);
        if (team) {
            info.TeamID = team->id;
            for (int64_t member : team->members) Fill(info.RoleList.emplace_back(), *team, *m_people.Find(member));
        }
        info.RoleListCount = static_cast<uint32_t>(info.RoleList.size());
        m_people.Send(role, info);
        if (team) TellTarget(*team, role);
    }
    void TellChange(const Team& team, const Person& person) const {
        MsgData_sTeamRoleUpdate update;
        Fill(update, team, person);
        Tell(team, update);
    }
    void TellLife(const Team& team, const Person& person) const {
        MsgData_sTeamRoleUpdateInfo update;
        update.RoleID = person.id;
        update.HP = person.life;
        update.MaxHP = person.fullLife;
        update.Power = person.Power();
        Tell(team, update);
    }
    void TellTarget(const Team& team, int64_t role) const {
        MsgData_sTeamTargetData target;
        target.teamTargetID = team.target;
        target.powerLimit = team.powerLimit;
        target.gloryLevelLimit = team.gloryLimit;
        m_people.Send(role, target);
    }
    void TellMatching(GameLink& link, bool isOn) const {
        MsgData_sAutoTeamSetting setting;
        setting.Setting = isOn;
        m_people.Send(link.role, setting);
    }

    // Serves the list entry, the newcomer's record and the update alike. It takes the captain from
    // the member order, so that must be up to date when it is called.
    template <class Record>
    static void Fill(Record& record, const Team& team, const Person& person) {
        record.RoleID = person.id;
        record.RoleName = person.name;
        record.Line = 1;
        record.MapID = person.map;
        record.Prof = person.job;
        record.Level = person.level;
        record.TeamPos = team.Captain() == person.id;
        record.Online = person.isOnline;
        // Life and power are filled in just for records that have a field HP.
        if constexpr (requires { record.HP; }) {
            record.HP = person.life;
            record.MaxHP = person.fullLife;
            record.Power = person.Power();
        }
    }

    const People m_people;
    std::map<int64_t, Team> m_teams;
    // One entry for each pair of team and role. Entries of dissolved teams may stay behind; their
    // ids find no team any more.
    std::map<std::pair<int64_t, int64_t>, int32_t> m_asked;  // the invitation's kind, by team and role
    std::set<std::pair<int64_t, int64_t>> m_applied;         // team and role
    std::map<int64_t, State> m_known;                        // what the others were told, by role
    int64_t m_nextID = 1;
};

}  // namespace

// The functions registered here and the one returned share the ownership of the Teams object, so
// it lives as long as any of them.
AreTogether AddTeams(People people) {
    auto teams = std::make_shared<Teams>(people);
    people.Answer(teams, &Teams::Info);
    people.Answer(teams, &Teams::Create);
    people.Answer(teams, &Teams::Invite);
    people.Answer(teams, &Teams::AnswerInvitation);
    people.Answer(teams, &Teams::Apply);
    people.Answer(teams, &Teams::AnswerApplication);
    people.Answer(teams, &Teams::Quit);
    people.Answer(teams, &Teams::Fire);
    people.Answer(teams, &Teams::Transfer);
    people.Answer(teams, &Teams::Set);
    // The record is named where the method has overloads, since the compiler couldn't tell from
    // the name which one is meant.
    people.Answer<MsgData_cUpdateTeamTarget>(teams, &Teams::SetTarget);
    people.Answer(teams, &Teams::SetLimit);
    people.Answer<MsgData_cSetAutoTeam>(teams, &Teams::Match);
    people.Answer<MsgData_cAutoTeam>(teams, &Teams::Match);
    people.Answer<MsgData_cTeamNearbyTeam>(teams, &Teams::Nearby);
    people.Answer<MsgData_cTeamNearbyRole>(teams, &Teams::Nearby);
    people.Answer(teams, &Teams::ForTarget);
    people.Server().OnReturn([teams](GameLink& link) { teams->TellQuestions(link); });
    people.Repeat([teams] { teams->Watch(); });
    return [teams](int64_t role, int64_t other) { return teams->AreTogether(role, other); };
}

}  // namespace demo
