/*
 * Defines the tables for Bag.def; Define.inc finds it through RECORDS.
 */
#include "client/net/records/Bag.h"

#define RECORDS "client/net/records/Bag.def"
#include "client/net/records/Define.inc"
