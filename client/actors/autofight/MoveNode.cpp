/*
 * Walks an actor until it is within m_ErrorRange of Target on the ground. IsMoveToEnd first moves
 * Target to the selected actor, if there is one, and so has to run before Go, which heads for
 * whatever Target holds.
 */
#include "client/actors/autofight/MoveNode.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/world/SceneDataMgr.h"

namespace Orvex::AutoFightAI {

CActorObject* MoveNode::Actor() const {
    auto actors = CoreEntry::gActorMgr();
    return actors ? actors->GetActorByConfigID(m_ActorID) : nullptr;
}

bool MoveNode::IsMoveToEnd(CActorObject& actor) {
    if (const CActorObject* selected = actor.m_SelectTargetObject.Get()) Target = selected->GetPosition();
    // The range of 3 is squared: 2 off in x and 2 in z gives 8, within 9, so the actor has
    // arrived.
    return IMoveBase::XZDistanceSqr(actor.GetPosition(), Target) <= m_ErrorRange * m_ErrorRange;
}

bool MoveNode::Go(CActorObject& actor) const {
    return actor.MoveToPos(SceneDataMgr::Instance().StandingPlace(actor.GetPosition(), Target), true);
}

void MoveNode::DoStart() {
    if (m_GetTargetCall) Target = m_GetTargetCall();
    CActorObject* actor = Actor();
    if (actor && (IsMoveToEnd(*actor) || !Go(*actor))) actor->StopMove(false);
}

void MoveNode::DoStop() {
    if (CActorObject* actor = Actor()) actor->StopMove(false);
}

BehaviorState MoveNode::DoUpdate() {
    CActorObject* actor = Actor();
    // After an arrival this gives Stop until DoReset clears m_Ok.
    if (m_Ok || !actor) return BehaviorState::Stop;
    if (!actor->m_SelectTargetObject) actor->SetTarget(actor->AutoSelTarget(10));
    m_Ok = IsMoveToEnd(*actor);
    if (m_Ok) return BehaviorState::Success;
    // Asked before Go, which would start a new walk.
    if (!actor->AutoPathFind()) return BehaviorState::Failure;
    Go(*actor);
    return BehaviorState::Running;
}

}  // namespace Orvex::AutoFightAI
