/*
 * Sets up an NPC for each life, with a ground effect for those of the activity type, and lets go
 * of targets that no longer fit. FrameStep drops a target that is dead or too far away, while
 * GetSelTarget drops one that a skill for friends rules out. RecycleObj takes back the effect and
 * the tag before the object returns to its pool.
 */
#include "client/actors/entity/CNpcObject.h"

#include "client/actors/HungEffect.h"
#include "client/actors/movement/ServerPlayerMove.h"
#include "client/actors/movement/UseMover.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/config/SkillRows.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"

namespace Orvex {

void CNpcObject::Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
                      bool isSimple) {
    m_bAutoMove = false;
    InitAutoMove();
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_TeamType = 2;
    m_ActorType = AT_NPC;
    UseMover<ServerPlayerMove>(*this);
    m_Type = static_cast<NPC_Type>(ConfigDataMgr::Instance().Actor().GetNPCConfig(configID).Get<int>("type"));
    // An effect that already hangs is kept for an activity NPC, so a repeated Init doesn't hang a
    // second one.
    if (m_Type != NT_ACTIVITY)
        TakeEffectOff(m_EffectObj);
    else if (!m_EffectObj)
        m_EffectObj = HangEffect("Effect/scene_vfx/fazhen_vfx", GetNode(), {0, 0.1f, 0}, 0);
    Owner().SetLayerOfTree(engine::LayerIndex("npc"));
    Owner().tag = "npc";
}

void CNpcObject::NavigateTo(Vec3 pos) { WalkByItself(pos); }
void CNpcObject::ForceToRevive() { StandUpAtOnce(); }
void CNpcObject::RecycleObj() {
    TakeEffectOff(m_EffectObj);
    // The tag belongs to this life only; Init sets it again.
    Owner().tag = "Untagged";
    CActorObject::RecycleObj();
}

CActorObject* CNpcObject::GetSelTarget(int nSkillID) {
    const SkillRow* skill = SkillRow::Find(nSkillID);
    // An unknown skill id counts as not for friends, so the target is kept.
    bool isForFriends = skill && skill->faction_limit == FACTION_FRIEND;
    // For example, a friend skill with another NPC selected clears the selection and returns null,
    // while a selected player stays.
    if (isForFriends && m_SelectTargetObject && m_SelectTargetObject->m_ActorType == m_ActorType)
        m_SelectTargetObject = nullptr;
    return m_SelectTargetObject.Get();
}

void CNpcObject::FrameStep() {
    constexpr float farthest = 8;
    CActorObject::FrameStep();
    CActorObject* target = m_SelectTargetObject.Get();
    // The limit itself is already too far: at 7.9 the target stays, at 8 it is dropped. Height
    // counts in the distance as well.
    if (target && (target->IsDeath() || glm::distance(GetPosition(), target->GetPosition()) >= farthest))
        m_SelectTargetObject = nullptr;
}

void CNpcObject::Describe(engine::TypeBuilder<CNpcObject>& type) {
    type.Base<CActorObject>().Property<&CNpcObject::NPCType>();
}

}  // namespace Orvex
