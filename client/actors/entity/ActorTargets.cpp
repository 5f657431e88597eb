/*
 * Decides who counts as friend or enemy of an actor and gathers the targets of its current skill.
 * Relation puts duels and the player's fighting mode ahead of the camps, and the aim tests build
 * on it. ChooseSkillTarget fills m_TargetList with server ids, the selected target first and then
 * the nearest monsters. The selection mark and the turning of the actor are handled here too.
 */
#include <map>

#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/features/social/GuildData.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"

namespace Orvex {

namespace {

// The order matters: these values are compared with the plain number that GetCampRelation returns.
enum CampRelation { Neutral, Friend, Enemy };

constexpr size_t mostTargets = 127;  // that a cast request holds

int Relation(int faction1, int faction2) {
    return ConfigDataMgr::Instance().Common().GetCampRelation(faction1, faction2);
}

/// The fighting mode that the player has chosen lets it hurt the other one.
bool MayFight(const CActorObject& player, const CActorObject& other) {
    // The fighting mode belongs to the local player, so the test yields false with anyone else as
    // the first argument. Relation therefore asks it in both directions.
    auto* foe = player.IsLocalPlayer() ? dynamic_cast<const COtherPlayer*>(&other) : nullptr;
    return foe && PlayerData::Instance().IsCanAttack(*foe);
}

/// Two who duel or may fight are enemies, of whatever camps they are.
int Relation(const CActorObject& one, const CActorObject& other) {
    if (ArenaMgr::Instance().AreOpponents(one.serverID, other.serverID) || MayFight(one, other) || MayFight(other, one))
        return Enemy;
    return Relation(one.mFaction, other.mFaction);
}

/// No target beyond it lies in the effect's area.
float Reach(const EffectRow& effect) {
    constexpr int rectangle = 4;  // its length is the angle
    // With distance 3 and angle 8, a rectangle reaches 11 and another shape 3.
    return effect.distance + (effect.range == rectangle ? effect.angle : 0);
}

}  // namespace

CActorObject* CActorObject::GetSelTarget() {
    const ArenaMgr& arena = ArenaMgr::Instance();
    // In an arena fight the opponent comes from the arena's own record, and the selected object is
    // ignored.
    if (!arena.IsArenaFight()) return m_SelectTargetObject.Get();
    return CoreEntry::gActorMgr()->GetPlayerActorByServerID(arena.GetAttackID(serverID));
}
int CActorObject::GetSelTargetID() const { return m_SelectTargetObject ? m_SelectTargetObject->m_nEntity : 0; }

bool CActorObject::IsSameCamp() const {
    return mFaction >= 14 && mFaction <= 16 && mFaction == PlayerData::Instance().Attr().Faction;
}
// Compares camps alone; with two numbers there are no actors whose duel or fighting mode could be
// looked up.
bool CActorObject::IsAimActorType(int faction1, int faction2) { return Relation(faction1, faction2) == Enemy; }

bool CActorObject::IsSkillAim(int AimType, const CActorObject& target) const {
    switch (AimType) {
        case FACTION_SELF:
            return &target == this;
        case FACTION_FRIEND:
            return Relation(*this, target) == Friend;
        case FACTION_ENEMY:
            return Relation(*this, target) == Enemy;
        case FACTION_NEUTRAL:
            return Relation(*this, target) == Neutral;
        default:
            return false;
    }
}

bool CActorObject::CheckBelong(const CActorObject& target) {
    constexpr int guild = 3;
    // Just the guild kind restricts anyone, and a guild id of 0 means that no guild has claimed
    // the target.
    return target.mBelongType != guild || target.mBelongID == 0 || target.mBelongID == GuildData::Instance().GuildID;
}

void CActorObject::ChooseSkillTarget() {
    // Cleared before the early returns, so that a cast without a skill row does not keep the
    // targets of the one before.
    m_TargetList.clear();
    const SkillRow* skill = GetCurSkillDesc();
    if (!skill) return;
    const int effectID = skill->effect[0];
    auto isInRange = [&](const CActorObject& target) {
        return SkillMgr::IsSkillDamageRange(effectID, GetNode(), target.GetNode(), target.GetColliderRadius());
    };
    if (CActorObject* target = GetSelTarget(); target && isInRange(*target) && IsCanAttack(*target))
        m_TargetList.push_back(target->serverID);

    const EffectRow* effect = EffectRow::Find(effectID);
    if (!effect || effect->max_num < 2) return;
    // Reach is measured from the actor, but the order of the extra targets from the selected one,
    // or from the actor if none is selected.
    const Vec3 here = GetPosition(), centre = m_SelectTargetObject ? m_SelectTargetObject->GetPosition() : here;
    std::map<float, int64_t> nearest;
    for (const ActorRef& item : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        CActorObject* monster = item.Get();
        if (!monster || monster == this || m_SelectTargetObject == monster) continue;
        const Vec3 there = monster->GetPosition();
        const engine::Vec2 way(there.x - here.x, there.z - here.z);
        // A cheap flat test on squared lengths that spares distant monsters the exact one. With a
        // distance of 5 and a collider radius of 0.5 the reach is 5.51, so a monster 6 away is
        // dropped (36 against about 30.4). The small surplus keeps rounding from dropping one on
        // the edge.
        const float reach = Reach(*effect) + monster->GetColliderRadius() + 0.01f;
        if (glm::dot(way, way) > reach * reach) continue;
        if (isInRange(*monster) && IsAimActorType(*monster) && IsCanAttack(*monster))
            nearest[glm::distance(centre, there)] = monster->serverID;
    }
    int added = 0;
    for (const auto& [distance, id] : nearest) {
        // One place of max_num is kept for the selected target, even if it was not added. With
        // max_num 4 the counter reaches 4 on the fourth monster, so at most three are pushed.
        if (++added >= effect->max_num || m_TargetList.size() >= mostTargets) return;
        m_TargetList.push_back(id);
    }
}

void CActorObject::SelectNpc(CActorObject& npc, bool bSet) {
    auto skills = CoreEntry::gSkillMgr();
    if (!m_SelectTargetObject || !skills) return;
    // A reference to the skill manager's one mark: it is loaded on first use and then moved from
    // npc to npc.
    auto& mark = skills->m_beSelectTagFriend;
    if (!mark) {
        auto original = CoreEntry::gResLoader()->LoadResource("Effect/common/fx_select_lv");
        if (!original) return;
        mark = engine::Instantiate(original->Root());
    }
    mark->SetActive(bSet);
    engine::Node& node = mark->GetNode();
    // The parent is set first, because the position and rotation that follow are relative to it.
    node.SetParent(&npc.GetNode());
    node.SetLocalPosition({0, 0.1f, 0});
    node.SetLocalRotation(engine::noRotation);
}

void CActorObject::TurnAround(float angle) {
    // Turns by an angle from the present rotation, while the overload below replaces the rotation
    // with one that faces dir.
    GetNode().SetLocalRotation(GetNode().LocalRotation() * engine::AngleAxis(angle, engine::upAxis));
}
void CActorObject::TurnAround(Vec3 dir) { GetNode().SetRotation(engine::LookRotation(dir)); }

void CActorObject::DescribeTargets(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::SelectTarget>()
        .Method<&CActorObject::AutoSelTarget>()
        .Method<&CActorObject::SetTarget>()
        .Method<&CActorObject::GetSelTargetID>()
        .Method<&CActorObject::GetAttackObj>()
        .Method<&CActorObject::IsSameCamp>()
        .Method<engine::Overload<const CActorObject&>(&CActorObject::IsAimActorType)>()
        .Method<engine::Overload<int, int>(&CActorObject::IsAimActorType)>()
        .Method<&CActorObject::IsSkillAim>()
        .Method<&CActorObject::CheckBelong>()
        .Method<&CActorObject::ChooseSkillTarget>()
        .Method<&CActorObject::IsInStealthState>()
        .Method<&CActorObject::SelectNpc>()
        .Method<engine::Overload<float>(&CActorObject::TurnAround)>()
        .Method<engine::Overload<engine::Vec3>(&CActorObject::TurnAround)>()
        .Property<&CActorObject::m_SelectTargetObject>()
        .Property<&CActorObject::m_hitActorObject>("hitActorObject");
}

}  // namespace Orvex
