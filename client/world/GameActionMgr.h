#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// One of the fight managers.
class GameActionMgr final : public engine::Component {
public:
    /// Enters the login scene once what asked for it has ended.
    engine::Routine DelayExit();

    /// For tests: the keypad's 0 puts a buff on the player.
    void FrameStep() override;
};

}  // namespace Orvex
