#pragma once

#include "client/net/records/Record.h"

/// A vector of which messages carry that many items.
#define FIXED_LIST(type, size, name) std::vector<type> name = std::vector<type>(size);
#define RECORDS "client/net/records/Quests.def"
#include "client/net/records/Declare.inc"
#undef FIXED_LIST
