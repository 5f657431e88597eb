#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AttackState.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillDisplayData.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr int flyDelay = 404, outOfFightDelay = 405;  // constants
constexpr float attackStance = 10;                    // seconds

float Constant(int id) { return ConfigDataMgr::Instance().Consts().GetValue<float>(id, "fval"); }

}  // namespace

void CActorObject::AddStates(std::initializer_list<ACTOR_STATE> states) {
    for (ACTOR_STATE state : states) m_states[static_cast<size_t>(state)] = GetOrAddState(Owner(), state);
}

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
    if (IsPlayer()) {
        if (param.state == AS_BEHIT) return false;
        if (curActorState() == AS_ATTACK || m_IsInAttack) {
            if (param.state == AS_RUN) param.state = AS_RUN_ATTACK;
            if (param.state == AS_STAND) param.state = AS_STAND_ATTACK;
        }
    }
    if (param.state == AS_BEHIT || (param.state == AS_DEATH && m_IActorState)) {
        m_curBeHitSkillID = param.skillID;
        m_hitActorObject = param.AttackActor;
    }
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
    if (!CanChangeState(param) || !TestCanDo(param)) return false;

    // Leaving a state can end a buff, which asks for another state: that one is left too.
    for (IActorState* left = nullptr; m_IActorState && m_IActorState != left;) {
        left = m_IActorState.Get();
        left->OnExit(param);
    }
    int skillID = param.skillID;
    if (param.state == AS_ATTACK) {
        auto* attack = State<AttackState>();
        if (param.isComposeSkill && param.composeSkillDesc && attack && attack->IsUseComposeSkill()) {
            skillID = param.composeSkillDesc->composeSkillID;
            m_actionStartPlayTime = param.composeSkillDesc->startTime;
        }
        m_curCastSkillID = skillID;
    }
    if (param.state == AS_RUN_TO_ATTACK) m_RuncastSKillID = skillID;
    EnterState(param);
    lastState = param.state;
    return true;
}

void CActorObject::EnterState(StateParameter param) {
    ACTOR_STATE old = curActorState();
    IActorState* next = GetActorState(param.state);
    if (!next) return;
    ACTOR_STATE now = param.state;
    m_IActorState = next;
    next->CurParam = std::move(param);
    next->OnEnter(*this);

    if (IsLocalPlayer()) {
        if (old == AS_RUN && now != AS_RUN)
            m_FlyCD = 0;
        else if (now == AS_RUN && old != AS_RUN && mWing && !m_IsInFly)
            m_FlyCD = Constant(flyDelay);

        if (!IsPeaceful(now)) {
            m_OutFightCD = 0;
            m_IsInFight = true;
            m_IsInFly = false;
        } else if (!IsPeaceful(old) && m_IsInFight) {
            m_OutFightCD = Constant(outOfFightDelay);
        }
    }
    if (IsPlayer() && old == AS_ATTACK && now != AS_ATTACK) {
        m_IsInAttack = true;
        m_AttackCD = attackStance;
    }
}

bool CActorObject::TestCanDo(const StateParameter& param) const {
    auto passes = [&](const LimitParamPtr& limit) { return !limit || limit->iState == 0 || limit->TestCanDo(param); };
    return passes(m_limitParam) && std::all_of(actorLimitList.begin(), actorLimitList.end(), passes);
}

bool CActorObject::TestCanDo(int skillID) const { return TestCanDo({.state = AS_ATTACK, .skillID = skillID}); }

bool CActorObject::CanChangeState(const StateParameter& param) const {
    IActorState* state = m_IActorState.Get();
    return state && state->CanChangeState(param);
}

void CActorObject::DescribeStates(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
