#include "client/actors/entity/CPlayerObject.h"

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"

namespace Orvex {

void CPlayerObject::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                         bool isSimple) {
    AddStates({AS_RUN,        AS_STAND,         AS_DEATH,          AS_ATTACK,          AS_BEHIT,
               AS_DIZZY,      AS_LIMIT,         AS_STONE,          AS_ENTER,           AS_STAND_ATTACK,
               AS_RUN_ATTACK, AS_RUN_TO_ATTACK, AS_RUN_TO_COLLECT, AS_AIMING,          AS_FIT,
               AS_COLLECT,    AS_SHEEP,         AS_STORY_STAND,    AS_STORY_PLAY_ANIM, AS_STORY_PLAY_ANIM_LOOP});
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_ActorType = AT_LOCAL_PLAYER;
    m_TeamType = 1;
    m_BaseAttr->InitFromPlayerData();
    UseMover<MainPlayerMove>(*this);
    m_BaseAttr->SetSpeed(4);
    if (!isNpc) mHealth->OnCreateHPBar(false);
}

float CPlayerObject::GetColliderRadius() const {
    auto* controller = Owner().Get<engine::CharacterController>();
    return controller ? controller->Radius() * GetNode().LocalScale().x : 0.5f;
}

void CPlayerObject::NavigateTo(Vec3) {}
void CPlayerObject::ForceToRevive() {
    CActorObject::ForceToRevive();
    EnterState({.state = AS_STAND, .skillID = 1});
    Recover(false);
    if (mHealth) mHealth->OnCreateHPBar(false);
}
bool CPlayerObject::MoveToPos(Vec3 pos, bool bChangeState) { return CActorObject::MoveToPos(pos, bChangeState); }
void CPlayerObject::ChangePKStatus(int) {
    if (mHealth) mHealth->OnPKModeStatus();
}
void CPlayerObject::OnExitState(ACTOR_STATE) {}

void CPlayerObject::setMainPlayer(bool isMainPlayer) { m_bAutoMove = !isMainPlayer; }
void CPlayerObject::InitAutoMove() {}
void CPlayerObject::setAutoMove() {}
void CPlayerObject::ReBindSkill() {}
void CPlayerObject::RebindSkillButton() {}
bool CPlayerObject::PlayerMoveToDir(Vec3 dir) {
    if (m_RunEndure) return false;
    m_bRunToAttack = m_bRunToCollect = false;
    MoveToDir(dir);
    return true;
}
void CPlayerObject::PlayerStopMove() {
    if (!m_RunEndure) StopMove(true);
}
void CPlayerObject::ShowMoveArrow(Vec3) {}
void CPlayerObject::HideMoveArrow() {}
void CPlayerObject::StartRide() {}
void CPlayerObject::DoRevive() {
    if (RequestChangeState({.state = AS_STAND, .skillID = 1})) Recover(true);
}
void CPlayerObject::InitPlayerPVPAgent() {}
bool CPlayerObject::IsInDungeon() { return false; }
void CPlayerObject::ShowEquipChange() {}
void CPlayerObject::ShowEnterEfx() {}
void CPlayerObject::OnTaskFinish(GameEvent, EventParameter*) {}
void CPlayerObject::HideTaskEffect() {}
bool CPlayerObject::OnAccelerator() { return false; }
ActorAgent* CPlayerObject::PlayerAgent() { return nullptr; }
void CPlayerObject::SetNavGate(bool value) { PlayAction((m_bNavGate = value) ? "run" : "stand"); }

void CPlayerObject::OnEnabled() {}
void CPlayerObject::FrameStep() { CActorObject::FrameStep(); }
void CPlayerObject::OnDestroyed() { CActorObject::OnDestroyed(); }

void CPlayerObject::Describe(engine::TypeBuilder<CPlayerObject>& type) { type.Base<CActorObject>(); }

}  // namespace Orvex
