/*
 * Moves an actor from one state to another and keeps its fight, flight and stance flags in step. A
 * request may be rewritten for a player in a fight, is checked against the current state and the
 * actor's limits, and then goes through LeaveState and EnterState. The states sit in m_states by
 * number, and m_IActorState refers to the current one. EnterState also starts the countdowns that
 * CActorObject::FrameStep runs down.
 */
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AttackState.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr int flyDelay = 404, outOfFightDelay = 405;  // constants
constexpr float attackStance = 10;                    // seconds

void ReportMoveState(const StateParameter& request) {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = std::make_shared<StateParameter>(request);
    Raise(GE_CC_CurMoveState, parameter);
}

float Constant(int id) { return ConfigDataMgr::Instance().Consts().Number(id); }

}  // namespace

void CActorObject::AddStates(std::initializer_list<ACTOR_STATE> states) {
    for (ACTOR_STATE state : states) m_states[static_cast<size_t>(state)] = GetOrAddState(Owner(), state);
}

// The number may come from a script, so its bounds are tested before it serves as an index;
// AS_NONE and numbers past the end give null.
IActorState* CActorObject::GetActorState(ACTOR_STATE state) const {
    return state > AS_NONE && state < actorStateCount ? m_states[static_cast<size_t>(state)].Get() : nullptr;
}

ACTOR_STATE CActorObject::curActorState() const {
    IActorState* state = m_IActorState.Get();
    return state ? state->m_state : AS_NONE;
}

bool CActorObject::IsNonControl() const {
    IActorState* state = m_IActorState.Get();
    return !state || state->IsNonControl();
}

void CActorObject::RequestChangeState(int stateID) {
    if (stateID != curActorState()) ChangeState(static_cast<ACTOR_STATE>(stateID));
}

bool CActorObject::ChangeState(ACTOR_STATE state) { return RequestChangeState({.state = state}); }

bool CActorObject::RequestChangeState(StateParameter param) {
    // Tested before AS_RUN can become AS_RUN_ATTACK below. A limit on running would otherwise be
    // asked about AS_RUN_ATTACK alone, and a player in a fight could slip past it.
    const bool mayRun = param.state != AS_RUN || TestCanDo(param);  // in its fighting form, too
    if (IsPlayer()) {
        if (param.state == AS_BEHIT) return false;
        // Who was killed in the fight is revived all the same.
        if (!IsDeath() && (curActorState() == AS_ATTACK || m_IsInAttack)) {
            if (param.state == AS_RUN) param.state = AS_RUN_ATTACK;
            if (param.state == AS_STAND) param.state = AS_STAND_ATTACK;
        }
    }
    // Noted ahead of the refusals below, so a boss that shows no reaction still remembers the
    // skill and who hit it.
    if (param.state == AS_BEHIT || (param.state == AS_DEATH && m_IActorState)) {
        m_curBeHitSkillID = param.skillID;
        m_hitActorObject = param.AttackActor;
    }
    // The first state has nothing to leave, so it is entered directly, without the limits and
    // without the fight bookkeeping of EnterState.
    if (!m_IActorState) {
        if (param.state == AS_ATTACK) m_curCastSkillID = param.skillID;
        if (IActorState* first = GetActorState(param.state)) {
            m_IActorState = first;
            first->CurParam = param;
            first->OnEnter(*this);
        }
        return true;
    }
    if (param.state == AS_BEHIT && m_ActorType == AT_BOSS) return false;
    if (!CanChangeState(param) || !mayRun || !TestCanDo(param)) return false;

    LeaveState(param);
    int skillID = param.skillID;
    if (param.state == AS_ATTACK) {
        auto* attack = State<AttackState>();
        m_actionStartPlayTime = 0;  // a combo's is its own
        // A combo brings its own skill and start time. If skill 100 is asked for and the combo
        // names 205 with a start of 0.4, m_curCastSkillID becomes 205 and m_actionStartPlayTime
        // 0.4.
        if (param.isComposeSkill && param.composeSkillDesc && attack && attack->IsUseComposeSkill()) {
            skillID = param.composeSkillDesc->composeSkillID;
            m_actionStartPlayTime = param.composeSkillDesc->startTime;
        }
        m_curCastSkillID = skillID;
    }
    if (param.state == AS_RUN_TO_ATTACK) m_RuncastSKillID = skillID;
    EnterState(param);
    // lastState still holds an earlier request here, so its assignment must stay below this test.
    bool hasLeft = (lastState == AS_RUN || lastState == AS_STAND) && lastState != curActorState();
    if (hasLeft && IsLocalPlayer() && m_TeamType == 1 && TaskMgr::bRunAndTasking) ReportMoveState(param);
    lastState = param.state;
    return true;
}

/// Leaving a state can end a buff, which asks for another state: that one is left too.
void CActorObject::LeaveState(const StateParameter& request) {
    // If the OnExit of state A leads to state B, m_IActorState no longer equals left and B gets
    // its OnExit too. The loop stops once an OnExit leaves the current state as it was.
    for (IActorState* left = nullptr; m_IActorState && m_IActorState != left;) {
        left = m_IActorState.Get();
        left->OnExit(request);
    }
}

