#include "client/assets/AssetTypes.h"

#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/assets/pool/PreloadPoolManager.h"
#include "client/assets/pool/TemplateLoaders.h"
#include "client/assets/update/ABErrorTaskHandler.h"
#include "client/assets/update/UIDllUpdate.h"
#include "client/assets/update/UIUpdate.h"

namespace Orvex {

void RegisterAssetTypes() {
    engine::RegisterTypes<ResLoader, AtlasManager, AtlasSprites, GameObjectPoolMgr, PreloadPoolManager,
                          EffectAttachPool, EffectDestroyPool, TrailRenderPool, PrefabLoader, PrefabLoaderAsync,
                          ObjectInstance, ABErrorTaskHandler, UIUpdate, UIUpdateTip, UIDllUpdate>();
}

}  // namespace Orvex
