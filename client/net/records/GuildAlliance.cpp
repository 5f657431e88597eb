/*
 * Defines the tables for GuildAlliance.def, kept apart from those of Guild.def.
 */
#include "client/net/records/GuildAlliance.h"

#define RECORDS "client/net/records/GuildAlliance.def"
#include "client/net/records/Define.inc"
