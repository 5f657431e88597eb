/*
 * Stores the low-quality flag before raising the event, so listeners read the new value.
 */
#include "client/config/QualitySetting.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"

namespace Orvex {

void QualitySetting::SetIsLowQuality(bool value) {
    Current().isLowQuality = value;
    Raise(GE_CC_GameGraphicSetting);
}

}  // namespace Orvex
