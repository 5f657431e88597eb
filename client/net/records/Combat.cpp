/*
 * Defines the tables for Combat.def, named by RECORDS before the include.
 */
#include "client/net/records/Combat.h"

#define RECORDS "client/net/records/Combat.def"
#include "client/net/records/Define.inc"
