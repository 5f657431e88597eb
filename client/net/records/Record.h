#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "client/net/MsgData.h"
#include "client/net/records/NetMsgDef.h"

/// How the records are described. A feature's records stand in its .def file, as
///
///     REPLY(MsgData_sRoleInfo, S_ROLEINFO)               or REQUEST; RECORD is part of others, or has no id
///         FIELD(int8_t, SelectIndex)
///         FIELD(int8_t, RoleCount)
///         LIST(MsgData_sLoginRole, Roles, RoleCount)     a vector, counted by the earlier field
///     END
///
/// with BYTES(32, Name), ARRAY(int32_t, 3, Title) and REST(data), the bytes up to the message's end. Declare.inc makes
/// the structs of it, Define.inc the tables by which they are packed, unpacked, read by name and found by id.
namespace Orvex {

enum class ItemKind : uint8_t { Int8, UInt8, Int16, UInt16, Int32, UInt32, Int64, UInt64, Float, Double, Record };

template <class T>
consteval ItemKind KindOf() {
    if constexpr (std::is_same_v<T, float>) return ItemKind::Float;
    if constexpr (std::is_same_v<T, double>) return ItemKind::Double;
    if constexpr (std::is_class_v<T>) return ItemKind::Record;
    constexpr int power = sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 1 : sizeof(T) == 4 ? 2 : 3;
    return static_cast<ItemKind>(2 * power + std::is_unsigned_v<T>);
}

/// What fields hold one of, or several: numbers of one type, or records. Their vectors are reached through it.
struct ItemType {
    ItemKind kind;
    uint32_t size;               // in memory, and for numbers on the wire
    const RecordLayout* record;  // none for numbers
    std::span<const uint8_t> (*view)(const void* list);
    uint8_t* (*renew)(void* list, size_t count);  // makes it a list of so many new items
    void (*assign)(void* to, const void* from);
    uint8_t* (*resize)(void* list, size_t count);  // keeps the items
    /// Has new items filled, and only then puts them into a list, or over an array's first.
    void (*replace)(void* to, bool isList, size_t count, const std::function<void(uint8_t* items)>& fill);

    const MsgData& RecordAt(const uint8_t* items, size_t index) const {
        return *reinterpret_cast<const MsgData*>(items + index * size);
    }
    MsgData& RecordAt(uint8_t* items, size_t index) const { return *reinterpret_cast<MsgData*>(items + index * size); }
};

template <class T>
constexpr const RecordLayout* RecordOf() {
    if constexpr (std::is_class_v<T>)
        return &T::layout;
    else
        return nullptr;
}
template <class T>
inline constexpr ItemType itemType{
    KindOf<T>(),
    sizeof(T),
    RecordOf<T>(),
    [](const void* list) -> std::span<const uint8_t> {
        auto& items = *static_cast<const std::vector<T>*>(list);
        return {reinterpret_cast<const uint8_t*>(items.data()), items.size() * sizeof(T)};
    },
    [](void* list, size_t count) {
        auto& items = *static_cast<std::vector<T>*>(list);
        items = std::vector<T>(count);
        return reinterpret_cast<uint8_t*>(items.data());
    },
    [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
    [](void* list, size_t count) {
        auto& items = *static_cast<std::vector<T>*>(list);
        items.resize(count);
        return reinterpret_cast<uint8_t*>(items.data());
    },
    [](void* to, bool isList, size_t count, const std::function<void(uint8_t* items)>& fill) {
        std::vector<T> items(count);
        fill(reinterpret_cast<uint8_t*>(items.data()));
        if (isList)
            *static_cast<std::vector<T>*>(to) = std::move(items);
        else
            std::move(items.begin(), items.end(), static_cast<T*>(to));
    },
};

/// Calls with the number that lies there, as a reference of its own type.
template <class Call>
void WithNumber(ItemKind kind, const void* at, Call&& call) {
    void* number = const_cast<void*>(at);
    switch (kind) {
        case ItemKind::Int8:
            return call(*static_cast<int8_t*>(number));
        case ItemKind::UInt8:
            return call(*static_cast<uint8_t*>(number));
        case ItemKind::Int16:
            return call(*static_cast<int16_t*>(number));
        case ItemKind::UInt16:
            return call(*static_cast<uint16_t*>(number));
        case ItemKind::Int32:
            return call(*static_cast<int32_t*>(number));
        case ItemKind::UInt32:
            return call(*static_cast<uint32_t*>(number));
        case ItemKind::Int64:
            return call(*static_cast<int64_t*>(number));
        case ItemKind::UInt64:
            return call(*static_cast<uint64_t*>(number));
        case ItemKind::Float:
            return call(*static_cast<float*>(number));
        case ItemKind::Double:
            return call(*static_cast<double*>(number));
        case ItemKind::Record:
            break;
    }
}

struct RecordField {
    enum Shape : uint8_t { One, Array, List, Rest };

    const char* name = nullptr;  // none after the last field
    const ItemType* item = nullptr;
    Shape shape = One;
    ItemKind countKind = ItemKind::UInt8;
    uint16_t offset = 0;       // in the record
    uint16_t countOffset = 0;  // of the field that counts a list
    uint16_t length = 0;       // of an array
    uint16_t plainBytes = 0;   // on the wire, for numbers and arrays of them
    // With the plain fields behind it: those that are its neighbours in memory too, which are copied at once, and all
    // of them.
    uint16_t runFields = 1;
    uint16_t runBytes = 0;
    uint16_t stretchBytes = 0;
};

struct RecordLayout {
    enum Use : uint8_t { Part, Request, Reply };

    const char* name;
    Use use;
    int16_t id;
    const RecordField* fields;
    size_t leastBytes;  // on the wire
    const std::type_info* cpp;
    std::shared_ptr<void> (*make)();
};

/// The record that travels under the id; null without one.
const RecordLayout* FindRecord(int16_t id);
const std::vector<const RecordLayout*>& AllRecords();
/// A new record of the type; null when it is no record.
std::shared_ptr<MsgData> MakeRecord(const engine::TypeInfo& type);
/// "MsgData_sRevive {Result: 0, RoleID: 7, ...}", for the log.
std::string RecordText(const MsgData& record);

}  // namespace Orvex
