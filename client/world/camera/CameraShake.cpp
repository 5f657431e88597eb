/*
 * Moves the camera up and down along a curve loaded from a template, for as long as the curve
 * lasts. Where a camera mode exists, the shake goes through BorrowedCamera on top of the mode's
 * placement. Otherwise LateStep shifts the node itself and keeps track of its own offset.
 */
#include "client/world/camera/CameraShake.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"

namespace Orvex {

void CameraShake::OnCreated() {
    auto original = CoreEntry::gResLoader()->LoadResource("Scene/Camera/CameraShakeCurve");
    auto* curve = original ? original->Root().Get<CameraShakeCurve>() : nullptr;
    if (curve) m_AnimationCurve = curve->m_AnimationCurve;
}

void CameraShake::ShakeStart() {
    if (m_AnimationCurve.Keys().empty()) return;
    m_CameraFollow.Take(Owner().Get<ICameraBase>());
    m_Shaking = true;
    m_BeginTime = engine::Now();
    // Drops the end of a shake still running, which would cut the new one short.
    CancelCalls("ShakeEnd");
    CallLater("ShakeEnd", m_AnimationCurve.Length(), [this] { ShakeEnd(); });
}

void CameraShake::LateStep() {
    if (!m_Shaking) return;
    float up = m_AnimationCurve.At(static_cast<float>(engine::Now() - m_BeginTime)) * Scale;
    if (Owner().Get<ICameraBase>()) return m_CameraFollow.Shake(up);
    engine::Node& node = GetNode();
    engine::Vec3 place = node.Position();
    // Nobody has moved the camera since, so it still holds the last offset: at 10.5 with an offset
    // of 0.5 it goes back to 10 before the new one is added. Otherwise offsets would pile up.
    if (place == m_placed) place.y -= m_offset;
    m_placed = place + engine::upAxis * up;
    m_offset = up;
    node.SetPosition(m_placed);
}

void CameraShake::ShakeEnd() {
    m_CameraFollow.GiveBack();
    m_Shaking = false;
    // A camera that was placed elsewhere in the meantime keeps its new position.
    if (m_offset != 0 && GetNode().Position() == m_placed) GetNode().SetPosition(m_placed - engine::upAxis * m_offset);
    m_offset = 0;
}

void CameraShake::Describe(engine::TypeBuilder<CameraShake>& type) {
    type.Field<&CameraShake::Scale>().Method<&CameraShake::ShakeStart>().Method<&CameraShake::ShakeEnd>();
}

void CameraShakeCurve::Describe(engine::TypeBuilder<CameraShakeCurve>& type) {
    type.Field<&CameraShakeCurve::m_AnimationCurve>();
}

}  // namespace Orvex
