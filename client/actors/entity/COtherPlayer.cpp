/*
 * Runs the other players and decides how much of each is seen. Init and InitAttr start a life, the
 * first with defaults and the second with the server's values. HideModel and ShowModel are a pair
 * that also covers the sheep shape, the mark in the player's place and the pet; StepAside is the
 * same hiding without the mark. Stealth is a separate condition, which showing must not undo.
 */
#include "client/actors/entity/COtherPlayer.h"

#include "client/actors/HungEffect.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/ControlStates.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/net/records/Scene.h"
#include "engine/core/Describe.h"

namespace Orvex {

void COtherPlayer::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                        bool isSimple) {
    AddStates({AS_RUN, AS_STAND, AS_DEATH, AS_ATTACK, AS_BEHIT, AS_DIZZY, AS_LIMIT, AS_STONE, AS_STAND_ATTACK,
               AS_RUN_ATTACK, AS_RUN_TO_ATTACK, AS_AIMING, AS_FIT, AS_COLLECT, AS_SHEEP, AS_FEAR});
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    // The flag separates the two kinds handled here: with it the actor is a PVP player, without it
    // a remote one.
    m_ActorType = isNpc ? AT_PVP_PLAYER : AT_REMOTE_PLAYER;
    m_TeamType = 3;
    // An arena opponent gets the mover of the main player, all others the one for the server's
    // moves.
    if (ArenaMgr::Instance().IsArenaFight())
        UseMover<MainPlayerMove>(*this);
    else
        UseMover<ServerPlayerMove>(*this);
    m_BaseAttr->SetSpeed(4);
    SetSpeed(4);
    mHealth->OnCreateHPBar(false);
    // A pooled object may have been hidden in its last life, so mark and flag are cleared. Skills
    // start as not shown until ShowSkill is called.
    TakeEffectOff(m_HideEffect);
    m_isCulled = m_ShowSkill = false;
    mPKStatus = 0;
}

void COtherPlayer::InitAttr(const MsgData_sSceneObjectEnterHuman& es) {
    m_BaseAttr->InitOtherPlayerAttr(es);
    mPKStatus = es.PKStatus;
    mFaction = es.Faction;
    m_BaseAttr->ZhenFa = es.ZhenfaId;
    if (mHealth) mHealth->OnResetHP();
}

void COtherPlayer::ForceToRevive() {
    StandUpAtOnce();
    if (mHealth) mHealth->OnCreateHPBar(false);
}

void COtherPlayer::RecycleObj() {
    TakeEffectOff(m_HideEffect);
    CActorObject::RecycleObj();
}

// An unchanged value stops here, so the health display is told only about real changes.
void COtherPlayer::ChangePKStatus(int value) {
    if (value == mPKStatus) return;
    mPKStatus = value;
    if (mHealth) mHealth->OnPKModeStatus();
}

// Searches all pets for the first whose master has this server id. Nothing is stored, so a pet
// that comes or goes needs no notice here.
CActorObject* COtherPlayer::Pet() const {
    for (const ActorRef& item : CoreEntry::gActorMgr()->GetAllPetActors())
        if (auto* pet = dynamic_cast<CPetObject*>(item.Get()); pet && pet->m_MasterServerID == serverID) return pet;
    return nullptr;
}

void COtherPlayer::ShowModel() {
    m_isCulled = false;
    // A sheep's shape or stealth goes on.
    if (IActorState* state = mActorState(); !state || state->CanShowSelf()) SetVisiable();
    if (auto* sheep = State<SheepState>()) sheep->ShowAnimal(true);
    // SetVisiable may just have shown the body, so stealth is applied once more on top.
    if (m_bStealthState) OnStealthState(true, false);
    TakeEffectOff(m_HideEffect);
    if (CActorObject* pet = Pet()) pet->ShowSelf();
}

void COtherPlayer::HideModel() {
    m_isCulled = true;
    SetInvisiable();
    if (auto* sheep = State<SheepState>()) sheep->ShowAnimal(false);
    // Calling HideModel twice keeps the mark that already hangs. ShowMark follows, so that a new
    // mark is switched off at once for an unseen player.
    if (!m_HideEffect) m_HideEffect = HangEffect("Effect/common/fx_select_lv", GetNode());
    ShowMark();
    // The pet may refuse: CPetObject::HideSelf ignores the call for high quality levels.
    if (CActorObject* pet = Pet()) pet->HideSelf();
}

// HideModel does the full hiding, including the culled flag, and only its mark is removed again.
void COtherPlayer::StepAside() {
    HideModel();
    TakeEffectOff(m_HideEffect);
}

/// Who is out of sight by stealth has none.
void COtherPlayer::ShowMark() {
    if (m_HideEffect) m_HideEffect->SetActive(!m_isUnseen);
}
void COtherPlayer::OnStealthState(bool bStealth, bool bAlwayHide) {
    // The base goes first, so that ShowMark reads m_isUnseen as it is after the change.
    CActorObject::OnStealthState(bStealth, bAlwayHide);
    ShowMark();
}

// The body stays visible and IsCulled doesn't change, so this doesn't count as hiding the player.
void COtherPlayer::HideModelEffect() {
    HideEffect();
    HideMagic();
    ChangeZhenFa(0);
    FootPrintStye(0);
    if (CActorObject* pet = Pet()) pet->HideSelf();
    CommonTools::SetTagActive(Owner(), "effect", false);
}

void COtherPlayer::Describe(engine::TypeBuilder<COtherPlayer>& type) {
    type.Base<CActorObject>()
        .Method<&COtherPlayer::ShowModel>()
        .Method<&COtherPlayer::HideModel>()
        .Method<&COtherPlayer::HideModelEffect>()
        .Method<&COtherPlayer::ShowSkill>()
        .Method<&COtherPlayer::HideSkill>()
        .Property<&COtherPlayer::IsShowSkill>()
        .Property<&COtherPlayer::PKStatus>();
}

}  // namespace Orvex
