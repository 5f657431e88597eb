#pragma once

#include "client/net/records/Scene.h"

/// The maps of the game server: where one arrives, and the ways from one to another.
namespace demo {

class GameServer;

constexpr int32_t firstMap = 1001;

/// What a client is told that comes into the map. Each entry is an instance of its own.
Orvex::MsgData_sEnterScene EntryOf(int32_t map);
void AddMapAnswers(GameServer& server);

}  // namespace demo
