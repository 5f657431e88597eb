#pragma once

namespace Orvex {

/// Makes the managers, events and tools that all folders share known to scene files and scripts.
void RegisterCoreTypes();

}  // namespace Orvex
