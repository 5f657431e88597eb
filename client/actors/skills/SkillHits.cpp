/*
 * Applies the damage of skills and buffs to actors and lets the local player react to it. A hit is
 * packed into a BehitParam, handed to the target, and then, if it hurt the local player, may offer
 * another PK mode, select the attacker and start fighting back. The actors are held by references
 * that are tested again after each step that can end them. IsSkillDamageRange is separate and only
 * answers whether a place lies in a skill's area.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/states/BehitParam.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/BaseTool.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

constexpr int deadly = 1000000;

/// Whoever is attacked while idle fights back. One who can be hit takes the place of one who can't.
void StrikeBack(CPlayerObject& player, const ActorRef& attacker) {
    auto fights = CoreEntry::gAutoAIMgr();
    if (!attacker || !fights || !fights->Config().AutoStrikeBack() || TaskMgr::RunTaskType != 0 ||
        player.AutoPathFind())
        return;
    // A running auto fight is left alone unless it is itself striking back and the new attacker
    // can be hit.
    if (fights->AutoFight() && !(fights->StrikesBack() && player.IsCanAttack(*attacker))) return;
    // Idle means that the last operation lies further back than the configured gap, in real
    // seconds.
    if (engine::RealNow() - fights->LastOPTime() > fights->Config().StrikeBackGapWithIdle())
        fights->StrikeBack(attacker);
}

/// In peace mode the player can't hit back. On maps that allow another mode it is offered, at most once a minute.
void OfferPKMode() {
    constexpr float between = 60;
    float& lastTime = PlayerData::LastNoteSwitchPKTime;
    const auto now = static_cast<float>(engine::RealNow());
    // A negative time means never offered. After an offer at 100 the next is possible from 160 on.
    if (PlayerData::Instance().CurPKMode != PK_MODE_PEACE || (lastTime >= 0 && now - lastTime < between)) return;
    // Set before the map is looked at, so a map that allows no change uses up the minute too.
    lastTime = now;
    const MapRow* map = MapMgr::Instance().Map();
    if (!map || map->changePK != 0 || !std::ranges::count(map->can_changePK, PK_MODE_EVIL)) return;
    if (auto panels = MainPanelMgr::Instance()) panels->ShowDialog("TipSwitchPKNote", true, 0);
}

void OnHurtByPlayer(CPlayerObject& player, CActorObject& attacker) {
    const ActorRef other = attacker;
    // A target that the player has already chosen is kept.
    if (!player.GetSelTarget()) player.SelectTarget(&attacker);
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = other.Get();
    Raise(GE_PLAYER_PK_HURT, parameter);
}

}  // namespace

void SkillMgr::OnSkillDamage(const DamageParam& damageParam) {
    // In the arena its own manager takes the whole hit, and nothing below runs.
    if (ArenaMgr::Instance().IsArenaFight()) return ArenaMgr::Instance().OnSkillDamage(damageParam);
    const ActorRef attacker = damageParam.attackActor, target = damageParam.behitActor;
    if (!attacker || !target || target->IsDeath()) return;
    const bool isOwn = attacker->IsLocalPlayer(), isOnPlayer = target->IsLocalPlayer();
    auto hit = std::make_shared<BehitParam>();
    hit->hp = damageParam.Damage;
    // Own hits become deadly: 250 turns into 1000250, added as double so that the sum can't
    // overflow an int. Otherwise the second switch reduces hits by or on the player to 1. With
    // both on, own hits stay deadly.
    if (m_bMiaoGuai && isOwn)
        hit->hp = engine::ToInt(double{deadly} + hit->hp);
    else if (m_bWuShang && ((isOwn && !m_bMiaoGuai) || isOnPlayer))
        hit->hp = 1;
    hit->damgageInfo = damageParam;
    // Copied first, because the target gets the shared hit and may change it.
    const int hp = hit->hp;
    target->OnSkillBeHit(hit);

    // Both are asked again, as the hit may have ended either of them.
    if (attacker && isOwn && target && target->mHealth) target->mHealth->ShowHPBar(5);
    if (hp <= 0 || !isOnPlayer) return;
    CPlayerObject* player = MainPlayer();
    if (player && attacker && attacker->m_ActorType == AT_REMOTE_PLAYER) {
        OfferPKMode();
        OnHurtByPlayer(*player, *attacker);
    }
    // The player is looked up again, since the listeners and the dialog before this may have
    // replaced it.
    if (CPlayerObject* still = MainPlayer()) StrikeBack(*still, attacker);
}

// Leaves the hit's hp at its default unless the deadly switch applies; the amount itself travels
// in the damage info.
void SkillMgr::OnBuffDamage(const DamageParam& damageParam) {
    if (!damageParam.behitActor || damageParam.behitActor->IsDeath()) return;
    auto hit = std::make_shared<BehitParam>();
    if (m_bMiaoGuai && damageParam.attackActor && damageParam.attackActor->IsLocalPlayer()) hit->hp = deadly;
    hit->displayType = DDT_BUFF;
    hit->damgageInfo = damageParam;
    damageParam.behitActor->OnSkillBeHit(hit);
}

// Measures on the ground plane, so height doesn't count. Circles and the fan take the target's
// radius into account, while the rectangle tests its centre alone. A skill without an effect row
// or with another range hits nothing.
bool SkillMgr::IsSkillDamageRange(int skillID, const engine::Node& srcTransform, const engine::Node& dstTransform,
                                  float dstRadius) {
    const EffectRow* effect = EffectRow::Find(skillID);
    if (!effect) return false;
    const engine::Vec3 from = srcTransform.Position(), to = dstTransform.Position();
    const engine::Vec3 heading = engine::ToEuler(srcTransform.Rotation());
    switch (effect->range) {
        case 1:
        case 2:
        case 5:
            return BaseTool::IsPointInCircleXZ(from, to, effect->distance, dstRadius);
        case 3:
            return BaseTool::PointInFunXZ(from, heading, effect->angle, effect->distance, to, dstRadius);
        case 4:
            return BaseTool::IsPointInRectangleXZ(from, heading, effect->angle, effect->distance, to);
        default:
            return false;
    }
}

}  // namespace Orvex
