/*
 * Lets scripts read and write records by field name and turns records into text, all driven by the
 * field tables. Names are looked up in the record's layout: single values and bytes pass through
 * GetByName and SetByName, while ListByName hands out the field itself as the form with which the
 * functions in recordItems later reach single items. ItemsOf gives them one view of the memory,
 * whatever the field's shape. Wrong values from a script end in lua::BadValue.
 */
#include <algorithm>

#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/records/Record.h"
#include "engine/core/Describe.h"

/// The records as scripts and the log see them. Byte fields are texts; lists and arrays are tables, whose items are
/// reached in the record. What is written into them, or into a record that another holds, changes that one.
namespace Orvex {

namespace lua = engine::lua;

namespace {

// Scans the table up to the row without a name. A record without a layout has no fields to find.
const RecordField* FindField(const MsgData& record, std::string_view name) {
    const RecordLayout* layout = record.Layout();
    if (!layout) return nullptr;
    for (const RecordField* field = layout->fields; field->name; ++field)
        if (field->name == name) return field;
    return nullptr;
}

// Offsets count from the MsgData part, so the record must be passed as that and not as a pointer
// to some other base.
const uint8_t* ValueOf(const MsgData& record, const RecordField& field) {
    return reinterpret_cast<const uint8_t*>(&record) + field.offset;
}

// Of an array or list; of a single number just that.
std::span<const uint8_t> ItemsOf(const MsgData& record, const RecordField& field) {
    const uint8_t* value = ValueOf(record, field);
    if (field.shape == RecordField::One) return {value, field.item->size};
    if (field.shape == RecordField::Array) return {value, size_t{field.length} * field.item->size};
    return field.item->view(value);
}

// The state gets a record of its own, filled through assign, and not an address inside a list
// whose storage a resize may move.
void PushRecord(lua_State* state, const ItemType& item, const MsgData& record) {
    std::shared_ptr<void> copy = item.record->make();
    item.assign(copy.get(), &record);
    lua::PushCopy(state, std::move(copy), *engine::FindType(*item.record->cpp));
}

bool IsList(const RecordField& field) { return field.shape != RecordField::One && field.item->kind != ItemKind::UInt8; }

// The form must be a field of this very record's layout, and index must be below CountItems;
// neither is checked here.
void PushItem(lua_State* state, const void* self, const void* form, size_t index) {
    const MsgData& record = *static_cast<const MsgData*>(self);
    const RecordField& field = *static_cast<const RecordField*>(form);
    const ItemType& item = *field.item;
    std::span<const uint8_t> items = ItemsOf(record, field);
    if (item.record) return PushRecord(state, item, item.RecordAt(items.data(), index));
    WithNumber(item.kind, items.data() + index * item.size, [&](auto& number) { lua::Push(state, number); });
}

// A field that isn't single is pushed as the text of its bytes in full length, zeros included.
// Lists and arrays of other items are offered by ListByName.
bool GetByName(lua_State* state, void* self, std::string_view name) {
    const MsgData& record = *static_cast<const MsgData*>(self);
    const RecordField* field = FindField(record, name);
    if (!field) return false;
    if (field->shape == RecordField::One)
        PushItem(state, self, field, 0);
    else
        lua::PushText(state, engine::AsText(ItemsOf(record, *field)));
    return true;
}

const void* ListByName(const void* self, std::string_view name) {
    const RecordField* field = FindField(*static_cast<const MsgData*>(self), name);
    return field && IsList(*field) ? field : nullptr;
}

// A list or rest of bytes is an engine::Bytes at that place and is replaced whole. A fixed array
// is filled up with zeros, so 3 bytes put into a field of 8 are followed by 5 zeros and nothing of
// the old value remains.
void TakeBytes(lua_State* state, int index, const RecordField& field, uint8_t* value) {
    auto bytes = lua::Take<engine::Bytes>(state, index);
    if (field.shape != RecordField::Array) {
        *reinterpret_cast<engine::Bytes*>(value) = std::move(bytes);
        return;
    }
    if (bytes.size() > field.length)
        throw lua::BadValue(std::string(field.name) + " holds " + std::to_string(field.length) + " bytes");
    std::fill(std::copy(bytes.begin(), bytes.end(), value), value + field.length, uint8_t{0});
}

// The number's own type decides what is taken from the script. A record must be of the item's
// type, and this is checked before assign, so a wrong value leaves the target as it was.
void TakeItem(lua_State* state, int index, const ItemType& item, uint8_t* to) {
    if (!item.record)
        return WithNumber(item.kind, to, [&](auto& number) {
            number = lua::Take<std::remove_reference_t<decltype(number)>>(state, index);
        });
    void* from = nullptr;
    if (!lua::TakePointer(state, index, *engine::FindType(*item.record->cpp), from))
        throw lua::BadValue(std::string("a ") + item.record->name + " was expected, not " +
                            lua::TypeNameAt(state, index));
    item.assign(to, from);
}

bool SetByName(lua_State* state, void* self, std::string_view name, int index) {
    auto& record = *static_cast<MsgData*>(self);
    const RecordField* field = FindField(record, name);
    if (!field) return false;
    const ItemType& item = *field->item;
    auto* value = const_cast<uint8_t*>(ValueOf(record, *field));
    if (field->shape == RecordField::One) return TakeItem(state, index, item, value), true;
    if (item.kind == ItemKind::UInt8) return TakeBytes(state, index, *field, value), true;

    // ListLength is below zero for what isn't a list. Both checks come before replace, so a
    // refused list changes nothing.
    const int64_t count = lua::ListLength(state, index);
    if (count < 0) throw lua::BadValue(std::string(name) + " wants a list");
    if (field->shape == RecordField::Array && count > field->length)
        throw lua::BadValue(std::string(name) + " holds " + std::to_string(field->length) + " items");
    // Its own list may be what it gets.
    item.replace(value, field->shape != RecordField::Array, static_cast<size_t>(count), [&](uint8_t* items) {
        for (size_t i = 0; i < static_cast<size_t>(count); ++i) {
            lua::PushListItem(state, index, i);
            TakeItem(state, -1, item, items + i * item.size);
            // Popping each item keeps the stack level, so an index counted from the top still
            // means the list in the next round.
            lua::Pop(state);
        }
    });
    return true;
}

// Twelve bytes of four-byte items make 3.
size_t CountItems(const void* self, const void* form) {
    const RecordField& field = *static_cast<const RecordField*>(form);
    return ItemsOf(*static_cast<const MsgData*>(self), field).size() / field.item->size;
}

// Of a list that can grow.
void* GrowingList(void* self, const RecordField& field) {
    if (field.shape == RecordField::Array)
        throw lua::BadValue("it always has " + std::to_string(field.length) + " items");
    return const_cast<uint8_t*>(ValueOf(*static_cast<const MsgData*>(self), field));
}

void SetItem(lua_State* state, int valueIndex, void* self, const void* form, size_t index) {
    const RecordField& field = *static_cast<const RecordField*>(form);
    const ItemType& item = *field.item;
    const MsgData& record = *static_cast<const MsgData*>(self);
    if (index < CountItems(self, form))
        return TakeItem(state, valueIndex, item,
                        const_cast<uint8_t*>(ItemsOf(record, field).data()) + index * item.size);
    // Setting the index just past the end appends: with 3 items, index 3 resizes the list to 4 and
    // fills the new place. If the value is refused, the list goes back to 3, so no blank item
    // stays behind. The address must be the one resize returns, as growing may move the items.
    void* list = GrowingList(self, field);
    uint8_t* items = item.resize(list, index + 1);
    try {
        TakeItem(state, valueIndex, item, items + index * item.size);
    } catch (...) {
        item.resize(list, index);
        throw;
    }
}

// The list must have an item: the count is unsigned, and taking 1 from 0 would wrap around. Fixed
// arrays are refused by GrowingList.
void DropLast(void* self, const void* form) {
    const RecordField& field = *static_cast<const RecordField*>(form);
    field.item->resize(GrowingList(self, field), CountItems(self, form) - 1);
}

constexpr engine::ItemAccess recordItems{&CountItems, &PushItem, &SetItem, &DropLast};

// Bytes are cut at the first zero and quoted if no control character is left. Five bytes holding
// Bob and two zeros give "Bob"; if the first were 7, the text would be: 5 bytes. A single byte is
// shown as a number, and records inside the field go back through RecordText.
std::string FieldText(const MsgData& record, const RecordField& field) {
    const ItemType& item = *field.item;
    std::span<const uint8_t> items = ItemsOf(record, field);
    if (field.shape != RecordField::One && item.kind == ItemKind::UInt8) {
        std::string_view text = engine::AsText(items);
        text = text.substr(0, text.find('\0'));
        // Without the cast, bytes above 127 would be negative where char is signed, and text in
        // UTF-8 would count as unreadable.
        bool readable = std::all_of(text.begin(), text.end(), [](char c) { return static_cast<uint8_t>(c) >= ' '; });
        return readable ? '"' + std::string(text) + '"' : std::to_string(items.size()) + " bytes";
    }
    std::string all;
    for (size_t i = 0; i < items.size() / item.size; ++i) {
        if (i > 0) all += ", ";
        if (item.record)
            all += RecordText(item.RecordAt(items.data(), i));
        else
            WithNumber(item.kind, items.data() + i * item.size, [&](auto& number) { all += std::to_string(number); });
    }
    return field.shape == RecordField::One ? all : "[" + all + "]";
}

}  // namespace

// Gives the layout's name and its fields in table order, such as Name {a: 1, b: [2, 3]}.
std::string RecordText(const MsgData& record) {
    const RecordLayout* layout = record.Layout();
    if (!layout) return "a message";
    std::string text = std::string(layout->name) + " {";
    for (const RecordField* field = layout->fields; field->name; ++field)
        text += (field == layout->fields ? "" : ", ") + std::string(field->name) + ": " + FieldText(record, *field);
    return text + "}";
}

void MsgData::Describe(engine::TypeBuilder<MsgData>& type) {
    type.Method<&MsgData::reset>().Method<&MsgData::pack>().Method<&MsgData::unpack>();
    // These hooks belong together: the form that ListByName returns is a RecordField, and the
    // functions in recordItems cast it back to just that.
    type.Info().getByName = GetByName;
    type.Info().setByName = SetByName;
    type.Info().listByName = ListByName;
    type.Info().itemsByName = &recordItems;
}

}  // namespace Orvex
