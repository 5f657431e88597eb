#pragma once

#include "engine/core/World.h"

namespace Orvex {

/// The one switch for low quality that effects and materials follow.
class QualitySetting final : public engine::WorldModule {
public:
    explicit QualitySetting(engine::World&) {}

    static bool IsLowQuality() { return Current().isLowQuality; }
    /// Effects and materials follow, then GE_CC_GameGraphicSetting is raised: also for an unchanged value.
    static void SetIsLowQuality(bool value);

private:
    static QualitySetting& Current() { return engine::World::Current().Module<QualitySetting>(); }
    bool isLowQuality = false;
};

}  // namespace Orvex
