/*
 * Defines the tables for Quests.def, including lists of fixed size.
 */
#include "client/net/records/Quests.h"

// With length set, CountOf returns it and reads no counting field.
#define FIXED_LIST(type, size, list)            \
    RecordField{.name = #list,                  \
                .item = &itemType<type>,        \
                .shape = RecordField::List,     \
                .offset = offsetof(Self, list), \
                .length = size},
#define RECORDS "client/net/records/Quests.def"
#include "client/net/records/Define.inc"
