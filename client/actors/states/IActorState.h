#pragma once

#include "client/actors/ActorRef.h"
#include "client/actors/states/StateParameter.h"
#include "engine/core/Component.h"

namespace Orvex {

/// One thing that an actor can be doing. Its state components stay on the model and are entered and left many times; a
/// model that goes back to its pool leaves its state without OnExit. Each class names its `Number`, by which
/// `actor.State<AttackState>()` finds it.
class IActorState : public engine::Component {
public:
    /// The request that leads here is in CurParam.
    virtual void OnEnter(CActorObject&) {}
    /// Each frame while the state is current.
    virtual void FrameUpdate() {}
    /// With the request that replaces the state.
    virtual void OnExit(const StateParameter&) {}
    /// Whether the actor may move without leaving the state. OnMove comes before such a move.
    virtual bool CanMove() { return false; }
    virtual void OnMove() {}
    /// False keeps the actor's own model hidden when it leaves stealth.
    virtual bool CanShowSelf() { return true; }
    virtual bool CanChangeState(const StateParameter&) { return true; }

    void Reset() { m_isNonControl = m_isEndure = false; }
    bool IsNonControl() const { return m_isNonControl; }
    bool IsEndure() const { return m_isEndure; }
    bool IsDeathEnd() const { return m_isDeathEnd; }

    ACTOR_STATE m_state = AS_NONE;
    StateParameter CurParam;             // its state is AS_NONE until the state was requested
    bool m_isNonControl = false;         // out of the player's control
    bool m_isNonControlProtect = false;  // knocked down: no further hit counts
    bool m_isEndure = false;             // in a part of a skill that nothing interrupts
    bool m_isDeathEnd = true;            // false while a death is played out

    static void Describe(engine::TypeBuilder<IActorState>& type);

protected:
    /// Both are set by what every OnEnter begins with.
    void Stamp(ACTOR_STATE state, CActorObject& actor);
    ActorRef m_actor;
};

/// The actor's state of that number: the one that its object has, or a new one. Null for AS_NONE.
IActorState* GetOrAddState(engine::SceneObject& object, ACTOR_STATE state);

}  // namespace Orvex
