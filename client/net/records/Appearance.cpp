/*
 * Defines the tables for Appearance.def, which RECORDS names to Define.inc.
 */
#include "client/net/records/Appearance.h"

#define RECORDS "client/net/records/Appearance.def"
#include "client/net/records/Define.inc"
