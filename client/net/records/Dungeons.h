/*
 * Declares the structs of Dungeons.def, with those of Bag.h already known.
 */
#pragma once

#include "client/net/records/Bag.h"
#include "client/net/records/Record.h"

#define RECORDS "client/net/records/Dungeons.def"
#include "client/net/records/Declare.inc"
