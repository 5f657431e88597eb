/*
 * Clicks and outside callers both end up in OnSynchronize, which starts a walk and sets the
 * status. FrameStep then moves the object on while it is Running or PrepareStop, and stops it once
 * the walk reports its end. Each change of status also picks the clip to play, so the status
 * should be set through SetStatus.
 */
#include "client/actors/pathfinding/MapMove.h"

#include "client/core/CoreEntry.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Layers.h"
#include "engine/core/World.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"

namespace Orvex {

void MapMove::OnCreated() {
    anim = Owner().Get<engine::ClipPlayer>();
    // Rays pass through these layers, so a click on a tree reaches the ground behind it.
    mClickMask = ~(engine::LayerMask("ignore") | engine::LayerMask("tree"));
}

void MapMove::FrameStep() {
    if (engine::Input::ButtonDown(0)) LookForClick();
    if (status != MoveStatus::Running && status != MoveStatus::PrepareStop) return;
    FaceTo(m_walk.destination);
    if (!m_walk.Step(GetNode(), speed, engine::World::Current().time.delta)) return;
    // The yaw comes last, as each step before it turned the object towards the destination.
    if (status == MoveStatus::PrepareStop) OnChangeDir(yaw);
    Stop();
}

void MapMove::LookForClick() {
    engine::Ref<engine::Camera> camera = CoreEntry::GetMainCamera();
    if (!camera) return;
    const engine::Ray ray = camera->ScreenToRay(engine::Input::Pointer());
    const auto hit = engine::Physics::Raycast(ray, engine::unlimited, mClickMask);
    // A hit on something other than ground ends the click; the ground behind it isn't looked for.
    if (!hit || hit->object->layer != engine::LayerIndex("ground")) return;
    const Vec3 place = GetNode().Position();
    OnMoveTo({place.x, place.z}, {hit->point.x, hit->point.z});
}

void MapMove::OnMoveTo(Vec2 from, Vec2 to) {
    OnSynchronize({.StartPosition = from, .Destination = to}, MoveStatus::Running);
}

// The walk begins where the node stands; the start position in the data isn't used.
void MapMove::OnSynchronize(const MoveData& data, MoveStatus state) {
    m_walk.Begin(GetNode(), data.Destination, speed);
    yaw = data.yaw;
    SetStatus(state);
    if (status == MoveStatus::Running) FaceTo(m_walk.destination);
}

void MapMove::SetStatus(MoveStatus value) {
    status = value;
    OnStatusChanged();
}

void MapMove::OnStatusChanged() {
    // A pause leaves the current clip as it is, and PrepareStop still runs.
    if (anim && status != MoveStatus::Pause) anim->Play(status == MoveStatus::Stopped ? "stand" : "run");
}

void MapMove::OnChangeDir(float dir) {
    Vec3 euler = GetNode().Euler();
    euler.y = dir * engine::degreesPerRadian;
    GetNode().SetEuler(euler);
}

void MapMove::FaceTo(engine::SceneObject& target) { FaceTo(target.GetNode().Position()); }
void MapMove::FaceTo(Vec3 position) {
    const Vec3 way = IMoveBase::XZProjector(position - GetNode().Position());
    // A zero vector has no direction, so at the target itself the object keeps its turn.
    if (way != Vec3(0)) GetNode().SetForward(way);
}

}  // namespace Orvex
