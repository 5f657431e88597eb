#pragma once

namespace Orvex {

/// Makes the platform service, the device and the analytics known to scene files and scripts.
void RegisterPlatformTypes();

}  // namespace Orvex
