/*
 * Defines the tables for Friends.def; RECORDS must be set first.
 */
#include "client/net/records/Friends.h"

#define RECORDS "client/net/records/Friends.def"
#include "client/net/records/Define.inc"
