#pragma once

#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"

namespace Orvex {

/// Null before it was loaded.
inline CPlayerObject* MainPlayer() {
    auto actors = CoreEntry::gActorMgr();
    return actors ? actors->MainPlayer() : nullptr;
}

}  // namespace Orvex
