/*
 * Fights one target for the main player as a leaf of the auto-fight tree. DoStart takes the target
 * once, and each DoUpdate then checks that player and target are still there and lets TryAttack
 * begin or finish one cast at a time. DoReset must come before the start, since it clears the
 * target. The static helpers hold no state and also serve ActorAgent.
 */
#include "client/actors/autofight/AttackTargetNode.h"

#include <algorithm>

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/AnimationMgr.h"
#include "client/actors/states/TranformMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/world/MapMgr.h"

namespace Orvex::AutoFightAI {

bool AttackTargetNode::IsPlaying(const CActorObject& actor) {
    // Without an animation manager nothing plays, which makes IsCastSkillOver true instead of
    // leaving a caller waiting.
    const AnimationMgr* actions = actor.m_AnimationMgr.get();
    return actions && actions->IsPlayingAction(actions->GetCurPlayAction());
}

bool AttackTargetNode::CanAttack(const CActorObject& actor) {
    const ACTOR_STATE state = actor.curActorState();
    return actor.CanChangeAttack() && state != AS_RUN && state != AS_RUN_ATTACK && !actor.IsNonControl() &&
           !CActorObject::IsActorEndure();
}

bool AttackTargetNode::CastSkill(CActorObject& actor, int skillId) {
    if (!actor.CanCastSkill(skillId)) return false;
    // Stops the actor before the listeners of the event hear of the cast. True means that the
    // event was raised, not that the skill has ended.
    actor.StopMove(true);
    EventParameterPtr cast = EventParameter::Get(skillId);
    cast->goParameter = actor.Owner();
    Raise(GE_NOTIFY_CAST_SKILL, cast);
    return true;
}

bool AttackTargetNode::IsCastSkillOver(const CActorObject& actor, int skillId) {
    if (actor.curActorState() != AS_ATTACK || !IsPlaying(actor)) return true;
    // While the clip still plays, the cast may end early if a combo leads from the current skill
    // to this one and its change time allows it. Without such a row it lasts as long as the clip.
    auto combo = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(actor.m_curCastSkillID, skillId);
    return combo && actor.ComposeSkillCanCastSkill(combo->changeTime);
}

int AttackTargetNode::ChooseSkill() {
    constexpr int firstLocked = 2;  // the button of the first skill that opens with a level
    const CPlayerObject* player = MainPlayer();
    if (!player || player->IsDeath()) return 0;
    const BaseAttr& role = PlayerData::Instance().Attr();
    const auto morphs = CoreEntry::gMorphMgr();
    const bool isMorphed = morphs && morphs->IsMorphing();
    const bool isSpecialAllowed = CoreEntry::gAutoAIMgr()->Config().UseSpecialSkill() && !MapMgr::Instance().BeautyLock;
    const std::vector<int>& levels = ConfigDataMgr::Instance().Skill().GetSkillLockLevel(role.Prof());

    int chosen = 0, priority = 0;
    for (auto [button, id] : player->m_skillBindsDict) {
        if (CActorObject::IsInCoolDownTime(id) || CActorObject::IsInClientCoolDownTime(id)) continue;
        // Button 2 reads levels[0] and button 3 levels[1]. With levels 10 and 20, a role of level
        // 15 may use button 2 but not 3. Buttons below 2 or past the list have no such lock.
        const int lock = button - firstLocked;
        if (lock >= 0 && lock < static_cast<int>(levels.size()) && role.Level() < levels[static_cast<size_t>(lock)])
            continue;
        const SkillRow* skill = SkillRow::Find(id);
        if (!skill || role.Level() < skill->needLvl) continue;
        // A morphed player uses morph skills only, and any other player none of them.
        if ((skill->showtype == MorphShowType) != isMorphed) continue;
        if (skill->showtype == SpecialSkillType && !isSpecialAllowed) continue;
        // One without a priority gives way to any other.
        if (priority != 0 && skill->priority <= priority) continue;
        chosen = id;
        priority = skill->priority;
    }
    return chosen;
}

void AttackTargetNode::DoReset() {
    LogMgr::LogAI("AutoAIAttackTarget.Reset");
    m_Target = nullptr;
    m_HasTarget = false;
    m_CurSkillID = 0;
    m_StiffCount = 0;
}

void AttackTargetNode::DoStart() {
    LogMgr::LogAI("AutoAIAttackTarget.OnStart");
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    m_Target = player->CheckSkillTarget();
    // Kept apart from m_Target, which turns null when that life ends. So DoUpdate can tell a
    // target that is gone, a Success, from one that was never found, a Stop.
    m_HasTarget = static_cast<bool>(m_Target);
}

void AttackTargetNode::DoStop() { LogMgr::LogAI("AutoAIAttackTarget.OnStop"); }

BehaviorState AttackTargetNode::DoUpdate() {
    if (m_StiffCount > 0) {
        // The tick that ends the count still returns Running; the next attack comes a tick later.
        RunsOut(m_StiffCount);
        return BehaviorState::Running;
    }
    CPlayerObject* player = MainPlayer();
    if (!player || !m_HasTarget) return BehaviorState::Stop;
    if (player->IsDeath()) return BehaviorState::Failure;
    if (!m_Target || m_Target->IsDeath() || !CoreEntry::gActorMgr()->GetActorByServerID(m_Target->serverID)) {
        // The attacker is dead. The next blow of anybody begins it anew.
        if (CoreEntry::gAutoAIMgr()->StrikesBack() && !CPlayerObject::IsInDungeon()) AutoFightAIMgr::Stop();
        return BehaviorState::Success;
    }
    TryAttack(*player);
    return BehaviorState::Running;
}

void AttackTargetNode::TryAttack(CPlayerObject& player) {
    if (!CanAttack(player) || !player.GetSelTarget()) return;
    if (m_CurSkillID != 0) {
        // Clearing takes a tick of its own, and the next skill is chosen on the following one. A
        // skill that CastSkill refused passes through here too.
        if (IsCastSkillOver(player, m_CurSkillID)) m_CurSkillID = 0;
        return;
    }
    const int chosen = m_CurSkillID = ChooseSkill();
    if (chosen == 0) return;
    // Not checked for null, because ChooseSkill returns only ids whose row it has found.
    const SkillRow* skill = SkillRow::Find(chosen);
    // A stiff_time of 1500 gives 1.5 seconds, or clipStart if that is longer. If the count of
    // stops has changed after the cast, the delay is left out, so that it doesn't hold up a fight
    // begun anew.
    const int stops = Stops();
    // A listener may stop the fight.
    if (CastSkill(player, chosen) && stops == Stops())
        m_StiffCount = std::max(static_cast<float>(skill->stiff_time) / 1000, clipStart);
}

}  // namespace Orvex::AutoFightAI
