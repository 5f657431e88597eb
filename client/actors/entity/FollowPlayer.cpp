/*
 * Keeps a companion model near its master, frame by frame. A look at the distance every
 * UpdatePeriod decides whether to jump to the master or to start following. While isFollowed is
 * set, each frame brings a step until the master is close, and between walks the idle clip gives
 * way now and then to the leisure clip. The first frame with a master does the set-up, which finds
 * the clip player and resets the timers; being disabled clears it, so a later activation sets up
 * afresh.
 */
#include "client/actors/entity/FollowPlayer.h"

#include "client/actors/entity/CActorObject.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/CommonTools.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/math/Random.h"

namespace Orvex {

void FollowPlayer::FrameStep() {
    if (!Master) return;
    if (!m_hasBegun) Begin();
    float seconds = engine::World::Current().time.delta;
    Rest(seconds);
    Follow(seconds);
    double now = engine::Now();
    if (now - lastUpdateTime <= UpdatePeriod) return;
    LookAfterMaster();
    lastUpdateTime = now;
}

void FollowPlayer::Begin() {
    constexpr float behind = 3;
    m_hasBegun = true;
    // The value is static, so companions after the first find it filled; 0 counts as not read yet.
    if (ActionSwitchTime == 0) ActionSwitchTime = ConfigDataMgr::Instance().Consts().GetValue<int>("standbyCd", "val1");
    lastUpdateTime = engine::Now();
    interval = 0;
    bleisurePlaying = false;
    MoveTo(Master->GetPosition() - behind * Master->GetNode().Forward());
    Tell(GE_MAGICKEY_INFO_CREATE);
    auto clips = Owner().GetInTree<engine::ClipPlayer>(true);
    mAnimator = clips.empty() ? nullptr : clips.front();
    PlayIdle();
    // Following is switched on at once: on level ground 3 units behind is 9 squared, beyond the
    // 7.5 where it stops.
    DelayFollow();
}

void FollowPlayer::DelayFollow() {
    CancelCalls("DelayFollow");
    isFollowed = true;
    Play(run);
}

void FollowPlayer::PlayIdle() { Play(idle); }

void FollowPlayer::Play(const std::string& clip) {
    if (mAnimator && !clip.empty()) mAnimator->Play(clip);
}

void FollowPlayer::Rest(float seconds) {
    interval -= seconds;
    // Follow refills interval on each frame of a walk, so a full pause passes after a stop before
    // the leisure clip.
    if (interval <= 0 && !isFollowed) {
        interval = static_cast<float>(ActionSwitchTime);
        if (!leisure.empty()) {
            Play(leisure);
            bleisurePlaying = true;
        }
    }
    if (bleisurePlaying && !isFollowed && mAnimator && !mAnimator->IsPlaying()) {
        bleisurePlaying = false;
        PlayIdle();
    }
}

void FollowPlayer::Follow(float seconds) {
    if (!isFollowed) return;
    interval = static_cast<float>(ActionSwitchTime);
    Vec3 way = Master->GetPosition() - GetNode().Position();
    // Stopping at 7.5 but starting only at 8 keeps it from flickering between run and idle at the
    // edge.
    if (glm::dot(way, way) <= MinSquareDistance) {
        PlayIdle();
        isFollowed = false;
    }
    way = engine::Normalized(way);
    way.y = 0;
    MoveTo(GetNode().Position() + way * seconds * speed);
    // A zero vector gives no direction to face, so the old one is kept.
    if (way != Vec3(0)) GetNode().SetForward(way);
}

void FollowPlayer::LookAfterMaster() {
    constexpr float shortestDelay = 0.1f;
    Vec3 way = Master->GetPosition() - GetNode().Position();
    float square = glm::dot(way, way);
    if (square >= ViewSquareDistance) {
        MoveTo(Master->GetPosition());
    } else if (square >= MaxSquareDistance && !isFollowed) {
        // Without the delay it follows at once, but the run clip is not started. With it, a start
        // already pending is left alone, so that looks 0.1 s apart do not queue a second one.
        if (!bCanFollowed)
            isFollowed = true;
        else if (!IsPending("DelayFollow"))
            CallLater("DelayFollow", engine::RandomFloat(shortestDelay, DelayTimeRange), [this] { DelayFollow(); });
    }
}

void FollowPlayer::MoveTo(Vec3 place) {
    place.y = CommonTools::GetTerrainHeight(GetNode().Position()) + fTerrainHight;
    GetNode().SetPosition(place);
}

void FollowPlayer::Tell(GameEvent ge) const {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = Master.Get();
    Raise(ge, parameter);
}

void FollowPlayer::OnDisabled() {
    CancelCalls("DelayFollow");
    isFollowed = false;
    // The flag is cleared in the same step, so the event goes out once for each Begin.
    if (std::exchange(m_hasBegun, false) && Master) Tell(GE_MAGICKEY_INFO_DESTORY);
}

void FollowPlayer::Describe(engine::TypeBuilder<FollowPlayer>& type) {
    type.Field<&FollowPlayer::MaxSquareDistance>()
        .Field<&FollowPlayer::MinSquareDistance>()
        .Field<&FollowPlayer::ViewSquareDistance>()
        .Field<&FollowPlayer::DelayTimeRange>()
        .Field<&FollowPlayer::UpdatePeriod>()
        .Field<&FollowPlayer::fTerrainHight>()
        .Field<&FollowPlayer::bCanFollowed>()
        .Field<&FollowPlayer::speed>()
        .Field<&FollowPlayer::idle>()
        .Field<&FollowPlayer::leisure>()
        .Field<&FollowPlayer::run>()
        .Property<&FollowPlayer::Master>();
}

}  // namespace Orvex
