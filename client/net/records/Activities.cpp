/*
 * Defines the tables for Activities.def; RECORDS must precede Define.inc.
 */
#include "client/net/records/Activities.h"

#define RECORDS "client/net/records/Activities.def"
#include "client/net/records/Define.inc"
