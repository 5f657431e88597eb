/*
 * Finds, marks and drops the local player's target. SelectTarget stores the new choice, then
 * OnSelectTarget moves the health bar and the mark and raises the event. The searches pass the
 * registry's lists to GetNearestActor, players before monsters, and leave players out in peace
 * mode. UpdateSelectTarget drops a stale target; it runs from the frame step and before
 * GetSelTarget and FindTarget use the selection.
 */
#include <algorithm>

#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/actors/pathfinding/Grid.h"
#include "client/actors/skills/SkillMgr.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/features/social/GuildData.h"

namespace Orvex {

namespace {

constexpr float farthest = 100000;

// Only a COtherPlayer can pass, so a thing of type AT_MECHANICS that is none is refused.
bool MayFight(const CActorObject& actor) {
    auto* player = dynamic_cast<const COtherPlayer*>(&actor);
    return player && PlayerData::Instance().IsCanAttack(*player);
}

bool IsBehindWall(engine::Vec3 from, engine::Vec3 to) {
    Grid& grid = Grid::Instance();
    const Node *start = grid.GetNodeByPosition(from), *end = grid.GetNodeByPosition(to);
    // A place without a grid node counts as open sight.
    return start && end && grid.HasBarrier(*start, *end);
}

}  // namespace

void CPlayerObject::SelectTarget(CActorObject* selObject) {
    // The old target is read before it is overwritten, and is null if it has vanished. Listeners
    // called below already see the new selection.
    CActorObject* old = m_SelectTargetObject.Get();
    m_SelectTargetObject = selObject;
    OnSelectTarget(old, selObject);
}

void CPlayerObject::OnSelectTarget(CActorObject* oldobj, CActorObject* newobj) {
    auto skills = CoreEntry::gSkillMgr();
    // The old bar goes before the new one comes, so choosing the same monster again leaves it with
    // a bar.
    if (dynamic_cast<CMonsterObject*>(oldobj) && oldobj->mHealth) oldobj->mHealth->OnRemoveHPBar(false);
    if (skills) skills->HideSelectTag();

    // A thing gets no mark, and its selection raises no event.
    const bool isThing = newobj && newobj->m_ActorType == AT_MECHANICS;
    if (newobj) {
        if (dynamic_cast<CMonsterObject*>(newobj) && newobj->mHealth) newobj->mHealth->OnCreateHPBar(false);
        engine::SceneObject* mark = skills && !isThing ? skills->GetSelectTag(IsEnemy(*newobj)) : nullptr;
        if (mark) {
            mark->SetActive(true);
            mark->GetNode().SetParent(&newobj->GetNode(), false);
            // The mark moves from target to target and still holds its last offset, so it is reset
            // before it is raised by 0.1.
            mark->GetNode().ResetLocal();
            mark->GetNode().SetLocalPosition({0, 0.1f, 0});
        }
    }
    if (isThing) return;
    EventParameterPtr parameter = EventParameter::Get();
    // An event without an object tells the listeners that nothing is selected.
    if (newobj) parameter->objParameter = newobj;
    Raise(GE_SELECT_TARGET, parameter);
}

// Decides which of the two marks is shown. Whatever is neither a monster nor another player counts
// as no enemy.
bool CPlayerObject::IsEnemy(const CActorObject& target) {
    if (dynamic_cast<const CMonsterObject*>(&target)) return IsAimActorType(target);
    return target.m_ActorType == AT_REMOTE_PLAYER && MayFight(target);
}

// More than a getter: outside the arena it may drop the old target and select a new one, with all
// the events of that.
CActorObject* CPlayerObject::GetSelTarget() {
    if (ArenaMgr::Instance().IsArenaFight()) return CActorObject::GetSelTarget();
    UpdateSelectTarget();
    return CheckSkillTarget();
}

CActorObject* CPlayerObject::CheckSkillTarget() {
    if (!m_SelectTargetObject)
        if (CActorObject* found = AutoSelTarget(m_SkillSelectDis)) SelectTarget(found);
    return m_SelectTargetObject.Get();
}

CActorObject* CPlayerObject::AutoSelTarget(float fSelectDist) {
    const ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    // A copy, since GetNearestActor shrinks it. A search that finds no player leaves it untouched,
    // so the monsters are searched at the full distance.
    float radius = std::min(fSelectDist, farthest);
    CActorObject* found = nullptr;
    if (PlayerData::Instance().CurPKMode != PK_MODE_PEACE)
        found = GetNearestActor(actors.GetAllPlayerActors(), radius, true, 0);
    return found ? found : GetNearestActor(actors.GetAllMonsterActors(), radius, true, 0);
}

CActorObject* CPlayerObject::FindTarget(float dis, int mid) {
    UpdateSelectTarget();
    CActorObject* target = m_SelectTargetObject.Get();
    const bool isMonster = target && (target->m_ActorType == AT_MONSTER || target->m_ActorType == AT_BOSS);
    // With `mid` 0 this never holds, so each call searches anew. The searches below don't filter
    // by `mid` and may select another kind.
    if (mid && isMonster && target->m_ConfigID == mid) return target;

    const ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    float radius = std::min(dis, farthest);
    // In plain sight first, then behind walls.
    auto search = [&](const std::vector<ActorRef>& list) {
        CActorObject* found = GetNearestActor(list, radius, true, 0);
        return found ? found : GetNearestActor(list, radius, false, 0);
    };
    target = PlayerData::Instance().CurPKMode == PK_MODE_PEACE ? nullptr : search(actors.GetAllPlayerActors());
    if (!target) target = search(actors.GetAllMonsterActors());
    // Finding nothing clears the selection too.
    SelectTarget(target);
    return target;
}

// `dis` goes in as the radius and comes out as the distance of the result. From 10, with actors at
// 8, 5 and 7, it shrinks to 8, then to 5, and the third is passed over. At equal distance the
// later one wins.
CActorObject* CPlayerObject::GetNearestActor(const std::vector<ActorRef>& objList, float& dis, bool direct, int mid) {
    CActorObject* nearest = nullptr;
    const Vec3 here = GetPosition();
    for (const ActorRef& item : objList) {
        CActorObject* entry = item.Get();
        if (!entry || entry->m_bStealthState || entry->IsDeath()) continue;
        const ActorType kind = entry->m_ActorType;
        if (kind == AT_LOCAL_PLAYER) continue;
        if ((kind == AT_REMOTE_PLAYER || kind == AT_MECHANICS) && !MayFight(*entry)) continue;
        const float distance = glm::distance(here, entry->GetPosition());
        if (distance > dis) continue;
        // Asked after the distance, so the grid is searched only for actors that could still win.
        if (direct && IsBehindWall(here, entry->GetPosition())) continue;
        if (dynamic_cast<CMonsterObject*>(entry) &&
            (!IsCanAttack(*entry) || entry->IsSameCamp() || !IsAimActorType(*entry)))
            continue;
        if (mid && ((kind != AT_MONSTER && kind != AT_BOSS) || entry->m_ConfigID != mid)) continue;
        nearest = entry;
        dis = distance;
    }
    return nearest;
}

void CPlayerObject::UpdateSelectTarget() {
    CActorObject* target = m_SelectTargetObject.Get();
    if (!target) {
        // The target vanished without being deselected; this clears the reference and tells the
        // listeners.
        if (m_SelectTargetObject.WasSet()) SelectTarget(nullptr);
        return;
    }
    float limit = target->m_ActorType == AT_REMOTE_PLAYER ? m_CancelPlayerTargetDis : m_CancelMonsterTargetDis;
    // The default of 18 becomes 36.
    if (IsInDungeon()) limit *= 2;
    // An actor that still exists but has left the registry counts as gone.
    const bool isHere = !target->IsDeath() && CoreEntry::gActorMgr()->GetActorByServerID(target->serverID) &&
                        glm::distance(GetPosition(), target->GetPosition()) < limit;
    if (!isHere) SelectTarget(nullptr);
}

void CPlayerObject::AutoCancelTarget() { SelectTarget(nullptr); }

bool CPlayerObject::IsCanAttack(const CActorObject& obj) {
    constexpr int guild = 3;
    if (obj.m_ActorType == AT_REMOTE_PLAYER || obj.m_ActorType == AT_MECHANICS) return MayFight(obj);
    // Spares monsters of the own guild: with guild 7, a monster of 7 is spared and one of 8 isn't.
    // An owner of 0 means none; without that check, it would match a GuildID of 0. A boss can
    // always be attacked here.
    return obj.m_ActorType != AT_MONSTER || obj.mBelongType != guild || obj.mBelongID == 0 ||
           obj.mBelongID != GuildData::Instance().GuildID;
}

}  // namespace Orvex
