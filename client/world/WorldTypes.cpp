#include "client/world/WorldTypes.h"

#include "client/world/GameActionMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/effects/MaterialQuality.h"

namespace Orvex {

void RegisterWorldTypes() { engine::RegisterTypes<GameActionMgr, MapMgr, MaterialQuality, PreloadPoolManager>(); }

}  // namespace Orvex
