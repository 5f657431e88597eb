#pragma once

#include "engine/core/SceneObject.h"

namespace Orvex {

/// Turns what an actor wears into models.
class ActorLoader final : public engine::Component {
public:
    /// Of the fashion item, the special weapon, the equipment or the job's own weapon; 0 when the tables have none.
    static int GetWeaponModelID(int fashion, int magicweapon, int equip, int job);
    /// A copy of the model with that id, as panels or fights of players show it; null without one.
    static engine::SceneObject* LoadModelObject(int id, bool ui, bool isPvp);

    static void Describe(engine::TypeBuilder<ActorLoader>& type);
};

}  // namespace Orvex
