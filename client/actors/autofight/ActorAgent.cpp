/*
 * Drives an actor as a small state machine, one step a frame. FrameStep calls Act, which picks a
 * target and a skill, runs up to the target, waits a moment, casts, and waits for the cast to end
 * before it chooses again. Whenever a stage can't go on, MoveOrStand takes over and decides the
 * next step from what Move returns. The target, the skill and one shared wait timer carry over
 * between frames, and casting itself is left to AttackTargetNode.
 */
#include "client/actors/autofight/ActorAgent.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AttackTargetNode.h"
#include "client/actors/autofight/PlayerAgent.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/features/quests/ArenaMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

using AutoFightAI::AttackTargetNode;
using engine::Vec3;
using enum AgentStatus;

namespace {

constexpr float pause = 0.01f;  // seconds before a cast and after a move

float FrameTime() { return engine::World::Current().time.delta; }

}  // namespace

CActorObject* ActorAgent::Actor() const { return Owner().Get<CActorObject>(); }

// A life or a fight begins.
void ActorAgent::OnEnabled() {
    // Models are pooled, so what the last life left behind has to go: an old target or destination
    // would otherwise lead the new one.
    m_isActive = true;
    m_hasWarned = false;
    m_step = Step::Choose;
    m_AttackObj = nullptr;
    m_AutoNavPos = Vec3(0);
    StartRunningTimer = 0;
}

void ActorAgent::FrameStep() {
    // Before the game starts m_isActive is left as it is. Once Act gives false it stays false
    // until OnEnabled. Asking for Actor() first lets the steps below use it unchecked.
    if (CoreEntry::GameStart() && m_isActive) m_isActive = Actor() && Act();
}

bool ActorAgent::Act() {
    switch (m_step) {
        case Step::Choose:
            // Death is looked at only here, so a run or cast under way first finds its own end.
            if (IsDeath()) return false;
            // The order matters: CanAttack sets m_AttackObj, and SetAttackTarget then tests that
            // target with the chosen skill.
            if (CanAttack() == Success) {
                m_skill = ChooseSkill();
                if (SetAttackTarget(m_skill) == Success) {
                    m_step = Step::RunToAttack;
                    return true;
                }
            }
            MoveOrStand();
            return true;
        case Step::RunToAttack:
            if (AgentStatus run = PlayerRunToAttackPos(m_skill); run == Failure) {
                MoveOrStand();
            } else if (run == Success) {
                m_step = Step::BeforeCast;
                m_wait = pause;
            }
            return true;
        case Step::BeforeCast:
            m_wait -= FrameTime();
            if (m_wait > 0) return true;
            // IsCastSkillOver takes a clip that isn't playing for a finished one, so the Cast step
            // holds off for clipStart seconds before it asks. If the cast is refused, MoveOrStand
            // overwrites this wait.
            m_wait = AttackTargetNode::clipStart;
            if (CastSkill(m_skill) == Success)
                m_step = Step::Cast;
            else
                MoveOrStand();
            return true;
        case Step::Cast:
            m_wait -= FrameTime();
            if (m_wait <= 0 && IsCastSkillOver(m_skill)) m_step = Step::Choose;
            return true;
        case Step::Move:
            MoveOrStand();
            return true;
        case Step::AfterMove:
            m_wait -= FrameTime();
            if (m_wait <= 0) m_step = Step::Choose;
            return true;
    }
    return true;
}

void ActorAgent::MoveOrStand() {
    // Running keeps moving next frame, Success pauses before the next choice, and Failure stands
    // and chooses again at once.
    const AgentStatus moved = Move();
    m_step = moved == Running ? Step::Move : moved == Success ? Step::AfterMove : Step::Choose;
    m_wait = pause;
    if (moved == Failure) Stand();
}

bool ActorAgent::IsDeath() const {
    // In this mode the agent isn't ended by death.
    if (CoreEntry::IsMobaGamePlay()) return false;
    const CActorObject* actor = Actor();
    return !actor || actor->IsDeath();
}

AgentStatus ActorAgent::CanAttack() {
    CActorObject* actor = Actor();
    if (!actor || !actor->CanChangeAttack() || actor->curActorState() == AS_RUN || actor->IsNonControl() ||
        CActorObject::IsActorEndure())
        return Failure;
    m_AttackObj = actor->GetSelTarget();
    if (m_AttackObj) return Success;
    // The actor's own selection goes first. Only without one does it look for a target, which it
    // then selects.
    m_AttackObj = actor->AutoSelTarget(10);
    if (!m_AttackObj) return Failure;
    actor->SelectTarget(m_AttackObj.Get());
    return Success;
}

