/*
 * Records how roles stand to each other as friends, enemies, blocked or recent contacts, and tells
 * clients of each change. A relation has a direction: m_known[a][b] is how a sees b, so what holds
 * for both is written twice. Set and the private Remove change a flag and send the news to the
 * role whose view it is. A wish for friendship between players waits in m_asked until Approve
 * takes it out. AddFriends connects one shared Friends object to requests, logins, chat, defeats
 * and a repeated look at who is online.
 */
#include <algorithm>
#include <ctime>
#include <map>
#include <set>
#include <utility>

#include "client/net/records/Chat.h"
#include "client/net/records/Constants.h"
#include "client/net/records/Friends.h"
#include "demo/People.h"

/// Whom each role knows. Travellers are glad of every new friend.
namespace demo {

using namespace Orvex;

namespace {

// Types 1 to 6 become the bits 1, 2, 4, 8, 16 and 32. Any other type gives 0, which matches no
// flag, so a request with an odd type changes nothing.
int8_t BitOf(int32_t type) { return type >= 1 && type <= 6 ? static_cast<int8_t>(1 << (type - 1)) : int8_t{0}; }
const int8_t isFriend = BitOf(RelationType::RELATION_TYPE_FRIEND), isEnemy = BitOf(RelationType::RELATION_TYPE_ENEMY),
             isBlocked = BitOf(RelationType::RELATION_TYPE_BLACK), isRecent = BitOf(RelationType::RELATION_TYPE_RECENT);

struct Relation {
    // The sum of the bits above, so that one and the same person can be a friend and a recent
    // contact at once.
    int8_t flags = 0;
    int64_t talked = 0, beaten = 0;  // when the two last talked, and when the other last beat the role
    int32_t defeats = 0;
};

class Friends {
public:
    explicit Friends(People people) : m_people(people) {}

    // Asks in one direction only: whether the role has blocked the other, not the reverse.
    bool Blocks(int64_t role, int64_t other) { return Flags(role, other) & isBlocked; }

    void Greet(GameLink& link) { TellAll(link.role); }
    void List(GameLink& link, const MsgData_cRelationChangeList&) { TellAll(link.role); }
    void Find(GameLink& link, const MsgData_cFindFriend& request) {
        MsgData_sFindFriendTarget found;  // without an id: nobody
        // The name ends at its first zero, or fills the whole field if there is none.
        const std::string name(request.RoleName.begin(), std::ranges::find(request.RoleName, 0));
        if (const std::optional<Person> person = m_people.Find(name)) {
            found.RoleID = person->id;
            found.RoleName = person->name;
            found.Level = person->level;
            found.Power = person->Power();
        }
        m_people.Send(link.role, found);
    }
    void Recommend(GameLink& link, const MsgData_cAskRecommendList&) {
        MsgData_sFriendRecommendList reply;
        for (const Person& person : m_people.Around(link)) {
            // One common bit is enough to leave a person out. Enemies and recent contacts can
            // still be recommended.
            if (Flags(link.role, person.id) & (isFriend | isBlocked)) continue;
            MsgData_sFriendRecommendVO& entry = reply.RoleList.emplace_back();
            entry.RoleID = person.id;
            entry.RoleName = person.name;
            entry.Level = person.level;
            entry.Power = person.Power();
        }
        reply.RoleCount = static_cast<uint32_t>(reply.RoleList.size());
        m_people.Send(link.role, reply);
    }

