#pragma once

#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

class CActorObject;
class CEntity;

/// How another actor is kept beyond the current call. Models are pooled: once this life is over the actor is gone, also
/// when its model walks about as somebody else.
using ActorRef = engine::LifeRef<CActorObject>;
using EntityRef = engine::LifeRef<CEntity>;

}  // namespace Orvex
