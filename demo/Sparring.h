#pragma once

#include <array>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <optional>
#include <thread>

namespace demo {

class GameLink;
class GameServer;

/// A fight by a script. Before the player stand a wolf and another player; the three take turns at being hit, pushed
/// back, stunned, healed, grown, dressed, mounted, killed and revived.
class Sparring {
public:
    /// A step every `period` seconds; 0: only by Next. Make it before clients come, and end it before the server.
    explicit Sparring(GameServer& server, float period = 0);
    ~Sparring();
    Sparring(const Sparring&) = delete;

    /// The next step happens to each of them.
    void Next();

private:
    struct Fighter {
        int64_t id = 0;
        int8_t kind = 0;      // as the server numbers what is in view
        double x = 0, z = 0;  // its place
        int hp = 0;
    };
    using Fighters = std::array<Fighter, 3>;
    using Step = void (Sparring::*)(Fighter& target, const Fighter& by);
    static const std::array<Step, 16> steps;

    void Welcome(GameLink& link);
    template <class Record>
    static void Place(Record& record, const Fighter& fighter);
    static void SendWolf(GameLink& link, const Fighter& fighter);

    void Hit(Fighter& target, const Fighter& by);
    void HitHard(Fighter& target, const Fighter& by);
    void Push(Fighter& target, const Fighter& by);
    void Stun(Fighter& target, const Fighter& by);
    void ProlongStun(Fighter& target, const Fighter& by);
    void EndStun(Fighter& target, const Fighter& by);
    void Heal(Fighter& target, const Fighter& by);
    void Grow(Fighter& target, const Fighter& by);
    void Adorn(Fighter& target, const Fighter& by);
    void Dress(Fighter& target, const Fighter& by);
    void Mount(Fighter& target, const Fighter& by);
    void Walk(Fighter& target, const Fighter& by);
    void Dismount(Fighter& target, const Fighter& by);
    void Undress(Fighter& target, const Fighter& by);
    void Kill(Fighter& target, const Fighter& by);
    void Revive(Fighter& target, const Fighter& by);

    void Damage(Fighter& target, const Fighter& by, int skill, int kind, int amount);
    void Buff(const Fighter& target, const Fighter& by, int type, int life);
    void Show(const Fighter& target, int type, int value);

    GameServer& m_server;
    Fighters m_fighters;
    size_t m_step = 0;

    std::mutex m_lock;                    // guards these two
    std::optional<Fighters> m_newcomers;  // the fight begins anew with them
    bool m_ends = false;
    std::condition_variable m_wake;
    std::thread m_clock;
};

}  // namespace demo
