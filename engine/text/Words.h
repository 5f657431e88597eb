#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Letters are those of ASCII: what files, addresses and protocols are written in.
namespace engine {

inline char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

inline std::string Lower(std::string text) {
    for (char& c : text) c = Lower(c);
    return text;
}

inline bool SameIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}

/// Without the blanks at both ends.
inline std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\v\f";
    size_t from = text.find_first_not_of(blanks);
    return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(blanks) - from + 1);
}

/// The lines "key = value" of a text, in their order; "\n" is a new line. Lines that start with "//"
/// and those without a key or with nothing behind the "=" are left out.
std::vector<std::pair<std::string, std::string>> ReadPairs(std::string_view text);

}  // namespace engine
