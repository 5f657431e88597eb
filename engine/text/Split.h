#pragma once

#include <string_view>
#include <vector>

namespace engine {

/// The parts of the text between the separators: one more than there are of these. They live as long as the text.
inline std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

}  // namespace engine
