/*
 * Deals a skill's damage at the times set in its records, along with what belongs to a hit: stun,
 * camera shake, frame stop and an effect left behind. Hits go through HitBySkill into
 * SkillMgr::OnSkillDamage, which can end the skill or one of the actors, so code that goes on
 * after a hit checks its references again. DamageCell hits a list of targets or the selected one,
 * and its chain variant jumps from monster to monster. The other two cells hit whoever the caster
 * collides with, or whoever stands in a rectangle that advances step by step.
 */
#include "client/actors/skills/DamageCells.h"

#include <algorithm>

#include "client/actors/HungEffect.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/CBrokenObject.h"
#include "client/actors/states/BehitParam.h"
#include "client/assets/pool/EffectPools.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/world/SceneMgr.h"
#include "client/world/effects/EffectLightningChain.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/render/ParticleSystem.h"

namespace Orvex {

using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr const char* lightningChain = "Effect/scence/fx_shandianlian";

}  // namespace

// Without a record the hit carries the default weight and movement and no stun.
void HitBySkill(const SkillBase& skill, CActorObject& target, const OneDamageInfo* info) {
    DamageParam hit;
    hit.skillID = skill.m_skillID;
    hit.attackActor = skill.m_actor;
    hit.behitActor = target;
    if (info) {
        hit.weight = info->resetSkillWeight;
        hit.isNotUseCurveMove = info->isNotUseCurveMove;
    }
    CoreEntry::gSkillMgr()->OnSkillDamage(hit);
    // The hit may have removed the target, so the reference is checked before the stun.
    if (!info || !info->dizzyParamDesc || !hit.behitActor) return;
    DizzyParam stun;
    // The record's time is scaled by 1000: a keepTime of 1.5 becomes 1500.
    stun.keepTime = info->dizzyParamDesc->keepTime * 1000;
    hit.behitActor->OnEnterDizzy(stun);
}

const OneDamageInfo* DamageCell::GetOneDamageInfo() const { return Data<OneDamageInfo>(); }

void DamageCell::Begin(SkillBase& skill, CActorObject&) {
    const OneDamageInfo* info = GetOneDamageInfo();
    if (!info) return;
    m_repeateKeep = info->keepTime;
    // A faster skill hits sooner: hitTime 1 at speed 2 gives 0.5, and if the action stands at 0.2
    // the hit is set for 0.3 from now. A moment already past hits at once.
    const float hit = info->hitTime / skill.m_speed, now = skill.GetCurActionTime();
    // Just reported: the hit is still scheduled, but a skill that ends first takes it along.
    if (hit > skill.m_overTime)
        LogMgr::LogError("技能结束时间:{0} < 打击时间:{1} , 将引发释放不出来 的BUG  skillID:{2}", skill.m_overTime, hit,
                         skill.m_skillID);
    if (now < hit) return CallLater("CalculateDamage", hit - now, [this] { CalculateDamage(); });
    LogMgr::Log("----curTime:{0}     hitTime:{1}", now, hit);
    CalculateDamage();
}

void DamageCell::CalculateDamage() {
    // Drops a hit still waiting, so a direct call doesn't lead to two of them.
    CancelCalls("CalculateDamage");
    const OneDamageInfo* info = GetOneDamageInfo();
    if (!info || !Caster() || !m_skillBase->m_skillDesc()) return;
    const engine::LifeRef<DamageCell> self = this;
    const bool hasHit = m_bIsAoe ? HitTargetList() : HitSelectedTarget();
    // A hit can end the skill, and this cell with it.
    if (!self || !Caster()) return;
    if (info->m_bUseRemain) LeaveEffect();
    const bool shakes = Caster()->IsLocalPlayer() || Caster()->m_ActorType == AT_BOSS;
    // A shake marked activeWhenHit needs a target that was hit; others come with each strike, even
    // one into the air.
    if (shakes && info->cameraShakeDesc && (hasHit || !info->cameraShakeDesc->activeWhenHit))
        m_skillBase->CreateCell(*info->cameraShakeDesc);
    Repeat();
}

