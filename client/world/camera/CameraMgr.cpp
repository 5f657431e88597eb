/*
 * Finds the main camera and runs timed sequences as coroutines: the blend back to the player, and
 * the pause while a boss enters. The camera and the actors can vanish during a wait, so the
 * references are tested again after it, and the steps that need them are skipped. Results are
 * reported by events, GE_TASK_Camera_Focus or GE_TASK_Camera_end. The boss's sequence doesn't move
 * the camera itself: it records the follow camera's distance and height and chooses cameraSpeed.
 */
#include "client/world/camera/CameraMgr.h"

#include <cmath>

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/BasicStates.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/world/camera/CameraFollow.h"
#include "engine/core/Describe.h"

namespace Orvex {

using engine::Lerp;

namespace {

/// From -180 up to 180.
float ShortestYaw(float degrees) { return degrees - 360 * std::floor((degrees + 180) / 360); }

}  // namespace

engine::Camera* CameraMgr::MainCamera() {
    // Looked up again once the camera held here is gone, as after a change of scene.
    if (!mainCamera) mainCamera = engine::Camera::Main();
    return mainCamera.Get();
}

engine::Routine CameraMgr::_moveToPlayer() {
    engine::Ref<CameraFollow> camera = Mode<CameraFollow>();
    engine::LifeRef<CPlayerObject> player = MainPlayer();
    // Both may vanish during each wait.
    auto areThere = [&] { return camera && player; };
    if (areThere()) {
        camera->m_target = player->GetNode();
        co_await engine::Seconds(0.1f);
    }
    if (areThere()) {
        constexpr float length = 0.5f;
        // The start values are fixed here, since blend overwrites the camera's own. A yaw of 350
        // becomes -10, so the way to 0 turns by 10 degrees instead of 350.
        float height = camera->m_height, distance = camera->m_distance, yaw = ShortestYaw(camera->m_rotationAngle);
        auto blend = [&](float part) {
            camera->SetHeight(Lerp(height, CameraFollow::CurHeight, part));
            camera->SetDistance(Lerp(distance, camera->m_initDistance, part));
            camera->SetRotationY(Lerp(yaw, CameraFollow::CurRotationAngle, part));
        };
        for (float elapsed = 0; elapsed < length && areThere(); elapsed += engine::World::Current().time.delta) {
            blend(elapsed / length);
            co_await engine::NextFrame();
        }
        if (areThere()) {
            // The loop ends with a part below 1; this lands exactly on the final values.
            blend(1);
            co_await engine::Seconds(0.1f);
        }
    }
    // Reached even when the camera or the player has vanished, so the moving state and the event
    // don't hang on them.
    m_bossObj = nullptr;
    m_isCameraMoving = false;
    Raise(GE_TASK_Camera_end);
}

engine::Routine CameraMgr::_moveToTarget(int resID, bool isFast) {
    // A fast call doesn't wait for the scene, as its boss is expected to be there already.
    while (!isFast && !CoreEntry::bLoadSceneComplete()) {
        LogMgr::Log("_moveToTarget 等待场景加载完才播boss 动画 ");
        co_await engine::Seconds(0.1f);
    }
    engine::LifeRef<CActorObject> boss = CoreEntry::gActorMgr()->GetActorByConfigID(resID);
    if (!boss) LogMgr::ErrorLog("找不到怪物ID：{0}", resID);
    // The entrance is ended just in the slow case; in the fast one the boss's appearance goes on.
    auto* enter = boss && !isFast ? boss->State<EnterState>() : nullptr;
    if (enter) engine::World::Guarded("The end of a boss's entrance", [&] { enter->EndEnterStateFromCamera(*boss); });

    engine::Ref<CameraFollow> camera = Mode<CameraFollow>();
    if (boss && camera) {
        lastDistance = camera->m_distance;
        lastHeight = camera->m_height;
        co_await engine::Seconds(0.6f);
    }
    if (boss && camera) {
        // A boss 8 away gives a speed of 4, one 15 away gives 6; from 20 on, cameraSpeed keeps the
        // value it had.
        float distance = camera->getDistance(boss->GetNode());
        if (distance < 10)
            cameraSpeed = 4;
        else if (distance < 20)
            cameraSpeed = 6;
        LogMgr::Log("镜头速度调整为:{0}", cameraSpeed);
        co_await engine::Seconds(1.9f);
    }
    // Focus comes about 2.5 seconds after the boss is found, from waits of 0.6 and 1.9. The end is
    // raised instead when the camera is missing, or when a slow call has no boss. A fast call
    // without a boss raises neither.
    if (boss && camera)
        Raise(GE_TASK_Camera_Focus);
    else if (boss || !isFast)
        Raise(GE_TASK_Camera_end);
}

engine::Routine CameraMgr::_bossEnter(int) {
    while (!CoreEntry::bLoadSceneComplete()) {
        LogMgr::Log("等待场景加载完才播boss 动画 ");
        co_await engine::Seconds(0.1f);
    }
    co_await engine::Seconds(0.5f);
}

float UiUtil::GetCameraRotate() {
    auto* camera = CoreEntry::gCameraMgr()->Mode<CameraFollow>();
    // Without a follow camera the yaw counts as 0.
    return camera ? camera->m_rotationAngle : 0;
}

void CameraMgr::Describe(engine::TypeBuilder<CameraMgr>& type) {
    type.Property<&CameraMgr::MainCamera>()
        .Property<&CameraMgr::cameraSpeed>()
        .Property<&CameraMgr::lastDistance>()
        .Property<&CameraMgr::lastHeight>()
        .Property<&CameraMgr::m_isCameraMoving>()
        .Property<&CameraMgr::m_bossObj>()
        .Property<&CameraMgr::m_targetObj>()
        .Method<&CameraMgr::moveToPlayer>()
        .Method<&CameraMgr::moveToTarget>()
        .Method<&CameraMgr::FastMoveToTarget>();
}

}  // namespace Orvex
