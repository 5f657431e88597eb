/*
 * Carries out the death of an actor and lets one kill itself. OnDead plays the hit's sound, asks
 * for the death state, raises the kill event if that is granted, and then takes the actor off its
 * mount and stills its wing. Suicide builds a hit as large as the full health and sends it through
 * OnDamage.
 */
#include <algorithm>
#include <limits>

#include "client/actors/entity/BaseAttr.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BehitState.h"
#include "client/config/SkillRows.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/RideData.h"
#include "engine/animation/ClipPlayer.h"

namespace Orvex {

void CActorObject::OnDead(int skillID, CActorObject* attackObj, const BehitParamPtr& behitParam,
                          const std::shared_ptr<EventParameter>& eventBuffParam) {
    // An own reference keeps the hit alive through the calls below, and the damage is copied so
    // that it doesn't depend on the hit any longer.
    const BehitParamPtr hit = behitParam;
    const std::optional<DamageParam> damage = hit ? hit->damgageInfo : std::nullopt;
    if (damage && damage->attackActor)
        if (auto* behit = State<BehitState>())
            behit->PlayBehitSound(this, damage->attackActor.Get(), SkillRow::Find(skillID));

    // A refusal stops only the turn to the attacker and the kill event; the steps after it run
    // regardless.
    const bool isGranted = RequestChangeState({.state = AS_DEATH, .skillID = skillID, .AttackActor = attackObj});
    if (isGranted && damage && eventBuffParam) {
        CActorObject *attacker = damage->attackActor.Get(), *victim = damage->behitActor.Get();
        if (attacker) FaceTo(attacker->GetPosition());
        // Attacker and victim may be gone by now, and the event then carries null for them.
        eventBuffParam->goParameter = attacker ? &attacker->Owner() : nullptr;
        eventBuffParam->objParameter = this;
        eventBuffParam->intParameter = skillID;
        eventBuffParam->goParameter1 = victim ? &victim->Owner() : nullptr;
        Raise(GE_EVENT_KILL, eventBuffParam);
    }
    if (IsRiding()) {
        // Only the local player reports the dismount to the server; GetDownHorse runs for any
        // rider.
        if (IsLocalPlayer()) RideData::Instance().SendChangeRideStateRequest(0);
        GetDownHorse();
    }
    if (mShowWing && mWing) {
        // The body's clip, not its form for who flies.
        if (auto* body = Owner().Get<engine::ClipPlayer>()) body->Play(StateParameter::ANI_NAME_DIE);
        if (auto* wing = mWing->Get<engine::ClipPlayer>()) wing->Stop();
    }
    // Comes last, when nothing here reads the hit any more.
    if (hit) hit->clean();
}

void CActorObject::Suicide() {
    const int64_t all = m_BaseAttr ? m_BaseAttr->MaxHP() : 0;
    auto hit = std::make_shared<BehitParam>();
    // Health is 64 bits wide but a hit takes an int, so 3000000000 is cut to 2147483647. Without
    // attributes the hit is 0.
    hit->hp = static_cast<int>(std::min<int64_t>(all, std::numeric_limits<int>::max()));
    hit->damgageInfo = DamageParam{.IsClient = false, .attackActor = this, .behitActor = this};
    OnDamage(hit->hp, 0, true, hit);
}

}  // namespace Orvex