int ActorAgent::ChooseSkill() {
    CActorObject* actor = Actor();
    if (ArenaMgr::Instance().IsArenaFight()) return ArenaMgr::Instance().ChooseSkillID(actor);
    const auto* player = dynamic_cast<CPlayerObject*>(actor);
    if (!player) return -1;
    int chosen = -1, priority = 0;
    for (auto [button, id] : player->m_skillBindsDict) {
        const SkillRow* skill = CActorObject::IsInCoolDownTime(id) ? nullptr : SkillRow::Find(id);
        // The bar starts at 0 and must be beaten, so a skill of priority 0 is never chosen here
        // and the first of equals wins: of 3, 5 and 5 it takes the first 5.
        if (!skill || skill->priority <= priority) continue;
        chosen = id;
        priority = skill->priority;
    }
    return chosen == -1 ? PickUpANormalAttack() : chosen;
}

int ActorAgent::PickUpANormalAttack() { return Actor()->GetNextNormalAttack(normalAttackCounter); }

AgentStatus ActorAgent::SetAttackTarget(int skillId) {
    CActorObject* actor = Actor();
    StartAttackTimer = 0;
    if (skillId == 0) return Failure;
    // No target is no obstacle: PlayerRunToAttackPos then succeeds at once and the skill is cast
    // on the spot.
    if (!m_AttackObj) return Success;
    if (!SkillRow::Find(skillId)) return Failure;
    // A charmed actor, or one whose target is in stealth, falls back on what is selected now. That
    // may be null, which counts as Success below.
    if (actor->m_bCharmState || m_AttackObj->IsInStealthState(actor)) m_AttackObj = actor->GetSelTarget();
    if (!m_AttackObj || !m_AttackObj->IsDeath()) return Success;
    actor->SelectTarget(nullptr);
    return Failure;
}

// Compares with the place at the previous call and then stores the new one, so a second call in
// the same frame would see no movement. The limit is a squared length: about 0.003 units between
// two calls.
bool ActorAgent::HasMoved() {
    const Vec3 way = Actor()->GetPosition() - LastPosition;
    LastPosition = Actor()->GetPosition();
    return glm::dot(way, way) >= 0.00001f;
}

AgentStatus ActorAgent::GoTo(CActorObject& actor, Vec3 place) {
    // Saves a new order while the actor already runs to the same place. m_movePos starts at minus
    // infinity, which no real place equals.
    if (m_movePos == place && actor.curActorState() == AS_RUN) return Running;
    actor.FaceTo(place);
    // A refused order isn't remembered, so the next call tries again. The answer is Running even
    // then, and it is up to the callers to give up.
    if (actor.MoveToPos(place, true)) m_movePos = place;
    return Running;
}

AgentStatus ActorAgent::PlayerRunToAttackPos(int skillId) {
    constexpr float patience = 0.5f, touching = 0.1f;
    CActorObject* actor = Actor();
    const CActorObject* target = m_AttackObj.Get();
    if (nSkillIndex > 1 || !target || target->IsDeath() || target->IsInStealthState(actor)) return Success;
    const Vec3 from = actor->GetPosition(), to = target->GetPosition();
    if (glm::distance(from, to) < actor->GetSkillAttackDist(skillId, target)) return Success;
    // Leaves out the height: standing right below or above the target counts as arrived, even if
    // the skill's reach is shorter than the distance.
    if (IMoveBase::XZDistanceSqr(from, to) < touching * touching) return Success;

    const bool hasMoved = HasMoved();
    // Any movement or another skill starts the count anew. With frames of 0.2 seconds it reaches
    // 0.2, 0.4 and 0.6, and the third still frame gives up.
    StartAttackTimer = hasMoved || skillId != LastSkillID ? 0 : StartAttackTimer + FrameTime();
    LastSkillID = skillId;
    return StartAttackTimer > patience ? Failure : GoTo(*actor, to);
}

bool ActorAgent::IsRunningTimeOut() {
    constexpr float patience = 2;
    StartRunningTimer = HasMoved() ? 0 : StartRunningTimer + FrameTime();
    if (StartRunningTimer <= patience) return false;
    // Set back as it fires, so the next try gets its full two seconds.
    StartRunningTimer = 0;
    return true;
}

