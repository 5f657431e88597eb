/*
 * Plays a looping script of text orders on the player, a wolf and a second player. Welcome takes
 * whoever entered last as the player, notes the place, starts the script over and brings the
 * others in. Next, called from outside or by the clock thread, gives the current step to each
 * fighter through Direct, which turns an order into a full line for the director. The step counter
 * and the place belong to the server's lock, and m_lock guards just the flag that ends the clock.
 */
#include "demo/Sparring.h"

#include <algorithm>
#include <chrono>
#include <sstream>
#include <vector>

#include "demo/GameServer.h"

namespace demo {

namespace {

/// Who fights, and where they stand beside and before the player's place.
struct Fighter {
    const char* name;
    // The order that brings the fighter in. Empty for the player, who is there already; a text
    // that begins with "monster" also makes Direct treat the fighter as one.
    const char* arrival;
    double right, ahead;
};
constexpr Fighter fighters[] = {{"me", "", 0, 0}, {"wolf", "monster 10002 @0", 2, 3}, {"ren", "player 4 @0", -2, 3}};

/// Orders for each of them. "@N" is the place so many units before the own one.
const std::vector<const char*> steps[] = {
    {"hit 1001 20"},
    {"hit 1001 45 2"},  // a critical one
    {"push @2"},
    {"buff 2 3000"},  // a stun
    {"prolong 2 5000"},
    {"free 2"},
    {"hit 1004 -30"},                                                               // heals
    {"buff 101 5000"},                                                              // grows
    {"look 4 5301", "look 12 2", "look 19 1"},                                      // weapon, dress and wings
    {"look 8 1", "look 29 1", "look 30 1", "look 42 1", "look 47 1", "look 54 1"},  // what adorns a player
    {"look 6 1"},                                                                   // rides
    {"walk @6"},
    {"look 6 0"},
    {"hit 1001 100", "kill"},
    {"revive", "place @0"},
    {"look 12 0", "look 19 0", "look 8 0", "look 29 0", "look 30 0", "look 42 0", "look 47 0", "look 54 0"},
    // One buff of each other kind. They last longer than they first say, and end early.
    {"buff 102 3000", "buff 105 3000", "buff 108 3000", "buff 111 3000", "buff 113 3000"},
    {"prolong 102 60000", "prolong 105 60000", "prolong 108 60000", "prolong 111 60000", "prolong 113 60000"},
    {"free 102", "free 105", "free 108", "free 111", "free 113"},
    {"buff 103 3000", "buff 106 3000", "buff 110 3000", "buff 112 3000", "buff 114 3000"},
    {"prolong 103 60000", "prolong 106 60000", "prolong 110 60000", "prolong 112 60000", "prolong 114 60000"},
    {"free 103", "free 106", "free 110", "free 112", "free 114"},
    {"buff 107 3000"},  // a sheep
    {"prolong 107 60000"},
    {"free 107"},
    {"buff 109 3000"},  // afraid
    {"free 109"},
    {"buff 124 3000"},  // rooted
    {"free 124"},
    {"morph 1 4000"},
    {"unmorph"},
};

}  // namespace

// Without a period no thread starts, m_clock stays unjoinable and the script moves by calls of
// Next alone.
Sparring::Sparring(GameServer& server, float period) : m_server(server), m_direct(MakeDirector(server, 50001)) {
    server.OnEnter([this](GameLink& link) { Welcome(link); });
    if (period <= 0) return;
    m_clock = std::thread([this, period] {
        std::unique_lock lock(m_lock);
        // wait_for gives the value of m_ends: false after a full period, which means another step,
        // and true once the destructor has set it, which ends the loop.
        while (!m_wake.wait_for(lock, std::chrono::duration<float>(period), [this] { return m_ends; })) {
            // Next takes the server's lock, so m_lock is let go first; the destructor can then set
            // m_ends while a step still runs.
            lock.unlock();
            Next();
            lock.lock();
        }
    });
}

Sparring::~Sparring() {
    {
        std::lock_guard guard(m_lock);
        m_ends = true;
    }
    m_wake.notify_all();
    // Waits for a step that is under way, since the thread uses this object's members.
    if (m_clock.joinable()) m_clock.join();
}

void Sparring::Welcome(GameLink& link) {
    m_player = link.role;
    m_x = link.view.x;
    m_z = link.view.z;
    m_step = 0;
    m_direct(link, "me rest");
    for (size_t i = 0; i < std::size(fighters); ++i)
        if (*fighters[i].arrival) Direct(link, i, fighters[i].arrival);
}

void Sparring::Next() {
    m_server.ForEachLink([this](GameLink& link) {
        // Other links are passed over before m_step moves, so they don't use up steps.
        if (!m_player || link.role != m_player) return;
        const auto& step = steps[m_step++ % std::size(steps)];
        for (size_t i = 0; i < std::size(fighters); ++i)
            for (const char* order : step) Direct(link, i, order);
    });
}

void Sparring::Direct(GameLink& link, size_t fighter, const std::string& order) const {
    const Fighter& who = fighters[fighter];
    const bool isMonster = std::string_view(who.arrival).starts_with("monster");
    // Looking for "morph" anywhere in the order catches "unmorph" as well.
    if (isMonster && (order.starts_with("look") || order.find("morph") != std::string::npos)) return;
    if (isMonster && order == "revive") {  // another one comes in its place
        m_direct(link, std::string(who.name) + " leave");
        return Direct(link, fighter, who.arrival);
    }
    // Without an '@' find gives npos, which min turns into the order's length: the whole order is
    // then copied and no place added.
    const size_t place = std::min(order.find('@'), order.size());
    std::ostringstream whole;
    whole << who.name << ' ' << order.substr(0, place);
    // With the player at x 10, z 5, the wolf's "push @2" becomes "wolf push 12 10": 10 + 2 to the
    // side, 5 + 3 + 2 ahead.
    if (place < order.size()) whole << m_x + who.right << ' ' << m_z + who.ahead + std::stod(order.substr(place + 1));
    m_direct(link, whole.str());
}

}  // namespace demo
