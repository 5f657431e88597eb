#include "client/net/records/Chat.h"

#define RECORDS "client/net/records/Chat.inc"
#include "client/net/records/Define.inc"
