/*
 * Runs a pet from its table row and ties it to a master. Init hangs the quality effect and gives
 * it a mover for the server's moves; InitPetAgent replaces that mover with a local one and
 * attaches the agent. Speed changes are not taken at once: UpdateAttr starts a blend and FrameStep
 * carries it on until the current speed equals the one in the attributes.
 */
#include "client/actors/entity/CPetObject.h"

#include <algorithm>

#include "client/actors/HungEffect.h"
#include "client/actors/autofight/PlayerAgent.h"
#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/IMove.h"
#include "client/actors/movement/LocalPlayerMove.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerData.h"
#include "client/net/records/Activities.h"
#include "client/ui/hud/HPBarManager.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void CPetObject::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                      bool isSimple) {
    AddStates({AS_RUN, AS_STAND, AS_ATTACK});
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_TeamType = 1;
    m_ActorType = AT_PET;
    // Taken off before the row is read, so a pet without a row doesn't keep an old effect.
    TakeEffectOff(m_Effect);
    if (ConfigRow row = PetConfig()) {
        ConfigRow quality = ConfigDataMgr::Instance().HeroConfig().GetHeroEffectConfig(row.Get<int>("quality_level"));
        m_Effect = HangEffect(quality.Get<std::string>("effect"), GetNode());
    }
    UseMover<ServerPlayerMove>(*this);
    mHealth->OnCreateHPBar(false);
    // Only the local player's own pet gets a talk bubble. The master's id must be set before Init
    // for this test to succeed.
    if (m_MasterServerID == PlayerData::Instance().RoleID) HPBarManager::Instance().OnCreatePetTalk(*this);
}

void CPetObject::NavigateTo(Vec3 pos) {
    // The gate is set even when there is no m_AutoMove; in that case nothing further happens.
    SetNavGate(true);
    if (m_AutoMove) m_AutoMove->MovePos(pos);
}

void CPetObject::HideSelf() {
    constexpr int mostHidden = 3;
    // Pets of higher quality stay in sight: level 3 is hidden, level 4 ignores the call together
    // with its effect and health bar.
    if (PetConfig().Get<int>("quality_level") > mostHidden) return;
    CActorObject::HideSelf();
    if (m_Effect) m_Effect->SetActive(false);
    if (mHealth) mHealth->OnRemoveHPBar(true);
}

// Also reached from CEntity::Init, before this life's effect is hung, which is why both members
// are tested.
void CPetObject::ShowSelf() {
    CActorObject::ShowSelf();
    if (m_Effect) m_Effect->SetActive(true);
    if (mHealth) mHealth->OnCreateHPBar(false);
}

void CPetObject::RecycleObj() {
    TakePiecesOff();
    // The agent is switched off but stays on the object, where InitPetAgent finds it again.
    if (auto* agent = Owner().Get<Orvex::PetAgent>()) agent->SetEnabled(false);
    CActorObject::RecycleObj();
}

// An object can be destroyed without being recycled first, so the talk bubble is removed here as
// well.
void CPetObject::OnDestroyed() {
    CActorObject::OnDestroyed();
    HPBarManager::Instance().OnDestroyPetTalk(*this);
}

void CPetObject::TakePiecesOff() {
    TakeEffectOff(m_Effect);
    HPBarManager::Instance().OnDestroyPetTalk(*this);
}

void CPetObject::UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) {
    m_starlevel = attrs.Level;
    if (mHealth) mHealth->OnPetLevelChange();
}

void CPetObject::UpdateAttr(const std::vector<MsgData_sClientAttr>& attrs) {
    CActorObject::UpdateAttr(attrs);
    if (!m_BaseAttr) return;
    // Prepares the blend. The larger the gap, the faster it runs: from 4 to 6 the scale is 0.5
    // times 2, which is 1. The time starts again at 0 with each update.
    m_IsLerp = m_BaseAttr->Speed() != m_CurSpeed;
    m_TimeScale = 0.5f * std::abs(m_BaseAttr->Speed() - m_CurSpeed);
    m_TimeParam = 0;
}

void CPetObject::FrameStep() {
    CActorObject::FrameStep();
    if (!m_IsLerp) return;
    // The blend ends when both speeds are exactly equal, or when the attributes are gone.
    m_IsLerp = m_BaseAttr && m_BaseAttr->Speed() != m_CurSpeed;
    m_TimeParam = m_IsLerp ? m_TimeParam + engine::World::Current().time.delta : 0;
    // Each step starts from the speed already reached, with a share that grows with time. From 4
    // to 6 at scale 1 with frames of 0.1, the first share of 0.1 gives 4.2 and the next of 0.2
    // gives 4.56.
    if (m_IsLerp) m_CurSpeed = engine::Lerp(m_CurSpeed, m_BaseAttr->Speed(), m_TimeParam * m_TimeScale);
}

void CPetObject::SetMaster(CActorObject* master) {
    m_MasterActor = master;
    // Without a master the actor is cleared but the last id remains, so lookups by id still match.
    if (master) m_MasterServerID = master->serverID;
}
void CPetObject::SetMaster(int64_t ownerID) {
    // The id is stored whether or not the player's actor is found.
    m_MasterServerID = ownerID;
    m_MasterActor = CoreEntry::gActorMgr()->GetPlayerActorByServerID(ownerID);
}
void CPetObject::InitPetAgent() {
    UseMover<LocalPlayerMove>(*this);  // the agent needs one that finds its way
    auto* agent = Owner().Get<Orvex::PetAgent>();
    const bool isNew = !agent;
    if (!agent) agent = &Owner().Add<Orvex::PetAgent>();
    agent->SetEnabled(isNew);
    m_actorAI = agent;
}
// Sets the speed without a blend. Negative input becomes 0, and the attributes get the same value,
// so FrameStep has no gap to close.
void CPetObject::InitSpeed(float speed) {
    m_CurSpeed = std::max(speed, 0.0f);
    m_IsLerp = false;
    if (m_BaseAttr) m_BaseAttr->SetSpeed(m_CurSpeed);
}
// Looked up at each call by m_ConfigID, so it follows the id of the current life.
ConfigRow CPetObject::PetConfig() const { return ConfigDataMgr::Instance().HeroConfig().GetHeroConfig(m_ConfigID); }

void CPetObject::Describe(engine::TypeBuilder<CPetObject>& type) {
    type.Base<CActorObject>()
        .Method<&CPetObject::InitPetAgent>()
        .Property<&CPetObject::PetAgent>()
        .Property<&CPetObject::PetConfig>()
        .Property<&CPetObject::m_starlevel>("Starlevel")
        .Property<&CPetObject::m_MasterActor>()
        .Property<&CPetObject::m_MasterServerID>();
}

}  // namespace Orvex
