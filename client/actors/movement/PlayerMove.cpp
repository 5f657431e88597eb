/*
 * Walks a player in a straight line with the character controller, or leaves the walking to the
 * navigation agent. MovePos stores a destination and a fixed direction, and FrameStep repeats
 * MoveToDir until the destination is reached or passed. MoveDir moves for one call only and sets
 * no destination. PlayerAutoMove replaces this with an order to the agent, and its own FrameStep
 * does nothing. Events tell listeners when a move begins, ends or is stopped.
 */
#include "client/actors/movement/PlayerMove.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "client/actors/entity/CActorObject.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/World.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"

namespace Orvex {

namespace {

constexpr const char* marker = "Effect/skill/remain/fx_jiaodiguanghuan";
constexpr float turnSpeed = 600;  // degrees a second

float FrameTime() { return engine::World::Current().time.delta; }

}  // namespace

bool PlayerMove::IsWalkingTime() {
    return MapMgr::Instance().InMainCity || (CoreEntry::GameStart() && CoreEntry::InFightScene());
}

void PlayerMove::OnCreated() {
    m_ch = Owner().Get<engine::CharacterController>();
    // The marker is shared by all players of this class: whoever finds none makes it, as a child
    // of its own node.
    if (!fx_renwuzhixiang) ShowMarker();
}

void PlayerMove::ShowMarker() {
    auto effect = CoreEntry::gResLoader()->Load<engine::Template>(marker);
    if (!effect) return LogMgr::LogError("找不到 prefab: {0}", marker);
    engine::SceneObject& object = engine::Instantiate(effect->Root(), &GetNode());
    object.GetNode().SetLocalPosition({0, 0.1f, 0});
    object.GetNode().SetLocalRotation(engine::noRotation);
    object.SetActive(true);
    fx_renwuzhixiang = object;
}

void PlayerMove::MovePos(Vec3 dstPos) {
    if (!IsWalkingTime()) return;
    m_dstPos = dstPos;
    // Fixed for the whole walk. FrameStep compares the remaining way with it to notice that the
    // destination was passed.
    m_dstDir = engine::Normalized(dstPos - GetNode().Position());
    Raise(GE_PLAYER_MOVE_BEGIN, EventParameter::Get(Owner()));
}

void PlayerMove::MoveDir(Vec3 dir) {
    Raise(GE_PLAYER_MOVE_BEGIN, EventParameter::Get(Owner()));
    MoveToDir(dir);
}

void PlayerMove::MoveToDir(Vec3 dir) {
    // Only the direction counts: a longer vector doesn't make the player faster.
    dir = engine::Normalized(dir);
    RotateToDir(dir);
    if (m_ch) m_ch->MoveWithGravity(dir * m_speed);
}

void PlayerMove::RotateToDir(Vec3 dir) {
    if (dir == Vec3(0)) return;
    Vec3 euler = GetNode().Euler();
    // The remainder picks the shorter turn. From 10 to 350 degrees the difference is 340, which
    // becomes -20. In a frame of 0.02 seconds at most 12 degrees are allowed, so the player turns
    // to -2.
    const float way = std::remainder(engine::ToEuler(engine::LookRotation(dir)).y - euler.y, 360.0f);
    const float most = turnSpeed * FrameTime();
    euler.y += std::clamp(way, -most, most);
    GetNode().SetEuler(euler);
}

void PlayerMove::LookAtDir() {
    if (IsMoveDir()) GetNode().SetForward(m_curTouchDir);
}

void PlayerMove::Stop(bool isSendEvent) {
    // Before OnStart has run, a stop does nothing and raises no event.
    if (!m_isStarted) return;
    // Cleared before the events, so that a move ordered by a listener isn't wiped out.
    m_dstPos = Vec3(0);
    if (isSendEvent) Raise(GE_PLAYER_MOVE_STOP, EventParameter::Get(Owner()));
    auto* actor = Owner().Get<CActorObject>();
    // The arrival event is only for the local player in the main city, and it comes even when the
    // caller wants no stop event.
    if (!actor || !actor->IsLocalPlayer() || !MapMgr::Instance().InMainCity) return;
    auto parameter = EventParameter::Get();
    parameter->objParameter = std::make_shared<Vec3>(GetNode().Position());
    Raise(GE_PLAYER_MOVE_Arrive, parameter);
}

void PlayerMove::SetSpeed(float speed) {
    m_speed = speed;
    if (m_agent) m_agent->speed = speed;
}

void PlayerMove::FrameStep() {
    if (m_dstPos == Vec3(0)) return;
    const Vec3 way = m_dstPos - GetNode().Position();
    // The second test catches a step over the destination. If x goes from 4.85 to 5.15 with the
    // destination at 5, 0.15 is left, more than 0.1, but the way now points back. Without the test
    // the player would walk on, as the direction is fixed.
    if (glm::length(way) > 0.1f && glm::dot(engine::Normalized(way), m_dstDir) >= 0) return MoveToDir(m_dstDir);
    // Forgotten before the event, since a listener may set the next destination.
    m_dstPos = Vec3(0);
    Raise(GE_PLAYER_MOVE_END, EventParameter::Get(Owner()));
}

void PlayerAutoMove::Init() {
    m_agent = Owner().GetOrAdd<engine::NavMeshAgent>();
    m_agent->speed = m_speed = 6;
    // No time is lost speeding up: the agent gets to its speed practically at once.
    m_agent->acceleration = std::numeric_limits<float>::max();
}

void PlayerAutoMove::MovePos(Vec3 pos) {
    if (!m_agent) return LogMgr::LogError("NavMeshAgent is null");
    m_agent->SetEnabled(true);
    // An enabled agent on an inactive object can't take a destination, so no move is announced
    // either.
    if (!m_agent->IsActiveAndEnabled()) return;
    if (!m_agent->SetDestination(pos))
        if (auto ground = engine::NavMesh::Nearest(GetNode().Position(), 100)) pos.y = ground->y;
    m_dstPos = pos;
    Raise(GE_PLAYER_MOVE_BEGIN, EventParameter::Get(Owner()));
}

void PlayerAutoMove::SetMoveSpeed(float fSpeed) {
    if (!m_agent || !m_agent->Enabled()) return;
    m_agent->speed = fSpeed;
    // From standing to a speed of 6 this takes 0.06 seconds.
    m_agent->acceleration = 100;
}

}  // namespace Orvex
