#include "client/net/records/Friends.h"

#define RECORDS "client/net/records/Friends.inc"
#include "client/net/records/Define.inc"
