/*
 * Runs Define.inc over Scene.def, which RECORDS must name first.
 */
#include "client/net/records/Scene.h"

#define RECORDS "client/net/records/Scene.def"
#include "client/net/records/Define.inc"
