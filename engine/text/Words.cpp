/*
 * Reads "key = value" lines into pairs, keeping their order and any duplicate keys.
 */
#include "engine/text/Words.h"

namespace engine {

namespace {

std::string WithBreaks(std::string_view words) {
    std::string text(Trimmed(words));
    // Stepping on by one passes the line break just put in.
    for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; ++at) text.replace(at, 2, "\n");
    return text;
}

}  // namespace

std::vector<std::pair<std::string, std::string>> ReadPairs(std::string_view text) {
    std::vector<std::pair<std::string, std::string>> pairs;
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        // The last line may have no line end, hence the min. Of "\r\n" the second character leaves
        // an empty line, which is skipped.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        while (!line.empty() && static_cast<unsigned char>(line.front()) < ' ') line.remove_prefix(1);
        size_t cut = line.find('=');
        if (cut == 0 || cut == std::string_view::npos || cut + 1 == line.size() || line.starts_with("//")) continue;
        pairs.emplace_back(WithBreaks(line.substr(0, cut)), WithBreaks(line.substr(cut + 1)));
    }
    return pairs;
}

}  // namespace engine
