#include "client/net/records/Arena.h"

#define RECORDS "client/net/records/Arena.inc"
#include "client/net/records/Define.inc"
