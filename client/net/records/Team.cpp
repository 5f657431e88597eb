#include "client/net/records/Team.h"

#define RECORDS "client/net/records/Team.inc"
#include "client/net/records/Define.inc"
