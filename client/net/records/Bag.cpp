#include "client/net/records/Bag.h"

#define RECORDS "client/net/records/Bag.inc"
#include "client/net/records/Define.inc"