    void Add(GameLink& link, const MsgData_cAddFriendRecommend& request) {
        for (const MsgData_cAddFriendVO& wish : request.AddFriendList) {
            const std::optional<Person> person = m_people.Find(wish.RoleID);
            // Skips just this wish; the others in the request are still looked at.
            if (!person || person->id == link.role || !m_people.CanAsk(link.role, *person, true)) continue;
            if (person->isTraveller) {
                // A traveller needs no asking. Only the role's own side is written.
                Set(link.role, person->id, isFriend);
                continue;
            }
            // A set, so asking again doesn't add a second wish, though the other is told once
            // more.
            m_asked.insert({link.role, person->id});
            TellWish(link.role, person->id);
        }
    }
    /// Of those who want the role as a friend.
    void TellWishes(GameLink& link) {
        // The set is ordered by who asks, not by who is asked, so all of it is searched.
        for (auto [from, to] : m_asked)
            if (to == link.role) TellWish(from, to);
    }
    void Approve(GameLink& link, const MsgData_cFriendApproveList& request) {
        constexpr int32_t yes = 1;
        for (const MsgData_cFriendApproveVO& answer : request.ApproveList) {
            // The erase comes first on purpose: it fails for somebody who never asked, so nobody
            // can be made a friend by an answer alone, and it also takes out a wish that is turned
            // down.
            if (!m_asked.erase({answer.RoleID, link.role}) || answer.Agree != yes) continue;
            Set(link.role, answer.RoleID, isFriend);
            Set(answer.RoleID, link.role, isFriend);
        }
    }
    void Block(GameLink& link, const MsgData_cAddBlackList& request) {
        if (request.RoleID == link.role || !m_people.Find(request.RoleID)) return;
        // Friendship ends on both sides before the block is set, and each side that had it is
        // told. Other flags, such as that of a recent contact, stay.
        Remove(link.role, request.RoleID, RelationType::RELATION_TYPE_FRIEND);
        Remove(request.RoleID, link.role, RelationType::RELATION_TYPE_FRIEND);
        Set(link.role, request.RoleID, isBlocked);
    }
    /// One has talked to the other.
    void Meet(int64_t role, int64_t other) {
        // Somebody who has blocked the speaker gets no recent contact out of it, and neither does
        // the speaker.
        if (!m_people.Find(other) || Blocks(other, role)) return;
        for (auto [of, to] : {std::pair(role, other), {other, role}}) {
            // The time has to be written before Set, which sends the relation with it.
            m_known[of][to].talked = std::time(nullptr);
            Set(of, to, isRecent);
        }
    }
    void Resent(int64_t winner, int64_t loser) {
        // Only the loser's view changes. Time and count are written first, because Set sends them
        // along.
        Relation& relation = m_known[loser][winner];
        relation.beaten = std::time(nullptr);
        ++relation.defeats;
        Set(loser, winner, isEnemy);
    }
    void Remove(GameLink& link, const MsgData_cRemoveRelation& request) {
        Remove(link.role, request.RoleID, request.RelationType);
        // Friendship is mutual and ends for both. Any other relation is the role's own, and the
        // other side keeps its view.
        if (request.RelationType == RelationType::RELATION_TYPE_FRIEND)
            Remove(request.RoleID, link.role, request.RelationType);
    }

