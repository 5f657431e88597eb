/*
 * Creates creatures for a caster and ends them again. Begin works out a place for each and has
 * Summon create it, register it and note it in the caster's m_skillSummonList. The static methods
 * work on that list alone: they end creatures whose time is over, those that die with their
 * summoner, or all of them. Wherever creatures are ended, their entries leave the list before
 * OnSummonDeath runs, so code set off by a death doesn't meet them there.
 */
#include "client/actors/skills/SummonCell.h"

#include <algorithm>
#include <limits>

#include "client/actors/entity/CMonsterObject.h"
#include "client/actors/entity/FollowPlayer.h"
#include "client/actors/skills/SkillBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/Arrival.h"
#include "client/config/SkillDisplayData.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

using engine::Vec3;

// Types 0 to 2 choose one of the patterns below and 6 means the actor that was hit; with another
// type no creature appears.
constexpr int atHitActor = 6;                      // npcPosType
constexpr int withFullHealth = 1, likeCaster = 2;  // summonType
// Also the width of a pattern, so capping the count at this number keeps every index into a
// pattern in range.
constexpr size_t mostSummons = 8;

/// To the caster's right and ahead, in units of the record's distance; by npcPosType.
using Pattern = std::array<engine::Vec2, mostSummons>;
// Type 0 surrounds the caster, type 1 stands ahead and type 2 behind. (0, 0) marks a slot without
// a place, so types 1 and 2 hold six creatures at most, even if the record asks for eight.
constexpr std::array<Pattern, 3> patterns{{
    {{{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}}},
    {{{0, 1}, {1, 1}, {-1, 1}, {0, 2}, {1, 2}, {-1, 2}, {0, 0}, {0, 0}}},
    {{{0, -1}, {1, -1}, {-1, -1}, {0, -2}, {1, -2}, {-1, -2}, {0, 0}, {0, 0}}},
}};

}  // namespace

void SummonCell::Begin(SkillBase& skill, CActorObject& summoner) {
    auto* summon = Data<SummonCellDesc>();
    // A summoned creature doesn't summon in turn, which keeps one cast from growing into a chain.
    if (!summon || summoner.m_bSummonMonster) return;
    const ActorRef caster = summoner;
    if (summon->killBefore == 1) {
        // The deaths run from a copy after the list has been cleaned, because they can touch the
        // caster's list while the loop is going.
        const std::vector<SummonData> all = caster->m_skillSummonList;
        std::erase_if(caster->m_skillSummonList, [&](const SummonData& one) { return one.SummonID == summon->npcID; });
        for (const SummonData& one : all)
            if (one.SummonID == summon->npcID) OnSummonDeath(one.entityid);
    }
    // Negative counts become 0 before the conversion to an unsigned type, where they would turn
    // huge. So -3 gives 0, 5 gives 5 and 20 gives 8.
    const size_t count = std::min(mostSummons, static_cast<size_t>(std::max(summon->npcCount, 0)));
    // The caster is tested on each round, since ending or creating creatures can take it away.
    for (size_t i = 0; i < count && caster; ++i) {
        Vec3 place(0);
        // Type 6 puts the creatures at the hit actor's position, and only while the caster has no
        // attack object. Without a hit actor the place stays zero and is skipped below.
        if (summon->npcPosType != atHitActor)
            place = GetSummonPos(*summon, caster->GetNode(), i);
        else if (caster->GetAttackObj())
            return;
        else if (skill.m_hitActor)
            place = skill.m_hitActor->GetPosition();
        // The world's origin stands for "no place", both here and after the search for the ground.
        if (place == Vec3(0)) continue;
        place = BaseTool::GetGroundPoint(BaseTool::GetWallHitPoint(caster->GetPosition(), place));
        if (place != Vec3(0)) Summon(*summon, *caster, place);
    }
}

// For type 0, slot 4 and a distance of 2, the offset (1, 1) becomes (2, 0, 2) in the caster's
// space: two to the right and two ahead. ToWorld then turns it with the caster.
Vec3 SummonCell::GetSummonPos(const SummonCellDesc& summon, const engine::Node& tran, size_t posIndex) {
    if (summon.npcPosType < 0 || static_cast<size_t>(summon.npcPosType) >= patterns.size()) return Vec3(0);
    const engine::Vec2 offset = patterns[static_cast<size_t>(summon.npcPosType)][posIndex];
    return offset == engine::Vec2(0) ? Vec3(0) : tran.ToWorld(Vec3(offset.x, 0, offset.y) * summon.npcDis);
}

