#include "client/net/records/Equipment.h"

#define RECORDS "client/net/records/Equipment.inc"
#include "client/net/records/Define.inc"
