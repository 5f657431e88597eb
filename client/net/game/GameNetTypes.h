#pragma once

namespace Orvex {

/// Makes the game's side of the link known to scene files and scripts.
void RegisterGameNetTypes();

}  // namespace Orvex
