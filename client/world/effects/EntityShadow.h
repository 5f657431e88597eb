#pragma once

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"

namespace Orvex {

/// The shadow under an entity. What it looks like follows the picture quality: none, a round one, or for the local
/// player one of its own.
class EntityShadow final : public engine::Component {
public:
    void Init(CEntity& entity, int type);
    void ShowShadow();
    void HideShadow();
    /// After a change of the picture quality.
    void ChangeShow(int type);
    /// Of the local player's own shadow: half the height that its camera sees.
    void SetSize(float size);

    int shadowType = 1;  // 0 none, 1 round, 2 the player's own

    void OnDestroyed() override { HideShadow(); }
    static void Describe(engine::TypeBuilder<EntityShadow>& type);

private:
    using Shadow = engine::LifeRef<engine::SceneObject>;
    /// False when it is there already, or can't be.
    bool Take(Shadow& shadow, const char* path);

    EntityRef m_entity;
    Shadow blob, shadowPro;
};

}  // namespace Orvex
