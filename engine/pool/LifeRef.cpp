/*
 * Raises the life count in the slots of an object, its node, its components and what hangs below,
 * so that a LifeRef with the older count comes up empty.
 */
#include "engine/pool/LifeRef.h"

#include "engine/pool/Pooled.h"

namespace engine {

namespace {

void End(const Object& object) { ++detail::slots[object.Id().slot].life; }

}  // namespace

void EndLife(const SceneObject& object) {
    End(object);
    End(object.GetNode());
    for (Component* component : object.Components()) {
        End(*component);
        component->CancelCalls();
    }
    for (Node* child : object.GetNode().Children()) {
        auto* copy = child->Owner().Get<Pooled>();
        if (!copy || !copy->IsOut()) EndLife(child->Owner());
    }
}

}  // namespace engine
