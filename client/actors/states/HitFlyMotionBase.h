#pragma once

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Slides an actor over the ground, straight away from an attacker.
class HitFlyMotionBase final : public engine::Component {
public:
    /// Seconds and units. Without another one as the attacker the actor moves backwards.
    void StartMove(float time, float distance, CActorObject* attacker);
    /// Where it is. With its last frame it arrives.
    void StopMove();

    void FrameStep() override;
    void OnDisabled() override { mIsStopMove = true; }

private:
    float mDuration = 0;
    double mStartTime = 0;
    engine::Vec3 mStartPos{0}, mTargetPos{0}, mDeltaPos{0};
    bool mIsStopMove = true;
};

}  // namespace Orvex
