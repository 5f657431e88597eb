/*
 * Puts values into text patterns and converts between UTF-8 and UTF-16. FormatValues scans the
 * pattern and lets each named FormatValue append itself to the output. Both conversions from UTF-8
 * and the length count go through TakeCharacter, so they agree on what is malformed.
 */
#include "engine/text/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

namespace engine {

namespace {

constexpr char32_t replacement = 0xFFFD;

/// Takes one character off the front.
char32_t TakeCharacter(std::string_view& text) {
    // Past the end this gives 0, which is no continuation byte, so a sequence cut short fails the
    // check below instead of being read beyond the text.
    auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    unsigned first = byte(0);
    // Length 0 marks bytes that can't start a character: continuation bytes, 0xC0 and 0xC1, which
    // could only begin overlong forms, and those from 0xF5 on, which lead past 0x10FFFF.
    size_t length = first < 0x80 ? 1 : first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF5 ? 4 : 0;
    // The mask keeps the lead byte's payload. For E2 82 AC it is 0x0F, leaving 2; the loop then
    // makes 0x82 and 0x20AC.
    char32_t character = length == 1 ? first : first & (0xFFu >> (length + 1));
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) length = 0;
        character = character << 6 | (byte(i) & 0x3F);
    }
    // Rejects overlong forms, surrogates and what lies above 0x10FFFF. Two bytes need no check, as
    // a lead from 0xC2 on gives at least 0x80.
    bool fits = length == 1 || length == 2 ||
                (length == 3 && character >= 0x800 && (character & 0xFFFFF800) != 0xD800) ||
                (length == 4 && character >= 0x10000 && character <= 0x10FFFF);
    // Bad input costs one byte, so the loops of the callers get on and the valid text behind it
    // survives. The text must not be empty.
    text.remove_prefix(fits ? length : 1);
    return fits ? character : replacement;
}

void AppendUtf8(std::string& text, char32_t character) {
    auto tail = [&](int shift) { text += static_cast<char>(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80) {
        text += static_cast<char>(character);
    } else if (character < 0x800) {
        text += static_cast<char>(0xC0 | character >> 6), tail(0);
    } else if (character < 0x10000) {
        text += static_cast<char>(0xE0 | character >> 12), tail(6), tail(0);
    } else {
        text += static_cast<char>(0xF0 | character >> 18), tail(12), tail(6), tail(0);
    }
}

/// How many digits "D2" asks for; 0 for another format.
size_t WholeDigits(std::string_view format) {
    unsigned digits = 0;
    if (format.empty() || (format[0] != 'D' && format[0] != 'd')) return 0;
    // On "D" alone or a number too large for unsigned, from_chars leaves `digits` at 0, so nothing
    // is padded.
    std::from_chars(format.data() + 1, format.data() + format.size(), digits);
    return std::min(digits, 99u);
}

bool IsDigitPattern(std::string_view format) {
    // The length limit also bounds what snprintf writes in AppendTo.
    return !format.empty() && format.find_first_not_of("0.") == std::string_view::npos && format[0] == '0' &&
           std::count(format.begin(), format.end(), '.') <= 1 && format.size() < 40;
}

template <class Number>
void AppendPlain(std::string& text, Number number) {
    // Enough for 20 digits of a uint64_t and for the shortest form of a double, at most 24
    // characters.
    char digits[40];
    auto end = std::to_chars(digits, digits + sizeof digits, number).ptr;
    text.append(digits, end);
}

}  // namespace

