/*
 * Writes numbers as Chinese text. NumGetStr rounds to hundredths and reads the whole part through
 * ReadWhole, while LowercaseGetCap takes a string of digits and uses ReadWhole only when units are
 * wanted. ReadWhole relies on its callers for the limit of 13 digits, the length of the unit
 * tables.
 */
#include "client/ui/widgets/NumGetString.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

using Units = std::array<std::string_view, 13>;  // by the digit's place, from the right

constexpr std::string_view Ls_ShZ[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
constexpr Units Ls_DW_Zh = {"", "十", "百", "仟", "万", "拾", "佰", "仟", "亿", "拾", "佰", "仟", "万"};
constexpr Units Num_DW = {"", "拾", "佰", "仟", "万", "拾", "佰", "仟", "亿", "拾", "佰", "仟", "万"};

std::string_view Numeral(char digit) { return Ls_ShZ[digit - '0']; }

/// At most 13 digits.
std::string ReadWhole(std::string_view digits, const Units& units) {
    std::string text;
    // A run of zeros gives a single 零, at its last zero before another digit: 10203 becomes
    // 一万零二百零三.
    for (size_t i = 0; i < digits.size(); ++i) {
        const size_t place = digits.size() - 1 - i;
        // A zero at a group's end still writes the group's unit, as in 一十万 for 100000. Only four
        // empty places below 亿 leave out their 万: 100000001 is 一亿零一.
        const bool isEmptyGroup =
            place == 4 && digits.size() > 8 && digits.substr(i - 3, 4).find_first_not_of('0') == digits.npos;
        if (digits[i] != '0')
            text.append(Numeral(digits[i])).append(units[place]);
        else if (place % 4 == 0 && !isEmptyGroup)
            text += units[place];
        else if (digits[i + 1] != '0')
            text += Numeral('0');
    }
    return text;
}

}  // namespace

std::string NumGetString::NumGetStr(double x) {
    constexpr double mostCents = 999999999999999;
    const double cents = std::nearbyint(x * 100);
    if (cents < 0) return "不转换欠条";
    // Put as a negation so that NaN, which fails any comparison, ends here and not in the cast.
    if (!(cents <= mostCents)) return "很难想象谁会有这么多钱！";
    if (cents == 0) return "零";
    const auto whole = static_cast<int64_t>(cents) / 100, rest = static_cast<int64_t>(cents) % 100;

    std::string text = whole > 0 ? ReadWhole(std::to_string(whole), Ls_DW_Zh) : "";
    // Only at the front: 12 is 十二, but 112 stays 一百一十二.
    if (constexpr std::string_view one = "一"; text.starts_with("一十")) text.erase(0, one.size());
    if (rest == 0) return text;
    // After a whole part the zero of the tenths is written, too: 5.05 gives 五零五.
    if (rest >= 10 || whole > 0) text += Numeral(static_cast<char>('0' + rest / 10));
    if (rest % 10 > 0) text += Numeral(static_cast<char>('0' + rest % 10));
    return text;
}

std::string NumGetString::LowercaseGetCap(const std::string& s, bool withUnits) {
    constexpr std::string_view failure = "转换错误！";
    if (s.find_first_not_of("0123456789") != s.npos) return std::string(failure) + "\"" + s + "\" is no number";
    if (withUnits && s.size() > Num_DW.size()) return std::string(failure) + "\"" + s + "\" is too long";
    std::string text = withUnits ? ReadWhole(s, Num_DW) : "";
    if (!withUnits)
        for (char digit : s) text += Numeral(digit);
    // With units a lone "0" reads as nothing, since its place has no unit name, so 零 is put in
    // here. An empty input stays empty.
    return text.empty() && !s.empty() ? std::string(Numeral('0')) : text;
}

std::string NumGetString::Reversion_Str(const std::string& s) {
    std::u16string units = engine::ToUtf16(s);
    std::reverse(units.begin(), units.end());
    // The halves of a pair keep their order.
    for (size_t i = 1; i < units.size(); ++i)
        if ((units[i] & 0xFC00) == 0xD800) std::swap(units[i - 1], units[i]);
    return engine::FromUtf16(units);
}

void NumGetString::Describe(engine::TypeBuilder<NumGetString>& type) {
    type.Method<&NumGetString::NumGetStr>()
        .Method<&NumGetString::LowercaseGetCap>()
        .Method<&NumGetString::Reversion_Str>();
}

}  // namespace Orvex
