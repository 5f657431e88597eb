#include "client/net/records/Login.h"

#define RECORDS "client/net/records/Login.inc"
#include "client/net/records/Define.inc"
