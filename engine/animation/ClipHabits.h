#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/World.h"

namespace engine {

/// What clips don't say about themselves: "Models/Clips.json" has {"loops": [names], "first": [names]}.
class ClipHabits final : public WorldModule {
public:
    explicit ClipHabits(World& world);
    static const ClipHabits& Current() { return World::Current().Module<ClipHabits>(); }

    bool Loops(const std::string& name) const { return std::find(loops.begin(), loops.end(), name) != loops.end(); }

    std::vector<std::string> loops;
    std::vector<std::string> first;  // the one that plays by itself: whichever of these comes first
};

}  // namespace engine
