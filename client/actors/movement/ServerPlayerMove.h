#pragma once

#include "client/actors/movement/GroundWalk.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/movement/IMoveHandler.h"
#include "client/actors/movement/MoveData.h"

namespace Orvex {

/// Moves whom the server moves: other players, monsters, NPCs and pets. Goes a little faster than the actor, to catch
/// up with the server.
class ServerPlayerMove final : public IMoveBase, public IMoveHandler {
public:
    void DoInit(CActorObject& actor) override;
    void OnSynchronize(const ServerMoveData& packet, MoveStatus state);

    void OnMoveTo(Vec2 from, Vec2 to) override;
    void OnChangeDir(float dir) override;
    void OnMoveStop(Vec2 stopPos, float stopDir) override;
    void OnMonsterMoveTo(Vec2 to) override;

    void OnDisabled() override;

protected:
    void UpdateImpl(float deltaTime) override;

private:
    Vec2 GroundPlace() const;
    float WalkSpeed() const { return GetSpeed() * 1.1f; }

    GroundWalk m_walk;
    float yaw = 0;            // to take at the stop, in radians
    float m_waited = 0;       // seconds at the destination
    int64_t m_handledID = 0;  // server id under which it gets its moves; 0: none
};

}  // namespace Orvex
