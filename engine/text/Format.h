#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace engine {

/// A value for Format.
class FormatValue {
public:
    FormatValue(std::integral auto value) : m_kind(Kind::Whole), m_whole(static_cast<int64_t>(value)) {}
    FormatValue(uint64_t value) : m_kind(Kind::Unsigned), m_whole(static_cast<int64_t>(value)) {}
    FormatValue(bool value) : m_kind(Kind::Text), m_text(value ? "True" : "False") {}
    FormatValue(float value) : m_kind(Kind::Float), m_number(static_cast<double>(value)) {}
    FormatValue(double value) : m_kind(Kind::Double), m_number(value) {}
    FormatValue(std::string_view value) : m_kind(Kind::Text), m_text(value) {}
    FormatValue(const std::string& value) : m_kind(Kind::Text), m_text(value) {}
    FormatValue(const char* value) : m_kind(Kind::Text), m_text(value ? value : "") {}

    void AppendTo(std::string& text, std::string_view format) const;

private:
    enum class Kind { Whole, Unsigned, Float, Double, Text };
    Kind m_kind;
    int64_t m_whole = 0;
    double m_number = 0;
    std::string_view m_text;
};

std::string FormatValues(std::string_view pattern, std::span<const FormatValue> values);

/// Puts the values where the pattern names them: "{0}", "{1:D2}" (at least two digits), "{0:00.000}" (digits before and
/// after the point); "{{" and "}}" are braces. What names no value stays as it is written.
template <class... A>
std::string Format(std::string_view pattern, const A&... values) {
    if constexpr (sizeof...(A) == 0) {
        return FormatValues(pattern, {});
    } else {
        const FormatValue list[] = {FormatValue(values)...};
        return FormatValues(pattern, list);
    }
}

/// How many UTF-16 units the text has: what lies outside the first plane, as most emojis do, counts as two.
int Utf16Length(std::string_view utf8);
/// What is no UTF-8 or no UTF-16 becomes U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
std::string FromUtf16(std::u16string_view text);

}  // namespace engine
