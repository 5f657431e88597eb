/*
 * The plain states of an actor: standing, running, appearing and playing a part in a story.
 * Entering one stamps it on the actor and starts its clip; the frame updates keep the clip going
 * or move on to another state. The attack variants of standing and running fall back to the plain
 * ones once m_IsInAttack is off. Appearing holds off nearly all other states until a timed call,
 * or the camera, ends it.
 */
#include "client/actors/states/BasicStates.h"

#include "client/actors/entity/CActorObject.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

constexpr const char *stand = StateParameter::ANI_NAME_STAND, *idle = "idle";

// Changing between the two running states is no stop, so their OnExit leaves the movement alone.
bool Runs(const StateParameter& request) { return request.state == AS_RUN || request.state == AS_RUN_ATTACK; }

}  // namespace

void StandState::OnEnter(CActorObject& actor) {
    Stamp(AS_STAND, actor);
    lastTime = engine::Now();
    // Models without a stand clip use idle instead.
    actor.PlayAction(actor.IsHadAction(stand) ? stand : idle);
}

void StandState::FrameUpdate() {
    // Every 10 seconds idle gets a turn; in between, stand is asked for unless idle is still
    // playing, so idle isn't cut off. The timer also restarts for riders, winged actors and models
    // without idle, who just skip the turn.
    if (engine::Now() - lastTime > 10) {
        lastTime = engine::Now();
        if (!m_actor->IsRiding() && !m_actor->IsWing() && m_actor->IsHadAction(idle)) m_actor->PlayAction(idle);
    } else if (!m_actor->IsPlayingAction(idle)) {
        m_actor->PlayAction(stand);
    }
}

void StandAttackState::OnEnter(CActorObject& actor) {
    Stamp(AS_STAND_ATTACK, actor);
    actor.PlayAction(StateParameter::ANI_NAME_STAND_ATTACK);
}
void StandAttackState::FrameUpdate() {
    if (!m_actor->m_IsInAttack) m_actor->ChangeState(AS_STAND);
}

void RunState::OnEnter(CActorObject& actor) {
    // Traps and scene buffs don't run: they leave before the stamp, and bEnterRun isn't set for
    // them.
    if (actor.m_ActorType == AT_TRAP || actor.m_ActorType == AT_SCENE_BUFF) return;
    Stamp(AS_RUN, actor);
    bEnterRun = true;
    // Some skills keep their own clip on the way.
    const SkillRow* skill = actor.m_curCastSkillID > 0 ? actor.GetCurSkillDesc() : nullptr;
    // The run clip plays without a skill, or with one whose row has a subtype other than 6. A
    // skill id without a row keeps the present clip.
    if (actor.m_curCastSkillID < 1 || (skill && skill->subtype != 6)) actor.PlayAction(StateParameter::ANI_NAME_RUN);
    actor.LoadFootPrint();
}
void RunState::FrameUpdate() {
    if (m_actor) m_actor->LoadFootPrint();
}
void RunState::OnExit(const StateParameter& request) {
    if (Runs(request) || !m_actor) return;
    bEnterRun = false;
    m_actor->StopMove(false);
    m_actor->OnExitState(AS_RUN);
}
bool RunState::CanChangeState(const StateParameter& request) {
    // A hit doesn't take the local player out of running; for other actors it does.
    return m_actor && !(request.state == AS_BEHIT && m_actor->IsLocalPlayer());
}
void RunState::FrameStep() {
    // MountRun is called at most ten times a second, however high the frame rate.
    if (!bEnterRun || !m_actor || engine::Now() - lastUpdate < 0.1) return;
    lastUpdate = engine::Now();
    m_actor->MountRun();
}

void RunAttackState::OnEnter(CActorObject& actor) {
    Stamp(AS_RUN_ATTACK, actor);
    actor.PlayAction(StateParameter::ANI_NAME_RUN_ATTACK);
    actor.LoadFootPrint();
}
void RunAttackState::FrameUpdate() {
    if (!m_actor->m_IsInAttack) m_actor->ChangeState(AS_RUN);
    m_actor->LoadFootPrint();
}
void RunAttackState::OnExit(const StateParameter& request) {
    if (Runs(request) || !m_actor) return;
    m_actor->StopMove(false);
    m_actor->OnExitState(AS_RUN_ATTACK);
}