// Counts the strikes after the first: keepTime 3 gives one plus three, four in all. The pause
// shrinks with the skill's speed, so damageDiff 0.5 at speed 2 waits 0.25.
void DamageCell::Repeat() {
    const OneDamageInfo& info = *GetOneDamageInfo();
    if (!info.isRepeatedly || m_repeateKeep <= 0) return;
    --m_repeateKeep;
    CallLater("CalculateDamage", info.damageDiff / m_skillBase->m_speed, [this] { CalculateDamage(); });
}

bool DamageCell::HitTargetList() {
    const engine::LifeRef<SkillBase> skill = m_skillBase;
    const OneDamageInfo* info = GetOneDamageInfo();
    const int aim = skill->m_skillDesc()->faction_limit;
    const ActorRef caster = skill->m_actor;
    auto actors = CoreEntry::gActorMgr();
    const bool isArena = ArenaMgr::Instance().IsArenaFight();
    bool hasHit = false;
    // Goes through a copy, because a hit can change the caster's list.
    for (int64_t id : std::vector(caster->m_TargetList)) {
        // In the arena the ids are looked up among players, elsewhere among all actors by server
        // id. Ids without an actor are skipped.
        const ActorRef target = isArena ? actors->GetPlayerActorByServerID(id) : actors->GetActorByServerID(id);
        if (!target || !caster->IsSkillAim(aim, *target)) continue;
        hasHit = true;
        HitBySkill(*skill, *target, info);
        // Once the skill is over or the caster gone, the remaining targets go unhit, but hasHit
        // still reports those before.
        if (!skill || skill->IsOver || !caster) break;
        if (target && target->m_ActorType == AT_BOSS && caster->IsLocalPlayer() && info->frameStopDesc)
            skill->CreateCell(*info->frameStopDesc, *target);
    }
    return hasHit;
}

bool DamageCell::HitSelectedTarget() {
    CActorObject* target = Caster()->GetSelTarget();
    const SkillRow& row = *m_skillBase->m_skillDesc();
    // The range is tested at the moment of the strike, from this cell's node and with the target's
    // collider radius, so a target that has moved away in the meantime isn't hit.
    if (!target || !Caster()->IsSkillAim(row.faction_limit, *target) ||
        !SkillMgr::IsSkillDamageRange(row.effect[0], GetNode(), target->GetNode(), target->GetColliderRadius()))
        return false;
    HitBySkill(*m_skillBase, *target, GetOneDamageInfo());
    return true;
}

void DamageCell::LeaveEffect() {
    constexpr float noTime = 0.001f;
    const SkillActionRow* action = SkillActionRow::Of(m_skillBase->m_skillID);
    if (!action || action->remain.empty()) return;
    SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(action->remain);
    if (!effect) return;
    float life = 0;
    // The longest part decides: parts of 1.2 and 2 seconds give 2. A skillEfxLength above 0
    // overrides that, and if both leave nothing, the length of the caster's action is used.
    for (auto* part : effect->GetInTree<engine::CurveAnimation>(true)) life = std::max(life, part->Life());
    if (action->skillEfxLength > 0) life = action->skillEfxLength;
    if (life <= noTime) life = Caster()->GetActionLength(action->animation);
    auto& remains = effect->GetOrAdd<EffectAttachPool>();
    remains.InitRemain(&Caster()->Owner(), life, false);
    m_RemainEfx = remains;
}

void DamageCell::EndDamage() {
    CancelCalls("CalculateDamage");
    if (m_RemainEfx) m_RemainEfx->DestoryObject();
}

void DamageCell::OnDisabled() {
    DelayedCell::OnDisabled();
    HideDecal();
}

