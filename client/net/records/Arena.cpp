/*
 * Defines the tables for Arena.def, which Define.inc reads through RECORDS.
 */
#include "client/net/records/Arena.h"

#define RECORDS "client/net/records/Arena.def"
#include "client/net/records/Define.inc"
