#include "client/net/records/Activities.h"

#define RECORDS "client/net/records/Activities.inc"
#include "client/net/records/Define.inc"
