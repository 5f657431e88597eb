/*
 * Fills records by position and hands them to the network under the id of their layout. The
 * template Send makes the record; SendFilled sets its first fields, logs the line and passes it
 * on.
 */
#include "client/net/game/Request.h"

#include <stdexcept>
#include <vector>

#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/records/Record.h"

namespace Orvex {

namespace {

void SetFields(MsgData& record, std::initializer_list<int64_t> values) {
    const RecordField* field = record.Layout()->fields;
    for (int64_t value : values) {
        // A list, an array or the end of the fields throws here, before anything is logged or
        // sent.
        if (!field->name || field->shape != RecordField::One)
            throw std::logic_error(std::string(record.Layout()->name) + " has no number for each value");
        // Narrowed to the field's own type: 300 for a uint8_t becomes 44.
        WithNumber(field->item->kind, reinterpret_cast<uint8_t*>(&record) + field->offset,
                   [&](auto& number) { number = static_cast<std::remove_reference_t<decltype(number)>>(value); });
        ++field;
    }
}

}  // namespace

void detail::SendFilled(std::string_view line, MsgData& record, std::initializer_list<int64_t> fields) {
    SetFields(record, fields);
    // EnableLog is asked first to save the formatting when nothing is logged.
    if (!line.empty() && LogMgr::EnableLog)
        LogMgr::Log("{0}", engine::FormatValues(line, std::vector<engine::FormatValue>(fields.begin(), fields.end())));
    Send(record);
}

void SendEmpty(int16_t id, std::string_view line) {
    if (!line.empty()) LogMgr::Log(line);
    CoreEntry::netMgr()->send(id);
}

void Send(const MsgData& record) { CoreEntry::netMgr()->send(record.Layout()->id, record); }

}  // namespace Orvex
