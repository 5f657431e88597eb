#include "client/net/records/Scene.h"

#define RECORDS "client/net/records/Scene.inc"
#include "client/net/records/Define.inc"
