#pragma once

namespace Orvex {

/// Parameters of an actor state that ends by itself.
struct TimerStateParam {
    float keepTime = 0;  // milliseconds
    /// 0: the actor may leave the state early.
    int iState = 0;
};

}  // namespace Orvex
