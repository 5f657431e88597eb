#pragma once

#include "client/actors/ActorState.h"
#include "engine/core/World.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Talks with NPCs.
class NPCTools final : public engine::WorldModule {
public:
    static NPCTools& Instance() { return engine::World::Current().Module<NPCTools>(); }

    explicit NPCTools(engine::World&) {}
    NPCTools(const NPCTools&) = delete;

    /// Asks whether to enter the NPC's activity, or opens its dialog.
    void OpenNpcTk(int npcId, int addTask);

    // Whether the player is near the point, whatever the height.

    /// Within the circle round a square of that half side.
    static bool bInArea(engine::Vec3 tt, float r) { return SquareDistance(tt) <= 2 * r * r; }
    static bool bInAreaEx(engine::Vec3 tt, float r) { return SquareDistance(tt) <= r * r; }
    static ACTOR_STATE PlayerState();

    static void Describe(engine::TypeBuilder<NPCTools>& type);

private:
    static float SquareDistance(engine::Vec3 point);
};

}  // namespace Orvex
