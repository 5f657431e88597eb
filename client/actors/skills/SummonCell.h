#pragma once

#include "client/actors/skills/ISkillCell.h"

namespace Orvex {

/// Brings creatures to its caster's side.
class SummonCell final : public ISkillCell {
public:
    /// One of the actor's creatures dies when its time is over.
    static void OnSummonUpdate(CActorObject& actor);
    /// Those that die with their summoner do.
    static void OnSummonKillAll(CActorObject& actor);
    /// By its local id.
    static void OnSummonDeath(int entityid);
};

}  // namespace Orvex
