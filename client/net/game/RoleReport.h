#pragma once

#include <string>
#include <string_view>

namespace Orvex {

/// Reports an event with a text of the form "Head : accountId:7;  level:12" and the tail, which the readers of the
/// reports take apart.
void ReportRole(const std::string& eventId, std::string_view head, std::string_view tail = {});

}  // namespace Orvex
