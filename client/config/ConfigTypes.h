#pragma once

namespace Orvex {

/// Makes the types of this folder known to scene files and scripts.
void RegisterConfigTypes();

}  // namespace Orvex
