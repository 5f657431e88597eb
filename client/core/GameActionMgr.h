#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// One of the fight managers.
class GameActionMgr final : public engine::Component {
public:
    /// Enters the login scene once what asked for it has ended.
    engine::Routine DelayExit();

    static void Describe(engine::TypeBuilder<GameActionMgr>& type);
};

/// Parameters of an actor state that ends by itself.
struct TimerStateParam {
    float keepTime = 0;
    /// 0: the actor may leave the state early.
    int iState = 0;
};

}  // namespace Orvex
