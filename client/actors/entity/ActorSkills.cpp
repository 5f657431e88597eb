/*
 * Decides whether an actor may cast a skill, puts it into the attack state and reports the cast to
 * the server. OnRunToAttack settles the distance and passes on to the OnCastSkill that takes just
 * a skill; that one checks, may exchange or combine the skill, requests AS_ATTACK and ends in
 * SendCast. The longer OnCastSkill plays a cast described by server ids and sends nothing. The
 * current skill, the selected target and the target list carry the choice from step to step, so
 * they must be set before SendCast reads them. A magic key used during another action takes the
 * side path of CastBeside.
 */
#include <algorithm>
#include <cmath>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/AttackState.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Combat.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/math/Random.h"

namespace Orvex {

namespace {

using engine::Vec3;

constexpr int targetIsNeeded = 5;  // `target_cast`

/// The arena's opponent is led here: the server is told of the player's casts alone, and cool-downs are the player's.
bool IsArenaOpponent(const CActorObject& actor) {
    return !actor.IsLocalPlayer() && ArenaMgr::Instance().IsArenaFight();
}

/// The cool-downs of a magic key's skill begin as if the server had told of them.
void StartCoolDown(CActorObject& actor, const SkillRow& skill, int chosen) {
    auto message = std::make_shared<MsgData_sCooldown>();
    message->CasterID = actor.serverID;
    message->SkillID = chosen;
    message->CD = skill.cd;
    message->GroupCD = skill.group_cd;
    message->GroupID = skill.group_cd_id;
    EventParameterPtr parameter = EventParameter::Get(message);
    // The handler is called directly with a bare pointer, so the parameter may go back to the
    // cache only after it has returned.
    if (SkillCastMgr* book = ModuleMgr::MM().GSkillCastMgr.Get())
        book->OnMagicCollDown(GE_SKILL_MAGICCOLLDOWN, parameter.get());
    EventParameter::Cache(parameter);
    parameter = EventParameter::Get(chosen);
    parameter->objParameter = &actor;
    Raise(GE_UseMagicKeySkill, parameter);
}

/// Where a skill that moves its caster leads: up to the target, and no farther than the ground can be walked.
Vec3 MoveAim(const CActorObject& actor, const EffectRow& move) {
    const std::string& values = move.skill_param;
    // The distance is the text before the first comma, so "8,2" gives 8. Without a comma the whole
    // text is read, and what isn't a number counts as 0, which keeps the aim at the caster.
    const auto distance = static_cast<float>(ParseNumber<int>(values.substr(0, values.find(','))).value_or(0));
    const Vec3 from = actor.GetPosition(), forward = actor.GetNode().Forward();
    const Vec3 reachable = BaseTool::GetLineReachablePos(from, from + forward * distance);
    if (!actor.m_SelectTargetObject) return reachable;
    const float toTarget = glm::distance(from, actor.m_SelectTargetObject->GetPosition());
    // Subtracting a half before rounding brings the distance down to whole units: 7.3 to the
    // target with 10 walkable gives 6.8, hence 7. In the default rounding mode exact halves go to
    // the even neighbour, so 6 stays 6 but 7 becomes 6.
    return from + forward * std::nearbyint(std::min(toTarget, glm::distance(from, reachable)) - 0.5f);
}

/// A skill whose effects need nothing of the server sends nothing.
void SendCast(CActorObject& actor, const SkillRow& skill) {
    int area = 0, move = 0;
    bool isOnSelf = false;
    // e_type and effect run in parallel. If a kind occurs twice, the later entry counts.
    for (size_t i = 0; i < skill.e_type.size(); ++i) {
        if (skill.e_type[i] == SEK_AREA) area = skill.effect[i];
        if (skill.e_type[i] == SEK_SELF) isOnSelf = true;
        if (skill.e_type[i] == SEK_MOVE) move = skill.effect[i];
    }
    // Without an effect the targets of the last cast don't count any more.
    if (area > 0 || move > 0)
        actor.ChooseSkillTarget();
    else
        actor.m_TargetList.clear();
    // Leaves only now, because the opponent's target list has to be renewed too, though nothing is
    // sent for it.
    if (IsArenaOpponent(actor)) return;
    const EffectRow* areaRow = area > 0 ? EffectRow::Find(area) : nullptr;
    const EffectRow* moveRow = move > 0 ? EffectRow::Find(move) : nullptr;

    const Vec3 here = actor.GetPosition();
    Vec3 aim = here;
    int64_t target = 0;
    // A move goes before an area, and its message names no target: the id stays 0. A move whose
    // skill_eff isn't 1 sends nothing at all.
    if (moveRow) {
        if (moveRow->skill_eff != 1) return;
        aim = MoveAim(actor, *moveRow);
    } else if (!areaRow) {
        // With neither row found, only a skill on the caster itself is sent, aimed at its own
        // position.
        if (!isOnSelf) return;
    } else if ((areaRow->range == 1 || areaRow->range == 2) && actor.m_SelectTargetObject) {
        aim = actor.m_SelectTargetObject->GetPosition();
        target = actor.m_SelectTargetObject->serverID;
    }
    const float yaw = glm::radians(engine::ToEuler(actor.GetNode().Rotation()).y);
    NetLogicGame::Instance().SendReqCastSkill(actor.m_curCastSkillID, target, aim.x, aim.z, here.x, here.z, yaw,
                                              actor.m_TargetList);
}

/// The running skill keeps its caster and its targets.
void CastBeside(CActorObject& actor, const SkillRow& key) {
    if (!actor.CanCastSkill(key.id)) return;
    // SendCast reads the skill from the actor, so the key's id is put there for the time of the
    // call. Its choice of targets also overwrites m_TargetList; both are put back at the end, or
    // the running skill would go on with the key's values.
    const int running = std::exchange(actor.m_curCastSkillID, key.id);
    const std::vector<int64_t> targets = actor.m_TargetList;
    if (!IsArenaOpponent(actor)) StartCoolDown(actor, key, key.id);
    SendCast(actor, key);
    actor.m_curCastSkillID = running;
    actor.m_TargetList = targets;
}

// Null means that there was no combination; those not marked as ordered are left out as well.
void RecordOrder(const ComposeSkillDesc* combo) {
    if (combo && combo->isOrder)
        CoreEntry::gGameDBMgr()->SetComposeSkillOrder(combo->srcSkillID, combo->dstSkillID, combo->composeSkillID);
}

}  // namespace

// Standing or in a standing attack, a magic key is cast the usual way through AS_ATTACK. In other
// states it runs beside the current action without replacing it.
bool CActorObject::CastsBeside(const SkillRow* skill) const {
    const ACTOR_STATE state = curActorState();
    return skill && skill->showtype == SST_MAGIC_KEY && state != AS_STAND && state != AS_STAND_ATTACK;
}

// Only the local player is held back by distance; others go straight on to the cast. A skill cast
// at once breaks a different running skill and skips the distance check. For the rest a tenth is
// allowed on top: with min_dispk 3, a target at 3.2 is hit from here, while one at 3.5 ends the
// call without a cast.
void CActorObject::OnRunToAttack(int skillID) {
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!CastsBeside(skill)) m_bRunToCollect = false;
    if (IsLocalPlayer()) {
        if (!skill) return;
        if (skill->showtype == SST_AT_ONCE) {
            if (skillID != m_curCastSkillID) {
                NetLogicGame::Instance().SendReqBreakSkill(m_curCastSkillID, 0, 0, 0);
                BreakSkillWhenAttack(m_curCastSkillID);
            }
            m_bRunToAttack = false;
        } else if (CActorObject* target = GetSelTarget();
                   target && glm::distance(GetPosition(), target->GetPosition()) > skill->min_dispk * 1.1f) {
            // Nobody runs anywhere for a magic key: it waits for the next hit.
            if (skill->showtype != SST_MAGIC_KEY && TestCanDo({.state = AS_RUN}))
                RequestChangeState({.state = AS_RUN_TO_ATTACK, .skillID = skillID});
            return;
        }
    }
    OnCastSkill(skillID);
}

