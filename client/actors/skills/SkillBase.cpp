/*
 * Runs one skill from its preparation to its return to the pool. Init fills the fields, Start
 * follows by a delayed call and either prepares first or goes straight to CastSkill, which plays
 * the action, makes the cells from the display record and sets the timers for the end. SkillEnd
 * and BreakSkill are the two ways out, and both hand back the cells, the bullets and the object.
 * Cells, bullets and the caster can end the skill in the middle of a call, so the methods hold a
 * life reference to themselves and test it before they touch their fields again.
 */
#include "client/actors/skills/SkillBase.h"

#include <set>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/Bullet.h"
#include "client/actors/states/AttackState.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/GameDBMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

namespace {

using engine::LifeRef;
using engine::SceneObject;

// Long enough to put Start off until after the current call, so that it finds the fields Init
// sets.
constexpr float nextFrame = 0.000001f;

/// Subtype of skills that run to their end whatever happens.
constexpr int unstoppable = 6;

// Keyed by skill alone: once a skill is in here, a second thing it lacks isn't logged.
engine::WorldValue<std::set<int>> named;  // skills that lack something

void GiveBack(SceneObject& object) { CoreEntry::gGameObjPoolMgr()->Destroy(object); }

}  // namespace

void SkillBase::OnEnabled() {
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_HIDE_SKILL_SCOPE,
                                        Orvex::EventFunction::Of<&SkillBase::EventFunction>(this), true);
    // Enabling twice must not leave two starts pending.
    CancelCalls("Start");
    CallLater("Start", nextFrame, [this] { Start(); });
}

void SkillBase::OnDisabled() {
    CancelCalls();
    // The event manager may be gone already when the object is disabled.
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_NOTIFY_HIDE_SKILL_SCOPE, Orvex::EventFunction::Of<&SkillBase::EventFunction>(this));
}

void SkillBase::EventFunction(GameEvent, EventParameter* parameter) {
    // The event reaches all listening skills, so both the skill and its caster have to match:
    // another actor may be showing the same skill.
    if (parameter && parameter->intParameter == m_skillID && m_actor && parameter->goParameter == &m_actor->Owner())
        HideSkillScope();
}

// The object comes from a pool, so each field of the last cast is set anew here, including the
// flags that cells and AddPart change.
void SkillBase::Init(CActorObject& attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope) {
    m_actor = attackObj;
    m_hitActor = beHitObj;
    m_skillID = skillID;
    m_onlyShowSkillScope = onlyShowSkillScope;
    m_speed = 1;
    m_overTime = m_prepareKeepTime = 0;
    IsOver = SubSkill = canMove = false;
    m_bIsAoe = canBeBroke = shouldUpdatePositionToCastObj = true;
    // The clip may be entered partway. CastSkill takes this time off the skill's length.
    m_startPlayTimeSet = attackObj.m_actionStartPlayTime;
    m_strActionName.clear();
    m_display = nullptr;
    compositedSkillCell = nullptr;
    m_actionEfx = nullptr;
    m_actionRoutine = nullptr;
    m_AttackList = std::make_shared<std::vector<ActorRef>>();  // the last cast's bullets may still fly
    m_skillCellObjectlist.clear();
    attachingBulletList.clear();
    m_parts.clear();
    // Works only after shouldUpdatePositionToCastObj has been set back to true above, since a cell
    // of the last use may have cleared it.
    Syncm_transform();
}

bool SkillBase::FindDisplay() {
    const SkillRow* skill = m_skillDesc();
    // The shared pointer keeps the records alive that the cells read by reference.
    m_display = skill ? CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(skill->skillDisplayID) : nullptr;
    return m_display != nullptr;
}

void SkillBase::Start() {
    IsOver = false;
    if (m_onlyShowSkillScope) return;
    ShowBossSkillWarning();
    if (!FindDisplay()) return;
    const EffectRow* effect = m_skilleffect();
    // Settled before the first cell is made, because MakeCell hands the flag to each cell.
    if (effect && effect->range == 1) m_bIsAoe = false;
    const auto& prepare = m_display->prepareStage;
    if (!prepare || !prepare->open) return CastSkill();
    for (const auto& data : m_display->prepareStageDataList)
        if (!IsLeftOut(*data)) CreateCell(*data);
    if (prepare->isLookAtTarget) {
        AutoLookatTarget();
        // Keeps the caster turned to a moving target during the preparation; CastSkill cancels it.
        CallRepeatedly("AutoLookatTarget", 0.1f, 0.1f, [this] { AutoLookatTarget(); });
    }
    m_prepareKeepTime = prepare->keepTime;
    CallLater("CastSkill", m_prepareKeepTime, [this] { CastSkill(); });
    Syncm_transform();
}

