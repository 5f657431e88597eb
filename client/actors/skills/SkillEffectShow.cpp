/*
 * Puts a magic key's effect on the caster's body and removes it when its time is over or its
 * object is disabled, whichever comes first.
 */
#include "client/actors/skills/SkillEffectShow.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/spawn/ModelParts.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "engine/core/Tree.h"

namespace Orvex {

void SkillEffectShow::CreateMagicKey(CActorObject& attackObj, int skillID) {
    if (const SkillActionRow* action = SkillActionRow::Of(skillID)) {
        if (auto original = CoreEntry::gResLoader()->LoadResource(action->skilleffect)) {
            engine::SceneObject& effect = engine::Instantiate(original->Root());
            Attach(effect, &attackObj.GetNode());
            effect.GetOrAdd<SkillEffectShow>().Init(attackObj, skillID);
        } else {
            LogMgr::LogError("找不到attackEfxPrefab：{0}", action->skilleffect);
        }
    }
    // Reached even if the effect didn't load, so the skill's name is still announced, but only for
    // skills shown as magic keys.
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill || skill->showtype != SST_MAGIC_KEY) return;
    EventParameterPtr parameter = EventParameter::Get(skill->showtype);
    parameter->stringParameter = skill->name;
    Raise(GE_FLY_SKILL, parameter);
}

void SkillEffectShow::Init(CActorObject& attackObj, int skillID) {
    m_actor = attackObj;
    m_skillID = skillID;
    // Without an action row there is no timer, and the effect stays until it is disabled.
    if (const SkillActionRow* action = SkillActionRow::Of(skillID))
        CallLater("HideSkillScope", action->skillEfxLength, [this] { HideSkillScope(); });
}

// Destroys the whole effect object, not just this component.
void SkillEffectShow::HideSkillScope() { engine::Destroy(Owner()); }

}  // namespace Orvex
