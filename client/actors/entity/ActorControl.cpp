/*
 * Brings an actor under control effects and out of them again: dizziness, fear, sheep and limits
 * as states, disarm, charm and stealth as flags. Entering a state runs through ControlWith, which
 * puts the parameters in place before the change and restarts the timer if the state already runs.
 * For fear and sheep a keepTime of 0 means the end, and LetGo then decides between another buff's
 * hold and standing. Limits on skills are kept apart, in m_limitParam and actorLimitList.
 */
#include <algorithm>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/Buff.h"
#include "client/actors/states/BuffEffects.h"
#include "client/actors/states/ControlStates.h"
#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"
#include "engine/lua/Stack.h"

namespace Orvex {

namespace {

// Values for LimitParam::iState: fear and sheep set noSkills, ForbidToUseSkill sets
// onlyNormalAttacks.
constexpr int onlyNormalAttacks = 7, noSkills = 10;  // kinds of limits

/// For scripts, which give the whole request.
void SetTimerParam(CActorObject& actor, const StateParameter& stateParam, std::shared_ptr<TimerStateParam> param) {
    actor.SetTimerStateParam(stateParam.state, std::move(param));
}

}  // namespace

void CActorObject::OnEnterDizzy(const DizzyParam& param) {
    // Stored before the change, so that it is in place when the state begins. The null below
    // leaves the state's own Param as it was.
    m_dizzyParam = param;
    ControlWith(AS_DIZZY, nullptr);
}

void CActorObject::ControlWith(ACTOR_STATE state, std::shared_ptr<TimerStateParam> param) {
    if (!GetActorState(state)) return;  // the local player knows no fear
    // Reset comes before the new Param is set, because the current state may be the very one that
    // is asked for.
    if (IActorState* current = m_IActorState.Get()) current->Reset();
    if (param) SetTimerStateParam(state, std::move(param));
    // Who is a sheep already stays one for the time of the next.
    if (!ChangeState(state)) OnResetTimerState(state);
}

// Creates the limit on first use, so callers need no null check. The object is shared: after
// OnEnterLimit or HoldBy, writing to it also changes the one the caller passed in.
LimitParam& CActorObject::RunningLimit() {
    if (!m_limitParam) m_limitParam = std::make_shared<LimitParam>();
    return *m_limitParam;
}

// Both begins and ends a fear: keepTime 0 ends it and lifts the limit on skills, and any other
// value begins it.
void CActorObject::OnEnterFear(FearParamPtr param) {
    if (!param) throw engine::lua::BadValue("a fear is missing");
    m_FearParam = param;
    RunningLimit().iState = param->keepTime != 0 ? noSkills : 0;
    if (param->keepTime != 0) return ControlWith(AS_FEAR, std::move(param));
    param->iState = 0;
    // The end of a fear may arrive when another state has taken over, and that state must not be
    // broken off.
    if (curActorState() != AS_FEAR) return;
    SetTimerStateParam(AS_FEAR, std::move(param));
    LetGo();
}

void CActorObject::OnEnterSheep(SheepParamPtr param) {
    if (!param) throw engine::lua::BadValue("a change is missing");
    // Towers are never changed, and a boss only by a request whose iState is 0.
    if (m_bIsTower || (m_ActorType == AT_BOSS && param->iState != 0)) return;
    // Stealth has to end before the change: OnStealthState refuses to begin stealth on a sheep,
    // but does not lift one that is already there.
    if (m_bStealthState) OnStealthState(false, false);
    m_SheepParam = param;
    RunningLimit().iState = param->keepTime != 0 ? noSkills : 0;
    if (param->keepTime != 0) return ControlWith(AS_SHEEP, std::move(param));
    param->iState = 0;
    if (curActorState() != AS_SHEEP) return;
    SetTimerStateParam(AS_SHEEP, std::move(param));
    LetGo();
}

// The new limit counts at once, even with keepTime 0. An actor already in AS_LIMIT keeps its state
// and timer and merely gets the other m_limitParam.
void CActorObject::OnEnterLimit(LimitParamPtr param) {
    if (!param) throw engine::lua::BadValue("a limit is missing");
    m_limitParam = param;
    if (param->keepTime != 0 && curActorState() != AS_LIMIT) ControlWith(AS_LIMIT, std::move(param));
}

// Goes through ControlWith whatever keepTime says, so a running AS_LIMIT is reset as well, which
// OnEnterLimit avoids.
void CActorObject::HoldBy(LimitParamPtr limit) {
    m_limitParam = limit;
    ControlWith(AS_LIMIT, std::move(limit));
}

bool CActorObject::IsHeld() const {
    const ACTOR_STATE state = curActorState();
    return (state == AS_DIZZY || state == AS_LIMIT) && IsNonControl();
}

// Called when a control ends. Buffs are asked from the newest to the oldest, and the first whose
// HoldOn succeeds keeps the actor; it stands up only if none does. The copy keeps the walk valid
// should HoldOn change buffList.
void CActorObject::LetGo() {
    if (IsHeld()) return;
    const auto held = buffList;
    for (auto buff = held.rbegin(); buff != held.rend(); ++buff)
        if (auto* hold = (*buff)->GetBuffEffect<TimeBuffEffect>(); hold && hold->HoldOn()) return;
    ChangeState(AS_STAND);
}

void CActorObject::SetTimerStateParam(ACTOR_STATE state, std::shared_ptr<TimerStateParam> param) {
    // The cast gives null for a missing state and for one without a timer; the parameters are then
    // dropped.
    if (auto* timed = dynamic_cast<TimerState*>(GetActorState(state))) timed->Param = std::move(param);
}
void CActorObject::OnResetTimerState(int stateFlag) {
    // Leaves the timer alone unless the actor is in that state right now, so ControlWith can call
    // this after any refused change.
    if (curActorState() != stateFlag) return;
    if (auto* timed = dynamic_cast<TimerState*>(m_IActorState.Get())) timed->ResetTimer();
}

void CActorObject::OnEnterDisarm(const DisarmParam& param) {
    m_bDisarmState = true;
    // keepTime is divided by 1000, so 3000 becomes 3. OnEnterCharm hands its time on undivided.
    ResetLater("DisarmExitState", param.keepTime / 1000, &CActorObject::DisarmExitState);
}
void CActorObject::OnEnterCharm(float time) {
    m_bCharmState = true;
    ResetLater("CharmExitState", time, &CActorObject::CharmExitState);
}

void CActorObject::OnStealthState(bool bStealth, bool bAlwayHide) {
    if (bStealth && curActorState() == AS_SHEEP) return;
    // Both flags are set before any part is shown or hidden, since BuffOnStealth passes
    // m_bStealthState on to the buffs.
    m_bStealthState = bStealth;
    // The local player still sees himself in plain stealth: m_isUnseen stays false for him unless
    // bAlwayHide is set, while for others bStealth alone is enough.
    m_isUnseen = bStealth && (bAlwayHide || !IsLocalPlayer());
    if (IsLocalPlayer() && !bAlwayHide) {
        StealthSelf(bStealth);
    } else if (bStealth) {
        HideBlobShadow();
        HideSelf();
        // What it wears would betray it.
        HideEffect();
        HideHorse();
        HideMagic();
        ShowPieces();
        BuffOnStealth();
    } else if (!IsDeath() && mVisiable) {
        ShowBlobShadow();
        ShowSelf();
        ShowEffect();
        ShowHorse();
        ShowMagic();
        ShowPieces();
    }
    // On leaving, the buffs hear of it last, after the actor is shown again, and also when it is
    // dead or invisible and so stays hidden.
    if (!m_bStealthState) BuffOnStealth();
}

// Limits are told apart by object, not by content: two with equal values both stay, while adding
// the same one again does nothing.
void CActorObject::AddLimitParam(LimitParamPtr v) {
    if (std::find(actorLimitList.begin(), actorLimitList.end(), v) != actorLimitList.end()) return;
    actorLimitList.push_back(std::move(v));
    LogMgr::LogWarning("actorLimitList size:{0}", actorLimitList.size());
}
void CActorObject::RemoveLimiParam(const LimitParamPtr& v) { std::erase(actorLimitList, v); }

// The returned tag is the key to this ban. RemoveLimiParam takes out that object alone, so bans
// from several callers end independently.
LimitParamPtr CActorObject::ForbidToUseSkill() {
    auto tag = std::make_shared<LimitParam>();
    tag->iState = onlyNormalAttacks;
    AddLimitParam(tag);
    return tag;
}

void CActorObject::DescribeControl(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::OnEnterDizzy>()
        .Method<&CActorObject::OnEnterFear>()
        .Method<&CActorObject::OnEnterSheep>()
        .Method<&CActorObject::OnEnterLimit>()
        .Method<&CActorObject::OnEnterDisarm>()
        .Method<&CActorObject::OnEnterCharm>()
        .Method<&CActorObject::OnStealthState>()
        .Method<&CActorObject::IsInQiJue>()
        .Method<&CActorObject::SetQiJue>()
        .Method<&CActorObject::CheckIfBossNotQiJue>()
        .Method<&CActorObject::CheckIfNotBossOrInQijue>()
        .Method<&CActorObject::SetTimerStateParam>()
        .Method<&SetTimerParam>("SetTimerStateParam")
        .Method<&CActorObject::OnResetTimerState>()
        .Method<&CActorObject::AddLimitParam>()
        .Method<&CActorObject::RemoveLimiParam>()
        .Method<&CActorObject::ForbidToUseSkill>()
        .Method<&CActorObject::AllowToUseSkill>()
        .Property<&CActorObject::dizzyParam>()
        .Property<&CActorObject::limitParam>()
        .Property<&CActorObject::sheepParam>()
        .Property<&CActorObject::fearParam>()
        .Property<&CActorObject::m_bDisarmState>()
        .Property<&CActorObject::m_bStealthState>()
        .Property<&CActorObject::m_bCharmState>();
}

}  // namespace Orvex
