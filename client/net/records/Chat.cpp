/*
 * Defines the tables for the records that Chat.h declares.
 */
#include "client/net/records/Chat.h"

#define RECORDS "client/net/records/Chat.def"
#include "client/net/records/Define.inc"
