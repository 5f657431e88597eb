#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

namespace demo {

class GameLink;
class GameServer;

/// A fight by a script. Beside the player stand a wolf and another player; the three take turns at being hit, pushed
/// back, stunned, healed, dressed, mounted, killed and revived.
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
        int8_t kind = 0;  // as the server numbers what is in view
        double x = 0, z = 0;
        int hp = 0;
    };
    using Step = void (Sparring::*)(Fighter& target, const Fighter& by);
    static const std::array<Step, 12> steps;

    void Welcome(GameLink& link);

    void Hit(Fighter& target, const Fighter& by);
    void HitHard(Fighter& target, const Fighter& by);
    void Push(Fighter& target, const Fighter& by);
    void Stun(Fighter& target, const Fighter& by);
    void ProlongStun(Fighter& target, const Fighter& by);
    void EndStun(Fighter& target, const Fighter& by);
    void Heal(Fighter& target, const Fighter& by);
    void Dress(Fighter& target, const Fighter& by);
    void Mount(Fighter& target, const Fighter& by);
    void Dismount(Fighter& target, const Fighter& by);
    void Kill(Fighter& target, const Fighter& by);
    void Revive(Fighter& target, const Fighter& by);

    void Damage(Fighter& target, const Fighter& by, int kind, int amount);
    void Show(const Fighter& target, int type, int value);

    GameServer& m_server;
    std::atomic<int64_t> m_newcomer = 0;  // the fight begins anew for that player
    std::array<Fighter, 3> m_fighters;
    size_t m_step = 0;

    std::mutex m_lock;
    std::condition_variable m_wake;
    bool m_ends = false;  // under the lock
    std::thread m_clock;
};

}  // namespace demo
