/*
 * Takes the whole queue at once, so an action added by a running one waits for the next frame.
 */
#include "client/core/MainHandler.h"

#include "engine/core/World.h"

namespace Orvex {

void MainHandler::FrameStep() {
    for (Action& action : mActionList.TakeAll()) engine::World::Guarded("Work of another thread", action);
}

}  // namespace Orvex
