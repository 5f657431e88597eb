#pragma once

#include <vector>

#include "client/actors/ActorRef.h"

namespace Orvex {

class LightningChainCell;

/// Bolts that leap from one actor to the next, and strike where they arrive.
class EffectLightningChain final : public engine::Component {
public:
    static constexpr const char* bolt = "Effect/scence/fx_shandian";

    /// From the first actor on. The cell hears of each that is reached.
    void Init(LightningChainCell& cell, const std::vector<ActorRef>& list);
    /// The bolts go.
    void DetachObject();

    void LateStep() override;
    void OnDisabled() override { DetachObject(); }

private:
    struct Link {
        ActorRef frist, last;
        engine::LifeRef<engine::SceneObject> line;
        double startTime = 0, endTime = 0;
        bool hasStruck = false;
    };
    void Place(const Link& link);

    engine::LifeRef<LightningChainCell> m_cell;
    std::vector<Link> m_links;
};

}  // namespace Orvex
