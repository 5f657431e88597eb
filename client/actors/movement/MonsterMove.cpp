/*
 * Moves monsters over the navigation mesh in two ways and raises events at the begin and end of a
 * walk. MonsterMove gives the destination to the agent and then watches in each frame how much of
 * the way remains. MonsterMoveEx asks the agent only for the corners, switches it off and places
 * the node itself, leg by leg. In both, m_isRuning decides whether FrameStep follows the walk.
 */
#include "client/actors/movement/MonsterMove.h"

#include <algorithm>
#include <cmath>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/World.h"
#include "engine/navigation/Navigation.h"

namespace Orvex {

void MonsterMove::OnCreated() {
    m_agent = Owner().GetOrAdd<engine::NavMeshAgent>();
    m_agent->speed = 6;
    m_agent->acceleration = 20;
}

void MonsterMove::Init() {
    // Fetches the agent again, so Init doesn't depend on an earlier OnCreated. The speed of 6 set
    // there holds only if the actor has no attributes.
    OnCreated();
    m_agent->SetEnabled(false);
    m_isRuning = false;
    fRemainPath = 0;
    m_ActorBase = Owner().Get<CActorObject>();
    if (m_ActorBase && m_ActorBase->m_BaseAttr) m_agent->speed = m_ActorBase->m_BaseAttr->Speed();
}

bool MonsterMove::CanArrived(Vec3 pos) {
    // With the agent missing or off, as after Init, every place counts as reachable. Otherwise one
    // ray from the monster decides, without a search for a path.
    return !m_agent || !m_agent->Enabled() || !engine::NavMesh::Raycast(GetNode().Position(), pos);
}

void MonsterMove::MovePos(Vec3 pos) {
    if (!CoreEntry::GameStart() || !m_agent) return;
    m_agent->SetEnabled(true);
    if (m_agent->IsActiveAndEnabled()) m_agent->SetDestination(pos);
    m_dstPos = pos;
    m_isRuning = false;
    // A call left over from an earlier order would set the flag too soon for this one. Until the
    // flag is set, FrameStep doesn't judge the remaining distance.
    CancelCalls("BeginRun");
    CallLater("BeginRun", 0.01f, [this] { m_isRuning = true; });
    Raise(GE_ACTOR_MOVE_BEGIN, EventParameter::Get(Owner()));
}

void MonsterMove::Stop(bool isSendEvent) {
    m_isRuning = false;
    // Otherwise the pending call would mark a stopped monster as running.
    CancelCalls("BeginRun");
    SetAgentEnable(false);
    if (isSendEvent) Raise(GE_ACTOR_MOVE_END, EventParameter::Get(Owner()));
}

void MonsterMove::SetSpeed(float speed) {
    if (m_agent) m_agent->speed = speed;
}
float MonsterMove::GetSpeed() { return m_agent ? m_agent->speed : 0; }

void MonsterMove::FrameStep() {
    if (m_ActorBase && m_ActorBase->IsDeath()) return Stop(true);
    if (!m_agent || !m_agent->Enabled() || !m_agent->IsPathComplete() || !m_isRuning) return;
    if (std::abs(m_agent->RemainingDistance() - fRemainPath) < 0.0001f) {
        // Stuck: a step to the right.
        const Vec3 place = GetNode().Position(), way = m_dstPos - place;
        // Swapping x and z with one sign changed gives a right angle: a way of (0, 0, 3) becomes
        // (3, 0, 0), and the step goes 0.5 along x.
        m_agent->SetDestination(place + engine::Normalized(Vec3(way.z, 0, -way.x)) * 0.5f);
    }
    // Read again, because the destination may just have changed.
    const float rest = m_agent->RemainingDistance();
    if (rest <= 0.01f) return Stop(true);
    fRemainPath = rest;
}

void MonsterMoveEx::OnCreated() {
    m_agent = Owner().Get<engine::NavMeshAgent>();
    SetAgentEnable(true);
}

void MonsterMoveEx::MovePos(Vec3 pos) {
    if (!CoreEntry::GameStart() || !m_agent) return;
    m_agent->SetEnabled(true);
    // The agent must be on for the search. A leg needs two points, its start and its end.
    m_listPath = m_agent->FindPath(pos);
    // Without a way a walk that was under way is over.
    if (m_listPath.size() < 2) return Stop(m_isRuning);
    m_isRuning = true;
    m_startTime = engine::Now();
    // From here on only FrameStep moves the node; an active agent could move it as well.
    m_agent->SetEnabled(false);
    Raise(GE_ACTOR_MOVE_BEGIN, EventParameter::Get(Owner()));
}

void MonsterMoveEx::Stop(bool isSendEvent) {
    m_isRuning = false;
    if (isSendEvent) Raise(GE_ACTOR_MOVE_END, EventParameter::Get(Owner()));
}

void MonsterMoveEx::FrameStep() {
    if (!m_isRuning) return;
    const Vec3 from = m_listPath[0], to = m_listPath[1];
    const float time = glm::distance(from, to) * 0.5f;
    // A leg of 6 units takes 3 seconds, so after 1.5 the monster is halfway. A leg without length
    // counts as finished, which avoids a division by zero.
    const Vec3 place = engine::Lerp(from, to, time > 0 ? static_cast<float>(engine::Now() - m_startTime) / time : 1);
    GetNode().SetPosition(place);
    // At the end of a leg no level direction may be left; the monster then keeps facing as before.
    if (const Vec3 way(to.x - place.x, 0, to.z - place.z); way != Vec3(0)) GetNode().SetForward(way);
    if (glm::distance(place, to) > 0.01f) return;
    m_startTime = engine::Now();
    // The end of this leg becomes the start of the next. A single remaining point means that the
    // walk is over.
    m_listPath.erase(m_listPath.begin());
    if (m_listPath.size() < 2) Stop(true);
}

}  // namespace Orvex
