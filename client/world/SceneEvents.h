#pragma once

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"

namespace Orvex {

/// For the steps of a map's loading: a listener that fails is logged, and the load goes on.
inline void Raise(GameEvent ge, const EventParameterPtr& parameter = nullptr) {
    engine::World::Guarded(GameEventName(ge), [&] { CoreEntry::gEventMgr()->TriggerEvent(ge, parameter); });
}

}  // namespace Orvex
