/*
 * Takes an actor through its death: health to zero, movement and collider off, the die clip, then
 * events for whoever counts kills. Bodies such as monsters lie for a while and sink into the
 * ground, players report their death after the clip, and other kinds are finished at once.
 * m_isDeathEnd tells when there is nothing left to wait for. The steps are delayed calls set
 * through Later, which End cancels when the actor revives or is disabled. For a boss, TimeScaleEnd
 * starts the treasure and the kill events that follow it.
 */
#include "client/actors/states/DeathState.h"

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/movement/IMove.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/skills/FrameStopCells.h"
#include "client/actors/skills/SummonCell.h"
#include "client/actors/states/AnimationCurveBase.h"
#include "client/actors/states/BehitState.h"
#include "client/actors/states/GravityMotionBase.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/features/player/PlayerData.h"
#include "engine/audio/Audio.h"
#include "engine/math/Random.h"

namespace Orvex {

using engine::Vec3;

namespace {

// Numbers to look up with Constant, not the seconds or the depth themselves.
constexpr int lyingTime = 428, bossSinkTime = 429, sinkTime = 430, sinkDepth = 431;  // constants
constexpr int enemies = 3;                                                           // team type

float Constant(int id) { return ConfigDataMgr::Instance().Consts().Number(id); }

/// Who lies and sinks.
bool IsBody(ActorType type) {
    return type == AT_MONSTER || type == AT_BOSS || type == AT_NPC || type == AT_BROKED || type == AT_NON_ATTACK ||
           type == AT_AVATAR || type == AT_MECHANICS;
}

EventParameterPtr Victim(CActorObject& actor) {
    EventParameterPtr parameter = EventParameter::Get(actor.m_nEntity);
    parameter->intParameter1 = actor.m_resID;
    parameter->goParameter = actor.Owner();
    return parameter;
}

// Whatever still drives the actor would drag the body along, so auto move, mover, animation curve
// and hit movement are each stopped.
void StopMoving(CActorObject& actor) {
    // The actor itself takes no more orders.
    if (actor.m_bAutoMove && actor.m_AutoMove) actor.m_AutoMove->Stop(false);
    if (actor.m_move) actor.m_move->Stop();
    if (actor.m_animationCurveBase) actor.m_animationCurveBase->SetMoveState(false);
    if (auto* hit = actor.State<BehitState>()) hit->StopHitMove();
}

}  // namespace

// A step runs only if the actor is still there and still dead, so steps started this way may use
// m_actor at once, and a revived actor gets none.
void DeathState::Later(const char* name, float seconds, void (DeathState::*step)()) {
    CallLater(name, seconds, [this, step] {
        if (m_actor && m_actor->IsDeath()) (this->*step)();
    });
}

void DeathState::End() {
    CancelCalls();
    tp.Kill();
    m_isDeathEnd = true;
}

void DeathState::OnEnter(CActorObject& actor) {
    // Ends what an earlier death left running. End also sets m_isDeathEnd, so the flag is cleared
    // after it.
    End();
    m_isDeathEnd = false;
    m_place.reset();
    Stamp(AS_DEATH, actor);
    if (actor.m_BaseAttr) actor.m_BaseAttr->SetCurHP(0);
    if (actor.mHealth) actor.mHealth->OnDead();
    StopMoving(actor);
    actor.StopAll();
    m_dieAction = StateParameter::ANI_NAME_DIE;
    Later("PlayDieSound", 0.5f, &DeathState::PlayDieSound);

    // Nobody dies in the air.
    if (actor.m_gravityMotionBase && actor.m_gravityMotionBase->isUseGravityState())
        if (Vec3 ground = BaseTool::GetGroundPoint(actor.GetPosition()); ground != Vec3(0))
            actor.GetNode().SetPosition(ground);

    if (IsBody(actor.m_ActorType))
        OnBodyDeath(actor);
    else if (actor.IsPlayer() || actor.m_ActorType == AT_PVP_PLAYER)
        OnPlayerDeath(actor);
    else
        m_isDeathEnd = true;  // there is nothing to wait for
    // Listeners of the death events may have removed the actor by now.
    if (m_actor) SummonCell::OnSummonKillAll(*m_actor);
}

void DeathState::OnBodyDeath(CActorObject& actor) {
    auto events = CoreEntry::gEventMgr();
    EventParameterPtr parameter = Victim(actor);
    // The same parameter can go out with two events, so it mustn't be recycled after the first;
    // Cache hands it back below.
    parameter->autoRecycle = false;
    if (actor.m_bSummonMonster) {
        events->TriggerEvent(GE_SUMMON_DEATH, parameter);
    } else {
        events->TriggerEvent(GE_MONSTER_DEATH, parameter);
        // A boss is left out here because TaskKillBoss reports it later, after the treasure.
        if (actor.m_ActorType != AT_BOSS) events->TriggerEvent(GE_TASK_KILL_MONSTER, parameter);
    }
    EventParameter::Cache(parameter);
    if (!m_actor) return;  // a listener has taken the body away
    if (!actor.m_bSummonMonster) actor.PlayAction(m_dieAction);
    actor.CancelCollider();
    if (actor.m_TeamType == enemies) events->TriggerEvent(GE_TASK_KILLNUM);
    actor.HideBlobShadow();
    // The body lies for the clip and the constant together: a clip of 1.5 s and a constant of 2
    // make 3.5 s.
    Later("DelayHideModle", actor.GetActionLength(m_dieAction) + Constant(lyingTime), &DeathState::DelayHideModle);
}

void DeathState::OnPlayerDeath(CActorObject& actor) {
    Raise(GE_TASK_HERONUM);
    actor.PlayAction(m_dieAction);
    // Nothing waits for a player's body, so the death counts as ended while the clip still plays.
    // GE_PLAYER_DEATH follows when it is over.
    m_isDeathEnd = true;
    Later("PlayerDeathEventDelay", actor.GetActionLength(m_dieAction), &DeathState::PlayerDeathEventDelay);
}

void DeathState::DelayHideModle() {
    float seconds = Constant(m_actor->m_ActorType == AT_BOSS ? bossSinkTime : sinkTime);
    // Remembered before the body sinks, so that OnExit can lift it back. From height 2 with a
    // depth of 3 the body ends at -1.
    m_place = m_actor->GetPosition();
    Vec3 goal = *m_place - Vec3(0, Constant(sinkDepth), 0);
    tp = engine::Tween::Position(m_actor->GetNode(), goal, seconds).SetEase(engine::Ease::Linear);
    Later("DeathEnd", seconds, &DeathState::DeathEnd);
}
void DeathState::DeathEnd() { m_isDeathEnd = true; }

void DeathState::PlayerDeathEventDelay() {
    EventParameterPtr parameter = EventParameter::Get(m_actor->m_nEntity);
    parameter->goParameter = m_actor->Owner();
    Raise(GE_PLAYER_DEATH, parameter);
}

// Monsters and bosses get one of two sounds at random, players one by job. Jobs other than 1 and 3
// have none and return before StopSound2, so a sound under way goes on.
void DeathState::PlayDieSound() {
    const char* clip = nullptr;
    if (m_actor->m_ActorType == AT_BOSS || m_actor->m_ActorType == AT_MONSTER) {
        clip = engine::RandomInt(0, 10) < 6 ? "Sound/hit/die01" : "Sound/hit/die02";
    } else if (m_actor->IsPlayer()) {
        int job = PlayerData::Instance().Attr().Prof();
        clip = job == 3 ? "Sound/hit/hit_youth1" : job == 1 ? "Sound/hit/hit_girl" : nullptr;
    }
    if (!clip) return;
    m_actor->StopSound2();
    m_actor->PlaySound2(clip);
}

// Only a stand request marked with skillID 1 leads out of death; a plain stand is refused.
bool DeathState::CanChangeState(const StateParameter& request) {
    return request.state == AS_STAND && request.skillID == 1;
}

void DeathState::OnExit(const StateParameter&) {
    // The tween has to be stopped before the position is restored, or it would pull the body down
    // again.
    End();
    if (!m_actor) return;
    if (m_place) m_actor->GetNode().SetPosition(*m_place);
    m_actor->StopAction(m_dieAction);
    m_actor->RecoverHealth(3);
    m_actor->RecoverCollider();
}

void DeathState::OnDisabled() { End(); }

void DeathState::TimeScaleEnd() {
    TimeScaleTool::ResetValue();
    if (m_actor && m_actor->m_ActorType == AT_BOSS) StartRoutine(DropTreasure());
}

engine::Routine DeathState::DropTreasure() {
    auto pool = CoreEntry::gGameObjPoolMgr();
    // The effect may be gone after a wait, so it is held by a LifeRef and checked again.
    engine::LifeRef<engine::SceneObject> treasure = pool->InstantiateEffect("Effect/skill/remain/fx_luobaoxiang");
    if (!treasure) co_return;
    treasure->GetNode().SetPosition({-100000, -1000000, -100000});  // out of sight while it loads
    co_await engine::Seconds(0.9f);
    if (treasure) {
        treasure->SetActive(false);
        treasure->SetActive(true);
        treasure->GetNode().SetPosition(GetNode().Position());
        if (CoreEntry::cfg_bEaxToggle)
            for (auto* source : treasure->GetInTree<engine::AudioSource>(true)) source->Play();
    }
    co_await engine::Seconds(1);
    // The kill is reported 2.4 s after the treasure was made: 0.9, 1 and 0.5 s.
    Later("TaskKillBoss", 0.5f, &DeathState::TaskKillBoss);
}

// Makes up for the GE_TASK_KILL_MONSTER that OnBodyDeath holds back for a boss, then adds the
// boss's own event.
void DeathState::TaskKillBoss() {
    if (!m_actor) return;
    Raise(GE_TASK_KILL_MONSTER, Victim(*m_actor));
    Raise(GE_TASK_KILLBOSS);
}

}  // namespace Orvex
