/*
 * Defines the tables for Progression.def, named by RECORDS before the include.
 */
#include "client/net/records/Progression.h"

#define RECORDS "client/net/records/Progression.def"
#include "client/net/records/Define.inc"
