#pragma once

#include <cstdint>
#include <map>

#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

class CActorObject;
class EventParameter;

/// The icon over an NPC's head: a mark while the player can hand in a quest there.
class NPCHeadIcon final : public engine::Component {
public:
    engine::Ref<engine::SceneObject> wenhao;  // the mark; set by the template

    void Set(CActorObject& npc, int id);
    void RefreshShowState();

    void FollowStep() override;
    static void Describe(engine::TypeBuilder<NPCHeadIcon>& type);

private:
    engine::LifeRef<engine::Node> pointNode;
    int configId = 0;
};

/// The icons over the heads of all NPCs of a scene.
class NPCHeadMgr final : public engine::Component {
public:
    /// Empty while the scene has none.
    inline static engine::Ref<NPCHeadMgr> Instance;

    // Set by the scene.

    engine::Ref<engine::SceneObject> logoPrefab;  // one icon
    engine::Ref<engine::SceneObject> grid;        // what they hang under

    // The actor begins or ends its life.

    void OnModelEventUpdate(CActorObject& obj);
    void OnModelRemoveUpdate(CActorObject& obj);

    void OnCreated() override { Instance = this; }
    void OnStart() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<NPCHeadMgr>& type);

private:
    void OnTaskEventUpdate();

    std::map<int64_t, engine::Ref<NPCHeadIcon>> serverByScripts;  // by the NPC's server id
};

}  // namespace Orvex
