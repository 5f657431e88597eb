#pragma once

namespace Orvex {

/// Makes panels, widgets and what runs their scripts known to scene files and scripts.
void RegisterUiTypes();

}  // namespace Orvex
