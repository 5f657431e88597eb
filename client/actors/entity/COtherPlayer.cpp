#include "client/actors/entity/COtherPlayer.h"

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/net/records/Scene.h"
#include "engine/core/Describe.h"

namespace Orvex {

void COtherPlayer::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                        bool isSimple) {
    AddStates({AS_RUN, AS_STAND, AS_DEATH, AS_ATTACK, AS_BEHIT, AS_DIZZY, AS_LIMIT, AS_STONE, AS_STAND_ATTACK,
               AS_RUN_ATTACK, AS_RUN_TO_ATTACK, AS_AIMING, AS_FIT, AS_COLLECT, AS_SHEEP, AS_FEAR});
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_ActorType = isNpc ? AT_PVP_PLAYER : AT_REMOTE_PLAYER;
    m_TeamType = 3;
    if (ArenaMgr::Instance().IsArenaFight())
        UseMover<MainPlayerMove>(*this);
    else
        UseMover<ServerPlayerMove>(*this);
    m_BaseAttr->SetSpeed(4);
    mHealth->OnCreateHPBar(false);
}

void COtherPlayer::InitAttr(const MsgData_sSceneObjectEnterHuman& es) {
    m_BaseAttr->InitOtherPlayerAttr(es);
    mPKStatus = es.PKStatus;
    mFaction = es.Faction;
    m_BaseAttr->ZhenFa = es.ZhenfaId;
    if (mHealth) mHealth->OnResetHP();
}

void COtherPlayer::ForceToRevive() {
    CActorObject::ForceToRevive();
    EnterState({.state = AS_STAND, .skillID = 1});
    Recover(false);
    if (mHealth) mHealth->OnCreateHPBar(false);
}
void COtherPlayer::RecycleObj() { CActorObject::RecycleObj(); }
void COtherPlayer::ChangePKStatus(int value) {
    if (value == mPKStatus) return;
    mPKStatus = value;
    if (mHealth) mHealth->OnPKModeStatus();
}
void COtherPlayer::ShowModel() { SetVisiable(); }
void COtherPlayer::HideModel() { SetInvisiable(); }
void COtherPlayer::HideModelEffect() { HideEffect(); }
void COtherPlayer::DoRevive() {
    if (RequestChangeState({.state = AS_STAND, .skillID = 1})) Recover(true);
}
void COtherPlayer::InitPlayerPVPAgent() {}
void COtherPlayer::SetNavGate(bool value) { PlayAction((m_bNavGate = value) ? "run" : "stand"); }
void COtherPlayer::OnEnabled() {}
void COtherPlayer::OnDestroyed() { CActorObject::OnDestroyed(); }

void COtherPlayer::Describe(engine::TypeBuilder<COtherPlayer>& type) { type.Base<CActorObject>(); }

}  // namespace Orvex
