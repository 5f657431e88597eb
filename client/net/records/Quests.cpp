#include "client/net/records/Quests.h"

#define RECORDS "client/net/records/Quests.def"
#include "client/net/records/Define.inc"
