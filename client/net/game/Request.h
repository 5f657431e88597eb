#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

#include "client/net/MsgData.h"

namespace Orvex {

namespace detail {
void SendFilled(std::string_view line, MsgData& record, std::initializer_list<int64_t> fields);
}

/// Sends a record whose first fields are given, in its own order; the others stay 0. The log line, if any, has them in
/// its places.
template <class Record, class... V>
void Send(std::string_view line, V... fields) {
    Record record;
    detail::SendFilled(line, record, {static_cast<int64_t>(fields)...});
}
/// A record that is already filled.
void Send(const MsgData& record);
/// A message with an empty body.
void SendEmpty(int16_t id, std::string_view line = {});

}  // namespace Orvex
