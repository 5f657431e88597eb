#include "engine/text/Words.h"

namespace engine {

std::vector<std::pair<std::string, std::string>> ReadPairs(std::string_view text) {
    std::vector<std::pair<std::string, std::string>> pairs;
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        while (!line.empty() && static_cast<unsigned char>(line.front()) < ' ') line.remove_prefix(1);
        size_t cut = line.find('=');
        if (cut == 0 || cut == std::string_view::npos || cut + 1 == line.size() || line.starts_with("//")) continue;
        std::string value(Trimmed(line.substr(cut + 1)));
        for (size_t at = 0; (at = value.find("\\n", at)) != std::string::npos; ++at) value.replace(at, 2, "\n");
        pairs.emplace_back(Trimmed(line.substr(0, cut)), std::move(value));
    }
    return pairs;
}

}  // namespace engine
