#include "client/net/records/Appearance.h"

#define RECORDS "client/net/records/Appearance.inc"
#include "client/net/records/Define.inc"
