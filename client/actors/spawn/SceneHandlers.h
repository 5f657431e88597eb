#pragma once

#include "client/actors/spawn/ActorMsgMgr.h"

namespace Orvex {

namespace detail {
template <class Record>
Record RecordOfHandler(void (ActorMsgMgr::*)(const Record&));
}

/// Calls the handler with the event's record; nothing when the event carries another.
template <auto handle>
void ActorMsgMgr::On(GameEvent, EventParameter* parameter) {
    using Record = decltype(detail::RecordOfHandler(handle));
    if (auto* record = parameter ? parameter->Message<Record>() : nullptr) (this->*handle)(*record);
}

}  // namespace Orvex