void EnterState::OnEnter(CActorObject& actor) {
    Stamp(AS_ENTER, actor);
    const std::string& clip = actor.m_strEnterAction;
    float length = actor.GetActionLength(clip);
    // Playing a clip at a speed equal to its length makes it last one second, the time given to
    // Appear below: 2.5 seconds at a speed of 2.5. The stand clip, or one without a length, runs
    // at half speed.
    actor.SetActionSpeed(clip, clip == stand || length == 0 ? 0.5f : length);
    actor.PlayAction(clip, false);
    Appear(actor, 1);
}

void EnterState::Appear(CActorObject& actor, float seconds) {
    actor.RecoverHealth(seconds);
    m_isNonControl = true;
    actor.CancelCollider();
    // Leaves a single call pending if the actor appears again before the first time is up.
    CancelCalls("EndEnterState");
    CallLater("EndEnterState", seconds, [this] { EndEnterState(); });
}

void EnterState::EndEnterState() {
    // The camera may end the state ahead of time; the pending call must not end it a second time.
    CancelCalls("EndEnterState");
    // Has to precede the change below, as CanChangeState refuses AS_STAND while this is set.
    m_isNonControl = false;
    if (!m_actor) return;
    int entity = m_actor->m_nEntity;
    m_actor->ChangeState(AS_STAND);
    Raise(GE_ACTOR_CAN_BEHIT, EventParameter::Get(entity));
}
void EnterState::EndEnterStateFromCamera(CActorObject& actor) {
    // The camera may call this before the state has an actor of its own.
    if (!m_actor) m_actor = actor;
    EndEnterState();
}
void EnterState::OnExit(const StateParameter&) {
    // An actor that dies or turns to stone while appearing would otherwise be sent to stand by the
    // pending call. The collider that Appear took away comes back here, whichever way the state
    // ends.
    CancelCalls("EndEnterState");
    if (m_actor) m_actor->RecoverCollider();
}
bool EnterState::CanChangeState(const StateParameter& request) {
    return request.state == AS_DEATH || request.state == AS_STONE || !m_isNonControl;
}

void FitState::OnEnter(CActorObject& actor) {
    Stamp(AS_FIT, actor);
    float length = actor.GetActionLength("fit");
    actor.PlayAction("fit", false);
    // Lasts as long as the clip, at its normal speed, or half a second when there is none.
    Appear(actor, length > 0 ? length : 0.5f);
}

namespace {

void EnterStory(CActorObject& actor) {
    // Other actors stay mounted in a story.
    if (actor.IsLocalPlayer()) actor.GetDownHorse();
}

}  // namespace

void StoryStandState::OnEnter(CActorObject& actor) {
    Stamp(AS_STORY_STAND, actor);
    EnterStory(actor);
    actor.PlayAction(idle);
}
// Asked for on each frame, so idle takes over again if another clip was started.
void StoryStandState::FrameUpdate() { m_actor->PlayAction(idle); }

void StoryPlayAnimState::OnEnter(CActorObject& actor) {
    Stamp(AS_STORY_PLAY_ANIM, actor);
    EnterStory(actor);
    // Started once and not asked for again, unlike in the looping state below.
    actor.PlayAction(CurParam.animInStory);
}

void StoryPlayAnimLoopState::OnEnter(CActorObject& actor) {
    Stamp(AS_STORY_PLAY_ANIM_LOOP, actor);
    EnterStory(actor);
    actor.PlayAction(CurParam.animInStory);
}
// The repeated request is what keeps the clip going after its end.
void StoryPlayAnimLoopState::FrameUpdate() { m_actor->PlayAction(CurParam.animInStory); }

}  // namespace Orvex
