#pragma once

namespace demo {

class GameServer;

// What the game server answers for the game's features, a source for each.
void AddMail(GameServer& server);
void AddActivities(GameServer& server);
void AddDungeons(GameServer& server);
void AddEquipment(GameServer& server);
void AddBag(GameServer& server);
/// Game masters order what happens around them, by the message of that name: "who what numbers". "wolf monster 10002 50
/// 48" lets a monster come as "wolf", who then obeys others; "me" is the player who gives the order. Orders.cpp has the
/// list.
void AddOrders(GameServer& server);

}  // namespace demo
