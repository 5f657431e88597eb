/*
 * Formats and computes times, splits and pads texts, and converts colours for the panels. Stamps
 * are seconds, and those to be shown pass through one helper that breaks them down in the device's
 * time zone. The server's time is the device's clock plus CSTimeOffset, so whatever builds on
 * GetNowTimeStamp is right only once that offset has been set. Colours go between hexadecimal text
 * and engine::Color, with red in the highest byte of the packed form.
 */
#include "client/core/tools/UiUtil.h"

#include <algorithm>
#include <charconv>
#include <ctime>

#include "client/core/ParseNumber.h"
#include "client/core/tools/CommonTools.h"
#include "engine/lua/Stack.h"
#include "engine/text/Format.h"

namespace Orvex {

using engine::Format;

namespace {

constexpr int64_t secondsPerDay = 86400;

// Uses localtime_r, which fills the caller's own structure instead of a shared static one.
std::tm Local(int64_t stamp) {
    std::time_t time = stamp;
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

}  // namespace

int64_t UiUtil::ConvertDateTimeToUnix(DateTime time) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count();
}

UiUtil::DateTime UiUtil::ConvertSecondToDateTime(int32_t second) { return DateTime(std::chrono::seconds(second)); }

int64_t UiUtil::GetNowTimeStamp() {
    // The clock is cut from milliseconds to seconds before the offset, itself in seconds, is
    // added.
    return CSTimeOffset + ConvertDateTimeToUnix(std::chrono::system_clock::now()) / 1000;
}

int64_t UiUtil::GetZeroDotTimeStamp(int64_t time) {
    std::tm midnight = Local(time);
    midnight.tm_hour = midnight.tm_min = midnight.tm_sec = 0;
    midnight.tm_isdst = -1;  // the clocks may have been changed since
    return std::mktime(&midnight);
}

int32_t UiUtil::ConvertTimeToDayIdx(int32_t second) {
    // Adding the zone's offset moves the change of day to local midnight. At UTC+8, second 57600
    // plus 28800 is 86400, which is day 1.
    return static_cast<int32_t>((second + Local(second).tm_gmtoff) / secondsPerDay);
}

std::string UiUtil::GetDateTimeString(int64_t stamp) {
    std::tm t = Local(stamp);
    return Format("{0}.{1:D2}.{2:D2} {3:D2}:{4:D2}:{5:D2}", t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour,
                  t.tm_min, t.tm_sec);
}

std::string UiUtil::GetDateTimeStrigYMD(int64_t stamp) {
    std::tm t = Local(stamp);
    return Format("{0:D2}:{1:D2}:{2:D2}", t.tm_year + 1900, t.tm_mon + 1, t.tm_mday);
}

std::string UiUtil::GetDateTimeStringSimple(int64_t stamp) {
    std::tm t = Local(stamp);
    return Format("{0:D2}:{1:D2}:{2:D2}", t.tm_hour, t.tm_min, t.tm_sec);
}

// The moment is the server's, but the weekday is the one it falls on in the device's zone.
int UiUtil::GetSeverWeek() { return Local(GetNowTimeStamp()).tm_wday; }

std::string UiUtil::GetTimeString(int sec, bool showhour) {
    // A countdown that has run past its end shows zeros, not negative parts.
    int s = std::max(sec, 0);
    return showhour ? Format("{0:D2}:{1:D2}:{2:D2}", s / 3600, s % 3600 / 60, s % 60)
                    : Format("{0:D2}:{1:D2}", s / 60, s % 60);
}

std::string UiUtil::GetCurTimeString() {
    std::tm t = Local(std::time(nullptr));
    return Format("{0}:{1:D2}", t.tm_hour, t.tm_min);
}

std::string UiUtil::GetNetString(engine::ByteView bytes) { return CommonTools::BytesToString(bytes); }

int UiUtil::GetCharLength(const std::string& str) { return engine::Utf16Length(str); }

std::vector<int> UiUtil::SplitNumber(const std::string& str, const std::string& sp) {
    std::vector<int> numbers;
    for (size_t start = 0; start <= str.size();) {
        // With no separator left, npos is cut down to the size, so the last piece ends with the
        // string. "3,14" gives the pieces 0 to 1 and 2 to 4; then start is 5, past the size of 4,
        // and the loop ends.
        size_t end = std::min(str.find_first_of(sp, start), str.size());
        if (auto number = ParseNumber<int>(str.substr(start, end - start))) numbers.push_back(*number);
        start = end + 1;
    }
    return numbers;
}

std::string UiUtil::NumberToString(double num, int w) {
    constexpr int widest = 1000;  // than any line
    std::string text = Format("{0}", num);
    // Clamped before use as an unsigned width, since a negative one would turn into a huge
    // padding.
    auto width = static_cast<size_t>(std::clamp(w, 0, widest));
    return text.size() < width ? std::string(width - text.size(), ' ') + text : text;
}

int UiUtil::AlignNumber(int num, int align, int min) {
    if (align < 1) throw engine::lua::BadValue("align must be positive");
    int rest = num % align;
    // 7 with align 4 leaves a rest of 3 and becomes 7 + 4 - 3 = 8. The sum is made in 64 bits and
    // capped, so a number close to INT32_MAX cannot overflow.
    if (rest > 0) num = static_cast<int>(std::min(int64_t{num} + align - rest, int64_t{INT32_MAX}));
    return min >= 1 ? std::max(num, min) : num;
}

std::string UiUtil::NoBreakingSpace(const std::string& str) {
    std::string text;
    // Going byte by byte is sound for UTF-8, as no byte of a longer character equals a space.
    for (char c : str) c == ' ' ? text += "\u00A0" : text += c;
    return text;
}

std::string UiUtil::GetQualitycolor(int quality) {
    static constexpr const char* colors[] = {"fff4bf", "1fd7ff", "ff4ef5", "ff7109", "ff0000"};
    // Qualities 0 to 4 have a colour of their own; any other number gets white.
    return quality >= 0 && quality < 5 ? colors[quality] : "ffffff";
}

engine::Color UiUtil::ToColor(const std::string& str, engine::Color def) {
    if (str.size() != 6 && str.size() != 8) return def;
    uint32_t value = 0;
    auto read = std::from_chars(str.data(), str.data() + str.size(), value, 16);
    // from_chars stops quietly at the first character that is no hex digit, so the end pointer
    // must be checked too: "12x456" yields `def`.
    if (read.ec != std::errc() || read.ptr != str.data() + str.size()) return def;
    // Six digits lack the alpha byte, so they move up by one byte and get full alpha: "1fd7ff"
    // becomes 0x1FD7FFFF.
    return engine::Color::FromPacked(str.size() == 6 ? value << 8 | 0xFF : value);
}

std::string UiUtil::ToHexString(engine::Color c) {
    static constexpr char DecToHex[] = "0123456789ABCDEF";
    std::string text;
    for (float channel : {c.r, c.g, c.b, c.a}) {
        // The clamp keeps both digit indices within the table even for channels outside 0 to 1:
        // 2.0 would be 510 and is written as "FF".
        int value = std::clamp(engine::ToInt(static_cast<double>(channel * 255)), 0, 255);
        text += {DecToHex[value / 16], DecToHex[value % 16]};
    }
    return text;
}

}  // namespace Orvex
