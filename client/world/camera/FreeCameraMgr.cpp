/*
 * Holds the limits and switches for a camera that the player may adjust, and the view to return
 * to. Init reads the limits from the settings and listens for loaded scenes. After each load,
 * OnSceneLoaded records the follow camera's starting view and sets the switches by the map's row.
 * ResetCamera writes the recorded height, distance and yaw back, so it depends on such a load
 * having come first.
 */
#include "client/assets/settings/CommonSetting.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/camera/CameraControl.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

void FreeCameraMgr::Init() {
    // A second call would add the listener again.
    if (std::exchange(mIsInit, true)) return;
    CoreEntry::gEventMgr()->AddListener(GE_AFTER_LOADSCENE, EventFunction::Of<&FreeCameraMgr::OnSceneLoaded>(this),
                                        true);
    auto& settings = CommonSetting::Instance();
    MinDistance = settings.GetFloatValue("CAMERA_MIN_DISTANCE");
    MaxDistance = settings.GetFloatValue("CAMERA_MAX_DISTANCE");
    MinHeight = settings.GetFloatValue("CAMERA_MIN_HEIGHT");
    MaxHeight = settings.GetFloatValue("CAMERA_MAX_HEIGHT");
}

void FreeCameraMgr::OnSceneLoaded(GameEvent, EventParameter*) {
    // In a scene without a follow camera, the values of the former scene remain.
    if (auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>()) {
        InitHeigh = camera->m_height;
        InitDistance = camera->m_initDistance;
        InitAngle = camera->m_rotationAngle;
        InitView = *camera;
        // The copy carries the current distance; the view to return to uses m_initDistance, as
        // InitDistance does.
        InitView.m_distance = InitDistance;
    }
    IsVerticalOn = false;
    const MapRow* map = MapMgr::Instance().Map();
    // Without a map row, turning and zooming are both off.
    IsHorizontalOn = IsScaleOn = map && map->camera_free == 1;
}

void FreeCameraMgr::ResetCamera() {
    // A boss's entrance leaves a new one.
    auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>();
    // Without a follow camera there is nothing to reset, and the recorded values stay for later.
    if (!camera) return;
    camera->m_height = InitHeigh;
    camera->m_distance = InitDistance;
    camera->m_rotationAngle = InitAngle;
}

void FreeCameraMgr::Describe(engine::TypeBuilder<FreeCameraMgr>& type) {
    type.Property<&FreeCameraMgr::Instance>()
        .Property<&FreeCameraMgr::IsHorizontalOn>()
        .Property<&FreeCameraMgr::IsVerticalOn>()
        .Property<&FreeCameraMgr::IsScaleOn>()
        .Property<&FreeCameraMgr::InitHeigh>()
        .Property<&FreeCameraMgr::InitDistance>()
        .Property<&FreeCameraMgr::InitAngle>()
        .Property<&FreeCameraMgr::MinDistance>()
        .Property<&FreeCameraMgr::MaxDistance>()
        .Property<&FreeCameraMgr::MinHeight>()
        .Property<&FreeCameraMgr::MaxHeight>()
        .Method<&FreeCameraMgr::Init>()
        .Method<&FreeCameraMgr::ResetCamera>();
}

}  // namespace Orvex