void DamageCell::HideDecal() {
    CActorObject* caster = Caster();
    auto events = CoreEntry::gEventMgr();
    if (!caster || !events) return;  // or the world ends
    // The mark belongs to the caster and not to the cell, so this clears it whichever cell put it
    // there.
    if (caster->m_WarningefxObj) CoreEntry::gGameObjPoolMgr()->Destroy(caster->m_WarningefxObj);
    if (caster->m_ActorType == AT_BOSS) events->TriggerEvent(GE_BOSS_SKILL_END, nullptr);
}

void DamageCell::ShowSkillScope() {
    CActorObject* caster = Caster();
    const OneDamageInfo* info = GetOneDamageInfo();
    // A caster has one mark at a time; while one is there, no second is made.
    if (!caster || !info || caster->m_WarningefxObj) return;
    const FunDamageNode& fan = info->damageNode.funDamage;
    const RectDamageNode& rectangle = info->damageNode.rectDamage;
    // A single-target skill is shown as a circle from the fan's radius, whatever its type. Among
    // area skills a rectangle gets its own mark, a fan of 360 the circle and any other fan the
    // sector; further types get none.
    const bool isRectangle = m_bIsAoe && info->type == DTID_RECT, isSector = m_bIsAoe && fan.angle != 360;
    if (!isRectangle && m_bIsAoe && info->type != DTID_FUN) return;
    SceneObject* decal =
        CoreEntry::gGameObjPoolMgr()->InstantiateEffect(isRectangle ? "Effect/skill/remain/fx_yujing_changfanglan"
                                                        : isSector  ? "Effect/skill/remain/fx_yujing_shanxinglan"
                                                                    : "Effect/skill/remain/fx_yujing_yuanlan");
    if (!decal) return;
    caster->m_WarningefxObj = decal;
    engine::Node& node = decal->GetNode();
    constexpr float overGround = 0.35f;
    float height = overGround;
    if (isRectangle) {
        node.SetLocalScale({rectangle.width * 2, 0, rectangle.length});
    } else {
        // Each mark is scaled by its own factor: a radius of 5 gives 5.15 for the sector and 12
        // for the circle.
        const float scale = isSector ? fan.radius * 1.03f : fan.radius * 2 * 1.2f;
        decal->GetOrAdd<engine::ParticleScaler>().SetScale(scale);
        node.SetLocalScale(Vec3(scale));
        // The sector is set below the caster's position, and deeper the larger it is: a scale of
        // 5.15 gives about -0.3.
        if (isSector) height = -overGround * scale / 6;
    }
    // Must come before the position, which for a rectangle is shifted along the node's new forward
    // direction.
    node.SetRotation(caster->GetNode().Rotation());
    node.SetPosition(caster->GetPosition() + Vec3(0, height, 0) +
                     (isRectangle ? node.Forward() * rectangle.offDistance : Vec3(0)));
}

void DamageCell::Preload(const ISkillCellData& cellData, SkillBase& skillBase) {
    auto* info = dynamic_cast<const OneDamageInfo*>(&cellData);
    if (!info) return;
    if (info->frameStopDesc) skillBase.PreloadCell(*info->frameStopDesc);
    if (info->cameraShakeDesc) skillBase.PreloadCell(*info->cameraShakeDesc);
}

