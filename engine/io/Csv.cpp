/*
 * Reads and writes single comma-separated values, doubling the quotes inside quoted ones.
 */
#include "engine/io/Csv.h"

namespace engine {

std::vector<std::string> ReadCsvRecord(std::string_view text) {
    // Starts with one empty value, so empty text gives one value, not none.
    std::vector<std::string> values(1);
    bool quoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        char c = text[i];
        // Must come before the closing case: "b,""c" in quotes gives b,"c as its value.
        if (quoted && c == '"' && i + 1 < text.size() && text[i + 1] == '"') {
            values.back() += text[++i];
        } else if (c == '"' && (quoted || values.back().empty())) {
            quoted = !quoted;
        } else if (quoted || (c != ',' && c != '\r' && c != '\n')) {
            values.back() += c;
        } else if (c == ',') {
            values.emplace_back();
        } else {
            // Only an unquoted line end gets here; what follows it is ignored.
            break;
        }
    }
    return values;
}

std::string CsvValue(std::string_view value) {
    if (value.find_first_of(",\"\r\n") == std::string_view::npos) return std::string(value);
    std::string text = "\"";
    for (char c : value) text += c == '"' ? "\"\"" : std::string(1, c);
    return text + "\"";
}

}  // namespace engine
