#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// How fast the game's time runs: what a moment wants, times what holds for the whole fight.
class GameTimeMgr final : public engine::Component {
public:
    /// As it runs now.
    static float TimeScale();
    void SetTimeScale(float value);
    /// Counts from the next SetTimeScale on.
    float GlobalScale = 1;

    static void Describe(engine::TypeBuilder<GameTimeMgr>& type);
};

}  // namespace Orvex
