/*
 * Passes four configuration types to the engine's type registration in a single call.
 */
#include "client/config/ConfigTypes.h"

#include "client/config/GameDBMgr.h"
#include "client/config/LocalizeDocument.h"

namespace Orvex {

void RegisterConfigTypes() {
    engine::RegisterTypes<EntityConfigType, GameDBMgr, LocalizeDocument, SceneEntityConfig>();
}

}  // namespace Orvex
