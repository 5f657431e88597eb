#pragma once

namespace demo {

class GameServer;

// What the game server answers for the game's features, a source for each.
void AddMail(GameServer& server);
void AddActivities(GameServer& server);
void AddDungeons(GameServer& server);
void AddEquipment(GameServer& server);

}  // namespace demo
