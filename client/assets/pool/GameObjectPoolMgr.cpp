/*
 * Hands out copies of templates from one SpawnPool, adding a template under its resource path when
 * it is first asked for. Destroy gives a copy back, and leaving a FuBen forgets all templates
 * through Release.
 */
#include "client/assets/pool/GameObjectPoolMgr.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/assets/pool/PrefabPoolUtils.h"
#include "client/core/CoreEntry.h"

namespace Orvex {

using engine::SceneObject;
using engine::SpawnPool;

void GameObjectPoolMgr::OnCreated() {
    SceneObject& gameObjPool = SceneObject::Create("GameObjPool");
    // The pool's object has to outlive scene changes, since spawnPool is set just once.
    gameObjPool.SurviveSceneLoads();
    spawnPool = gameObjPool.Add<SpawnPool>();
    CoreEntry::gEventMgr()->AddListener(GE_FuBen_exit, EventFunction::Of<&GameObjectPoolMgr::OnExitFuBen>(this), true);
}

SceneObject* GameObjectPoolMgr::Instantiate(const std::string& prefabName) {
    if (!spawnPool->Has(prefabName)) {
        auto original = CoreEntry::gResLoader()->LoadResource(prefabName);
        // A failed load isn't remembered, so the next call tries again.
        if (!original) return nullptr;
        spawnPool->Add(prefabName, original, {.copies = 1500});
    }
    return spawnPool->Take(prefabName);
}

SceneObject* GameObjectPoolMgr::InstantiateEffect(const std::string& prefabName) {
    SceneObject* effect = nullptr;
    // With m_bUseExEff on, "fx_hit" is first tried as "fx_hit_test"; if that gives nothing, the
    // plain name is used.
    if (CoreEntry::m_bUseExEff && !prefabName.empty()) effect = Instantiate(prefabName + "_test");
    if (!effect) effect = Instantiate(prefabName);
    if (effect) RenderQueueUtil::ChangeAllChild(-1, *effect);
    return effect;
}

void GameObjectPoolMgr::Destroy(const engine::LifeRef<SceneObject>& instance) {
    // The reference is empty once the instance has gone back, so a second Destroy does nothing.
    if (instance) SpawnPool::Return(*instance);
}

void GameObjectPoolMgr::Release() {
    if (spawnPool) spawnPool->Clear();
}

}  // namespace Orvex
