#pragma once

#include <functional>

#include "engine/core/World.h"

namespace Orvex::inline AB {

/// Tells those outside how far the download of the assets is.
struct UpdateSteps final : engine::WorldModule {
    enum Step { Begun, Tenth, Finished };

    static UpdateSteps& Current() { return engine::World::Current().Module<UpdateSteps>(); }
    explicit UpdateSteps(engine::World&) {}

    /// Gets the percentage with each tenth that is passed, from 10 to 90.
    std::function<void(Step, int percent)> listener;
    void Tell(Step step, int percent = 0) const {
        if (listener) listener(step, percent);
    }
};

}  // namespace Orvex::inline AB
