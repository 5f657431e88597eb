/*
 * Stores the flag first, then tells effects, materials and listeners in turn, so that they find
 * the new value.
 */
#include "client/features/settings/QualitySetting.h"

#include "client/core/EventMgr.h"
#include "client/world/effects/EffectQuality.h"
#include "client/world/effects/MaterialQuality.h"

namespace Orvex {

void QualitySetting::SetIsLowQuality(bool value) {
    Current().isLowQuality = value;
    EffectQuality::OnChange();
    MaterialQuality::OnChange();
    Raise(GE_CC_GameGraphicSetting);
}

}  // namespace Orvex
