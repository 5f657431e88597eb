#include "client/actors/entity/CNpcObject.h"

#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/config/SkillRows.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CNpcObject::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                      bool isSimple) {
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_TeamType = 2;
    m_ActorType = AT_NPC;
    UseMover<ServerPlayerMove>(*this);
    m_Type = static_cast<NPC_Type>(ConfigDataMgr::Instance().Actor().GetNPCConfig(configID).Get<int>("type"));
}

void CNpcObject::NavigateTo(Vec3) {}
void CNpcObject::ForceToRevive() {
    CActorObject::ForceToRevive();
    Recover(false);
}
void CNpcObject::RecycleObj() { CActorObject::RecycleObj(); }
void CNpcObject::InitAutoMove() {}
void CNpcObject::setAutoMove() {}

CActorObject* CNpcObject::GetSelTarget(int nSkillID) {
    const SkillRow* skill = SkillRow::Find(nSkillID);
    bool isForFriends = skill && skill->faction_limit == FACTION_FRIEND;
    if (isForFriends && m_SelectTargetObject && m_SelectTargetObject->m_ActorType == m_ActorType)
        m_SelectTargetObject = nullptr;
    return m_SelectTargetObject.Get();
}

void CNpcObject::DoRevive() {
    if (!RequestChangeState({.state = AS_STAND, .skillID = 1})) return;
    Recover(true);
    if (mHealth) mHealth->OnResetHP();
}
ActorAgent* CNpcObject::PlayerAgent() { return nullptr; }
void CNpcObject::SetNavGate(bool value) { PlayAction((m_bNavGate = value) ? "run" : "stand"); }

void CNpcObject::OnEnabled() {}
void CNpcObject::FrameStep() {
    CActorObject::FrameStep();
    if (!m_SelectTargetObject) return;
    if (m_SelectTargetObject->IsDeath() || glm::distance(GetPosition(), m_SelectTargetObject->GetPosition()) >= 8)
        m_SelectTargetObject = nullptr;
}
void CNpcObject::OnDestroyed() { CActorObject::OnDestroyed(); }

void CNpcObject::Describe(engine::TypeBuilder<CNpcObject>& type) { type.Base<CActorObject>(); }

}  // namespace Orvex
