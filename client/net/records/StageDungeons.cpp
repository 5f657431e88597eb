#include "client/net/records/StageDungeons.h"

#define RECORDS "client/net/records/StageDungeons.inc"
#include "client/net/records/Define.inc"
