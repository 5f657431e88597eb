#pragma once

#include "client/actors/movement/IMove.h"
#include "client/core/GameEvent.h"

namespace engine {
class CharacterController;
}

namespace Orvex {

/// Walks a player with a character controller. For objects of a scene: no code adds it.
class PlayerMove : public IMove {
public:
    /// One may walk in the main city, and in a fight once it has begun.
    static bool IsWalkingTime();

    void MovePos(Vec3 dstPos) override;
    void MoveDir(Vec3 dir) override;
    /// For one frame.
    void MoveToDir(Vec3 dir);
    void RotateToDir(Vec3 dir) override;
    void Stop(bool isSendEvent) override;
    bool IsMoveDir() override { return m_curTouchDir != Vec3(0); }
    void LookAtDir() override;
    void SetSpeed(float speed) override;
    float GetSpeed() override { return m_speed; }

    void OnCreated() override;
    void OnStart() override { m_isStarted = true; }
    void FrameStep() override;

protected:
    float m_speed = 6;
    Vec3 m_dstPos{0};  // (0, 0, 0): none

private:
    void ShowMarker();

    /// On the ground below the player.
    inline static engine::Ref<engine::SceneObject> fx_renwuzhixiang;
    engine::Ref<engine::CharacterController> m_ch;
    Vec3 m_dstDir{0};
    bool m_isStarted = false;
};

/// Walks a player or an NPC with the navigation agent, which goes on to its destination by itself.
class PlayerAutoMove final : public PlayerMove {
public:
    void Init() override;
    void MovePos(Vec3 pos) override;
    void SetMoveSpeed(float fSpeed) override;
    void Stop(bool /*isSendEvent*/) override {}
    void SetSpeed(float) override {}

    void OnCreated() override { Init(); }
    void FrameStep() override {}
};

}  // namespace Orvex
