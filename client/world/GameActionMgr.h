#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// One of the fight managers.
class GameActionMgr final : public engine::Component {
public:
    /// Enters the login scene once what asked for it has ended.
    engine::Routine DelayExit();
};

}  // namespace Orvex
