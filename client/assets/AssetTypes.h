#pragma once

namespace Orvex {

/// Makes the components of asset update, loading and pools known to scene files and scripts.
void RegisterAssetTypes();

}  // namespace Orvex
