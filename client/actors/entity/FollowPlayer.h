#pragma once

#include <string>

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"

namespace engine {
class ClipPlayer;
}

namespace Orvex {

enum GameEvent : int;

/// Lets a small companion trail its master, straight over the ground.
class FollowPlayer final : public engine::Component {
public:
    // All distances are squares.
    float MaxSquareDistance = 8;     // from here on it follows
    float MinSquareDistance = 7.5f;  // here it stops
    float ViewSquareDistance = 100;  // from here on it jumps to its master
    float DelayTimeRange = 0.5f;     // it starts at the latest after so many seconds
    float UpdatePeriod = 0.1f;       // seconds between two looks at the distance
    float fTerrainHight = 0;         // over the ground
    bool bCanFollowed = true;        // it starts with a delay, running
    float speed = 6;                 // units a second
    std::string idle = "stand", leisure = "idle", run = "run";

    /// For one use of the model; without one nothing happens.
    ActorRef Master;

    void DelayFollow();
    void PlayIdle();

    void FrameStep() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<FollowPlayer>& type);

private:
    using Vec3 = engine::Vec3;

    void Begin();
    void Rest(float seconds);
    void Follow(float seconds);
    void LookAfterMaster();
    void Tell(GameEvent ge) const;
    void Play(const std::string& clip);
    /// There, at its height over the ground below its present place.
    void MoveTo(Vec3 place);

    /// Seconds of waiting between two leisure animations.
    inline static engine::WorldValue<int> ActionSwitchTime = 0;

    engine::Ref<engine::ClipPlayer> mAnimator;
    bool m_hasBegun = false;  // since it was activated
    double lastUpdateTime = 0;
    bool isFollowed = false;
    float interval = 0;  // seconds until the next leisure animation
    bool bleisurePlaying = false;
};

}  // namespace Orvex
