/*
 * Hands the bundle loader, atlases, settings, pools and the error handler of updates to the
 * engine's type registry in one call, so a new asset type belongs in this list.
 */
#include "client/assets/AssetTypes.h"

#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/ABErrorTaskHandler.h"

namespace Orvex {

void RegisterAssetTypes() {
    engine::RegisterTypes<ResLoader, AtlasManager, AtlasSprites, GameObjectPoolMgr, CommonSetting, UpSetting,
                          EffectAttachPool, EffectDestroyPool, TrailRenderPool, ABErrorTaskHandler>();
}

}  // namespace Orvex
