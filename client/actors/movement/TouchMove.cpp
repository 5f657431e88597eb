/*
 * Turns touches into walking orders for the local player. In each frame in which walking is
 * allowed and no UI lies under the pointer, the last touch of the list goes to MoveTo, which looks
 * for the ground beneath it and hands the point to the script's callback. Without a touch the
 * player's m_bAutoMove is switched on instead, and MoveTo switches it off again.
 */
#include "client/actors/movement/TouchMove.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/movement/PlayerMove.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"

namespace Orvex {

void TouchMove::OnStart() { groundLayerMask = engine::LayerMask("ground"); }

bool TouchMove::IsMouseOverUI() { return CommonTools::CheckGuiRaycastObjects(); }

void TouchMove::HitBack() {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    player->PlayAction("hit002");
    player->UseCurveData1("hit002", 0, false);
}

void TouchMove::FrameStep() {
    if (!PlayerMove::IsWalkingTime() || IsMouseOverUI()) return;
    const std::vector<engine::Touch>& touches = engine::Input::Touches();
    if (!touches.empty()) return MoveTo(touches.back().position);
    if (CPlayerObject* player = MainPlayer()) player->m_bAutoMove = true;
}

void TouchMove::MoveTo(engine::Vec2 screenPoint) {
    engine::Ref<engine::Camera> camera = CoreEntry::GetMainCamera();
    if (!camera) return;
    if (CPlayerObject* player = MainPlayer()) {
        player->m_bAutoMove = false;
        if (auto* mover = player->Owner().Get<PlayerAutoMove>()) mover->Stop(true);
    }
    // Without a callback a touch still ends the automatic move above, but orders no walk.
    if (!m_callbackMove) return;
    // The navigation mesh is asked only where the ray meets no ground. If it has no point either,
    // the callback isn't called.
    if (auto hit = engine::Physics::Raycast(camera->ScreenToRay(screenPoint), 1000, groundLayerMask))
        m_callbackMove(hit->point, true);
    else if (auto ground = engine::NavMesh::Nearest(camera->ScreenToWorld(engine::Vec3(screenPoint, 0)), 100))
        m_callbackMove(*ground, true);
}

void TouchMove::Describe(engine::TypeBuilder<TouchMove>& type) {
    type.Method<&TouchMove::SetCallbackMoveFun>()
        .Method<&TouchMove::MoveTo>()
        .Method<&TouchMove::IsMouseOverUI>()
        .Method<&TouchMove::HitBack>();
}

}  // namespace Orvex
