/*
 * Defines the tables for Equipment.def, which RECORDS hands to Define.inc.
 */
#include "client/net/records/Equipment.h"

#define RECORDS "client/net/records/Equipment.def"
#include "client/net/records/Define.inc"
