/*
 * Finds people by id or name, sends them records and settles who can ask, hear or fight whom. A
 * Person is a copy, put together when asked for from the world, the server's roles and its links.
 * AddCommunity gives one People to teams, guilds and friends, then builds the chat filter and the
 * world's rule about foes from the answers of teams and guilds.
 */
#include "demo/People.h"

#include <algorithm>

#include "client/features/player/PlayerData.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Constants.h"

namespace demo {

using namespace Orvex;

namespace {

bool IsPerson(const SceneWorld::Being& being) { return being.type == EnEntType_Player; }

}  // namespace

bool People::IsPlaying(int64_t role) const {
    bool isPlaying = false;
    m_server.ForEachLink([&](GameLink& link) { isPlaying |= link.role == role; });
    return isPlaying;
}

Person People::PersonOf(const SceneWorld::Being& being) const {
    // A role is online while a link plays it, a traveller while it is here. A traveller has gained
    // nothing, so its strength is the default.
    return {.id = being.id,
            .name = being.looks.RoleName,
            .job = being.looks.Prof,
            .level = being.looks.Level,
            .map = being.map,
            .life = being.life,
            .fullLife = being.fullLife,
            .isOnline = being.isRole ? IsPlaying(being.id) : being.isHere,
            .isTraveller = !being.isRole,
            .strength = being.isRole ? m_server.GainedBy(being.id).InFights() : Strength()};
}

std::optional<Person> People::Find(int64_t id) const {
    // The world is asked first, as it knows the present map and life. A being that is no person
    // falls through to the roles, and a role found only there is given full life.
    const SceneWorld::Being* being = m_world.Find(id);
    if (being && IsPerson(*being)) return PersonOf(*being);
    // A role that hasn't been in the world yet.
    const MsgData_sLoginRole* role = m_server.FindRole(id);
    if (!role) return {};
    return Person{.id = id,
                  .name = role->Name,
                  .job = role->Job,
                  .level = role->Level,
                  .map = role->MapID,
                  .life = GameLink::fullLife,
                  .fullLife = GameLink::fullLife,
                  .isOnline = IsPlaying(id),
                  .strength = m_server.GainedBy(id).InFights()};
}

std::optional<Person> People::Find(const std::string& name) const {
    if (const MsgData_sLoginRole* role = m_server.FindRole(name)) return Find(role->ID);
    for (const SceneWorld::Being& being : m_world.Beings()) {
        const auto& letters = being.looks.RoleName;
        // The name ends at the first zero byte, or takes the whole array when there is none.
        if (IsPerson(being) && std::string(letters.begin(), std::ranges::find(letters, 0)) == name)
            return PersonOf(being);
    }
    return {};
}

std::vector<Person> People::Around(const GameLink& link) const {
    constexpr size_t most = 20;
    std::vector<Person> people;
    for (const SceneWorld::Being& being : m_world.Beings())
        if (IsPerson(being) && being.isHere && being.IsIn(link.view) && being.id != link.role && people.size() < most)
            people.push_back(PersonOf(being));
    return people;
}

void People::Send(int64_t to, const MsgData& record) const {
    m_server.ForEachLink([&](GameLink& link) {
        if (link.role == to) link.Send(record.Layout()->id, record);
    });
}

void People::Notify(int64_t to, Notice row, const Person& about) const {
    // Id 7 with the name Ren gives "1,7,Ren".
    const std::string who =
        "1," + std::to_string(about.id) + "," + std::string(about.name.begin(), std::ranges::find(about.name, 0));
    MsgData_sChatSysNotice notice;
    notice.ID = row;
    notice.Param.assign(who.begin(), who.end());
    notice.ParamSize = static_cast<uint32_t>(who.size());
    Send(to, notice);
}

bool People::CanAsk(int64_t by, const Person& person, bool isFree) const {
    // The world channel is asked about because the filter for teams and guilds lets it through, so
    // that being in neither doesn't stop a request. An empty Hears stops nobody.
    const bool can = isFree && (!m_server.Hears || m_server.Hears(person.id, by, ChatChannel::CHAT_CHANNEL_WORLD));
    // Being away only brings a notice; the answer is still yes.
    if (!can || !person.isOnline) Notify(by, can ? IsAway : CannotBeAsked, person);
    return can;
}

void People::Repeat(const std::function<void()>& call) const {
    constexpr float pause = 0.5f;
    // Each round plans the next one after its call has returned, and the first comes after half a
    // second. The callback holds a copy of People, so it doesn't depend on this object.
    m_world.Later(pause, [people = *this, call] {
        call();
        people.Repeat(call);
    });
}

void People::LimitChat(std::function<bool(int64_t, int64_t, int32_t)> lets) const {
    // The former Hears is copied into the new one before being replaced, so each call adds a
    // condition and a line has to meet them all.
    m_server.Hears = [lets = std::move(lets), others = m_server.Hears](int64_t listener, int64_t speaker,
                                                                       int32_t channel) {
        return lets(listener, speaker, channel) && (!others || others(listener, speaker, channel));
    };
}

void AddCommunity(GameServer& server, SceneWorld& world) {
    const People people(server, world);
    const AreTogether areTeam = AddTeams(people), areGuild = AddGuilds(people);
    AddFriends(people);
    people.LimitChat([=](int64_t listener, int64_t speaker, int32_t channel) {
        if (channel == ChatChannel::CHAT_CHANNEL_TEAM) return areTeam(listener, speaker);
        return channel != ChatChannel::CHAT_CHANNEL_GUILD || areGuild(listener, speaker);
    });
    // PK_MODE_ALLY spares both team and guild. PK_MODE_EVIL needs the other to be in the world
    // with a PK status. A mode not listed here makes foes only if it is PK_MODE_ALL.
    world.areFoes = [=, &world](const GameLink& by, const GameLink& other) {
        const SceneWorld::Being* being = world.Find(other.role);
        if (!by.HasPKMode()) return false;
        switch (by.pkMode) {
            case PK_MODE_TEAM:
                return !areTeam(by.role, other.role);
            case PK_MODE_GUILD:
                return !areGuild(by.role, other.role);
            case PK_MODE_ALLY:
                return !areTeam(by.role, other.role) && !areGuild(by.role, other.role);
            case PK_MODE_EVIL:
                return being && being->looks.PKStatus != PK_STATE_NONE;
            default:
                return by.pkMode == PK_MODE_ALL;
        }
    };
}

}  // namespace demo
