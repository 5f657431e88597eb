/*
 * Moves records between memory and the wire by walking the field table of their layout.
 * Neighbouring plain numbers are copied as whole runs, just as they lie in memory, so the wire has
 * memory's byte order. Lists, arrays of records and trailing bytes go through UnpackItemsOf and
 * PackItemsOf, which come back to Unpack and Pack for nested records. Both directions must follow
 * the same table order, and a list's counting field must come before the list.
 */
#include "client/net/records/Record.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"

namespace Orvex {

namespace {

// What the field that counts the list holds, unless messages always carry so many; below 1 is none.
size_t CountOf(const uint8_t* record, const RecordField& list) {
    if (list.length > 0) return list.length;
    const uint8_t* field = record + list.countOffset;
    int64_t count = 0;
    // When unpacking, this field has been filled already, as it stands earlier in the record. A
    // count of -1 becomes 0 below.
    WithNumber(list.countKind, field, [&](auto number) { count = static_cast<int64_t>(number); });
    return static_cast<size_t>(std::max<int64_t>(count, 0));
}

// The last piece may overlap the one before.
template <size_t piece>
void CopyPieces(uint8_t* to, const uint8_t* from, size_t size) {
    for (size_t i = 0; i + piece < size; i += piece) std::memcpy(to + i, from + i, piece);
    std::memcpy(to + size - piece, from + size - piece, piece);
}

// Runs are short: a call of memcpy takes longer than the copy.
void Copy(uint8_t* to, const uint8_t* from, size_t size) {
    if (size >= 16) return CopyPieces<16>(to, from, size);
    if (size >= 8) return CopyPieces<8>(to, from, size);
    if (size >= 4) return CopyPieces<4>(to, from, size);
    CopyPieces<1>(to, from, size);
}

// Declared ahead because the items of a list may be records with lists of their own.
void Unpack(uint8_t* record, const RecordLayout& layout, NetReadBuffer& buffer);
void Pack(const uint8_t* record, const RecordLayout& layout, NetWriteBuffer& buffer);

// The plain fields from this one on, which it leaves behind.
void UnpackStretch(uint8_t* record, const RecordField*& field, NetReadBuffer& buffer) {
    // Taken in one go for all the runs. An int8_t before an int32_t aligned to 4 takes 5 bytes
    // here, copied as runs of 1 and 4, since padding lies between them in memory but not on the
    // wire.
    const uint8_t* from = buffer.Take(field->stretchBytes);
    const RecordField* at = field;
    for (size_t size; (size = at->runBytes) > 0; at += at->runFields, from += size)
        Copy(record + at->offset, from, size);
    // Now at a list, another field that isn't plain, or the end entry, whose runBytes of 0 stopped
    // the loop.
    field = at;
}

void UnpackItems(uint8_t* items, size_t count, const ItemType& item, NetReadBuffer& buffer) {
    for (uint8_t* end = items + count * item.size; items < end; items += item.size) Unpack(items, *item.record, buffer);
}

void PackItems(const uint8_t* items, size_t count, const ItemType& item, NetWriteBuffer& buffer) {
    for (size_t i = 0; i < count; ++i) Pack(items + i * item.size, *item.record, buffer);
}

void UnpackBytes(uint8_t* record, const RecordField& field, int64_t count, NetReadBuffer& buffer) {
    auto& bytes = *reinterpret_cast<engine::Bytes*>(record + field.offset);
    bytes.clear();
    buffer.ReadBytes(bytes, count);
}

void UnpackList(uint8_t* record, const RecordField& field, NetReadBuffer& buffer) {
    const ItemType& item = *field.item;
    const size_t count = CountOf(record, field);
    if (item.kind == ItemKind::UInt8) return UnpackBytes(record, field, static_cast<int64_t>(count), buffer);
    // A damaged count makes no list that the message can't fill.
    const size_t least = item.record ? std::max<size_t>(item.record->leastBytes, 1) : item.size;
    // 1000 records of at least 12 bytes need 12000; with 500 left this throws before renew makes
    // the list. A record that may be empty still counts as 1 byte.
    if (count * least > static_cast<size_t>(buffer.Left()))
        throw ReadError(static_cast<int64_t>(count * least), buffer.Left());
    uint8_t* items = item.renew(record + field.offset, count);
    if (item.record)
        UnpackItems(items, count, item, buffer);
    else
        buffer.ReadBytes({items, count * item.size});
}

void PackList(const uint8_t* record, const RecordField& field, NetWriteBuffer& buffer) {
    const ItemType& item = *field.item;
    const std::span<const uint8_t> items = item.view(record + field.offset);
    if (item.kind == ItemKind::UInt8) return buffer.WriteBytes(items);
    const size_t count = CountOf(record, field);
    // The view is in bytes: 24 bytes of 8-byte items are 3. A count of 4 throws then, while a
    // count of 2 sends the first 2.
    if (count > items.size() / item.size)
        throw std::out_of_range(std::string(field.name) + " has fewer items than its count says");
    if (item.record)
        PackItems(items.data(), count, item, buffer);
    else
        buffer.WriteBytes(items.first(count * item.size));
}

void UnpackItemsOf(uint8_t* record, const RecordField& field, NetReadBuffer& buffer) {
    uint8_t* value = record + field.offset;
    switch (field.shape) {
        case RecordField::Array:
            return UnpackItems(value, field.length, *field.item, buffer);
        case RecordField::List:
            return UnpackList(record, field, buffer);
        default:
            // Takes whatever is left, so such a field has to be the last one of the message.
            return UnpackBytes(record, field, buffer.Left(), buffer);
    }
}

void PackItemsOf(const uint8_t* record, const RecordField& field, NetWriteBuffer& buffer) {
    const uint8_t* value = record + field.offset;
    switch (field.shape) {
        case RecordField::Array:
            return PackItems(value, field.length, *field.item, buffer);
        case RecordField::List:
            return PackList(record, field, buffer);
        default:
            return buffer.WriteBytes(*reinterpret_cast<const engine::Bytes*>(value));
    }
}

void Unpack(uint8_t* record, const RecordLayout& layout, NetReadBuffer& buffer) {
    for (const RecordField* field = layout.fields;; ++field) {
        // Must come before the check of the name: a stretch may end at the end entry. With two
        // numbers and a list, it passes both numbers, the list is unpacked, and the next round
        // returns.
        if (field->stretchBytes) UnpackStretch(record, field, buffer);
        if (!field->name) return;
        UnpackItemsOf(record, *field, buffer);
    }
}

void Pack(const uint8_t* record, const RecordLayout& layout, NetWriteBuffer& buffer) {
    // Steps over a whole run at once; a list has runFields 1 and runBytes 0.
    for (const RecordField* field = layout.fields; field->name; field += field->runFields)
        if (field->runBytes)
            buffer.WriteBytes({record + field->offset, field->runBytes});
        else
            PackItemsOf(record, *field, buffer);
}

}  // namespace

void MsgData::unpack(NetReadBuffer& buffer) {
    // Offsets count from the record's start, so its MsgData part must lie there. Without a layout
    // nothing is read.
    if (const RecordLayout* layout = Layout()) Unpack(reinterpret_cast<uint8_t*>(this), *layout, buffer);
}

void MsgData::pack(NetWriteBuffer& buffer) const {
    if (const RecordLayout* layout = Layout()) Pack(reinterpret_cast<const uint8_t*>(this), *layout, buffer);
}

}  // namespace Orvex
