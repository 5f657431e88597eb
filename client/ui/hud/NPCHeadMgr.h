#pragma once

#include "engine/core/Component.h"

namespace Orvex {

class CActorObject;

/// The icons over the heads of NPCs.
class NPCHeadMgr final : public engine::Component {
public:
    /// Empty while the HUD isn't there.
    inline static engine::Ref<NPCHeadMgr> Instance;

    // The actor begins or ends its life.
    void OnModelEventUpdate(CActorObject&) {}
    void OnModelRemoveUpdate(CActorObject&) {}
};

}  // namespace Orvex
