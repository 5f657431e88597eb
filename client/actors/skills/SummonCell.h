#pragma once

#include <array>

#include "client/actors/skills/ISkillCell.h"
#include "engine/math/Math.h"

namespace Orvex {

struct SummonCellDesc;

/// Brings creatures to its caster's side.
class SummonCell final : public DelayedCell {
public:
    /// One of the actor's creatures dies when its time is over, or goes when it was killed.
    static void OnSummonUpdate(CActorObject& actor);
    /// Those that die with their summoner do.
    static void OnSummonKillAll(CActorObject& actor);
    /// All do: nobody counts their time any more.
    static void OnSummonerLeaves(CActorObject& actor);
    /// By its local id.
    static void OnSummonDeath(int entityid);

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    /// In the world; (0, 0, 0) where the pattern has no place.
    static engine::Vec3 GetSummonPos(const SummonCellDesc& summon, const engine::Node& tran, size_t posIndex);
    static void Summon(const SummonCellDesc& summon, CActorObject& caster, engine::Vec3 place);
};

}  // namespace Orvex
