/*
 * Reads and sets the speed of the current world's clock.
 */
#include "client/core/GameTimeMgr.h"

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

float GameTimeMgr::TimeScale() { return engine::World::Current().time.scale; }
// With GlobalScale 2 and a value of 0.5 the world runs at 1, and TimeScale returns that 1.
void GameTimeMgr::SetTimeScale(float value) { engine::World::Current().time.scale = GlobalScale * value; }

void GameTimeMgr::Describe(engine::TypeBuilder<GameTimeMgr>& type) {
    type.Property<&GameTimeMgr::TimeScale, &GameTimeMgr::SetTimeScale>().Property<&GameTimeMgr::GlobalScale>();
}

}  // namespace Orvex
