#include "client/actors/ActorOf.h"

#include "client/actors/entity/CActorObject.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/Layers.h"
#include "engine/physics/Physics.h"

namespace Orvex {

CActorObject* ActorOf(const engine::SceneObject& part) {
    for (engine::Node* node = &part.GetNode(); node; node = node->Parent()) {
        // A pooled model that only shows an actor's other shape still has the actor of its own last life.
        auto* actor = node->Owner().Get<CActorObject>();
        if (actor && actor->mHealth) return actor;
    }
    return nullptr;
}

engine::Vec3 BaseTool::GetMonsterHitPoint(Vec3 srcPos, Vec3 dstPos) {
    const Vec3 way = dstPos - srcPos;
    const auto hit = engine::Physics::Raycast(srcPos, way, glm::length(way), engine::LayerMask("monster"));
    if (!hit) return dstPos;
    const CActorObject* monster = ActorOf(*hit->object);
    return monster ? monster->GetPosition() : hit->object->GetNode().Root().Position();
}

}  // namespace Orvex
