/*
 * Defines the tables for the records that MagicKey.h declares.
 */
#include "client/net/records/MagicKey.h"

#define RECORDS "client/net/records/MagicKey.def"
#include "client/net/records/Define.inc"
