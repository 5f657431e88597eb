/*
 * Moves an actor along a straight line to a point fixed at the start, at constant speed. StartMove
 * sets the line and the clock, FrameStep follows them until the time is up, and StopMove breaks
 * off early.
 */
#include "client/actors/states/HitFlyMotionBase.h"

#include "client/actors/entity/CActorObject.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/World.h"

namespace Orvex {

using engine::Vec3;

namespace {

Vec3 OnTerrain(Vec3 place) { return {place.x, CommonTools::GetTerrainHeight(place), place.z}; }

}  // namespace

void HitFlyMotionBase::StartMove(float time, float distance, CActorObject* attacker) {
    mStartPos = GetNode().Position();
    Vec3 toAttacker = attacker ? engine::Normalized(attacker->GetPosition() - mStartPos) : Vec3(0);
    if (toAttacker == Vec3(0)) toAttacker = GetNode().Forward();  // thrown by itself
    mTargetPos = OnTerrain(BaseTool::GetLineReachablePos(mStartPos, mStartPos - toAttacker * distance));
    mDuration = time;
    // Units a second: 4 units in 0.5 seconds give 8. With no time the first FrameStep goes
    // straight to the target.
    mDeltaPos = time > 0 ? (mTargetPos - mStartPos) / time : Vec3(0);
    mStartTime = engine::Now();
    mIsStopMove = false;
}

void HitFlyMotionBase::StopMove() {
    const auto time = static_cast<float>(engine::Now() - mStartTime) + engine::World::Current().time.delta;
    if (!std::exchange(mIsStopMove, true) && time >= mDuration) GetNode().SetPosition(mTargetPos);
}

void HitFlyMotionBase::FrameStep() {
    if (mIsStopMove) return;
    auto time = static_cast<float>(engine::Now() - mStartTime);
    mIsStopMove = time >= mDuration;
    // The height is taken anew each frame, as the straight line may cut through a rise.
    GetNode().SetPosition(mIsStopMove ? mTargetPos : OnTerrain(mStartPos + mDeltaPos * time));
}

}  // namespace Orvex
