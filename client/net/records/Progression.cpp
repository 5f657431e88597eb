#include "client/net/records/Progression.h"

#define RECORDS "client/net/records/Progression.inc"
#include "client/net/records/Define.inc"
