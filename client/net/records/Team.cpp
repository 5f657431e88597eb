/*
 * Runs Define.inc over Team.def, which RECORDS must name first.
 */
#include "client/net/records/Team.h"

#define RECORDS "client/net/records/Team.def"
#include "client/net/records/Define.inc"
