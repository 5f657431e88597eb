#pragma once

#include <cstdint>
#include <map>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "client/actors/spawn/EntityType.h"
#include "client/net/records/Scene.h"

/// Who and what lives in the maps of the game server.
namespace demo {

class GameLink;
class GameServer;

/// Monsters, villagers and things stand where the map's document has them; travellers come by, change their clothes,
/// ride, die and go. Each client hears of what is near its player.
class SceneWorld {
public:
    SceneWorld(GameServer& server, const std::string& contentFolder);

    /// Lets so many seconds pass. Nothing happens without it.
    void Pass(float seconds);

    struct Being {
        int64_t id = 0;
        Orvex::EntityType type = Orvex::EnEntType_None;
        int32_t map = 0, config = 0;
        double x = 0, z = 0;          // world units
        double homeX = 0, homeZ = 0;  // where it came from
        double speed = 3;
        bool isAlive = true;
        bool isHere = true;
        float rest = 0;                                 // seconds until it does the next thing
        size_t step = 0;                                // of its script
        double toX = 0, toZ = 0;                        // on the way there
        Orvex::MsgData_sSceneObjectEnterHuman looks{};  // a traveller's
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
    void ReadMap(const std::string& contentFolder, int32_t map);
    void Live(Being& being, float seconds);
    void LiveAsMonster(Being& being);
    void LiveAsTraveller(Being& being);
    void Walk(Being& being, double x, double z);
    void Die(Being& being);
    void Come(Being& being);
    void Look(GameLink& link);
    void SendEnter(GameLink& link, const Being& being) const;
    /// To those who see it.
    void Tell(const Being& being, int16_t id, const Orvex::MsgData& record);
    double Near(double place, double distance);

    GameServer& m_server;
    std::vector<Being> m_beings;
    int64_t m_nextID = 500001;
    std::mt19937 m_random{7};
};

}  // namespace demo