void FormatValue::AppendTo(std::string& text, std::string_view format) const {
    if (m_kind == Kind::Text) {
        text += m_text;
        return;
    }
    bool whole = m_kind == Kind::Whole || m_kind == Kind::Unsigned;
    if (IsDigitPattern(format)) {
        // "00.000" has its point at 2 and 3 digits after it, so the width is 2 + 3 + 1 = 6. "00"
        // has no point: nothing after it, width 2.
        size_t point = std::min(format.find('.'), format.size());
        int after = static_cast<int>(format.size() - std::min(point + 1, format.size()));
        int width = static_cast<int>(point) + (after ? after + 1 : 0);
        double number = whole ? static_cast<double>(m_whole) : m_number;
        char digits[400];
        // The sign gets a place of its own, so that it takes none from the digits: -3.5 as "00.00"
        // becomes "-03.50".
        int length = std::snprintf(digits, sizeof digits, "%0*.*f", width + std::signbit(number), after, number);
        text.append(digits, static_cast<size_t>(std::clamp(length, 0, static_cast<int>(sizeof digits) - 1)));
        return;
    }
    size_t start = text.size();
    // Each number goes back to the type it came from: a float 0.1f gives "0.1", not the longer
    // digits of its double.
    if (m_kind == Kind::Unsigned)
        AppendPlain(text, static_cast<uint64_t>(m_whole));
    else if (m_kind == Kind::Whole)
        AppendPlain(text, m_whole);
    else if (m_kind == Kind::Float)
        AppendPlain(text, static_cast<float>(m_number));
    else
        AppendPlain(text, m_number);
    if (!whole) return;
    // Zeros go behind the minus: -5 with "D3" becomes "-005".
    start += text[start] == '-';
    size_t digits = text.size() - start, wanted = WholeDigits(format);
    if (digits < wanted) text.insert(start, wanted - digits, '0');
}

std::string FormatValues(std::string_view pattern, std::span<const FormatValue> values) {
    std::string text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        char c = pattern[i];
        // Checked before placeholders, so "{{0}}" gives "{0}" and no value.
        if ((c == '{' || c == '}') && i + 1 < pattern.size() && pattern[i + 1] == c) {
            text += c;
            ++i;
            continue;
        }
        size_t end = c == '{' ? pattern.find('}', i) : std::string_view::npos;
        if (end != std::string_view::npos) {
            const char* last = pattern.data() + end;
            size_t index = 0;
            auto [rest, error] = std::from_chars(pattern.data() + i + 1, last, index);
            // "{}", "{name}" or an index without a value fails here; then just the brace is copied
            // and the scan goes on behind it.
            if (error == std::errc() && index < values.size() && (rest == last || *rest == ':')) {
                std::string_view format(rest, static_cast<size_t>(last - rest));
                // For "{1:D2}" the format is still ":D2", and its colon is cut off. An empty one
                // is cut at 0, since substr(1) would throw.
                values[index].AppendTo(text, format.substr(format.empty() ? 0 : 1));
                i = end;
                continue;
            }
        }
        text += c;
    }
    return text;
}

int Utf16Length(std::string_view utf8) {
    int length = 0;
    while (!utf8.empty()) length += TakeCharacter(utf8) >= 0x10000 ? 2 : 1;
    return length;
}

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string text;
    while (!utf8.empty()) {
        char32_t character = TakeCharacter(utf8);
        if (character >= 0x10000) {
            // 0xD7C0 is 0xD800 less 0x10000 >> 10. U+1F600 gives 0xD7C0 + 0x7D = 0xD83D and then
            // 0xDE00.
            text += static_cast<char16_t>(0xD7C0 + (character >> 10));
            text += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        } else {
            text += static_cast<char16_t>(character);
        }
    }
    return text;
}

std::string FromUtf16(std::u16string_view text) {
    std::string utf8;
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t unit = text[i], next = i + 1 < text.size() ? text[i + 1] : 0;
        if ((unit & 0xFC00) == 0xD800 && (next & 0xFC00) == 0xDC00) {
            AppendUtf8(utf8, 0x10000 + ((unit & 0x3FF) << 10 | (next & 0x3FF)));
            ++i;
        } else {
            // A surrogate that gets here has no partner; only this one unit is replaced.
            AppendUtf8(utf8, (unit & 0xF800) == 0xD800 ? replacement : unit);
        }
    }
    return utf8;
}

}  // namespace engine
