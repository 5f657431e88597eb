/*
 * Defines the tables for OtherPlayer.def, which Define.inc takes from RECORDS.
 */
#include "client/net/records/OtherPlayer.h"

#define RECORDS "client/net/records/OtherPlayer.def"
#include "client/net/records/Define.inc"