void SkillBase::AutoLookatTarget() {
    CActorObject* target = m_actor ? m_actor->GetAttackObj() : nullptr;
    if (target)
        m_actor->FaceTo(target->GetPosition());
    else
        LogMgr::Log("AutoLookatTarget() no target");
}

void SkillBase::CastSkill() {
    // Drops what the prepare stage has left pending, so the cast can't be started a second time by
    // the timer.
    CancelCalls("CastSkill");
    CancelCalls("AutoLookatTarget");
    if (!Owner().IsActiveInTree()) return;
    // The cells of the prepare stage hear this while they are still in the list; DestroyEfx then
    // gives them back.
    SendEvent(SE_DESTROY_ACTION_EFX);
    DestroyEfx();
    if (!m_actor) return SkillEnd();
    const SkillRow* skill = m_skillDesc();
    const SkillActionRow* action = SkillActionRow::Of(m_skillID);
    if (!action) return TellLack(m_skillID, "row of what it shows");
    m_strActionName = action->animation;
    const LifeRef<SkillBase> self = this;
    // The routine runs on the caster and may go on after the skill. The skill itself may be gone
    // once the call returns, hence the test of self below.
    m_actionRoutine = m_actor->StartRoutine(PlayActionEfxSound(self, m_actor, m_skillID, m_startPlayTimeSet, m_speed));
    // Success also means that the skill row exists, which the use of skill->skill_end below relies
    // on.
    if (!self || !FindDisplay()) return;

    // A copy of its own keeps the list alive during the loop, even if a cell's Init ends the skill
    // and m_display changes.
    const auto display = m_display;
    for (const auto& data : display->castStageDataList) {
        ISkillCell* cell = IsLeftOut(*data) ? nullptr : CreateCell(*data);
        if (!self) return;
        if (!cell) continue;
        // One such cell is enough to bar breaking and moving for the whole cast.
        if (cell->IsUnbreakable()) canMove = canBeBroke = false;
        if (dynamic_cast<const CompositedSkillCellDesc*>(data.get())) compositedSkillCell = cell;
    }
    const float clip = m_actor ? m_actor->GetActionLength(m_strActionName) : 0;
    // skill_end is in milliseconds, so 1500 gives 1.5 seconds. Below 1 the length of the clip is
    // taken.
    const float length = skill->skill_end >= 1 ? static_cast<float>(skill->skill_end) / 1000 : clip;
    // A length of 2 seconds entered at 0.5 with speed 1.5 leaves 1 second.
    m_overTime = (length - m_startPlayTimeSet) / m_speed;
    // A skill that can't be broken may outlast its clip. Its caster is let out of the attack state
    // when the clip is over, while the skill goes on until SkillEnd.
    if (!canBeBroke) {
        CancelCalls("SkillAnimationIsOver");
        CallLater("SkillAnimationIsOver", (clip - m_startPlayTimeSet) / m_speed, [this] { SkillAnimationIsOver(); });
    }
    constexpr float afterwards = 0.2f;
    // The cells get 0.2 seconds beyond m_overTime: with 1 second left, the end comes after 1.2.
    CallLater("SkillEnd", m_overTime + afterwards, [this] { SkillEnd(); });
}

bool SkillBase::IsBeingCast() const {
    if (!m_actor || !m_actor->Enabled() || SubSkill || m_actor->curActorState() != AS_ATTACK) return false;
    const auto* attack = m_actor->State<AttackState>();
    // The attack state's own record decides where it has one, since two casts may share an ID.
    // Otherwise the caster's current skill ID has to do.
    return attack && attack->m_curSkillBase ? attack->m_curSkillBase == this : m_actor->m_curCastSkillID == m_skillID;
}

bool SkillBase::IsFollowed() const {
    if (!m_actor || SubSkill || m_actor->curActorState() != AS_ATTACK) return false;
    const auto* attack = m_actor->State<AttackState>();
    // Unlike IsBeingCast, this needs a different skill on record; an empty record doesn't count as
    // a follower.
    return attack && attack->m_curSkillBase && attack->m_curSkillBase != this;
}

