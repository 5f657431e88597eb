#pragma once

#include <vector>

#include "client/actors/movement/IMove.h"
#include "client/core/GameEvent.h"

namespace Orvex {

class CActorObject;

/// Walks a monster with the navigation agent. For objects of a scene, like the next one: no code adds them.
class MonsterMove final : public IMove {
public:
    void Init() override;
    bool CanArrived(Vec3 pos) override;
    void MovePos(Vec3 pos) override;
    void Stop(bool isSendEvent) override;
    void SetSpeed(float speed) override;
    float GetSpeed() override;

    void OnCreated() override;
    void FrameStep() override;

private:
    void End();

    engine::Ref<CActorObject> m_ActorBase;
    bool m_isRuning = false;
    float fRemainPath = 0;  // of the way, at the last frame
    Vec3 m_dstPos{0};
};

/// Takes only the way from the agent and walks it by itself, at 2 units a second.
class MonsterMoveEx final : public IMove {
public:
    void MovePos(Vec3 pos) override;
    void Stop(bool isSendEvent) override;

    void OnCreated() override;
    void FrameStep() override;

private:
    bool m_isRuning = false;
    double m_startTime = 0;        // of the leg
    std::vector<Vec3> m_listPath;  // from the start of the leg on
};

}  // namespace Orvex
