#pragma once

namespace engine {
class SceneObject;
}

namespace Orvex {

class CActorObject;

/// Whose body an object is part of, such as that of a collider: the first living actor up its parents. Null for things.
CActorObject* ActorOf(const engine::SceneObject& part);

}  // namespace Orvex
