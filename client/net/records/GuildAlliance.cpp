#include "client/net/records/GuildAlliance.h"

#define RECORDS "client/net/records/GuildAlliance.inc"
#include "client/net/records/Define.inc"
