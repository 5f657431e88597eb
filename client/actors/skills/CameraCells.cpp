/*
 * Moves the main camera along a curve for as long as the curve lasts, then gives it back. Init of
 * the zoom or shake cell decides whether to start, StartAfter borrows the camera once the delay is
 * over, and LateStep feeds it the curve's value each frame.
 */
#include "client/actors/skills/CameraCells.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/config/SkillDisplayData.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void CameraCell::StartAfter(float seconds) {
    CancelCalls("Start");
    CallLater("Start", seconds, [this] {
        // If the camera can't be taken, the cell stays idle and LateStep does nothing.
        m_isMoving = Take(m_cameraFollow);
        m_beginTime = engine::Now();
    });
}

void CameraCell::LateStep() {
    if (!m_isMoving) return;
    const auto time = static_cast<float>(engine::Now() - m_beginTime);
    if (time >= m_animationCurve.Length()) return Stop();
    Move(m_cameraFollow, m_animationCurve.At(time));
}

void CameraCell::Stop() {
    CancelCalls("Start");
    m_isMoving = false;
    // Runs on enabling as well, so a reused cell starts without a camera left from its last use.
    m_cameraFollow.GiveBack();
}

void CameraCell::Describe(engine::TypeBuilder<CameraCell>& type) { type.Field<&CameraCell::m_animationCurve>(); }

void CameraZoomCell::Init(const ISkillCellData& cellData, SkillBase& skillBase) {
    auto* zoom = dynamic_cast<const CameraZoomCellDesc*>(&cellData);
    const CActorObject* caster = skillBase.m_actor.Get();
    if (!zoom || !caster || skillBase.m_onlyShowSkillScope ||
        !(caster->IsLocalPlayer() || caster->m_ActorType == AT_BOSS))
        return;
    m_distance = zoom->distance;
    StartAfter(zoom->playTime);
}
void CameraZoomCell::Describe(engine::TypeBuilder<CameraZoomCell>& type) { type.Base<CameraCell>(); }

// Doesn't look at the caster: DamageCell::CalculateDamage has already limited its shakes to the
// local player and bosses.
void CameraShakeCell::Init(const ISkillCellData& cellData, SkillBase& skillBase) {
    auto* shake = dynamic_cast<const CameraShakeCellDesc*>(&cellData);
    if (shake && !skillBase.m_onlyShowSkillScope) StartAfter(shake->playTime);
}
void CameraShakeCell::Describe(engine::TypeBuilder<CameraShakeCell>& type) { type.Base<CameraCell>(); }

}  // namespace Orvex
