/*
 * Defines the tables for Guild.def, the list that RECORDS names.
 */
#include "client/net/records/Guild.h"

#define RECORDS "client/net/records/Guild.def"
#include "client/net/records/Define.inc"
