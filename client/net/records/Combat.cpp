#include "client/net/records/Combat.h"

#define RECORDS "client/net/records/Combat.inc"
#include "client/net/records/Define.inc"
