#pragma once

#include "engine/core/Component.h"

namespace Orvex {

class CActorObject;

/// The bars and speech bubbles over the actors' heads.
class HPBarManager final : public engine::Component {
public:
    /// Empty while the HUD isn't there.
    inline static engine::Ref<HPBarManager> Instance;

    /// The local player's pet talks; one bubble for a pet.
    void OnCreatePetTalk(CActorObject&) {}
    void OnDestroyPetTalk(CActorObject&) {}
};

}  // namespace Orvex
