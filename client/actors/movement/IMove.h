#pragma once

#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace engine {
class NavMeshAgent;
}

namespace Orvex {

/// Moves an actor by the engine's navigation agent. The actor uses it in place of its mover while it has to walk by
/// itself (`m_bAutoMove`).
class IMove : public engine::Component {
public:
    using Vec3 = engine::Vec3;

    virtual void Init() {}
    virtual bool CanArrived(Vec3) { return false; }
    virtual void SetAgentEnable(bool bAgent);
    virtual void SetMoveSpeed(float) {}
    virtual void MovePos(Vec3) {}
    virtual void MoveDir(Vec3) {}
    virtual void Stop(bool /*isSendEvent*/) {}
    virtual bool IsMoveDir() { return false; }
    virtual void LookAtDir() {}
    virtual void SetSpeed(float) {}
    virtual float GetSpeed() { return 0; }
    virtual void RotateToDir(Vec3) {}
    engine::NavMeshAgent* GetNavMeshAgent() const;
    void SetPaused(bool bPaused) { m_bPaused = bPaused; }

protected:
    Vec3 m_curTouchDir{0};
    engine::Ref<engine::NavMeshAgent> m_agent;
    bool m_bPaused = false;
};

}  // namespace Orvex