// The actor turns to its target, and the server hears of it, before CanCastSkill is asked, so a
// refused cast can still turn it.
void CActorObject::OnCastSkill(int skillID) {
    const SkillRow* asked = SkillRow::Find(skillID);
    if (CastsBeside(asked)) return CastBeside(*this, *asked);
    if (asked && asked->showtype != SST_AT_ONCE && m_SelectTargetObject) {
        FaceTo(m_SelectTargetObject->GetPosition());
        if (m_move) m_move->SendDirection2Server(GetNode().Rotation());
    }
    if (!CanCastSkill(skillID)) return;
    const int changed = CheckSkillChange(skillID), chosen = changed == -1 ? skillID : changed;
    // The pair is looked up while m_curCastSkillID still holds the previous skill. If the two
    // combine, that id is kept here and the new state learns of the combination from its request.
    auto combo = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(m_curCastSkillID, chosen);
    if (!combo) m_curCastSkillID = chosen;
    const bool accepted = RequestChangeState(
        {.state = AS_ATTACK, .skillID = chosen, .isComposeSkill = combo != nullptr, .composeSkillDesc = combo});

    // Looked up afresh, since the request may have changed the current skill.
    const SkillRow* cast = GetCurSkillDesc();
    // A magic key is sent even if the attack state was refused; other skills, and those of an
    // arena opponent, need it granted.
    if (cast && cast->showtype == SST_MAGIC_KEY && !IsArenaOpponent(*this))
        StartCoolDown(*this, *cast, chosen);
    else if (!accepted)
        return;
    if (const SkillRow* current = GetCurSkillDesc()) SendCast(*this, *current);
    RecordOrder(combo.get());
}

