#include "client/net/records/Dungeons.h"

#define RECORDS "client/net/records/Dungeons.inc"
#include "client/net/records/Define.inc"
