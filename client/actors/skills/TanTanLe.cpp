/*
 * A bullet that jumps from one target to the next. Init sets the first aim and the number of
 * targets; touching the aim hits it and schedules NextAim, which counts down and picks another
 * monster nearby, or ends the bullet. An aim that dies or vanishes goes through LoseAim to the
 * same NextAim, so it uses up one of the targets as well.
 */
#include "client/actors/ActorOf.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/Bullet.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/BaseTool.h"
#include "engine/core/Describe.h"
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"

namespace Orvex {

// Listening follows enabling and disabling, so a bullet that is switched off no longer reacts to
// kills.
void TanTanLe::OnEnabled() {
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_KILL, Orvex::EventFunction::Of<&TanTanLe::EventFunction>(this), true);
}
void TanTanLe::OnDisabled() {
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_EVENT_KILL, Orvex::EventFunction::Of<&TanTanLe::EventFunction>(this));
}

void TanTanLe::Init(BulletParam param) {
    m_param = std::move(param);
    m_aimTransform = m_param.aimTransform;
    hitCount = m_param.TanTanLeCount;
    // Without a first aim the bullet ends at once instead of looking for one.
    if (!m_aimTransform) return AutoEnd();
    distanceToTarget = glm::distance(GetNode().Position(), m_aimTransform->GetPosition());
}

void TanTanLe::FrameStep() {
    // A reference that was set and is now empty means that the aim has vanished, which differs
    // from never having had one. The base step runs last, so it already works with the new aim.
    if (IsEnded()) return;
    // Its model may have gone back to the pool, too.
    if (m_aimTransform ? m_aimTransform->IsDeath() : m_aimTransform.WasSet()) LoseAim();
    Bullet::FrameStep();
}

void TanTanLe::EventFunction(GameEvent, EventParameter* parameter) {
    // Reacts at once to the death of the current aim, without waiting for FrameStep to notice it.
    if (!IsEnded() && m_aimTransform && parameter && parameter->goParameter1 == &m_aimTransform->Owner()) LoseAim();
}

void TanTanLe::LoseAim() {
    // Cleared first, so ChooseNext searches around the caster rather than around the lost aim.
    m_aimTransform = nullptr;
    NextAim();
}

void TanTanLe::OnTriggerEnter(engine::Collider& other) {
    constexpr float nextFrame = 0.000001f;
    // Only the current aim counts; others that the bullet passes through on its way are left
    // alone.
    if (IsEnded() || !m_param.castObj || !m_aimTransform || m_aimTransform != ActorOf(other.Owner())) return;
    CancelCalls("NextAim");
    // Scheduled before the hit. If the hit kills the aim and the kill event calls NextAim right
    // away, that call cancels this one, and the target is counted once.
    CallLater("NextAim", nextFrame, [this] { NextAim(); });
    ShowEfx(false);
    Hit(*m_aimTransform);
}

void TanTanLe::NextAim() {
    CancelCalls("NextAim");
    // The first aim is part of the count: with 3, two more are chosen, and the third call brings
    // the count to 0 and ends the bullet.
    CActorObject* next = --hitCount >= 1 && m_param.castObj ? ChooseNext() : nullptr;
    if (!next) return AutoEnd();
    m_aimTransform = next;
    ShowEfx(true);
    // Who is inside already is touched anew.
    if (auto* body = Owner().Get<engine::Collider>()) {
        body->SetEnabled(false);
        body->SetEnabled(true);
    }
}

// Gathers living monsters within reach of the current aim, or of the caster when there is none.
// The current aim is left out, so the bullet doesn't hit the same one twice in a row.
CActorObject* TanTanLe::ChooseNext() const {
    const CActorObject& caster = *m_param.castObj;
    const engine::Vec3 centre = (m_aimTransform ? *m_aimTransform : caster).GetPosition();
    std::vector<CActorObject*> near, awake;
    for (const ActorRef& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        if (!monster || monster == m_aimTransform || monster->m_ActorType == caster.m_ActorType ||
            !BaseTool::IsPointInCircleXZ(centre, monster->GetPosition(), m_param.TanTanLeDis,
                                         monster->GetColliderRadius()) ||
            monster->IsDeath() || !caster.IsAimActorType(*monster))
            continue;
        near.push_back(monster.Get());
        // Dizzy monsters are chosen only when no other is in reach.
        if (monster->curActorState() != AS_DIZZY) awake.push_back(monster.Get());
    }
    const auto& choice = awake.empty() ? near : awake;
    return choice.empty() ? nullptr
                          : choice[static_cast<size_t>(engine::RandomInt(0, static_cast<int>(choice.size())))];
}

void TanTanLe::Describe(engine::TypeBuilder<TanTanLe>& type) { type.Base<Bullet>(); }

}  // namespace Orvex
