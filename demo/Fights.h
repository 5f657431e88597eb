#pragma once

namespace demo {

class GameServer;
class SceneWorld;

/// Players learn skills, cast them at the world's monsters, and come back to life.
void AddFights(GameServer& server, SceneWorld& world);

}  // namespace demo
