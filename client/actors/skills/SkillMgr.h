#pragma once

#include <string>

#include "client/actors/ActorRef.h"
#include "engine/core/Component.h"

namespace Orvex {

class EventParameter;
enum GameEvent : int;
struct DamageParam;
struct EffectRow;
struct SkillActionRow;

/// Turns cast requests and what the server tells of fights into what actors do. Every hit passes `OnSkillDamage`.
class SkillMgr final : public engine::Component {
public:
    void EventFunction(GameEvent ge, EventParameter* parameter);
    void OnSkillDamage(const DamageParam& damageParam);
    void OnBuffDamage(const DamageParam& damageParam);
    /// Whether the target lies in the area of that effect row.
    static bool IsSkillDamageRange(int skillID, const engine::Node& srcTransform, const engine::Node& dstTransform,
                                   float dstRadius);
    /// Shown without a change of the actor's state.
    void CastSpecialSkill(CActorObject& actor, int skillID);

    /// The mark under a selected enemy (true) or friend. Null when its template doesn't load.
    engine::SceneObject* GetSelectTag(bool att);
    void HideSelectTag();

    /// Null without a row.
    static const SkillActionRow* GetSkillActon(int skillId);
    /// By the transfer level of the caster or, without one, `lv`.
    static std::string GetEffectPath(const CActorObject* actor, int skillId, const SkillActionRow* tbl, int lv);
    /// Of the skill's effect 1, 2 or 3; null when that has none.
    static const EffectRow* GetSkillEffect(int skillId, int index);

    engine::Ref<engine::SceneObject> m_beSelectTagFriend;  // under the NPC that one talks to
    // For tests: the player's hits kill, or hurt nobody.
    bool m_bMiaoGuai = false, m_bWuShang = false;

    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<SkillMgr>& type);

private:
    int m_selectType = 0;  // 1: enemy, 2: friend
    engine::Ref<engine::SceneObject> m_beSelectTagObj;
};

}  // namespace Orvex
