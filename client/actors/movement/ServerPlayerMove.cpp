/*
 * Lets an actor follow the moves that the server reports for it. DoInit registers the mover with
 * the message hub under the actor's server ID, and the hub's calls end up in OnSynchronize, which
 * starts a walk to the reported point. UpdateImpl then does the steps in each frame and decides on
 * arrival whether to stop or wait for more.
 */
#include "client/actors/movement/ServerPlayerMove.h"

#include <utility>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "engine/core/Node.h"

namespace Orvex {

namespace {

constexpr float linkPeriod = 0.1f;  // seconds that a message may wait until it is read

}  // namespace

void ServerPlayerMove::DoInit(CActorObject& actor) {
    IMoveBase::DoInit(actor);
    MoveMsgHub& hub = MoveMsgHub::Instance();
    // An actor may be set up again under another ID: the old entry goes and the new ID is stored
    // in one step.
    hub.RemoveHandler(std::exchange(m_handledID, actor.serverID), *this);
    hub.AddMoveHandler(m_handledID, *this, *this);
}

void ServerPlayerMove::OnDisabled() {
    IMoveBase::OnDisabled();
    MoveMsgHub::Instance().RemoveHandler(m_handledID, *this);
}

engine::Vec2 ServerPlayerMove::GroundPlace() const {
    const Vec3 place = GetNode().Position();
    return {place.x, place.z};
}

void ServerPlayerMove::OnSynchronize(const ServerMoveData& packet, MoveStatus state) {
    m_walk.Begin(GetNode(), packet.Destination, WalkSpeed());
    yaw = packet.yaw;
    m_waited = 0;
    // Comes after the walk data, because a listener may start another walk here, which these
    // values must not overwrite. For the same reason the status is checked again below.
    SetStatus(state);
    if (status == MoveStatus::Running) FaceTo(m_walk.destination);
}

void ServerPlayerMove::OnMoveTo(Vec2 from, Vec2 to) {
    ServerMoveData packet;
    packet.StartPosition = from;
    packet.Destination = to;
    OnSynchronize(packet, MoveStatus::Running);
}

void ServerPlayerMove::OnChangeDir(float dir) {
    Vec3 euler = GetNode().Euler();
    // Only the heading changes: half of pi becomes 90 degrees.
    euler.y = dir * engine::degreesPerRadian;
    GetNode().SetEuler(euler);
}

void ServerPlayerMove::OnMoveStop(Vec2 stopPos, float stopDir) {
    ServerMoveData packet;
    packet.StartPosition = GroundPlace();
    packet.Destination = stopPos;
    packet.yaw = stopDir;
    // The actor still walks to the stop point and takes the reported heading only there.
    OnSynchronize(packet, MoveStatus::PrepareStop);
}

void ServerPlayerMove::OnMonsterMoveTo(Vec2 to) {
    if (!actorObj || !actorObj->IsDeath()) OnMoveTo(GroundPlace(), to);
}

void ServerPlayerMove::UpdateImpl(float deltaTime) {
    if (!actorObj || actorObj->IsDeath()) return;
    const ACTOR_STATE state = actorObj->curActorState();
    if (state != AS_RUN && state != AS_RUN_ATTACK) {
        actorObj->RequestChangeState(AS_RUN);
        // Who heard of it may have stopped or removed the actor.
        if (!actorObj || status == MoveStatus::Stopped) return;
    }
    FaceTo(m_walk.destination);
    if (!m_walk.Step(GetNode(), WalkSpeed(), deltaTime)) return;
    // A stop order ends with its heading. A running player waits 0.3 seconds at the point, so that
    // it doesn't stand between two reports: with frames of 0.04 seconds it stops in the eighth.
    // Other actors stop at once. The next message sets the wait back to zero.
    if (status == MoveStatus::PrepareStop)
        OnChangeDir(yaw);
    else if (actorObj->IsPlayer() && (m_waited += deltaTime) < SyncPeriod + linkPeriod)
        return;  // it was too fast: the next part of the way is still to be told
    Stop();
}

}  // namespace Orvex