void SkillBase::SkillAnimationIsOver() {
    if (IsBeingCast()) m_actor->SkillEnd(0);
}

void SkillBase::SkillEnd() {
    const LifeRef<SkillBase> self = this;
    CancelCalls("SkillEnd");
    IsOver = true;
    // If the next skill has begun, the sounds are its own and must go on.
    if (m_actor && !IsFollowed()) {
        m_actor->StopSound();
        m_actor->StopSound2();
    }
    EndBullets();
    if (!self) return;
    // Copies for the lines after caster->SkillEnd, which may take this object away.
    const ActorRef caster = m_actor;
    const int skillID = m_skillID;
    // Asked before the caster leaves its state, because that may change its current skill.
    const bool isLast = caster && !SubSkill && caster->m_curCastSkillID == skillID;
    // Leaving its state the caster may break this skill, and cast the next one.
    if (IsBeingCast()) caster->SkillEnd(0);
    // Cleared only if the ID is still this skill's and the caster isn't attacking again; otherwise
    // a cast begun in between would lose its ID.
    if (isLast && caster && caster->m_curCastSkillID == skillID && caster->curActorState() != AS_ATTACK)
        caster->m_curCastSkillID = 0;
    if (!self) return;
    DestroyEfx();
    // Comes last, since the object belongs to the pool from here on.
    GiveBack(Owner());
}

void SkillBase::BreakSkill(const StateParameter& stateParm) {
    const SkillRow* skill = m_skillDesc();
    // A preview of such a skill can still be broken, as nothing is being cast.
    if (skill && skill->subtype == unstoppable && !m_onlyShowSkillScope) return;
    const LifeRef<SkillBase> self = this;
    // Removes the pending SkillEnd too, so the object has to be given back here.
    CancelCalls();
    IsOver = true;
    // The list is emptied first, so a part that reaches back to this skill while breaking doesn't
    // disturb the loop.
    for (const LifeRef<SkillBase>& part : std::exchange(m_parts, {}))
        if (part) part->BreakSkill(stateParm);
    EndBullets();
    if (!self) return;
    DestroyEfx();
    // DestroyEfx merely detaches the action's effect and lets it play out. A caster that is hit or
    // dies loses the effect at once, along with the routine that would bring further ones.
    if (stateParm.state == AS_DEATH || stateParm.state == AS_BEHIT) {
        if (m_actionEfx) m_actionEfx->DestoryObject();
        if (m_actor && m_actionRoutine) m_actor->StopRoutine(m_actionRoutine);
    }
    GiveBack(Owner());
}

void SkillBase::TellLack(int skillID, const char* what) {
    std::set<int>& known = named;
    if (known.insert(skillID).second) LogMgr::ErrorLog("Skill {0} has no {1}", skillID, what);
}

void SkillBase::EndBullets() {
    // Works on a list taken out of the skill, because an ending bullet may call back and change
    // the member.
    for (const LifeRef<Bullet>& bullet : std::exchange(attachingBulletList, {}))
        if (bullet) bullet->AutoEnd();
}

void SkillBase::DestroyEfx() {
    if (m_actionEfx) m_actionEfx->DetachObject();
    for (const LifeRef<SceneObject>& cell : std::exchange(m_skillCellObjectlist, {}))
        if (cell) GiveBack(*cell);
    // Once a next skill is playing, stopping the action could cut off that skill's clip. The name
    // is empty before the first cast, so nothing is stopped then.
    if (m_actor && !m_strActionName.empty() && !IsFollowed()) m_actor->StopAction(m_strActionName);
}

bool SkillBase::IsSubSkill(int skillId) const {
    return compositedSkillCell && compositedSkillCell->HasSubSkill(skillId);
}

// Cells.

bool SkillBase::IsLeftOut(const ISkillCellData& cellData) const {
    // Pets keep their dash record whoever they belong to, and without a caster nothing is left
    // out.
    return m_actor && !m_actor->IsLocalPlayer() && m_actor->m_ActorType != AT_PET &&
           dynamic_cast<const MovePosAttackDesc*>(&cellData);
}

