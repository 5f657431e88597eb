#include "client/actors/skills/SummonCell.h"

#include <algorithm>
#include <limits>

#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "engine/core/World.h"

namespace Orvex {

void SummonCell::OnSummonUpdate(CActorObject& actor) {
    auto& summons = actor.m_skillSummonList;
    if (summons.empty()) return;
    auto over = std::find_if(summons.begin(), summons.end(), [now = engine::World::Current().time.now](auto& summon) {
        return summon.lifeTime != std::numeric_limits<float>::max() && summon.startTime + summon.lifeTime < now;
    });
    if (over == summons.end()) return;
    int entityid = over->entityid;
    summons.erase(over);
    OnSummonDeath(entityid);
}

void SummonCell::OnSummonKillAll(CActorObject& actor) {
    auto& summons = actor.m_skillSummonList;
    auto dying =
        std::stable_partition(summons.begin(), summons.end(), [](auto& summon) { return !summon.deadthToKill; });
    std::vector<SummonData> killed(dying, summons.end());
    summons.erase(dying, summons.end());
    for (const SummonData& summon : killed) OnSummonDeath(summon.entityid);
}

void SummonCell::OnSummonDeath(int entityid) {
    CActorObject* summon = CoreEntry::gActorMgr()->GetActorByEntityID(entityid);
    if (!summon || summon->IsDeath()) return;
    summon->ChangeState(AS_DEATH);
    CoreEntry::gActorMgr()->RemoveActorByEntityID(entityid);
}

}  // namespace Orvex
