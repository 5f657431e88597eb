#pragma once

#include "client/actors/skills/ISkillCell.h"
#include "engine/math/Math.h"

namespace Orvex {

class Bullet;
struct FireFlyAttackDesc;

/// Fires bullets at its time of the caster's clip: one at the target, or a fan of them ahead.
class FireflyCell final : public DelayedCell {
public:
    void ShowSkillScope() override;

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    void Fire();
    /// False when there is no way to fly.
    static bool Aim(engine::Node& bullet, const FireFlyAttackDesc& attack, engine::Vec3 aim);
    void Launch(Bullet& bullet, engine::Vec3 aim);
};

}  // namespace Orvex
