#include "client/core/ArborSystem.h"

namespace Orvex {}  // namespace Orvex
