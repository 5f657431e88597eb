#pragma once

namespace Orvex {

/// Makes the features known to scene files and scripts.
void RegisterFeatureTypes();

}  // namespace Orvex