// Builds the chain but hits no one itself: the effect gets this cell and the chain, and the
// overload that takes an object deals one hit.
void LightningChainCell::CalculateDamage() {
    CancelCalls("CalculateDamage");
    const SkillRow* skill = Caster() ? m_skillBase->m_skillDesc() : nullptr;
    if (!skill || !GetOneDamageInfo()) return;
    CActorObject& caster = *Caster();
    std::vector<std::pair<float, CActorObject*>> nearest;
    for (const ActorRef& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        if (!monster || !caster.IsSkillAim(skill->faction_limit, *monster)) continue;
        const Vec3 way = monster->GetPosition() - caster.GetPosition();
        nearest.emplace_back(glm::dot(way, way), monster.Get());
    }
    // Nearest to the caster first, by squared distance, which sorts the same without a root.
    std::stable_sort(nearest.begin(), nearest.end(), [](auto& a, auto& b) { return a.first < b.first; });
    std::vector<ActorRef> chain{caster};
    for (const auto& [distance, monster] : nearest)
        if (SkillMgr::IsSkillDamageRange(skill->effect[0], chain.back()->GetNode(), monster->GetNode(),
                                         monster->GetColliderRadius()))
            chain.emplace_back(monster);
    // Comes before the early return, so a strike that finds no one still leads to the next.
    Repeat();
    // The caster is the first link, so fewer than two means that there is no target.
    if (chain.size() < 2) return;
    SceneObject* lightning = ShowEffectAt(lightningChain, Vec3(0), 2);
    if (lightning) lightning->GetOrAdd<EffectLightningChain>().Init(*this, chain);
}

void LightningChainCell::CalculateDamage(SceneObject& obj) {
    const ActorRef target = obj.Get<CActorObject>();
    const OneDamageInfo* info = GetOneDamageInfo();
    if (!target || !Caster() || !info) return;
    const engine::LifeRef<LightningChainCell> self = this;
    HitBySkill(*m_skillBase, *target, info);
    if (!self || !Caster() || !target) return;
    if (target->m_ActorType != AT_MONSTER && target->m_ActorType != AT_MECHANICS) return;
    // The record tells for how long, but not by which cell.
    m_stop = info->frameStopDesc ? *info->frameStopDesc : FrameStopCellDesc{};
    // The record is a member because a cell may keep a pointer to the one it was made from, as
    // CompositedSkillCell does; a local would be gone by then.
    m_stop.prefabPath = "Skill/Cell/frameStop";
    m_skillBase->CreateCell(m_stop, *target);
}

void LightningChainCell::Preload(const ISkillCellData& cellData, SkillBase& skillBase) {
    DamageCell::Preload(cellData, skillBase);
    auto pools = CoreEntry::gGameObjPoolMgr();
    // Taking each effect from the pool once and giving it back has it loaded before the first
    // strike.
    for (const char* path : {lightningChain, EffectLightningChain::bolt})
        if (SceneObject* effect = pools->InstantiateEffect(path)) pools->Destroy(effect);
}

void CollideDamageCell::Begin(SkillBase& skill, CActorObject&) {
    auto* collide = Data<CollideDamageDesc>();
    if (!collide) return;
    m_aimTransformList.clear();
    // The time counts from the start of the action, so what has already passed is taken off: 0.8
    // with the action at 0.3 leaves 0.5. If nothing is left, the event isn't sent.
    const float left = collide->endCarryOffTargetTime - skill.GetCurActionTime();
    if (left > 0) CallLater("EndCarryOffTarget", left, [this] { EndCarryOffTarget(); });
    CoreEntry::gEventMgr()->AddListener(GE_MOVE_COLLIDE_TARGET,
                                        Orvex::EventFunction::Of<&CollideDamageCell::EventFunction>(this), true);
}

void CollideDamageCell::OnDisabled() {
    DelayedCell::OnDisabled();
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_MOVE_COLLIDE_TARGET,
                               Orvex::EventFunction::Of<&CollideDamageCell::EventFunction>(this));
}

void CollideDamageCell::EventFunction(GameEvent, EventParameter* parameter) {
    auto* touched = parameter && parameter->goParameter ? parameter->goParameter->Get<CActorObject>() : nullptr;
    CActorObject* caster = Caster();
    // An event that names no mover is taken as the caster's own.
    const bool isOthersDash = caster && parameter->goParameter1 && parameter->goParameter1 != &caster->Owner();
    if (!touched || !caster || isOthersDash || touched->m_ActorType == caster->m_ActorType ||
        !caster->IsSkillAim(FACTION_ENEMY, *touched))
        return;
    // Each actor is hit once per Begin, however often the caster runs into it.
    if (std::find(m_aimTransformList.begin(), m_aimTransformList.end(), touched) != m_aimTransformList.end()) return;
    m_aimTransformList.emplace_back(touched);
    HitBySkill(*m_skillBase, *touched);
}

