/*
 * Cells that act on the caster or on the monsters around it. Stealth and immunity begin once, at a
 * start time counted from Begin, and stealth remembers whom it hid so that it can be undone. The
 * pull works anew in each frame: FrameStep picks living monsters that the caster may aim at, and
 * ApplyForce moves each a little towards the cell's own node.
 */
#include "client/actors/skills/GuardCells.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/World.h"

namespace Orvex {

void StealthCell::Begin(SkillBase&, CActorObject& caster) {
    auto* stealth = Data<StealthCellDesc>();
    // A caster that is already invisible is left alone, so the end of this cell does not reveal
    // it.
    if (!stealth || !caster.mVisiable) return;
    if (stealth->startTime > 0)
        CallLater("EnterStealth", stealth->startTime, [this] { EnterStealth(); });
    else
        EnterStealth();
}

void StealthCell::EnterStealth() {
    const float seconds = Data<StealthCellDesc>()->durationTime;
    CActorObject* caster = Caster();
    if (!caster || seconds <= 0) return;
    m_hidden = caster;
    caster->HideSelf();
    caster->HideBlobShadow();
    caster->HideEffect();
    CallLater("ExitStealth", seconds, [this] { ExitStealth(); });
}

void StealthCell::ExitStealth() {
    // Emptying the reference first makes a second call do nothing, as when the time runs out and
    // the cell is disabled later.
    const ActorRef caster = std::exchange(m_hidden, {});
    if (!caster || !caster->mVisiable) return;
    if (IActorState* state = caster->mActorState(); state && !state->CanShowSelf()) return;
    caster->ShowSelf();
    caster->ShowBlobShadow();
    caster->ShowEffect();
}

void StealthCell::OnDisabled() {
    DelayedCell::OnDisabled();
    // The base class has just cancelled the timed exit, so the caster has to be shown again here.
    ExitStealth();
}

void ImmuneCell::Begin(SkillBase&, CActorObject&) {
    auto* immune = Data<ImmuneCellDesc>();
    if (!immune) return;
    if (immune->startTime > 0)
        CallLater("StartImmune", immune->startTime, [this] { StartImmune(); });
    else
        StartImmune();
}
void ImmuneCell::StartImmune() {
    if (CActorObject* caster = Caster()) caster->RecoverHealth(Data<ImmuneCellDesc>()->keepTime);
}

void ForceFactoryCell::Init(const ISkillCellData& cellData, SkillBase& skillBase) {
    auto* force = dynamic_cast<const ForceFactoryCellDesc*>(&cellData);
    // A record of another kind clears the skill, which stops FrameStep from pulling with old
    // values.
    m_skillBase = force ? &skillBase : nullptr;
    if (!force) return;
    radiusSQ = force->Radius * force->Radius;
    speed = force->Speed;
}

void ForceFactoryCell::FrameStep() {
    const CActorObject* caster = m_skillBase ? m_skillBase->m_actor.Get() : nullptr;
    // This cell does not wait for a Begin, so it has to leave out previews itself.
    if (!caster || m_skillBase->m_onlyShowSkillScope) return;
    for (const ActorRef& monster : CoreEntry::gActorMgr()->GetAllMonsterActors())
        if (monster && !monster->IsDeath() && caster->IsAimActorType(*monster)) ApplyForce(*monster);
}

void ForceFactoryCell::ApplyForce(CActorObject& actor) const {
    if (!actor.CheckIfNotBossOrInQijue()) return;
    const engine::Vec3 here = actor.GetPosition(), way = GetNode().Position() - here;
    const float square = glm::dot(way, way);
    // Compares squares to save the root for those out of reach. Height counts in this distance,
    // and a monster exactly at the middle is left out because the division below would be by zero.
    if (square > radiusSQ || square == 0) return;
    engine::Vec3 step = way / std::sqrt(square) * speed * engine::World::Current().time.delta;
    step.y = 0;
    // Not past the middle, where it would tremble.
    const float left = glm::length(engine::Vec2(way.x, way.z)), length = glm::length(step);
    // With speed 10 and a frame of 0.02 seconds a level step is 0.2; if only 0.15 is left, it
    // shrinks to 0.15. Straight above or below the middle both lengths are 0, and nothing is
    // divided.
    if (length > left) step *= left / length;
    if (BaseTool::CanMoveToPos(here, here + step, actor.GetColliderRadius()))
        BaseTool::SetPosition(actor.GetNode(), here + step);
}

}  // namespace Orvex