// Shows a cast that names its caster by server id; one of another actor is ignored. The selected
// target is replaced even when the id is unknown here, which leaves null. Only the local player
// and pets have to pass CanCastSkill, and a boss in the middle of an attack isn't interrupted.
void CActorObject::OnCastSkill(int nSkill, int64_t CasterID, int64_t TargetID, int PosX, int PosY) {
    if (!nSkill || CasterID != serverID) return;
    CActorObject* target = CoreEntry::gActorMgr()->GetActorByServerID(TargetID);
    m_SelectTargetObject = target;
    if (target && !target->m_bIsTower) FaceTo(target->GetPosition());
    if ((IsLocalPlayer() || m_ActorType == AT_PET) && !CanCastSkill(nSkill)) return;
    m_CurveMovePos = CommonTools::ServerPosToClient(PosX, PosY);
    // The message has no height, so the actor's own is used.
    m_CurveMovePos.y = GetPosition().y;
    if (m_ActorType == AT_BOSS && curActorState() == AS_ATTACK) return;
    RequestChangeState({.state = AS_ATTACK, .skillID = nSkill, .AttackActor = this, .HitActor = m_SelectTargetObject});
}

// Arena opponents are exempt from cool-downs, which are not kept for them. A magic key also passes
// while the running attack can't be changed, and a disarmed actor loses just its normal attacks.
bool CActorObject::CanCastSkill(int skillID) {
    if (IsDeath() || (IsInCoolDownTime(skillID) && !IsArenaOpponent(*this))) return false;
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill) {
        LogMgr::LogError("技能配置错误! SkillDesc.xlsx 找不到技能 skillid={0}", skillID);
        return false;
    }
    if (IsInEndure() && skill->showtype != SST_MAGIC_KEY) return false;
    if (m_bDisarmState && skill->showtype == SST_NORMAL_ATTACK) return false;
    return CheckSkillTarget(skillID) >= 0;
}

// Gives 0 if nothing speaks against the cast and a negative code otherwise. A missing target is no
// obstacle, even for a skill that needs one, and neither is a safe area for a skill that moves its
// caster.
int CActorObject::CheckSkillTarget(int skillID) {
    constexpr int unknown = -1, inSafeArea = -7;
    const SkillRow* skill = SkillRow::Find(skillID);
    if (!skill) return unknown;
    const bool moves = std::find(skill->e_type.begin(), skill->e_type.end(), SEK_MOVE) != skill->e_type.end();
    if (skill->target_cast != targetIsNeeded || !m_SelectTargetObject || moves ||
        !MapMgr::Instance().IsInSafeArea(m_SelectTargetObject->mFaction, GetPosition()))
        return 0;
    LogMgr::LogError("CastSkill error IsInSafeArea skillID :{0}", skillID);
    return inSafeArea;
}

// Finds the skill to use instead when the target is too far, or -1 to keep the one asked for. With
// min_dis 4, a target at 4 keeps the skill, while one at 6 has the table searched. An unknown
// skill counts as distance 0.
int CActorObject::CheckSkillChange(int nSrcID) {
    constexpr int none = -1, farther = 1;
    const double now = engine::Now();
    if (IsLocalPlayer() && now - lastChangeSkillTime < MinChangeInterval) return none;
    CActorObject* target = GetSelTarget();
    if (!target) return none;
    const SkillRow* skill = SkillRow::Find(nSrcID);
    if (glm::distance(GetPosition(), target->GetPosition()) <= (skill ? skill->min_dis : 0)) return none;
    const int changed = CoreEntry::gGameDBMgr()->GetChangeSkillID(nSrcID, farther);
    // The waiting time starts only with a real exchange, so a search without result doesn't delay
    // the next one.
    if (changed != none) lastChangeSkillTime = now;
    return changed;
}