void SummonCell::Summon(const SummonCellDesc& summon, CActorObject& caster, Vec3 place) {
    const bool isLikeCaster = summon.summonType == likeCaster;
    // A creature like its caster takes the caster's model; otherwise npcID serves as the model.
    auto* creature = Enter<CMonsterObject>({.modelID = isLikeCaster ? caster.m_resID : summon.npcID,
                                            .place = {place, caster.GetNode().Euler()},
                                            .otherwise = DefaultModel::Monster});
    if (!creature) return;
    creature->m_bSummonMonster = true;
    creature->mFaction = caster.mFaction;
    creature->m_TeamType = caster.IsLocalPlayer() ? 1 : 3;
    if (caster.m_ActorType == AT_PET) creature->m_ActorType = AT_PET;
    // A creature that would arrive as a boss becomes an avatar, so that code asking for bosses
    // passes it by.
    if (creature->m_ActorType == AT_BOSS) creature->m_ActorType = AT_AVATAR;
    if (isLikeCaster) {
        constexpr engine::Color amber{223 / 255.0f, 146 / 255.0f, 67 / 255.0f, 1};
        // The maximum is set before the current health, so the copied value isn't measured against
        // the creature's old maximum. Speed goes to the attributes and to the actor, which keep it
        // separately.
        creature->m_BaseAttr->SetMaxHP(caster.m_BaseAttr->MaxHP());
        creature->m_BaseAttr->SetCurHP(caster.m_BaseAttr->CurHP());
        creature->m_BaseAttr->SetSpeed(caster.m_BaseAttr->Speed());
        creature->SetSpeed(creature->m_BaseAttr->Speed());
        creature->SetMaterialColor("", "_Color", amber);
        if (summon.followMe) creature->Owner().GetOrAdd<FollowPlayer>().Master = caster;
    } else if (summon.summonType == withFullHealth) {
        creature->m_BaseAttr->SetCurHP(creature->m_BaseAttr->MaxHP());
    }
    // OnSummonUpdate takes a creature that it can't find by entity id for gone, so each entry in
    // the list needs its creature registered here.
    CoreEntry::gActorMgr()->AddActorObj(creature);
    caster.m_skillSummonList.push_back(
        {summon.npcID, creature->m_nEntity, summon.lifeTime, engine::Now(), summon.deadthToKill});
}

// Ends at most one creature per call; if several are over at once, they go in successive calls.
void SummonCell::OnSummonUpdate(CActorObject& actor) {
    auto& summons = actor.m_skillSummonList;
    if (summons.empty()) return;
    auto over = std::find_if(summons.begin(), summons.end(), [now = engine::Now()](auto& summon) {
        // The largest float means no time limit. Otherwise a creature that came at 100 with a life
        // of 5 is over once the time is past 105.
        if (summon.lifeTime != std::numeric_limits<float>::max() && summon.startTime + summon.lifeTime < now)
            return true;
        const CActorObject* creature = CoreEntry::gActorMgr()->GetActorByEntityID(summon.entityid);
        return !creature || creature->IsDeath();
    });
    if (over == summons.end()) return;
    // Copied out first, because erasing the entry invalidates the iterator.
    int entityid = over->entityid;
    summons.erase(over);
    OnSummonDeath(entityid);
}

void SummonCell::OnSummonKillAll(CActorObject& actor) {
    auto& summons = actor.m_skillSummonList;
    // Those that stay move to the front in their old order, and the rest are copied out before any
    // of them dies.
    auto dying =
        std::stable_partition(summons.begin(), summons.end(), [](auto& summon) { return !summon.deadthToKill; });
    std::vector<SummonData> killed(dying, summons.end());
    summons.erase(dying, summons.end());
    for (const SummonData& summon : killed) OnSummonDeath(summon.entityid);
}

void SummonCell::OnSummonerLeaves(CActorObject& actor) {
    // The exchange leaves the actor with an empty list before the first death.
    for (const SummonData& summon : std::exchange(actor.m_skillSummonList, {})) OnSummonDeath(summon.entityid);
}

// Does nothing for an unknown id, so a creature that has already gone is no problem. A living one
// enters its death state first; then it leaves the register, and the object is recycled on a later
// frame rather than in the middle of this call.
void SummonCell::OnSummonDeath(int entityid) {
    constexpr float nextFrame = 0.000001f;
    const ActorRef summon = CoreEntry::gActorMgr()->GetActorByEntityID(entityid);
    if (!summon) return;
    if (!summon->IsDeath()) summon->ChangeState(AS_DEATH);
    CoreEntry::gActorMgr()->RemoveActorByEntityID(entityid);
    // The server knows nothing of it that could tell it to go.
    if (summon) summon->CallLater("RecycleObj", nextFrame, [creature = summon.Get()] { creature->RecycleObj(); });
}

}  // namespace Orvex
