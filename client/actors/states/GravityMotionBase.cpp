#include "client/actors/states/GravityMotionBase.h"

#include "client/actors/entity/CActorObject.h"
#include "client/core/tools/BaseTool.h"

namespace Orvex {

void GravityMotionBase::Init() {
    CancelCalls();
    m_actor = Owner().Get<CActorObject>();
    m_isUseGravity = false;
    m_gravityMotionType = GMT_NONE;
    F_ACCE = m_speedUp = 0;
    nCount = 0;
}

void GravityMotionBase::DoBehit() {}
void GravityMotionBase::StartHitToSky(float, float) {}
void GravityMotionBase::SetOriginV(float, float) {}
void GravityMotionBase::DoOnGround() { nCount = 0; }
float GravityMotionBase::GetHeightToGround() const {
    engine::Vec3 position = GetNode().Position();
    return position.y - BaseTool::GetGroundPoint(position).y;
}
bool GravityMotionBase::IsStandInGround() { return GetHeightToGround() <= 0.011f; }
void GravityMotionBase::ExitBehitState() { CancelCalls("ExitBehitState"); }
void GravityMotionBase::BreakExitBehitState() { CancelCalls("ExitBehitState"); }
void GravityMotionBase::MoveDistanceEnd() { CancelCalls("MoveDistanceEnd"); }
void GravityMotionBase::AutoCancelStatic() { CancelCalls("AutoCancelStatic"); }
void GravityMotionBase::FrameStep() {}
void GravityMotionBase::LateStep() {}
void GravityMotionBase::OnDisabled() { m_isUseGravity = false; }

}  // namespace Orvex