    /// Those who know somebody hear when that one comes or goes.
    void Watch() {
        for (const auto& [role, known] : m_known) {
            for (const auto& [id, relation] : known) {
                // Somebody who can't be found counts as offline.
                const std::optional<Person> person = m_people.Find(id);
                const bool isOnline = person && person->isOnline;
                // The first look at a pair only stores the state, since the exchange below then
                // finds no difference. If offline was stored and the person is now online, the
                // role is told once, and later looks stay silent until the next change.
                auto [told, isNew] = m_online.try_emplace({role, id}, isOnline);
                if (std::exchange(told->second, isOnline) == isOnline) continue;
                MsgData_sRelationOnLineStatus status;
                status.RoleID = id;
                // 0 stands for online; otherwise it is the time at which the absence was noticed.
                status.LastLoginTime = isOnline ? 0 : std::time(nullptr);
                m_people.Send(role, status);
            }
        }
    }

private:
    int8_t Flags(int64_t of, int64_t to) {
        auto& known = m_known[of];
        // Uses find so that merely asking about a stranger doesn't add a relation, which TellAll
        // would then send.
        auto found = known.find(to);
        return found == known.end() ? int8_t{0} : found->second.flags;
    }
    void Set(int64_t of, int64_t to, int8_t flag) {
        int8_t& flags = m_known[of][to].flags;
        // Adds to the flags already there: 1 with a new 4 becomes 5.
        flags = static_cast<int8_t>(flags | flag);
        Tell(of, {to});
    }
    void Remove(int64_t of, int64_t to, int32_t type) {
        // Nothing is sent if the flag wasn't set, so callers needn't check first.
        if (!(Flags(of, to) & BitOf(type))) return;
        int8_t& flags = m_known[of][to].flags;
        // Clears this bit alone: 5 without 4 leaves 1. The entry stays even at 0, and with it the
        // defeats and times.
        flags = static_cast<int8_t>(flags & ~BitOf(type));
        MsgData_sRemoveRelation removed;
        removed.RemoveCount = 1;
        removed.RemoveList.emplace_back().RoleID = to;
        removed.RemoveList.back().RelationType = static_cast<int8_t>(type);
        m_people.Send(of, removed);
    }
    void TellWish(int64_t from, int64_t to) {
        // Whoever asks must be known to m_people, as the result is used without a test.
        const Person self = *m_people.Find(from);
        MsgData_sAddFriendApply apply;
        apply.RoleID = self.id;
        apply.RoleName = self.name;
        apply.Level = self.level;
        apply.Prof = self.job;
        apply.Power = self.Power();
        m_people.Send(to, apply);
    }
    void TellAll(int64_t of) {
        std::vector<int64_t> all;
        for (const auto& [id, known] : m_known[of]) all.push_back(id);
        Tell(of, all);
    }
    void Tell(int64_t of, const std::vector<int64_t>& whom) {
        MsgData_sRelationList list;
        for (int64_t id : whom) {
            const std::optional<Person> person = m_people.Find(id);
            // People who can't be found are left out, so the list may be shorter than what was
            // asked for, or empty.
            if (!person) continue;
            MsgData_sRelationVO& relation = list.RelationList.emplace_back();
            relation.RoleID = id;
            relation.Prof = person->job;
            const Relation& known = m_known[of][id];
            relation.RelationFlag = known.flags;
            relation.BeKillNum = known.defeats;
            relation.RecentTime = known.talked;
            relation.KillTime = known.beaten;
            relation.RoleName = person->name;
            relation.Level = person->level;
            // As in Watch, 0 means online. For others this is the present time, not when they
            // left.
            relation.OnlineStatus = person->isOnline ? 0 : std::time(nullptr);
            relation.Power = person->Power();
            relation.MapID = person->map;
        }
        list.RelationCount = static_cast<uint32_t>(list.RelationList.size());
        m_people.Send(of, list);
    }

    const People m_people;
    std::map<int64_t, std::map<int64_t, Relation>> m_known;  // by role and whom it knows
    std::map<std::pair<int64_t, int64_t>, bool> m_online;    // as the role was last told of the other
    std::set<std::pair<int64_t, int64_t>> m_asked;           // who wants whom as a friend
};

}  // namespace

void AddFriends(People people) {
    // Every function registered below holds a share of this object, which keeps it alive.
    auto friends = std::make_shared<Friends>(people);
    // The listener's view decides: what a blocked speaker says is kept from those who blocked it.
    people.LimitChat(
        [friends](int64_t listener, int64_t speaker, int32_t) { return !friends->Blocks(listener, speaker); });
    people.Server().OnLogin([friends](GameLink& link) { friends->Greet(link); });
    people.Server().OnReturn([friends](GameLink& link) { friends->TellWishes(link); });
    people.Answer(friends, &Friends::List);
    people.Answer(friends, &Friends::Find);
    people.Answer(friends, &Friends::Recommend);
    people.Answer(friends, &Friends::Add);
    people.Answer(friends, &Friends::Approve);
    people.Answer(friends, &Friends::Block);
    // The message type is spelled out because Remove has two overloads, and the name alone
    // wouldn't tell which one is meant.
    people.Answer<MsgData_cRemoveRelation>(friends, &Friends::Remove);
    people.Server().After(NetMsgDef::C_CHAT_SEND_MESSAGE, [friends](GameLink& link, const Request& request) {
        const auto said = Unpacked<MsgData_cChat>(request);
        // Only a whisper with an addressee, from a link that has a role, makes a contact; other
        // channels leave no trace here.
        if (link.role && said.Channel == ChatChannel::CHAT_CHANNEL_WHISPER && said.ToID)
            friends->Meet(link.role, said.ToID);
    });
    people.World().onDefeat = [friends](int64_t winner, int64_t loser) { friends->Resent(winner, loser); };
    people.Repeat([friends] { friends->Watch(); });
}

}  // namespace demo
