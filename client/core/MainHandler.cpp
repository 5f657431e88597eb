#include "client/core/MainHandler.h"

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void MainHandler::AddAction(Action action) {
    std::lock_guard guard(mLockObj);
    mActionList.push_back(std::move(action));
}

void MainHandler::FrameStep() {
    {
        std::lock_guard guard(mLockObj);
        list.swap(mActionList);
    }
    for (Action& action : list) engine::World::Guarded("Work of another thread", action);
    list.clear();
}

void MainHandler::Describe(engine::TypeBuilder<MainHandler>& type) {
    type.Name("Orvex.MainHandler").Base<engine::Component>();
}

}  // namespace Orvex
