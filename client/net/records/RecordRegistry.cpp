/*
 * Gathers the layouts that AllRecords.def names into one list, from which both the lookup by
 * message number and the engine's type entries are built on first use. It also makes records from
 * such a type entry and publishes groups of constants, each time by including a .def file under
 * macros set just before.
 */
#include <deque>
#include <stdexcept>
#include <unordered_map>

#include "client/net/records/Constants.h"
#include "client/net/records/RecordFields.h"
#include "client/net/records/Records.h"
#include "engine/core/Describe.h"

namespace Orvex {

// The address kept is that of the MsgData part, from which field offsets are counted.
std::shared_ptr<void> OwnRecord(MsgData* record) { return std::shared_ptr<MsgData>(record); }

const std::vector<const RecordLayout*>& AllRecords() {
    static const std::vector<const RecordLayout*> all{
#define REQUEST(record, id) RECORD(record)
#define REPLY(record, id) RECORD(record)
#define RECORD(record) &record::layout,
#define FIELD(type, name)
#define BYTES(size, name)
#define ARRAY(type, size, name)
#define LIST(type, name, count)
#define FIXED_LIST(type, size, name)
#define REST(name)
#define END
#include "client/net/records/AllRecords.def"
#undef REQUEST
#undef REPLY
#undef RECORD
#undef FIELD
#undef BYTES
#undef ARRAY
#undef LIST
#undef FIXED_LIST
#undef REST
#undef END
    };
    return all;
}

const RecordLayout* FindRecord(int16_t id) {
    // Requests and replies share this map, so a number can stand for one record only; a repeat
    // throws at the first lookup. Parts are left out, whatever their id.
    static const std::unordered_map<int16_t, const RecordLayout*> byId = [] {
        std::unordered_map<int16_t, const RecordLayout*> made;
        for (const RecordLayout* record : AllRecords())
            if (record->use != RecordLayout::Part && !made.emplace(record->id, record).second)
                throw std::logic_error(std::string(record->name) + " has the number of another message");
        return made;
    }();
    auto found = byId.find(id);
    return found == byId.end() ? nullptr : found->second;
}

const engine::TypeInfo* MsgData::FindOwnType(const std::type_info& cpp) {
    // Leaves before the static below, whose setup asks for the type of MsgData itself as the base
    // of the others.
    if (cpp == typeid(MsgData)) return nullptr;
    static const bool registered = [] {
        // A deque doesn't move its elements as it grows at the end, so a reference given to
        // Register stays valid.
        static std::deque<engine::TypeInfo> types;
        for (const RecordLayout* record : AllRecords()) {
            engine::TypeInfo& type = types.emplace_back();
            type.cpp = record->cpp;
            type.name = std::string("Orvex.") + record->name;
            type.base = &engine::TypeOf<MsgData>();
            type.make = record->make;
            engine::detail::Register(type);
        }
        return true;
    }();
    return registered ? engine::FindType(cpp) : nullptr;
}

std::shared_ptr<MsgData> MakeRecord(const engine::TypeInfo& type) {
    if (!type.make || !type.Is(engine::TypeOf<MsgData>())) return nullptr;
    std::shared_ptr<void> made = type.make();
    // Cast finds the MsgData part of the new object; the pointer returned leads there while it
    // shares ownership of the whole object.
    void* record = type.Cast(made.get(), engine::TypeOf<MsgData>());
    return {std::move(made), static_cast<MsgData*>(record)};
}

void NetMsgDef::Describe(engine::TypeBuilder<NetMsgDef>& type) {
#define MESSAGE_ID(name, value) type.Constant(#name, name);
#include "client/net/records/NetMsgDef.def"
#undef MESSAGE_ID
}

// GROUP opens a function body that only END closes, so the rows between them become its
// statements.
#define GROUP(group)                                         \
    void group::Describe(engine::TypeBuilder<group>& type) { \
        type.Name("Orvex." #group);
#define VALUE(name, value) type.Constant(#name, name);
#define END }
#include "client/net/records/Constants.def"
#undef GROUP
#undef VALUE
#undef END

}  // namespace Orvex
