/*
 * Skill cells that move actors about: one sends its caster on a dash, the others shift the
 * monsters around a point ahead of the skill. A dash starts in Begin, which asks Length how far to
 * go and hands that to Dash; LateStep then reports whoever the moving caster touches, and
 * OnDisabled ends the move and gives the input back. The focus cells wait for their hit time,
 * gather monsters in CalculateDamage and leave to each subclass's Move what happens to them.
 */
#include "client/actors/skills/MoveCells.h"

#include <algorithm>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/states/AnimationCurveBase.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/world/SceneMgr.h"
#include "engine/tween/Tween.h"

namespace Orvex {

using engine::Vec3;

// The input is locked and the caster noted before any check, so OnDisabled can release the lock
// whichever way this returns.
void CurveMoveCell::Begin(SkillBase& skill, CActorObject& caster) {
    caster.ReqirueCanNotBeControlledByInput();
    m_heldCaster = caster;
    if (CoreEntry::gSceneMgr()->IsPlayerOnElevator() || !Data<MovePosAttackDesc>()) return;
    if (!skill.m_skillDesc()) return LogMgr::LogError("non SkillDesc! {0}", skill.m_skillID);
    const float length = Length(skill, caster);
    if (length > 0) Dash(skill, caster, length);
}

// With 5 between the centres, radii of 0.5 each and the 0.2 margin, the gap is 3.8; a moveDistance
// of 3 then gives 3. The result can be negative when the bodies are close, and Begin makes no dash
// for that.
float CurveMoveCell::Length(SkillBase& skill, CActorObject& caster) const {
    constexpr float beforeSelected = 0.5f, betweenBodies = 0.2f;
    const auto& move = *Data<MovePosAttackDesc>();
    const Vec3 here = GetNode().Position();
    float free = move.moveDistance;
    if (caster.IsLocalPlayer() && caster.m_SelectTargetObject)
        free = std::min(free, glm::distance(here, caster.m_SelectTargetObject->GetPosition()) - beforeSelected);
    CActorObject* target = caster.GetAttackObj();
    if (!target) target = skill.m_hitActor.Get();
    if (!target) {
        LogMgr::Log("CurveMove:no target");
        return free;
    }
    // A dash that doesn't stop for its target covers the full distance, and the shortening for the
    // selected target above is dropped.
    if (!move.isStopForTarget) return move.moveDistance;
    const float gap = glm::distance(here, target->GetPosition()) - caster.GetColliderRadius() -
                      target->GetColliderRadius() - betweenBodies;
    return std::min(gap, free);
}

void CurveMoveCell::Dash(SkillBase& skill, CActorObject& caster, float length) {
    const auto& move = *Data<MovePosAttackDesc>();
    const Vec3 here = GetNode().Position();
    const Vec3 end = BaseTool::GetGroundPoint(here + GetNode().Forward() * length);
    // A zero vector stands for no ground, so the dash is given up before m_needMove is set.
    if (end == Vec3(0)) return;
    m_needMove = true;
    // Only the local player works out its goal here, cut short where the line can't be walked.
    // Other casters run to the m_CurveMovePos they already hold.
    const Vec3 goal = caster.IsLocalPlayer() ? BaseTool::GetGroundPoint(BaseTool::GetLineReachablePos(here, end))
                                             : caster.m_CurveMovePos;
    // Kept in the cell and not in a local, since the move gets its address and OnEvent changes it
    // later.
    m_param = {move.isCarryOffTarget, move.isStopForTarget,
               move.resetAimActorTypeList.value_or(std::vector<ActorType>{})};
    if (const SkillActionRow* action = SkillActionRow::Of(skill.m_skillID))
        m_uuid = caster.UseCurveData3(action->animation, goal, &m_param);
    if (move.efxPrefab.empty()) return;
    if (auto* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(move.efxPrefab))
        effect->GetOrAdd<EffectAttachPool>().Init(&caster.Owner(), 1, false);
}

void CurveMoveCell::LateStep() {
    // m_needMove is set only by Dash, so a cell whose Begin gave up does nothing here.
    if (!m_needMove || !m_skillBase) return;
    m_skillBase->Syncm_transform();
    TouchOthers();
}

void CurveMoveCell::TouchOthers() {
    CActorObject* caster = Caster();
    auto* moves = caster ? caster->m_animationCurveBase.get() : nullptr;
    if (!moves || !moves->IsMoving()) return;
    // Listeners of the event raised below may end the skill and this cell with it, so the loop
    // checks this reference before it goes on.
    const engine::LifeRef<CurveMoveCell> self = this;
    const Vec3 here = caster->GetPosition();
    const float body = caster->GetColliderRadius();
    for (const ActorRef& other : CoreEntry::gActorMgr()->GetAllActors()) {
        if (!other || other == caster || other->IsDeath()) continue;
        const Vec3 way = other->GetPosition() - here;
        const float reach = body + other->GetColliderRadius();
        // Squares are compared to spare a root, and height is ignored. Radii 0.5 and 0.7 reach
        // 1.2, squared 1.44; an actor 1 off in x, 0.5 in z and 3 above gives 1.25 and counts as
        // touched. Nobody is remembered, so one who stays in reach is reported on every LateStep
        // of the move.
        if (way.x * way.x + way.z * way.z > reach * reach) continue;
        EventParameterPtr touch = EventParameter::Get();
        touch->goParameter = &other->Owner();
        touch->goParameter1 = &caster->Owner();
        Raise(GE_MOVE_COLLIDE_TARGET, touch);
        if (!self || !Caster()) return;  // the hit has ended the skill
    }
}

void CurveMoveCell::OnEvent(SkilCellActionType eventType, std::span<const CommonParam>) {
    if (eventType == SE_STOP_CARRYOFF_TARGET) m_param.isCarryOffTarget = false;
}

void CurveMoveCell::OnDisabled() {
    DelayedCell::OnDisabled();
    // Both fields are emptied before the caster is called, so a second call finds no caster and
    // can't release the input lock twice.
    const ActorRef caster = std::exchange(m_heldCaster, {});
    const int move = std::exchange(m_uuid, -1);
    m_needMove = false;
    if (!caster) return;
    caster->ReleaseCanNotBeControlledByInput();
    auto scene = CoreEntry::gSceneMgr();
    if (!scene || !scene->IsPlayerOnElevator()) caster->ExitAnimationCurveMove(move);
    // The cast has told the server only where the dash should lead.
    if (auto* own = dynamic_cast<MainPlayerMove*>(caster->m_move.Get()); own && move != -1) own->ReportPlace();
}

void CurveMoveCell::Preload(const ISkillCellData& cellData, SkillBase&) {
    auto* move = dynamic_cast<const MovePosAttackDesc*>(&cellData);
    if (!move || move->efxPrefab.empty()) return;
    auto pools = CoreEntry::gGameObjPoolMgr();
    // Made and given straight back, so that the pool has met the prefab before the first dash
    // needs it.
    if (auto* effect = pools->InstantiateEffect(move->efxPrefab)) pools->Destroy(effect);
}

void FocusCell::Begin(SkillBase& skill, CActorObject&) {
    auto* info = Data<OneDamageInfo>();
    if (!info) return;
    // A cell that begins late in the clip acts at once: at speed 2 a hitTime of 0.6 counts as
    // reached from 0.3 on.
    if (skill.GetCurActionTime() >= info->hitTime / skill.m_speed) return CalculateDamage();
    CallLater("CalculateDamage", info->hitTime, [this] { CalculateDamage(); });
}

// Deals no damage itself: it finds the focus and passes each monster within the area to Move.
void FocusCell::CalculateDamage() {
    constexpr float body = 1;
    auto* info = Data<OneDamageInfo>();
    if (!Caster() || !info) return;
    const engine::Node& skill = m_skillBase->GetNode();
    const FunDamageNode& area = info->damageNode.funDamage;
    Vec3 focus = skill.Position() + skill.Forward() * area.offDistance;
    if (BaseTool::GetWallHitPoint(skill.Position(), focus) != focus) focus = BaseTool::GetGroundPoint(focus);
    // With no ground there, the skill's own place becomes the focus.
    if (focus == Vec3(0)) focus = skill.Position();
    for (const ActorRef& monster : CoreEntry::gActorMgr()->GetAllMonsterActors())
        if (monster && BaseTool::IsPointInCircleXZ(focus, monster->GetPosition(), area.radius, body))
            Move(*monster, focus);
}

void ThrowCell::Move(CActorObject& monster, Vec3) {
    constexpr float seconds = 0.6f;
    const Vec3 centre = m_skillBase->GetNode().Position(), way = centre - monster.GetPosition();
    // Mirrors the monster through the skill: from x = 3 with the centre at 5, way is 2 and the
    // landing is at 7. Without ground there the monster stays put.
    const Vec3 landing = BaseTool::GetGroundPoint(centre + way);
    if (landing != Vec3(0)) engine::Tween::Arc(monster.GetNode(), landing, glm::length(way), seconds);
}

void FocusAttackCell::Move(CActorObject& monster, Vec3 focus) {
    constexpr float seconds = 0.4f;
    // Caster() is used unchecked because CalculateDamage has tested it before the loop.
    if (Caster()->IsAimActorType(monster) && !CActorObject::IsActorEndure())
        engine::Tween::Position(monster.GetNode(), focus, seconds);
}

}  // namespace Orvex
