/*
 * Slides the main camera along its own line of sight: farther from the target as that climbs,
 * nearer as it descends. The activating event has ResetCarmeraFollow measure the present distance,
 * which becomes the lower bound; from then on FrameStep calls UpdateCamera while the target moves.
 * Deactivating just stops these steps and doesn't put the camera back.
 */
#include "client/world/camera/CameraHeight.h"

#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/world/camera/CameraFollow.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr GameEvent heardEvents[] = {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE,
                                     GE_PLAYER_MOVE_BEGIN, GE_PLAYER_MOVE_STOP, GE_PLAYER_MOVE_END};

}  // namespace

void CameraHeight::OnCreated() {
    for (GameEvent event : heardEvents)
        CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&CameraHeight::OnEvent>(this), true);
}

void CameraHeight::OnDestroyed() {
    auto events = CoreEntry::gEventMgr();
    if (!events) return;
    for (GameEvent event : heardEvents) events->RemoveListener(event, EventFunction::Of<&CameraHeight::OnEvent>(this));
}

void CameraHeight::OnEvent(GameEvent ge, EventParameter*) {
    // Measures on the way from off to on. A repeated activation keeps the range, which would
    // otherwise start from the distance reached by then. With nobody to follow, the mode stays
    // off.
    if (ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE)
        m_bActive = m_bActive || ResetCarmeraFollow();
    else if (ge == GE_CAMERA_EVENT_HEIGHT_DISABLE)
        m_bActive = false;
    else
        m_bMove = ge == GE_PLAYER_MOVE_BEGIN;
}

bool CameraHeight::ResetCarmeraFollow() {
    auto* object = engine::World::Current().FindWithTag("MainCamera");
    auto* follow = object ? object->Get<CameraFollow>() : nullptr;
    if (!follow || !follow->m_target) return false;
    m_transform = object->GetNode();
    m_target = follow->m_target;
    m_LastPos = m_target->Position();
    // At a distance of 12 and an m_OffsetLen of 15, the camera ranges from 12 to 27.
    m_MinLen = m_fHeight = glm::distance(m_transform->Position(), m_LastPos);
    m_MaxLen = m_MinLen + m_OffsetLen;
    return true;
}

void CameraHeight::FrameStep() {
    if (!m_bActive || !m_target) return;
    // Notices a target that is moved without a GE_PLAYER_MOVE_BEGIN.
    if (glm::distance(m_target->Position(), m_LastPos) > 0.1f) m_bMove = true;
    if (m_bMove) UpdateCamera();
}

engine::Node* CameraHeight::UpdateCamera() {
    engine::Node* camera = m_transform.Get();
    if (!camera || !m_target) return camera;
    engine::Vec3 target = m_target->Position();
    float climbed = target.y - m_LastPos.y;
    if (climbed == 0) return camera;
    // The step depends on the direction, not on the height climbed: at an m_Speed of 0.4, a call
    // adds or takes 0.04.
    m_fHeight = std::clamp(m_fHeight + (climbed > 0 ? 0.1f : -0.1f) * m_Speed, m_MinLen, m_MaxLen);
    camera->SetPosition(target - camera->Forward() * m_fHeight);
    m_LastPos = target;
    return camera;
}

void CameraHeight::Describe(engine::TypeBuilder<CameraHeight>& type) {
    type.Field<&CameraHeight::m_OffsetLen>()
        .Field<&CameraHeight::m_Speed>()
        .Method<&CameraHeight::ResetCarmeraFollow>()
        .Method<&CameraHeight::UpdateCamera>();
}

}  // namespace Orvex
