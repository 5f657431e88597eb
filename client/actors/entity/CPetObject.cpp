#include "client/actors/entity/CPetObject.h"

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/net/records/Activities.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void CPetObject::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                      bool isSimple) {
    AddStates({AS_RUN, AS_STAND, AS_ATTACK});
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_TeamType = 1;
    m_ActorType = AT_PET;
    UseMover<ServerPlayerMove>(*this);
    mHealth->OnCreateHPBar(false);
}

void CPetObject::NavigateTo(Vec3) {}
void CPetObject::HideSelf() { CActorObject::HideSelf(); }
void CPetObject::ShowSelf() { CActorObject::ShowSelf(); }
void CPetObject::RecycleObj() { CActorObject::RecycleObj(); }

void CPetObject::UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) {
    m_starlevel = attrs.Level;
    if (mHealth) mHealth->OnPetLevelChange();
}

void CPetObject::UpdateAttr(const std::vector<MsgData_sClientAttr>& attrs) {
    CActorObject::UpdateAttr(attrs);
    if (!m_BaseAttr) return;
    m_IsLerp = m_BaseAttr->Speed() != m_CurSpeed;
    m_TimeScale = 0.5f * std::abs(m_BaseAttr->Speed() - m_CurSpeed);
    m_TimeParam = 0;
}

void CPetObject::FrameStep() {
    CActorObject::FrameStep();
    if (!m_IsLerp) return;
    m_IsLerp = m_BaseAttr && m_BaseAttr->Speed() != m_CurSpeed;
    m_TimeParam = m_IsLerp ? m_TimeParam + engine::World::Current().time.delta : 0;
    if (m_IsLerp) m_CurSpeed = engine::Lerp(m_CurSpeed, m_BaseAttr->Speed(), m_TimeParam * m_TimeScale);
}

void CPetObject::SetMaster(CActorObject* master) {
    m_MasterActor = master;
    if (master) m_MasterServerID = master->serverID;
}
void CPetObject::SetMaster(int64_t ownerID) {
    m_MasterServerID = ownerID;
    m_MasterActor = CoreEntry::gActorMgr()->GetPlayerActorByServerID(ownerID);
}
void CPetObject::InitSpeed(float speed) {
    m_CurSpeed = speed;
    m_IsLerp = false;
    if (m_BaseAttr) m_BaseAttr->SetSpeed(speed);
}
void CPetObject::InitPetAgent() {}
ActorAgent* CPetObject::PetAgent() { return nullptr; }
ConfigRow CPetObject::PetConfig() const { return ConfigDataMgr::Instance().HeroConfig().GetHeroConfig(m_ConfigID); }
void CPetObject::SetNavGate(bool value) { PlayAction((m_bNavGate = value) ? "run" : "stand"); }
void CPetObject::OnDestroyed() { CActorObject::OnDestroyed(); }

void CPetObject::Describe(engine::TypeBuilder<CPetObject>& type) { type.Base<CActorObject>(); }

}  // namespace Orvex
