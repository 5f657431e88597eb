#pragma once

#include "client/actors/movement/LocalPlayerMove.h"

namespace Orvex {

/// Moves the local player, by paths and by the joystick, and reports its moves to the server. In the arena it moves the
/// opponent too, whose moves nobody reports.
class MainPlayerMove final : public CornerMove {
public:
    void DoInit(CActorObject& actor) override;
    bool MovePosition(Vec3 destination) override;
    /// The joystick's direction, each frame: goes on ahead until a wall comes, or slides along it.
    void MoveDirection(Vec3 direction) override;
    /// It goes where the joystick points, or pointed last.
    bool IsSteered() const { return moveDirection != Vec3(0); }
    void Stop() override;
    /// Tells the server where the player stands.
    void ReportPlace();
    std::vector<Vec3> GetRestPath() const override;
    /// The role's.
    float GetSpeed() const override;

    /// In every state.
    void FaceTo(engine::SceneObject& target) override;
    using CornerMove::FaceTo;
    void SendDirection2Server(engine::Quat rotation) override;
    /// Nothing: the server doesn't move the local player this way.
    void SetServerPosition(Vec2) override {}

    /// Unless a move was reported less than a period ago.
    void SyncMoveToServer(Vec3 srcPos, Vec3 destPos);
    void SendMoveTo(Vec3 srcPos, Vec3 destPos);

protected:
    void UpdateImpl(float deltaTime) override;
    void OnCorner() override;

private:
    void Advance(float deltaTime);
    /// How far the direction leads until the next look.
    Vec3 LookAhead();
    /// The joystick's next direction counts as a new one.
    void ForgetDirection();
    /// The server would take any other actor's moves for the player's.
    bool IsReported() const;

    double lastSendMoveTime = 0;
    Vec3 moveDirection{0};  // the joystick's; (0, 0, 0) on a path and after a stop
    bool m_isLed = false;   // the joystick has been heard since the last frame
    // Parts of the speed: now, and what it goes over to.
    float m_pace = 1, m_nextPace = 1;
};

}  // namespace Orvex
