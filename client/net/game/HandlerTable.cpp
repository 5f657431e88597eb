/*
 * Turns the rows of Handlers.def into one constant table and binds them to the link, by message id
 * or through a row's own bind call. A bound message reaches MessageHandler::Handle, which runs the
 * row's own function or, without one, logs a line and raises the row's event. The log lines are
 * put together from the record's layout, whose fields are looked up by name at run time. Scripts
 * reach the same rows by name through FindHandler. Rows are handed out by address, which works
 * because the table is static and constant.
 */
#include "client/net/game/HandlerTable.h"

#include <unordered_map>
#include <vector>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/features/player/OtherPlayerData.h"
#include "client/features/player/RoleMgr.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/NetReconnect.h"
#include "client/net/records/Record.h"
#include "engine/text/Split.h"

namespace Orvex {

namespace {

using Fields = std::vector<std::string_view>;

const uint8_t* At(const MsgData& record, const RecordField& field) {
    return reinterpret_cast<const uint8_t*>(&record) + field.offset;
}

const RecordField& FieldOf(const RecordLayout& record, std::string_view name) {
    // The field list ends with an entry whose name is null; a misspelt name in Handlers.def runs
    // into it and throws.
    const RecordField* field = record.fields;
    while (field->name && field->name != name) ++field;
    if (!field->name) throw std::logic_error(std::string(record.name) + " has no field " + std::string(name));
    return *field;
}

engine::FormatValue ValueOf(const MsgData& record, const RecordField& field) {
    if (field.shape == RecordField::Array) {  // bytes that hold a text
        // The text ends at the first zero byte, or fills the whole width if there is none.
        std::string_view text(reinterpret_cast<const char*>(At(record, field)), field.length);
        return text.substr(0, text.find('\0'));
    }
    engine::FormatValue value(0);
    WithNumber(field.item->kind, At(record, field), [&](auto& number) { value = engine::FormatValue(number); });
    return value;
}

void LogLine(const MsgData& record, std::string_view line, const Fields& names, size_t index) {
    std::vector<engine::FormatValue> values;
    for (std::string_view name : names)
        values.push_back(name == "#" ? engine::FormatValue(index) : ValueOf(record, FieldOf(*record.Layout(), name)));
    // The finished line goes in as an argument, not as the format, so braces in a logged text
    // aren't taken for places.
    LogMgr::Log("{0}", engine::FormatValues(line, values));
}

std::span<const uint8_t> ItemsOf(const MsgData& record, const RecordField& list) {
    const uint8_t* at = At(record, list);
    // A list is reached through its item type's view; other fields lie in the record itself,
    // length times item size bytes.
    return list.shape == RecordField::List ? list.item->view(at) : std::span(at, list.length * list.item->size);
}

constexpr MessageHandler Row(int16_t id, std::string_view name, GameEvent event, MessageHandler::Own* own,
                             std::string_view line = {}, std::string_view fields = {}) {
    return {id, name, event, line, fields, own, nullptr};
}

}  // namespace

void LogRecord(const MsgData& message, std::string_view line, std::string_view fields) {
    if (!LogMgr::EnableLog) return;
    // With "items: # id" the colon is at 5, so the list is "items" and the names are "#" and "id".
    // Three items give three lines, numbered 0 to 2; an empty list gives none.
    const size_t colon = fields.find(": ");
    if (colon == fields.npos) return LogLine(message, line, fields.empty() ? Fields() : engine::Split(fields, ' '), 0);
    const RecordField& list = FieldOf(*message.Layout(), fields.substr(0, colon));
    const Fields names = engine::Split(fields.substr(colon + 2), ' ');
    const std::span<const uint8_t> items = ItemsOf(message, list);
    for (size_t i = 0; i < items.size() / list.item->size; ++i)
        LogLine(list.item->RecordAt(items.data(), i), line, names, i);
}

void MessageHandler::ThrowOther() const { throw std::runtime_error(std::string(name) + " got another message"); }

void MessageHandler::Handle(const MsgDataPtr& message) const {
    // Refusing null here lets Pass and the own functions dereference the message.
    if (!message) ThrowOther();
    own ? own(*this, message) : Pass(message);
}

void MessageHandler::Log(const MsgData& message) const {
    if (line.empty()) return;
    // The names in the row fit one layout only. Rows without a line return before this check; with
    // logging switched off it still runs.
    if (message.Layout() != FindRecord(id)) ThrowOther();
    LogRecord(message, line, fields);
}

void MessageHandler::Raise(const EventParameterPtr& parameter) const { Orvex::Raise(event, parameter); }

void MessageHandler::Pass(const MsgDataPtr& message) const {
    // Logging goes first, so a record that fails its check throws before listeners hear of it.
    Log(*message);
    Raise(EventParameter::Get(message));
}

std::span<const MessageHandler> HandlerTable() {
    static constexpr MessageHandler table[] = {
#define HANDLER(id, name, event, ...) Row(NetMsgDef::id, #name, event, nullptr __VA_OPT__(, ) __VA_ARGS__),
#define OWN(id, name, event, ...) Row(NetMsgDef::id, #name, event, handlers::name __VA_OPT__(, ) __VA_ARGS__),
#define SCRIPT(name, event) Row(0, #name, event, nullptr),
#define BIND(call) {.bind = [] { call; }},
#include "client/net/game/Handlers.def"
#undef HANDLER
#undef OWN
#undef SCRIPT
#undef BIND
    };
    return table;
}

const MessageHandler* FindHandler(std::string_view name) {
    // Built once, at the first call. Rows with a bind call have no name and stay out; of two rows
    // with the same name the later one wins.
    static const auto byName = [] {
        std::unordered_map<std::string_view, const MessageHandler*> made;
        for (const MessageHandler& row : HandlerTable())
            if (!row.bind) made[row.name] = &row;
        return made;
    }();
    auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

void BindHandlers() {
    // Rows with neither a bind call nor an id are for scripts and are passed over.
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    for (const MessageHandler& row : HandlerTable())
        if (row.bind)
            row.bind();
        else if (row.id)
            net->bindMsgHandler(row.id, MsgHandler::Of<&MessageHandler::Handle>(&row));
}

}  // namespace Orvex
