#pragma once

#include "client/actors/entity/CActorObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

/// Lets the actor walk by such a mover. Its body may have one from an earlier life; those of other kinds go.
template <class Mover>
void UseMover(CActorObject& actor) {
    for (IMoveBase* other : actor.Owner().GetAll<IMoveBase>())
        if (!dynamic_cast<Mover*>(other)) engine::DestroyNow(*other);
    Mover& mover = actor.Owner().GetOrAdd<Mover>();
    mover.DoInit(actor);
    actor.m_move = mover;
}

}  // namespace Orvex
