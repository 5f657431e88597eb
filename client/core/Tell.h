#pragma once

#include "client/core/EventMgr.h"

namespace Orvex {

/// Raises an event that carries up to three numbers. A listener's error is logged: who tells goes on.
inline void Tell(GameEvent ge, int32_t value = 0, int32_t value1 = 0, int32_t value2 = 0) {
    EventParameterPtr parameter = EventParameter::Get(value);
    parameter->intParameter1 = value1;
    parameter->intParameter2 = value2;
    RaiseGuarded(ge, parameter);
}

}  // namespace Orvex
