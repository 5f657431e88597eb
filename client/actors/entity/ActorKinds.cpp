/*
 * Holds short steps that other code puts together: walking by itself, the agent, standing up
 * again, and letting go of selection and events. Walking needs its mover first, so setAutoMove
 * comes before MovePos. StandUp asks for the standing state and may be refused, while
 * StandUpAtOnce enters it without asking; both then go through Recover.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/ActorAgent.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/PlayerMove.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/world/effects/EntityShadow.h"

/// What several kinds of actors have in common.
namespace Orvex {

void CActorObject::SetNavGate(bool value) {
    m_bNavGate = value;
    PlayAction(value ? "run" : "stand");
}

// The mover is added only while m_bAutoMove is set, but one that exists is switched on or off to
// match the flag.
void CActorObject::InitAutoMove() {
    if (m_bAutoMove) m_AutoMove = Owner().GetOrAdd<PlayerAutoMove>();
    if (m_AutoMove) m_AutoMove->SetAgentEnable(m_bAutoMove);
}

void CActorObject::setAutoMove() {
    constexpr float speed = 6;
    // The flag has to be set before InitAutoMove, or there might be no mover to take the speed
    // below.
    m_bAutoMove = true;
    InitAutoMove();
    m_AutoMove->SetMoveSpeed(speed);
}

void CActorObject::WalkByItself(Vec3 pos) {
    setAutoMove();
    SetNavGate(true);
    m_AutoMove->MovePos(pos);
}

ActorAgent* CActorObject::PlayerAgent() {
    if (!m_actorAI) m_actorAI = Owner().Get<ActorAgent>();
    return m_actorAI.Get();
}

// Unlike PlayerAgent, this looks the agent up anew, and it leaves it switched off.
void CActorObject::InitPlayerPVPAgent() {
    m_actorAI = Owner().Get<ActorAgent>();
    if (m_actorAI) m_actorAI->SetEnabled(false);
}

bool CActorObject::StandUp() {
    bool isGranted = RequestChangeState({.state = AS_STAND, .skillID = 1});
    if (isGranted) Recover(true);
    return isGranted;
}

void CActorObject::DoRevive() {
    if (StandUp() && mHealth) mHealth->OnResetHP();
}

void CActorObject::StandUpAtOnce() {
    CActorObject::ForceToRevive();
    const StateParameter request{.state = AS_STAND, .skillID = 1};
    // The dead skip the leaving step and go straight into the new state.
    if (!IsDeath()) {
        LeaveState(request);
        if (m_limitParam) m_limitParam->iState = 0;  // no skill for who was an animal
    }
    EnterState(request);
    Recover(false);
}

void CActorObject::LeaveSelection() {
    CPlayerObject* player = MainPlayer();
    if (player && player->m_SelectTargetObject == this) player->SelectTarget(nullptr);
    auto skills = CoreEntry::gSkillMgr();
    auto* mark = skills ? skills->m_beSelectTagFriend.Get() : nullptr;
    // The mark is shared, so it is taken off only if it hangs on this very actor. Left there, it
    // would go along with the recycled model.
    if (!mark || mark->GetNode().Parent() != &GetNode()) return;
    mark->GetNode().SetParent(nullptr);
    mark->SetActive(false);
}

void CActorObject::HearOfQuality(bool hears) {
    auto events = CoreEntry::gEventMgr();
    if (!events) return;  // the world ends
    // Built from the same method and object both times, so that the removal finds what was added.
    auto function = Orvex::EventFunction::Of<&CActorObject::OnChangeGrphicQuality>(this);
    if (hears)
        events->AddListener(GE_CC_GameGraphicSetting, function, true);
    else
        events->RemoveListener(GE_CC_GameGraphicSetting, function);
}

void CActorObject::OnChangeGrphicQuality(GameEvent, EventParameter*) {
    if (m_blodShadow) m_blodShadow->ChangeShow(m_shadowType);
    // Who is out of sight stays so.
    if (!IsInSight() || m_isBodyHidden) HideBlobShadow();
}

}  // namespace Orvex
