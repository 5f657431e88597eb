#pragma once

#include <vector>

#include "client/actors/ActorRef.h"
#include "client/actors/skills/ISkillCell.h"
#include "client/config/SkillDisplayData.h"

namespace Orvex {

class EffectAttachPool;
class EventParameter;
enum GameEvent : int;

/// Reports that the skill hits the target and, as the record says, stuns it. Either may end skill, caster or target.
void HitBySkill(const SkillBase& skill, CActorObject& target, const OneDamageInfo* info = nullptr);

/// Hits the targets of the cast or, for one of a single target, the selected one while it is in reach; at its time of
/// the caster's clip, and again as often as its record says. Marks its area on the ground.
class DamageCell : public DelayedCell {
public:
    /// One pass of hits.
    virtual void CalculateDamage();
    void ShowSkillScope() override;
    void Preload(const ISkillCellData& cellData, SkillBase& skillBase) override;

    const OneDamageInfo* GetOneDamageInfo() const;
    void EndDamage();
    void HideDecal();

    void OnDisabled() override;

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;
    void Repeat();

private:
    bool HitTargetList();
    bool HitSelectedTarget();
    void LeaveEffect();

    int m_repeateKeep = 0;  // passes left
    engine::LifeRef<EffectAttachPool> m_RemainEfx;
};

/// Strikes from monster to monster, each within the skill's reach from the last one.
class LightningChainCell final : public DamageCell {
public:
    void CalculateDamage() override;
    /// The lightning has reached that actor.
    void CalculateDamage(engine::SceneObject& obj);
    void Preload(const ISkillCellData& cellData, SkillBase& skillBase) override;

private:
    FrameStopCellDesc m_stop;  // of its hits
};

/// Hits each enemy that its caster runs into, once.
class CollideDamageCell final : public DelayedCell {
public:
    void EventFunction(GameEvent ge, EventParameter* parameter);
    void EndCarryOffTarget();
    void OnDisabled() override;

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    std::vector<ActorRef> m_aimTransformList;  // who was hit
};

/// Goes its own way over the ground, and hits whoever stands in the rectangle ahead at each step.
class CurveDamageCell final : public DelayedCell {
public:
    void CalculateDamage();

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    void Wait(float seconds);

    size_t m_curIndex = 0;
};

}  // namespace Orvex
