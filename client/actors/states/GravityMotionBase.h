#pragma once

#include <string>

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"
#include "engine/math/Math.h"

namespace Orvex {

enum GravityMotionType : int { GMT_NONE, GMT_UP, GMT_DOWN, GMT_PUSH };

/// Throws an actor into the air and lets it fall, with the clips of being launched, falling and landing.
class GravityMotionBase final : public engine::Component {
public:
    /// At the start of each of the actor's lives.
    void Init();
    /// The actor is in the air.
    bool isUseGravityState() const { return m_isUseGravity; }
    /// A hit in the air.
    void DoBehit();
    /// Units a second, and degrees above the ground: 270 falls.
    void StartHitToSky(float value, float angle);
    void SetOriginV(float value, float angle);
    void DoOnGround();
    bool IsStandInGround();
    float GetHeightToGround() const;
    void ExitBehitState();
    /// Forgets the end of a landing that is under way.
    void BreakExitBehitState();
    void MoveDistanceEnd();
    void AutoCancelStatic();

    void FrameStep() override;
    void LateStep() override;
    void OnDisabled() override;

private:
    /// In place of all that is played.
    void Play(const char* clip);
    void Fall(float speed);
    /// Down along the clip's curve, without gravity.
    void FallWithCurve(const std::string& clip);
    void ExitLater(const std::string& clip);
    /// Without ground below: where the actor was launched.
    float GroundHeight() const;

    static constexpr float G_ACCE = 8;
    float F_ACCE = 0;  // against gravity
    bool m_isUseGravity = false;
    GravityMotionType m_gravityMotionType = GMT_NONE;
    float m_speedUp = 0;  // at the last launch
    double m_startMotionTime = 0;
    engine::Vec3 m_startPos{0}, m_startToSkyPos{0};
    int nCount = 0;  // hits since the actor stood on the ground
    ActorRef m_actor;
};

}  // namespace Orvex
