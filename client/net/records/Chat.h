/*
 * Declares the structs of Chat.def; Chat.cpp defines their tables.
 */
#pragma once

#include "client/net/records/Record.h"

#define RECORDS "client/net/records/Chat.def"
#include "client/net/records/Declare.inc"