// The cell gets its parent and its area flag before init runs, so init can rely on both. It joins
// the list only afterwards, so events sent during init don't reach it. Null comes back for a
// missing template, for an object without a cell, and when init has done away with the object.
ISkillCell* SkillBase::MakeCell(const ISkillCellData& cellData, const std::function<void(ISkillCell&)>& init) {
    const LifeRef<SceneObject> object = CoreEntry::gGameObjPoolMgr()->InstantiateSkillCell(cellData.prefabPath);
    if (!object) return nullptr;
    object->GetNode().SetParent(&GetNode());
    auto* cell = object->Get<ISkillCell>();
    if (!cell) {
        GiveBack(*object);
        return nullptr;
    }
    cell->SetAoeState(m_bIsAoe);
    init(*cell);
    if (!object) return nullptr;
    AddSkillCell(*object);
    return cell;
}
ISkillCell* SkillBase::CreateCell(const ISkillCellData& cellData) {
    return MakeCell(cellData, [&](ISkillCell& cell) { cell.Init(cellData, *this); });
}
ISkillCell* SkillBase::CreateCell(const ISkillCellData& cellData, CActorObject& actorBase) {
    return MakeCell(cellData, [&](ISkillCell& cell) { cell.Init(cellData, *this, actorBase); });
}
bool SkillBase::PreloadCell(const ISkillCellData& cellData) {
    // The cell gets Preload in place of Init, but is listed like any other and goes back to the
    // pool when the skill is broken.
    return MakeCell(cellData, [&](ISkillCell& cell) { cell.Preload(cellData, *this); }) != nullptr;
}

void SkillBase::AddSkillCell(SceneObject& skillCell) {
    m_skillCellObjectlist.push_back(skillCell);
    skillCell.GetNode().SetParent(&GetNode());
    // Cells start at the skill's own place, so a local offset that a cell gives its own node in
    // Init doesn't survive this.
    skillCell.GetNode().ResetLocal();
}
void SkillBase::AttachABullet(Bullet& bullet) {
    bullet.GetNode().SetParent(&GetNode());
    attachingBulletList.push_back(bullet);
}
void SkillBase::AddPart(SkillBase& part) {
    // Has to come after the part's Init, which sets the flag to false. It keeps the part from
    // ending its caster's attack state or clearing its current skill.
    part.SubSkill = true;
    m_parts.push_back(part);
}
void SkillBase::SendEvent(SkilCellActionType eventType, std::span<const CommonParam> valueArgs) {
    // Goes through a copy, as a handler may add cells or end the skill. Those gone in the meantime
    // are empty references and are skipped.
    for (const LifeRef<SceneObject>& cell : std::vector(m_skillCellObjectlist))
        if (auto* component = cell ? cell->Get<ISkillCell>() : nullptr) component->OnEvent(eventType, valueArgs);
}

// Without a caster the time is 0, as if the clip had just begun.
float SkillBase::GetCurActionTime() const { return m_actor ? m_actor->GetCurActionTime(m_actor->m_curActionName) : 0; }
CActorObject* SkillBase::GetSelTarget() const { return m_actor ? m_actor->GetSelTarget() : nullptr; }
engine::Node* SkillBase::FindChildTransform(const std::string& transformName) const {
    return m_actor ? CommonTools::DeepFindChild(m_actor->GetNode(), transformName) : nullptr;
}
void SkillBase::HideSelf() {
    if (m_actor) m_actor->HideSelf();
}

void SkillBase::LateStep() {
    if (m_onlyShowSkillScope && !m_actor) return HideSkillScope();  // nobody else would end the preview
    Syncm_transform();
}
void SkillBase::Syncm_transform() {
    // PositionCell clears the flag when it steers the skill itself.
    if (!shouldUpdatePositionToCastObj || !m_actor) return;
    BaseTool::SetPosition(GetNode(), m_actor->GetPosition());
    GetNode().SetRotation(m_actor->GetNode().Rotation());
}

const SkillRow* SkillBase::m_skillDesc() const { return SkillRow::Find(m_skillID); }
const EffectRow* SkillBase::m_skilleffect() const {
    const SkillRow* skill = m_skillDesc();
    // For SEK_SELF the first effect isn't looked up at all, and the result is null. Start then
    // leaves m_bIsAoe as it is.
    return skill && skill->e_type[0] != SEK_SELF ? EffectRow::Find(skill->effect[0]) : nullptr;
}

}  // namespace Orvex
