/*
 * Runs Define.inc over StageDungeons.def, which RECORDS must name first.
 */
#include "client/net/records/StageDungeons.h"

#define RECORDS "client/net/records/StageDungeons.def"
#include "client/net/records/Define.inc"
