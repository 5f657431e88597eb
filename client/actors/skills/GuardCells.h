#pragma once

#include "client/actors/ActorRef.h"
#include "client/actors/skills/ISkillCell.h"

namespace Orvex {

/// Hides its caster for a part of the skill.
class StealthCell final : public DelayedCell {
public:
    void OnDisabled() override;

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    void EnterStealth();
    void ExitStealth();

    ActorRef m_hidden;
};

/// For a while its caster takes no damage.
class ImmuneCell final : public DelayedCell {
    void Begin(SkillBase& skill, CActorObject& caster) override;
    void StartImmune();
};

/// Pulls the caster's enemies among the monsters to its middle.
class ForceFactoryCell final : public ISkillCell {
public:
    using ISkillCell::Init;
    void Init(const ISkillCellData& cellData, SkillBase& skillBase) override;
    /// For this frame.
    void ApplyForce(CActorObject& actor) const;
    void FrameStep() override;

private:
    engine::LifeRef<SkillBase> m_skillBase;
    float radiusSQ = 0, speed = 10;
};

/// An area that lasts as long as its skill. What it does to those inside comes from the server, as buffs.
class BuffFactoryCell final : public ISkillCell {};

}  // namespace Orvex
