#include "client/actors/states/DeathState.h"

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/IMoveBase.h"

namespace Orvex {

void DeathState::OnEnter(CActorObject& actor) {
    m_isDeathEnd = false;
    Stamp(AS_DEATH, actor);
    if (actor.m_move) actor.m_move->Stop();  // the actor itself takes no more orders
    if (actor.m_BaseAttr) actor.m_BaseAttr->SetCurHP(0);
    if (actor.mHealth) actor.mHealth->OnDead();
    actor.StopAll();
    m_dieAction = StateParameter::ANI_NAME_DIE;
    actor.PlayAction(m_dieAction, false);
    CallLater("DeathEnd", actor.GetActionLength(m_dieAction), [this] { DeathEnd(); });
}

void DeathState::DeathEnd() { m_isDeathEnd = true; }
void DeathState::DelayHideModle() {}
void DeathState::PlayerDeathEventDelay() {}
void DeathState::PlayDieSound() {}

void DeathState::OnExit(const StateParameter&) {
    CancelCalls();
    m_isDeathEnd = true;
    if (!m_actor) return;
    m_actor->StopAction(m_dieAction);
    m_actor->RecoverHealth(3);
}

bool DeathState::CanChangeState(const StateParameter& request) {
    return request.state == AS_STAND && request.skillID == 1;
}

void DeathState::OnDisabled() {
    CancelCalls();
    m_isDeathEnd = true;
}

}  // namespace Orvex
