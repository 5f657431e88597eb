/*
 * Declares the structs of MagicKey.def, with those of Combat.h already known.
 */
#pragma once

#include "client/net/records/Combat.h"
#include "client/net/records/Record.h"

#define RECORDS "client/net/records/MagicKey.def"
#include "client/net/records/Declare.inc"
