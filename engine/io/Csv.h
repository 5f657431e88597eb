#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The values of a text's first comma-separated record. A value in quotes may hold commas, line ends and doubled
/// quotes.
std::vector<std::string> ReadCsvRecord(std::string_view text);
/// The value as it is written between commas: in quotes where it needs them.
std::string CsvValue(std::string_view value);

}  // namespace engine
