#pragma once

#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace Orvex {

/// The local player's way to a place that may lie on another map.
class CrossScenePathFinder final : public engine::WorldModule {
public:
    static CrossScenePathFinder& Instance() { return engine::World::Current().Module<CrossScenePathFinder>(); }

    explicit CrossScenePathFinder(engine::World&) {}
    CrossScenePathFinder(const CrossScenePathFinder&) = delete;

    int TargetMapID = 0;
    engine::Vec3 TargetPosition{0};
};

}  // namespace Orvex
