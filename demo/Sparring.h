#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

#include "demo/Features.h"

namespace demo {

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
    void Welcome(GameLink& link);
    void Direct(GameLink& link, size_t fighter, const std::string& order) const;

    GameServer& m_server;
    const Director m_direct;
    // These are changed while the server's lock is held.
    int64_t m_player = 0;     // who came last: the fight is about them
    double m_x = 0, m_z = 0;  // where they came in
    size_t m_step = 0;

    std::mutex m_lock;  // guards m_ends
    bool m_ends = false;
    std::condition_variable m_wake;
    std::thread m_clock;
};

}  // namespace demo
