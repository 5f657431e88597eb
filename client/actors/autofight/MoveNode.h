#pragma once

#include "client/actors/autofight/ActionNodes.h"
#include "engine/core/Delegate.h"
#include "engine/math/Math.h"

namespace Orvex {

class CActorObject;

namespace AutoFightAI {

/// Walks an actor to its selected target or, without one, to a place. Fails when the walk ends elsewhere.
class MoveNode final : public BaseActionNode {
public:
    using Vec3 = engine::Vec3;
    using GetMoveTargetDelegate = engine::Delegate<Vec3()>;

    /// The actor by its configuration id, 0: the local player. The place is asked for at each start, when there is
    /// somebody to ask.
    MoveNode(Vec3 target, int actorID, GetMoveTargetDelegate getTarget)
        : Target(target), m_GetTargetCall(std::move(getTarget)), m_ActorID(actorID) {}

    void DoReset() override { m_Ok = false; }
    BehaviorState DoUpdate() override;

    Vec3 Target;

protected:
    void DoStart() override;
    void DoStop() override;

private:
    CActorObject* Actor() const;
    bool IsMoveToEnd(CActorObject& actor);
    bool Go(CActorObject& actor) const;

    GetMoveTargetDelegate m_GetTargetCall;
    int m_ActorID;
    float m_ErrorRange = 3;
    bool m_Ok = false;  // arrived
};

}  // namespace AutoFightAI
}  // namespace Orvex
