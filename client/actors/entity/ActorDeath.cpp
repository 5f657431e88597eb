#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/BehitParam.h"

namespace Orvex {

void CActorObject::OnDead(int skillID, CActorObject* attackObj, const BehitParamPtr& behitParam,
                          const std::shared_ptr<EventParameter>&) {
    RequestChangeState({.state = AS_DEATH, .skillID = skillID, .AttackActor = attackObj});
    if (IsRiding()) GetDownHorse();
    if (behitParam) behitParam->clean();
}

void CActorObject::Suicide() {
    int64_t all = m_BaseAttr ? m_BaseAttr->MaxHP() : 0;
    auto hit = std::make_shared<BehitParam>();
    hit->hp = static_cast<int>(std::min<int64_t>(all, std::numeric_limits<int>::max()));
    hit->damgageInfo = DamageParam{.IsClient = false, .attackActor = this, .behitActor = this};
    OnDamage(hit->hp, 0, true, hit);
}

}  // namespace Orvex