AgentStatus ActorAgent::PlayerAutoMove() {
    CActorObject* actor = Actor();
    if (!CoreEntry::GameStart() || CoreEntry::IsMobaGamePlay()) return Failure;
    m_AttackObj = actor->GetAttackObj();
    if (m_AttackObj) {
        const Vec3 to = m_AttackObj->GetPosition();
        const bool isNear = glm::distance(actor->GetPosition(), to) <= fMonsterMinDist;
        // At 2 units, within the default 2.3, it stops and succeeds. At 5 it stops and fails,
        // except in the arena, where it goes on towards the target.
        if (isNear || !ArenaMgr::Instance().IsArenaFight()) {
            actor->StopMove(true);
            if (isNear) return Success;
            nSkillIndex = 0;
            return Failure;
        }
        m_AutoNavPos = to;
    }
    if (m_AutoNavPos == Vec3(0)) return Failure;
    if (IsRunningTimeOut()) {
        LogMgr::LogWarning("Main Player is running time out...");
        return Failure;
    }
    return GoTo(*actor, m_AutoNavPos);
}

AgentStatus ActorAgent::FollowPlayer() {
    constexpr float close = 4.5f, fighting = 8, lost = 20, behind = 3, aside = 30;
    CActorObject* actor = Actor();
    const CPlayerObject* player = MainPlayer();
    if (!player) return Failure;
    const Vec3 at = player->GetPosition();
    const bool isAttacking = actor->curActorState() == AS_ATTACK;
    // A fighting actor may stray 8 units from the player before it is called back, an idle one
    // 4.5.
    const float near = isAttacking || m_AttackObj ? fighting : close;
    if (IMoveBase::XZDistanceSqr(actor->GetPosition(), at) < near * near) return Success;

    // A point 3 units from the player, turned aside from straight behind. That is inside both
    // limits above, so arriving there ends the walk.
    const Vec3 place = at + engine::AngleAxis(aside, engine::upAxis) * -player->GetNode().Forward() * behind;
    // Beyond 20 units it is put there directly, but not in the middle of an attack.
    if (!isAttacking && glm::distance(actor->GetPosition(), at) > lost) actor->SetPosition(place);
    return GoTo(*actor, place);
}

// The flag binds the local player only; other actors may do so regardless.
bool ActorAgent::CanCastSpecialSkill() const { return ShouldUseSpecialSkillAsMainPlayer || !Actor()->IsLocalPlayer(); }

float ActorAgent::QuerySkillCDOverTime(int skillId) const { return CActorObject::QuerySkillCDOverTime(skillId) + 100; }

AgentStatus ActorAgent::CastSkill(int skillId) {
    return AttackTargetNode::CastSkill(*Actor(), skillId) ? Success : Failure;
}

bool ActorAgent::IsCastSkillOver(int skillId) {
    const CActorObject& actor = *Actor();
    // std::exchange comes last in the condition, so the one warning isn't used up until the clip
    // has really stopped during an attack.
    if (actor.curActorState() == AS_ATTACK && !AttackTargetNode::IsPlaying(actor) && !std::exchange(m_hasWarned, true))
        LogMgr::LogWarning("IsCastSkillOver.m_actor.animation.isPlaying == false :{0}", Owner().Name());
    return AttackTargetNode::IsCastSkillOver(actor, skillId);
}

AgentStatus ActorAgent::Stand() {
    CActorObject* actor = Actor();
    const auto* player = dynamic_cast<CPlayerObject*>(actor);
    // A player that isn't under AI control keeps its state, as does an actor that can't act or is
    // knocked down.
    if ((player && !player->m_bUseAI) || actor->IsNonControl() || actor->IsHitDownState()) return Failure;
    actor->RequestChangeState(AS_STAND);
    return Success;
}

void ActorAgent::Describe(engine::TypeBuilder<ActorAgent>& type) {
    type.Field<&ActorAgent::fMonsterMinDist>()
        .Field<&ActorAgent::nSkillIndex>()
        .Field<&ActorAgent::ShouldUseSpecialSkillAsMainPlayer>();
}
void PlayerAgent::Describe(engine::TypeBuilder<PlayerAgent>& type) { type.Base<ActorAgent>(); }
void PetAgent::Describe(engine::TypeBuilder<PetAgent>& type) { type.Base<ActorAgent>(); }

}  // namespace Orvex
