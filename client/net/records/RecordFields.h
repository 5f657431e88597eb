/*
 * Builds, at compile time, the field tables that describe how a record lies in memory. The field
 * helpers note a member's place and the ItemType that handles it, fieldsOf sends the array through
 * WithRuns, and LayoutOf ties the result to an id, a C++ type and a maker. The last row of an
 * array ends the table.
 */
#pragma once

#include "client/net/records/Record.h"

/// The rows of the records' tables; for Define.inc alone.
namespace Orvex {

std::shared_ptr<void> OwnRecord(MsgData* record);

template <class T>
constexpr RecordField PlainField(const char* name, uint16_t offset) {
    return {.name = name, .item = &itemType<T>, .offset = offset, .plainBytes = sizeof(T)};
}

// Items of class type count as 0 plain bytes, which keeps the array out of the runs; four uint32_t
// count as 16.
template <class T>
constexpr RecordField ArrayField(const char* name, uint16_t offset, uint16_t length) {
    return {.name = name,
            .item = &itemType<T>,
            .shape = RecordField::Array,
            .offset = offset,
            .length = length,
            .plainBytes = static_cast<uint16_t>(std::is_class_v<T> ? 0 : length * sizeof(T))};
}

template <class T>
constexpr RecordField ListField(const char* name, uint16_t offset, ItemKind countKind, uint16_t countOffset) {
    return {.name = name,
            .item = &itemType<T>,
            .shape = RecordField::List,
            .countKind = countKind,
            .offset = offset,
            .countOffset = countOffset};
}

constexpr RecordField RestField(const char* name, uint16_t offset) {
    return {.name = name, .item = &itemType<uint8_t>, .shape = RecordField::Rest, .offset = offset};
}

// Goes backwards, so that next is complete before field adds to it; the last row is left as it
// came. Plain sizes 4, 2 and 1 at offsets 8, 12 and 16 give the first field a run of 2 fields and
// 6 bytes, because 12 + 2 isn't 16, but a stretch of 7, which ignores gaps.
template <size_t N>
consteval std::array<RecordField, N> WithRuns(std::array<RecordField, N> fields) {
    for (size_t i = N - 1; i-- > 0;) {
        RecordField &field = fields[i], &next = fields[i + 1];
        if (!field.plainBytes) continue;
        const bool joined = next.plainBytes && next.offset == field.offset + field.plainBytes;
        field.runFields = static_cast<uint16_t>(joined ? next.runFields + 1 : 1);
        field.runBytes = static_cast<uint16_t>(field.plainBytes + (joined ? next.runBytes : 0));
        field.stretchBytes = static_cast<uint16_t>(field.plainBytes + next.stretchBytes);
    }
    return fields;
}

/// A table as it stands in the program, by the function that gives its fields.
template <class Fields>
inline constexpr auto fieldsOf = WithRuns(Fields{}());

template <class T, class Fields>
constexpr RecordLayout LayoutOf(const char* name, RecordLayout::Use use, int16_t id, Fields) {
    // Lists, rests and arrays of records add nothing here.
    size_t leastBytes = 0;
    for (const RecordField& field : fieldsOf<Fields>) leastBytes += field.plainBytes;
    return {name, use, id, fieldsOf<Fields>.data(), leastBytes, &typeid(T), [] { return OwnRecord(new T); }};
}

}  // namespace Orvex
