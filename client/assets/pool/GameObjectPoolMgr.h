#pragma once

#include <string>

#include "client/core/EventMgr.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"
#include "engine/pool/SpawnPool.h"

namespace Orvex {

/// Hands out copies of templates by resource path, and takes them back for the next who needs one.
class GameObjectPoolMgr final : public engine::Component {
public:
    /// Active, at the top of the scene. Null when there is no such template, or too many copies are in use.
    engine::SceneObject* Instantiate(const std::string& prefabName);
    engine::SceneObject* InstantiateEffect(const std::string& prefabName);
    engine::SceneObject* InstantiateSkillBase(const std::string& path) { return Instantiate(path); }
    engine::SceneObject* InstantiateSkillCell(const std::string& path) { return Instantiate(path); }
    /// What isn't out of this pool, or is back already, is left alone. Keep an instance as a LifeRef: once it has gone
    /// back by itself, the next user has it.
    void Destroy(const engine::LifeRef<engine::SceneObject>& instance);
    /// Forgets all templates. Copies that are still in use are destroyed when they come back.
    void Release();
    void OnExitFuBen(GameEvent, EventParameter*) { Release(); }

    void OnCreated() override;

private:
    engine::Ref<engine::SpawnPool> spawnPool;  // on the object "GameObjPool"
};

}  // namespace Orvex