// Goes straight to the state: no check, no message to the server, and m_curCastSkillID isn't set
// here.
void CActorObject::CastAnySkill(int skillID) { RequestChangeState({.state = AS_ATTACK, .skillID = skillID}); }

// Requests the current skill again, combined with itself if the table has such a pair.
// CanCastSkill isn't asked and nothing is sent.
void CActorObject::DelayCastSkill() {
    auto combo = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(m_curCastSkillID, m_curCastSkillID);
    RequestChangeState({.state = AS_ATTACK,
                        .skillID = m_curCastSkillID,
                        .isComposeSkill = combo != nullptr,
                        .composeSkillDesc = combo});
    RecordOrder(combo.get());
}

// True means that the target is still out of reach and the actor was told to go there. A tenth is
// tolerated: with a distance of 5, a target at 5.4 is near enough and one at 6 is not. An actor
// already in AS_RUN only gets the new position.
bool CActorObject::RunForAttack(float attackDistance, const CActorObject& target) {
    if (glm::distance(GetPosition(), target.GetPosition()) <= attackDistance * 1.1f) return false;
    MoveToPos(target.GetPosition(), curActorState() != AS_RUN);
    return true;
}

// The fraction of min_dis is cut off before the half is added: 3.8 gives 3.5 with a target and 3
// without. An unknown skill gives 0.
float CActorObject::GetSkillAttackDist(int skillID, const CActorObject* target) const {
    const SkillRow* skill = SkillRow::Find(skillID);
    return skill ? std::trunc(skill->min_dis) + (target ? 0.5f : 0) : 0;
}

void CActorObject::SkillEnd(int) {
    if (IActorState* state = m_IActorState.Get()) state->Reset();
    ChangeState(AS_STAND);
}
void CActorObject::BreakSkillWhenAttack(int skillID) {
    if (auto* attack = State<AttackState>()) attack->BreakSkill({.state = AS_STAND, .skillID = skillID});
}
// Differs from BreakSkillWhenAttack in the state that follows: being hit instead of standing.
void CActorObject::BreakSkillWhenHit(int skillID) {
    if (auto* attack = State<AttackState>()) attack->BreakSkill({.state = AS_BEHIT, .skillID = skillID});
}

// An actor without an attack state has nothing that could forbid a change.
bool CActorObject::CanChangeAttack() const {
    auto* attack = State<AttackState>();
    return !attack || attack->CanChangeAttack();
}
// While this holds, FaceTo doesn't turn the actor and CanCastSkill lets only magic keys through.
bool CActorObject::IsInEndure() const { return curActorState() == AS_ATTACK && !CanChangeAttack(); }

// The current animation must have "attack" in its name and have played for at least changeTime.
bool CActorObject::ComposeSkillCanCastSkill(float changeTime) const {
    std::string action = GetCurPlayAction();
    return action.find("attack") != action.npos && changeTime <= GetCurActionTime(action);
}

const SkillRow* CActorObject::GetCurSkillDesc() const { return SkillRow::Find(m_curCastSkillID); }

int CActorObject::GetNormalAttack() const {
    return normaAttackNum > 0 ? SwitchNormalAttack(engine::RandomInt(0, normaAttackNum)) : 0;
}
// Indexes 0 to 2 give 3000001 to 3000003; anything else gives 0, meaning no skill.
int CActorObject::SwitchNormalAttack(int index) { return index >= 0 && index < 3 ? 3000001 + index : 0; }
// Steps through the attacks in a circle and writes the new index back: with three of them, 0, 1,
// 2, then 3 % 3 = 0 again.
int CActorObject::GetNextNormalAttack(int& currentIndex) const {
    if (normaAttackNum < 1) return 0;
    // Widened first, because adding 1 to the largest int would overflow.
    const int64_t next = int64_t{currentIndex} + 1;
    currentIndex = static_cast<int>(next < normaAttackNum ? next : next % normaAttackNum);
    return SwitchNormalAttack(currentIndex);
}
// Only a negative number is corrected. Zero stays and means that the actor has no normal attack.
void CActorObject::CheckNormalAttackNum() {
    if (normaAttackNum < 0) normaAttackNum = 1;
}

// This lock is separate from the counted one and isn't nested: one release ends it, however often
// it was set. The release is also scheduled by name, so input comes back without a call from
// outside.
void CActorObject::ReqirueCanNotBeControlledByInputFromNormalAttack() {
    constexpr auto release = &CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack;
    CanBeControlledByInputFromNormalAttack = false;
    ResetLater("ReleaseCanNotBeControlledByInputFromNormalAttack", 1, release);
}
void CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack() {
    // An early release must also take back the scheduled one, or that could end a later lock too
    // soon.
    CancelCalls("ReleaseCanNotBeControlledByInputFromNormalAttack");
    CanBeControlledByInputFromNormalAttack = true;
}

