#include "client/net/records/MagicKey.h"

#define RECORDS "client/net/records/MagicKey.inc"
#include "client/net/records/Define.inc"
