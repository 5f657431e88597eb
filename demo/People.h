#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/net/records/Record.h"
#include "demo/GameServer.h"
#include "demo/SceneWorld.h"
#include "demo/Unpack.h"

namespace demo {

/// Whom players can have to do with: a role of any account, or a traveller of the world, who has no client.
struct Person {
    int64_t id = 0;
    std::array<uint8_t, 32> name{};
    int32_t job = 0, level = 1, map = 0;
    int32_t life = 0, fullLife = 0;
    bool isOnline = false;
    bool isTraveller = false;
    Strength strength;

    int32_t Power() const { return 120 * level + static_cast<int32_t>(strength.Power()); }
};

class People {
public:
    People(GameServer& server, SceneWorld& world) : m_server(server), m_world(world) {}

    std::optional<Person> Find(int64_t id) const;
    std::optional<Person> Find(const std::string& name) const;
    /// Who else is on the player's map, at most 20.
    std::vector<Person> Around(const GameLink& link) const;
    /// To whoever plays that role; nothing while nobody does.
    void Send(int64_t to, const Orvex::MsgData& record) const;
    /// A few words, some of which name a person.
    enum Notice : int32_t { CannotBeAsked = 3, IsAway, LacksContribution };  // rows of t_sysnotice
    void Notify(int64_t to, Notice row, const Person& about = {}) const;
    /// Whether `by` can ask that one, who is free to agree or not, and isn't asked by those it blocks. `by` hears when
    /// it can't, and when the other is away and will be asked later.
    bool CanAsk(int64_t by, const Person& person, bool isFree) const;

    /// `answer` gets each request with that record.
    template <class Record, class Feature>
    void Answer(const std::shared_ptr<Feature>& feature, void (Feature::*answer)(GameLink&, const Record&)) {
        m_server.On(Record().Layout()->id, [feature, answer](GameLink& link, const Request& request) {
            if (link.role) (feature.get()->*answer)(link, Unpacked<Record>(request));
        });
    }

    /// Lines are heard by those whom all features let hear them.
    void LimitChat(std::function<bool(int64_t listener, int64_t speaker, int32_t channel)> lets) const;

    /// Twice a second of the world's time.
    void Repeat(const std::function<void()>& call) const;

    GameServer& Server() const { return m_server; }
    SceneWorld& World() const { return m_world; }

private:
    Person PersonOf(const SceneWorld::Being& being) const;
    bool IsPlaying(int64_t role) const;

    GameServer& m_server;
    SceneWorld& m_world;
};

// What the server answers about who belongs together, a source for each. All is kept by role.
using AreTogether = std::function<bool(int64_t role, int64_t other)>;
AreTogether AddTeams(People people);
AreTogether AddGuilds(People people);
void AddFriends(People people);
void AddCommunity(GameServer& server, SceneWorld& world);

}  // namespace demo
