#pragma once

namespace demo {

class GameServer;
class SceneWorld;

/// The main quests of each role, one after the other as the client's table has them: to talk with somebody, to beat
/// monsters, to gather things.
void AddQuests(GameServer& server, SceneWorld& world);

}  // namespace demo
