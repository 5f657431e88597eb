#include "client/features/quests/ArenaMgr.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/BehitParam.h"

namespace Orvex {

void ArenaMgr::OnSkillDamage(const DamageParam& damageParam) {
    const ActorRef target = damageParam.behitActor;
    if (!target || !damageParam.attackActor || target->IsDeath()) return;
    auto hit = std::make_shared<BehitParam>();
    hit->hp = damageParam.Damage;
    hit->damgageInfo = damageParam;
    target->OnSkillBeHit(hit);
}

}  // namespace Orvex