// Shows the area of a skill without casting it. Only the first effect is looked at, so an area
// further down the list shows nothing.
void CActorObject::OnShowSkillScope(int skillID) {
    const SkillRow* skill = SkillRow::Find(skillID);
    auto* attack = State<AttackState>();
    if (!skill || !attack || skill->e_type[0] != SEK_AREA) return;
    auto display = CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(skill->effect[0]);
    engine::SceneObject* object =
        display ? CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase(display->prefabPath) : nullptr;
    auto* scope = object ? object->Get<SkillBase>() : nullptr;
    // An object without a SkillBase can't show anything and goes back to the pool.
    if (!scope) return CoreEntry::gGameObjPoolMgr()->Destroy(object);
    scope->Init(*this, nullptr, skillID, true);
    // The running skill stays the one that its state protects and ends.
    if (curActorState() != AS_ATTACK || !attack->m_curSkillBase) {
        attack->m_curSkillBase = scope;
        attack->m_curSkillID = skillID;
    }
    scope->ShowSkillScope();
}
void CActorObject::OnHideSkillScope(int) {
    if (m_WarningefxObj) CoreEntry::gGameObjPoolMgr()->Destroy(m_WarningefxObj.Get());
    // Forgotten after its return to the pool, so that a second call doesn't return it twice.
    m_WarningefxObj = nullptr;
}

namespace {

// For scripts.

ConfigRow CurSkillDesc(const CActorObject& actor) { return SkillCastMgr::GetCurSkillDesc(actor.m_curCastSkillID); }
/// No kind of actor has a choice of its own.
CActorObject* GetTargetFromSelector() { return nullptr; }

}  // namespace

// OnCastSkill exists twice, and its address alone would be ambiguous, so each overload is picked
// by its parameter types. GetCurSkillDesc is offered in two forms as well: one is SkillCastMgr's
// own, the other takes the skill from the actor.
void CActorObject::DescribeSkills(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::OnRunToAttack>()
        .Method<engine::Overload<int>(&CActorObject::OnCastSkill)>()
        .Method<engine::Overload<int, int64_t, int64_t, int, int>(&CActorObject::OnCastSkill)>()
        .Method<&CActorObject::CanCastSkill>()
        .Method<&CActorObject::CheckSkillTarget>()
        .Method<&CActorObject::CheckSkillChange>()
        .Method<&CActorObject::CastAnySkill>()
        .Method<&CActorObject::DelayCastSkill>()
        .Method<&CActorObject::RunForAttack>()
        .Method<&CActorObject::GetSkillAttackDist>()
        .Method<&CActorObject::SkillEnd>()
        .Method<&CActorObject::BreakSkillWhenAttack>()
        .Method<&CActorObject::BreakSkillWhenHit>()
        .Method<&CActorObject::CanChangeAttack>()
        .Method<&CActorObject::IsInEndure>()
        .Method<&CActorObject::IsActorEndure>()
        .Method<&CActorObject::ComposeSkillCanCastSkill>()
        .Method<&CActorObject::IsCanAttack>()
        .Method<&CActorObject::IsHadLearnSkill>()
        .Method<&CActorObject::GetNormalAttack>()
        .Method<&CActorObject::SwitchNormalAttack>()
        .Method<&CActorObject::GetNextNormalAttack>()
        .Method<&CActorObject::CheckNormalAttackNum>()
        .Method<&GetTargetFromSelector>()
        .Method<&SkillCastMgr::GetCurSkillDesc>()
        .Method<&CurSkillDesc>("GetCurSkillDesc")
        .Method<&CActorObject::ReqirueCanNotBeControlledByInputFromNormalAttack>()
        .Method<&CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack>()
        .Method<&CActorObject::OnShowSkillScope>()
        .Method<&CActorObject::OnHideSkillScope>()
        .Property<&CActorObject::m_curCastSkillID>("curCastSkillID")
        .Property<&CActorObject::normaAttackNum>("NormaAttackNum")
        .Property<&CActorObject::m_IsInAttack>("IsInAttack")
        .Property<&CActorObject::CanBeControlledByInputFromNormalAttack>()
        .Property<&CActorObject::collectTime>();
}

}  // namespace Orvex