void CActorObject::EnterState(StateParameter param) {
    ACTOR_STATE old = curActorState();
    IActorState* next = GetActorState(param.state);
    if (!next) return;
    m_IActorState = next;
    next->CurParam = std::move(param);
    next->OnEnter(*this);
    ACTOR_STATE now = curActorState();  // entering can lead on to another state

    if (IsLocalPlayer()) {
        // The flight countdown needs one unbroken run: a change to AS_RUN_ATTACK also sets it back
        // to 0.
        if (old == AS_RUN && now != AS_RUN)
            m_FlyCD = 0;
        else if (now == AS_RUN && old != AS_RUN && mWing && !m_IsInFly)
            m_FlyCD = Constant(flyDelay);

        // A state that is not peaceful stops the countdown and holds the fight open. The countdown
        // starts on the step from such a state to a peaceful one, so a later change between
        // peaceful states does not prolong it.
        if (!IsPeaceful(now)) {
            m_OutFightCD = 0;
            m_IsInFight = true;
            m_IsInFly = false;
        } else if (!IsPeaceful(old) && m_IsInFight) {
            m_OutFightCD = Constant(outOfFightDelay);
        }
    }
    // While this stance lasts, RequestChangeState turns a player's stand and run into their
    // fighting forms. A stand asked for 3 seconds after the attack becomes AS_STAND_ATTACK; after
    // 12 seconds it stays AS_STAND.
    if (IsPlayer() && old == AS_ATTACK && now != AS_ATTACK) {
        m_IsInAttack = true;
        m_AttackCD = attackStance;
    }
}

// A missing limit, or one whose iState is 0, forbids nothing. One refusal from m_limitParam or
// from the list is enough, and an empty list passes.
bool CActorObject::TestCanDo(const StateParameter& param) const {
    auto passes = [&](const LimitParamPtr& limit) { return !limit || limit->iState == 0 || limit->TestCanDo(param); };
    return passes(m_limitParam) && std::all_of(actorLimitList.begin(), actorLimitList.end(), passes);
}

bool CActorObject::TestCanDo(int skillID) const { return TestCanDo({.state = AS_ATTACK, .skillID = skillID}); }

bool CActorObject::CanChangeState(const StateParameter& param) const {
    IActorState* state = m_IActorState.Get();
    return state && state->CanChangeState(param);
}

void CActorObject::DescribeStates(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::ChangeState>()
        .Method<engine::Overload<StateParameter>(&CActorObject::RequestChangeState)>()
        .Method<engine::Overload<int>(&CActorObject::RequestChangeState)>()
        .Method<&CActorObject::EnterState>()
        .Method<engine::Overload<const StateParameter&>(&CActorObject::TestCanDo)>()
        .Method<engine::Overload<int>(&CActorObject::TestCanDo)>()
        .Method<&CActorObject::CanChangeState>()
        .Method<&CActorObject::GetActorState>()
        .Method<&CActorObject::curActorState>("GetCurState")
        .Method<&CActorObject::curActorState>("GetCurStateToNumber")
        .Property<&CActorObject::curActorState>()
        .Property<&CActorObject::mActorState>()
        .Property<&CActorObject::IsDeath>()
        .Property<&CActorObject::IsNonControl>()
        .Property<&CActorObject::lastState>()
        .Property<&CActorObject::m_IsInFight>("InInFight")
        .Property<&CActorObject::m_IsInAttack>("IsInAttack")
        .Property<&CActorObject::m_IsInFly>();
// The script names are written by hand and do not follow the enum's spelling: AS_BEHIT is
// m_BehitState, AS_FIT is m_fitState.
#define STATE(name, state) type.Property<&CActorObject::StateObject<state>, &CActorObject::SetStateObject<state>>(name)
    STATE("m_EnterState", AS_ENTER);
    STATE("m_StandState", AS_STAND);
    STATE("m_StandAttackState", AS_STAND_ATTACK);
    STATE("m_RunState", AS_RUN);
    STATE("m_RunAttackState", AS_RUN_ATTACK);
    STATE("m_DeathState", AS_DEATH);
    STATE("m_AttackState", AS_ATTACK);
    STATE("m_BehitState", AS_BEHIT);
    STATE("m_DizzyState", AS_DIZZY);
    STATE("m_LimitState", AS_LIMIT);
    STATE("m_SheepState", AS_SHEEP);
    STATE("m_RunToAttackState", AS_RUN_TO_ATTACK);
    STATE("m_FearState", AS_FEAR);
    STATE("m_AimingState", AS_AIMING);
    STATE("m_StoneState", AS_STONE);
    STATE("m_CollectState", AS_COLLECT);
    STATE("m_StoryStandState", AS_STORY_STAND);
    STATE("m_StoryPlayAnimState", AS_STORY_PLAY_ANIM);
    STATE("m_StoryPlayAnimLoopState", AS_STORY_PLAY_ANIM_LOOP);
    STATE("m_fitState", AS_FIT);
    STATE("m_RunToCollectState", AS_RUN_TO_COLLECT);
#undef STATE
}

}  // namespace Orvex
