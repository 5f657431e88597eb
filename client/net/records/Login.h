/*
 * Declares the structs of Login.def; Login.cpp defines their tables.
 */
#pragma once

#include "client/net/records/Record.h"

#define RECORDS "client/net/records/Login.def"
#include "client/net/records/Declare.inc"
