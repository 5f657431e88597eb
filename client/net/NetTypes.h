#pragma once

namespace Orvex {

/// Makes the link, its records and the server list known to scene files and scripts.
void RegisterNetTypes();

}  // namespace Orvex
