#include "client/world/WorldTypes.h"

#include "client/world/GameActionMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/PreloadPoolManager.h"
#include "client/world/ScenLoadMgr.h"
#include "client/world/SceneMgr.h"
#include "client/world/effects/EffectPointAttach.h"
#include "client/world/effects/MaterialQuality.h"
#include "client/world/sound/SoundMgr.h"

namespace Orvex {

void RegisterWorldTypes() {
    engine::RegisterTypes<EffectPointAttach, GameActionMgr, MapMgr, MaterialQuality, PreloadPoolManager, ScenLoadMgr,
                          SceneMgr, SoundMgr>();
}

}  // namespace Orvex
