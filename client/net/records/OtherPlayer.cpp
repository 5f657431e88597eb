#include "client/net/records/OtherPlayer.h"

#define RECORDS "client/net/records/OtherPlayer.inc"
#include "client/net/records/Define.inc"
