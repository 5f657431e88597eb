#pragma once

#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "client/actors/spawn/EntityType.h"
#include "client/net/records/Scene.h"
#include "demo/SkillBook.h"
#include "engine/io/Bytes.h"

/// Who and what lives in the maps of the game server.
namespace demo {

class GameLink;
class GameServer;
struct Request;
struct View;

/// Monsters, villagers and things stand where the map's document has them; travellers come by, change their clothes,
/// ride, die and go. Monsters hit back, and some begin; others come for those who fall, but not in a dungeon, where
/// each visit has monsters of its own. Portals lead on, things can be gathered, and traps snap at who steps on them.
/// Each client hears of what is near its player, other players too.
class SceneWorld {
public:
    struct Being;

    SceneWorld(GameServer& server, const std::string& contentFolder);
    ~SceneWorld();
    SceneWorld(const SceneWorld&) = delete;

    /// Lets so many seconds pass. Nothing happens without it.
    void Pass(float seconds);
    const SkillBook& Book() const { return m_book; }
    const Tables& Rows() const { return m_tables; }
    /// The player has gathered a thing of that kind.
    std::function<void(GameLink& link, int32_t config)> onGain = [](GameLink&, int32_t) {};
    /// The player's skill hits that monster, if there is still such one in its reach.
    void Hit(GameLink& by, int64_t target, const SkillBook::Skill& skill, int damage);
    /// Whether the player may hurt that other one, and who has beaten whom.
    std::function<bool(const GameLink& by, const GameLink& other)> areFoes = [](auto&, auto&) { return false; };
    std::function<void(int64_t winner, int64_t loser)> onDefeat = [](int64_t, int64_t) {};
    /// Until its time is over.
    void GiveBuff(int64_t target, int64_t caster, const SkillBook::Skill& skill);
    /// Its caster has another shape for a while.
    void Transform(int64_t role, const SkillBook::Skill& skill);
    /// That much world time later, while the server's lock is held.
    void Later(float seconds, std::function<void()> call);
    /// Null once the role has left.
    GameLink* LinkOf(int64_t role);
    /// Null for whom the world doesn't know; valid for the current call.
    Being* Find(int64_t id);
    /// It goes from all eyes, and comes back as it is now.
    void ShowAnew(const Being& being);
    /// To those who see it.
    void Tell(const Being& being, int16_t id, const Orvex::MsgData& record);

    /// A place as messages have it.
    static int32_t ToServer(double value) { return static_cast<int32_t>(std::lround(value * 1000)); }

    struct Being {
        int64_t id = 0;
        Orvex::EntityType type = Orvex::EnEntType_None;
        int32_t map = 0, config = 0;
        int64_t visit = 0;            // as `VisitOf` has it
        double x = 0, z = 0;          // world units
        double homeX = 0, homeZ = 0;  // where it came from
        double speed = 3;
        bool isAlive = true;
        bool isRole = false;  // a client's player, who does what the client says
        bool stays = false;   // a traveller who only strolls about
        bool isHere = true;
        int life = 100, fullLife = 100;
        int64_t foe = 0;                                // the role that it fights
        std::map<int, double> ready;                    // when it can cast each skill again
        int casts = 0;                                  // counts them
        int hurt = 0;                                   // damage since then
        float rest = 0;                                 // seconds until it does the next thing
        size_t step = 0;                                // of its script
        double toX = 0, toZ = 0;                        // on the way there
        Orvex::MsgData_sSceneObjectEnterHuman looks{};  // a traveller's
        int64_t gatherer = 0;                           // the role that is at it
        size_t master = 0;                              // of a pet: its place in the list, which stays
        int64_t owner = 0;                              // of loot: the role that may have it
        int32_t count = 0;

        /// Whether it is where that player is.
        bool IsIn(const View& view) const;
    };
    const std::vector<Being>& Beings() const { return m_beings; }

    /// Lets the time pass as it does, with a thread of its own.
    class Clock {
    public:
        explicit Clock(SceneWorld& world);

    private:
        std::jthread m_thread;
    };

private:
    /// What all objects tell when they enter.
    template <class Record>
    static Record Placed(const Being& being, int64_t instance, Record record = {}) {
        record.Guid = being.id;
        record.Mapid = instance;
        record.ObjType = being.type;
        record.PosX = ToServer(being.x);
        record.PosY = ToServer(being.z);
        if constexpr (requires { record.ConfigID; }) record.ConfigID = being.config;
        return record;
    }

    Being& AddTraveller(const char* name, int job, int32_t map, double x, double z);
    void ReadMap(int32_t map);
    void Live(Being& being, float seconds);
    /// True while it is on the way.
    bool Go(Being& being, float seconds);
    /// A visit begins with who comes, and ends once the server has forgotten that the player is there.
    void KeepVisits();
    void LiveAsMonster(Being& being);
    /// False when it has nobody to fight.
    bool Fight(Being& being);
    GameLink* FindFoe(Being& being);
    void Cast(Being& being, GameLink& foe, const SkillBook::Skill& skill);
    void Bite(const Being& being, GameLink& foe, const SkillBook::Skill& skill);
    /// Where monsters are near the place that a client asks about.
    void AnswerQuery(GameLink& link, const Request& request) const;
    void LiveAsTraveller(Being& being);
    /// Somebody looks at a traveller more closely.
    void TellAbout(GameLink& link, const Request& request) const;
    void AddCompany();
    void LiveAsPet(Being& being);
    void LiveAsTrap(Being& being);
    void LiveAsThing(Being& being);
    /// The player has touched that portal or thing.
    void Use(GameLink& link, int64_t object);
    /// Where that monster was killed.
    void LayLoot(const Being& monster, int64_t owner);
    void PickUp(GameLink& link, const Request& request);
    void Place(Orvex::EntityType type, int32_t map, int32_t config, double x, double z);
    /// Where something solid is in between it stays, and unless it fights, also where a villager stands at the end.
    void Walk(Being& being, double x, double z);
    void Die(Being& being, int64_t killer = 0, int skill = 0);
    void Come(Being& being);
    void Look(GameLink& link);
    void AddPlayers();
    void HitPlayer(GameLink& by, GameLink& other, const SkillBook::Skill& skill, int damage);
    void SetPKStatus(int64_t role, uint8_t status);
    /// What may have ended while the link was away.
    void TellOwnState(GameLink& link);
    void FollowPlayers();
    void Follow(const GameLink& link);
    void SendEnter(GameLink& link, const Being& being) const;
    void SendCompany(GameLink& link, const Being& being) const;
    double Near(double place, double distance);
    /// Nothing solid stands there.
    bool IsOpen(int32_t map, double x, double z) const;

    struct Waiting {
        double at;
        std::function<void()> call;
    };

    GameServer& m_server;
    const Tables m_tables;
    const SkillBook m_book{m_tables};
    std::vector<Being> m_beings;
    std::vector<Waiting> m_waiting;
    double m_now = 0;
    int64_t m_nextBuff = 1;
    int64_t m_nextID = 500001;
    std::mt19937 m_random{7};
    std::mt19937 m_luck{7};                            // of hits, which don't change with those who stroll about
    std::map<int32_t, engine::Bytes> m_grids;          // the files that tell the client where one can walk
    std::map<int32_t, std::vector<Being>> m_dungeons;  // who awaits each visit
};

}  // namespace demo
