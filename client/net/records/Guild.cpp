#include "client/net/records/Guild.h"

#define RECORDS "client/net/records/Guild.inc"
#include "client/net/records/Define.inc"
