/*
 * Leaves for the login scene from a routine, a hundredth of a second after it starts, not within
 * the caller's own call.
 */
#include "client/core/GameActionMgr.h"

#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

engine::Routine GameActionMgr::DelayExit() {
    co_await engine::Seconds(0.01f);
    MapMgr::Instance().EnterLoginScene();
}

void GameActionMgr::Describe(engine::TypeBuilder<GameActionMgr>& type) {
    type.Name("Orvex.GameActionMgr").Base<engine::Component>();
}

}  // namespace Orvex
