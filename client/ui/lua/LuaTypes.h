#pragma once

namespace Orvex {

/// Makes the types of this folder, and the tweens that scripts use, known to scene files and scripts. Callbacks of any
/// shape cross without being listed.
void RegisterLuaTypes();

}  // namespace Orvex
