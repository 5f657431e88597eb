#pragma once

namespace Orvex {

/// Makes maps and scene actions known to scene files and scripts.
void RegisterWorldTypes();

}  // namespace Orvex