void CollideDamageCell::EndCarryOffTarget() {
    if (m_skillBase) m_skillBase->SendEvent(SE_STOP_CARRYOFF_TARGET);
}

// Starts the walk along the recorded steps. Each step turns the node, strikes the rectangle ahead,
// moves on by the step's length and waits for the next one's hitTime, which therefore counts from
// the strike before it.
void CurveDamageCell::Begin(SkillBase&, CActorObject&) {
    auto* path = Data<CurveDamageCellDesc>();
    if (!path || path->curveDamageInfoList.empty()) return;
    GetNode().SetParent(nullptr);  // the skill moves on without it
    m_curIndex = 0;
    Wait(path->curveDamageInfoList.front().hitTime);
}

void CurveDamageCell::Wait(float seconds) {
    CallLater("CalculateDamage", seconds, [this] { CalculateDamage(); });
}

void CurveDamageCell::CalculateDamage() {
    auto* path = Data<CurveDamageCellDesc>();
    if (!Caster() || !path || m_curIndex >= path->curveDamageInfoList.size()) return;
    const OneCurveDamageInfo& step = path->curveDamageInfoList[m_curIndex];
    engine::Node& node = GetNode();
    // The documents' angles are made for this factor.
    constexpr float asAuthored = 0.017453292f;
    node.SetRotation(node.Rotation() * engine::FromEuler({0, step.offsetAngle * asAuthored, 0}));

    const engine::LifeRef<CurveDamageCell> self = this;
    const Vec3 here = node.Position(), heading = engine::ToEuler(node.Rotation());
    // The squared distance to a far corner of the rectangle: length 4 and width 2 give 16 + 1 =
    // 17. Monsters beyond 18 squared are dropped before the exact test.
    const float half = step.damageWidth / 2, reach = step.damageLength * step.damageLength + half * half;
    // A copy, since a hit can take monsters out of the manager's list during the loop.
    for (const ActorRef& monster : std::vector(CoreEntry::gActorMgr()->GetAllMonsterActors())) {
        if (!monster) continue;
        const Vec3 there = monster->GetPosition(), way(there.x - here.x, 0, there.z - here.z);
        // The area's own test is a little generous at its edges.
        if (glm::dot(way, way) > reach + 1 || monster->m_ActorType == Caster()->m_ActorType) continue;
        if (!Caster()->IsAimActorType(*monster) ||
            !BaseTool::IsPointInRectangleXZ(here, heading, step.damageLength, step.damageWidth, there))
            continue;
        HitBySkill(*m_skillBase, *monster);
        // The hit may have ended the skill, and the steps still to come end with it.
        if (!self || !Caster()) return;
    }
    // Breakable objects react to the local player's strikes alone, in the same rectangle as the
    // monsters.
    if (Caster()->IsLocalPlayer())
        for (const auto& object : CoreEntry::gSceneMgr()->brokedObjArray()) {
            auto* crate = object ? object->Get<CBrokenObject>() : nullptr;
            if (crate && BaseTool::IsPointInRectangleXZ(here, heading, step.damageLength, step.damageWidth,
                                                        crate->GetNode().Position()))
                crate->DoBroked(Caster()->Owner(), 3);
        }
    // After the last step nothing more is scheduled, and the node stays where it struck.
    if (++m_curIndex >= path->curveDamageInfoList.size()) return;
    node.SetPosition(node.Position() + node.Forward() * step.length);
    Wait(path->curveDamageInfoList[m_curIndex].hitTime);
}

}  // namespace Orvex
