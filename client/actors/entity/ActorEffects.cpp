#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AnimationCurveBase.h"
#include "client/actors/states/GravityMotionBase.h"
#include "client/actors/states/HitFlyMotionBase.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void CActorObject::SetBrightenShader() {}
void CActorObject::CancelBrightenShader() {}
void CActorObject::SetBrightenColor() {}
void CActorObject::CancleBrightenColor() {}
bool CActorObject::ChangeShader(const std::string&) { return false; }
bool CActorObject::AddShader(const std::string&) { return false; }
bool CActorObject::RemoveShader(const std::string&) { return false; }
void CActorObject::RemoveShader() { CancelCalls("RemoveShader"); }

void CActorObject::UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack) {
    if (m_animationCurveBase)
        m_animationCurveBase->MoveToPos(strClipName, GetPosition() - GetNode().Forward() * hitBackDistance, bHitBack);
}
int CActorObject::UseCurveData2(const std::string& strClipName, float hitBackDistance, const CurveMoveParam* param) {
    return UseCurveData3(strClipName, GetPosition() - GetNode().Forward() * hitBackDistance, param);
}
int CActorObject::UseCurveData3(const std::string& strClipName, Vec3 dstPos, const CurveMoveParam* param) {
    if (!m_canCurveMove || !m_animationCurveBase) return -1;
    m_animationCurveBase->StartMove(strClipName, dstPos, param, ++m_useCurveMoveUUID);
    return m_useCurveMoveUUID;
}
void CActorObject::UseCurveData(const std::string& strClipName, Vec3 dstPos) {
    if (m_animationCurveBase) m_animationCurveBase->MoveToPos(strClipName, dstPos, false);
}
void CActorObject::ExitAnimationCurveMove(int uuid) {
    if (m_animationCurveBase) m_animationCurveBase->SetExit(uuid);
}
void CActorObject::ExitAnimationCurveMove() {
    if (m_animationCurveBase) m_animationCurveBase->SetExit();
}
float CActorObject::GetAnimationCurveLength(const std::string&) const { return 0; }
void CActorObject::CanotCurveMove() {
    ExitAnimationCurveMove(m_useCurveMoveUUID);
    m_canCurveMove = false;
}

void CActorObject::DobehitedFly(float time, float distance, CActorObject* attacker) {
    if (!mHitFlyCurveBase) mHitFlyCurveBase = Owner().GetOrAdd<HitFlyMotionBase>();
    mHitFlyCurveBase->StartMove(time, distance, attacker);
}
void CActorObject::FallDown() {
    if (m_gravityMotionBase) m_gravityMotionBase->StartHitToSky(0.1f, 270);
}
float CActorObject::GetBehaviorDeltaTime() { return engine::World::Current().time.delta; }

void CActorObject::DescribeEffects(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
