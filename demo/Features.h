#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace demo {

class GameLink;
class GameServer;

// What the game server answers for the game's features, a source for each.
void AddMail(GameServer& server);
void AddActivities(GameServer& server);
void AddArena(GameServer& server);
void AddDungeons(GameServer& server);
void AddTrials(GameServer& server);
void AddGrowth(GameServer& server);
void AddPurchases(GameServer& server);
void AddWardrobe(GameServer& server);
void AddPractice(GameServer& server);
void AddTreasures(GameServer& server);
void AddBag(GameServer& server);
/// Lets things happen around a player, each by an order: "who what numbers". "wolf monster 10002 50 48" lets a monster
/// come as "wolf", who then obeys others; "me" is the link's player. Orders.cpp has the list.
using Director = std::function<void(GameLink& link, const std::string& order)>;
/// Who comes gets the next id.
Director MakeDirector(GameServer& server, int64_t firstID);
/// Game masters direct by the message of that name, or by whispering to nobody.
void AddOrders(GameServer& server);
void AddChat(GameServer& server, Director direct);

}  // namespace demo
