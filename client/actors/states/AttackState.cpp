/*
 * Runs one skill for an actor and decides which requests may cut it short. OnEnter checks the
 * skill's records, takes a skill object from the pool, starts it and may set m_isEndure for a
 * while. CanChangeState weighs requests by the skill's row and that flag. OnExit and BreakSkill
 * both end in Stop, which clears the cast and notes the time, from which IsUseComposeSkill tells
 * whether a combo may go on.
 */
#include "client/actors/states/AttackState.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/CPetObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

constexpr int walkingSkill = 6, silentSkill = 2;  // subtypes

// The local player, or a pet whose master is the local player.
bool IsOwnSide(const CActorObject& actor) {
    auto* pet = dynamic_cast<const CPetObject*>(&actor);
    return actor.IsLocalPlayer() || (pet && pet->m_MasterActor && pet->m_MasterActor->IsLocalPlayer());
}

SkillBase* TakeSkill() {
    auto pool = CoreEntry::gGameObjPoolMgr();
    engine::SceneObject* object = pool->InstantiateSkillBase("Skill/SkillBase");
    auto* skill = object ? object->Get<SkillBase>() : nullptr;
    // An object without the skill component is of no use here and goes back to the pool.
    if (!skill) pool->Destroy(object);
    return skill;
}

}  // namespace

void AttackState::OnEnter(CActorObject& actor) {
    Stamp(AS_ATTACK, actor);
    // A call left from the last cast would otherwise end the stiffness of this one too early.
    CancelCalls();
    m_isEndure = false;
    // Cleared before the checks, so that a cast that fails below leaves no old skill behind;
    // CanChangeState then lets the actor go on to any state.
    m_curSkillBase = nullptr;
    m_curSkillID = actor.m_curCastSkillID;
    const SkillRow* row = SkillRow::Find(m_curSkillID);
    if (!row) return SkillBase::TellLack(m_curSkillID, "row");
    if (!CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(row->skillDisplayID))
        return SkillBase::TellLack(m_curSkillID, "record of what it does");
    SkillBase* skill = TakeSkill();
    if (!skill) return;
    skill->Init(actor, CurParam.HitActor.Get(), m_curSkillID, false);
    m_curSkillBase = skill;

    if (row->stiff_time > 0) {
        m_isEndure = true;
        // The row counts milliseconds, and a faster skill is stiff for less time: 1500 at a speed
        // of 1.5 gives 1 second.
        CallLater("EndEndure", static_cast<float>(row->stiff_time) / 1000 / skill->m_speed, [this] { EndEndure(); });
    }
    // Only skills of the player's own side show their name, and only those of the type for it.
    if (row->showtype != SST_FLY_NAME || row->subtype == silentSkill || !IsOwnSide(actor)) return;
    EventParameterPtr parameter = EventParameter::Get(int{SST_FLY_NAME});
    parameter->stringParameter = row->name;
    Raise(GE_FLY_SKILL, parameter);
}

void AttackState::Stop(const StateParameter& request, bool breaksSkill) {
    CancelCalls();
    m_isEndure = false;
    m_curSkillID = 0;
    m_lastestEndTime = engine::Now();
    if (SkillBase* skill = m_curSkillBase.Get(); skill && breaksSkill) {
        // Forgotten before it is broken, so a call back into this state meanwhile finds no skill
        // to break again. A skill that isn't to be broken stays in the field.
        m_curSkillBase = nullptr;
        skill->BreakSkill(request);
    }
    if (!m_actor || !m_actor->m_WarningefxObj) return;
    CoreEntry::gGameObjPoolMgr()->Destroy(m_actor->m_WarningefxObj);
    m_actor->m_WarningefxObj = nullptr;
}

void AttackState::OnExit(const StateParameter& request) {
    // A composite skill keeps running when the request is for one of its own parts; otherwise the
    // skill itself decides by the request.
    SkillBase* skill = m_curSkillBase.Get();
    // A skill that consists of others casts them while it runs.
    bool isOwnPart = skill && request.state == AS_ATTACK && skill->IsSubSkill(request.skillID);
    Stop(request, skill && !isOwnPart && skill->CanBreakSkill(request));
}
void AttackState::BreakSkill(const StateParameter& request) {
    // Asks whether the skill can be broken at all, whereas OnExit lets it judge the request.
    Stop(request, m_curSkillBase && m_curSkillBase->CanBeBroke());
}

bool AttackState::CanMove() { return m_curSkillBase && m_curSkillBase->CanMove(); }

bool AttackState::CanChangeState(const StateParameter& request) {
    if (!m_actor) return false;
    const SkillRow* row = m_curSkillBase ? SkillRow::Find(m_curSkillID) : nullptr;
    if (!row || request.state == AS_DEATH) return true;  // without a skill there is nothing to protect
    switch (request.state) {
        case AS_RUN:
            // A walking skill lets the actor run even while it is stiff.
            return row->subtype == walkingSkill || !m_isEndure;
        case AS_ATTACK:
            if (m_curSkillBase->IsSubSkill(request.skillID)) return true;
            if (request.isComposeSkill && request.composeSkillDesc)
                return m_actor->ComposeSkillCanCastSkill(request.composeSkillDesc->changeTime);
            // Stiffness holds back new attacks of the local player alone; other actors may always
            // start one.
            return !m_actor->IsLocalPlayer() || !m_isEndure;
        case AS_BEHIT:
            // While a skill runs, a hit gets through only to monsters, and only if it throws them
            // back or the row lets hits stop the cast.
            return m_actor->m_ActorType == AT_MONSTER && (request.IsHitBack || row->stop_casting);
        default:
            return !m_isEndure;
    }
}

// An attack that ended at 12.0 can be continued at 12.05 but not at 12.2. A negative time means
// that none has ended.
bool AttackState::IsUseComposeSkill() const { return m_lastestEndTime >= 0 && engine::Now() - m_lastestEndTime < 0.1; }

void AttackState::OnDisabled() {
    CancelCalls();
    m_isEndure = false;
    m_curSkillID = 0;
    // Dropped without being broken, unlike in Stop.
    m_curSkillBase = nullptr;
    m_lastestEndTime = -1;
}

}  // namespace Orvex
