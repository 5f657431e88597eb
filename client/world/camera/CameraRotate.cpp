/*
 * Circles the camera around the object tagged "boss". LateStep first looks for that object, then
 * has UpdateMainCameraTransform place the camera in each further frame. The same call advances the
 * sequence: it closes in until m_distance is below m_dstDistance, then turns past
 * AccmulatedRotation, then calls CameraBossProcess::RotateToFocus. While the height mode is
 * active, placing and progress both pause.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/widgets/UIFPS.h"
#include "client/world/camera/BossCameras.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CameraRotate::OnCreated() {
    for (GameEvent event : {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE})
        CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&CameraRotate::OnEvent>(this), true);
}

void CameraRotate::OnDestroyed() {
    auto events = CoreEntry::gEventMgr();
    if (!events) return;
    for (GameEvent event : {GE_CAMERA_EVENT_HEIGHT_ACTIVE, GE_CAMERA_EVENT_HEIGHT_DISABLE})
        events->RemoveListener(event, EventFunction::Of<&CameraRotate::OnEvent>(this));
}

void CameraRotate::OnEvent(GameEvent ge, EventParameter*) { m_bActive = ge == GE_CAMERA_EVENT_HEIGHT_ACTIVE; }

void CameraRotate::OnStart() {
    Owner().GetOrAdd<UIFPS>();
    m_rotationAngle = m_InitRotaionAngle;
    m_distance = m_initDistance;
}

void CameraRotate::LateStep() {
    if (!MainPlayer()) return;
    if (m_target) {
        // The height mode places the camera itself, and the two would overwrite each other.
        if (!m_bActive) UpdateMainCameraTransform();
    } else if (auto* boss = engine::World::Current().FindWithTag("boss")) {
        m_target = boss->GetNode();
    }
}

engine::Node& CameraRotate::UpdateMainCameraTransform() {
    engine::Node& node = GetNode();
    if (!m_target) return node;
    engine::Vec3 boss = m_target->Position();
    engine::Vec3 place = boss + engine::FromEuler({0, m_rotationAngle, 0}) * engine::forwardAxis * m_distance;
    // The height follows the distance, so the camera sinks as it closes in: with a HEIGHTSLOPE of
    // 11 and an m_height of 10, it is 10 above the boss at a distance of 11.
    place.y = boss.y + m_distance / HEIGHTSLOPE * m_height;
    node.SetPosition(place);
    node.LookAt(boss);
    // Steps are counted in frames, not seconds, and go one past the limit: with an m_dstDistance
    // of 5, the distance ends at 4. The new values show in the next frame.
    if (m_distance >= m_dstDistance)
        m_distance -= 1;
    else if (m_rotationAngle <= m_InitRotaionAngle + AccmulatedRotation)
        m_rotationAngle += 1;
    else
        CameraBossProcess::RotateToFocus();
    return node;
}

void CameraRotate::Describe(engine::TypeBuilder<CameraRotate>& type) {
    type.Field<&CameraRotate::m_height>()
        .Field<&CameraRotate::HEIGHTSLOPE>()
        .Field<&CameraRotate::m_initDistance>()
        .Field<&CameraRotate::m_dstDistance>()
        .Field<&CameraRotate::m_InitRotaionAngle>()
        .Field<&CameraRotate::AccmulatedRotation>()
        .Property<&CameraRotate::m_distance>()
        .Property<&CameraRotate::m_rotationAngle>();
}

}  // namespace Orvex
