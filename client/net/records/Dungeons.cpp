/*
 * Defines the tables for the records that Dungeons.h declares.
 */
#include "client/net/records/Dungeons.h"

#define RECORDS "client/net/records/Dungeons.def"
#include "client/net/records/Define.inc"
