/*
 * Defines the tables for the records that Login.h declares.
 */
#include "client/net/records/Login.h"

#define RECORDS "client/net/records/Login.def"
#include "client/net/records/Define.inc"
