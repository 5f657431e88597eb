#pragma once

namespace Orvex {

/// Makes the actors and what loads and shows them known to scene files and scripts.
void RegisterActorTypes();

}  // namespace Orvex
