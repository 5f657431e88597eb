#include "client/net/records/Quests.h"

#define RECORDS "client/net/records/Quests.inc"
#include "client/net/records/Define.inc"
