#pragma once

#include <functional>

#include "engine/core/World.h"

namespace Orvex::inline AB {

/// Tells those outside how far the download of the assets is.
struct UpdateSteps final : engine::WorldModule {
    enum Step { Begun, Finished };

    static UpdateSteps& Current() { return engine::World::Current().Module<UpdateSteps>(); }
    explicit UpdateSteps(engine::World&) {}

    std::function<void(Step)> listener;
    void Tell(Step step) const {
        if (listener) listener(step);
    }
};

}  // namespace Orvex::inline AB
