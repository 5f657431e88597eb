#pragma once

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

/// Parameters of an actor state that ends by itself.
struct TimerStateParam {
    float keepTime = 0;  // milliseconds
    /// 0: the actor may leave the state early.
    int iState = 0;

    static void Describe(engine::TypeBuilder<TimerStateParam>& type);
};

}  // namespace Orvex
