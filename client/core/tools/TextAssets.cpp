/*
 * Decodes text assets and turns bytes, strings and loosely typed values into one another. The
 * decode switch and the keys live in one module of the current world, filled from the "keys" file
 * when that module is made and open to change through the setters. A decode reads the switch first
 * and the Lua key after it, so a setter called between two decodes affects the second. The other
 * helpers keep no state.
 */
#include <cmath>

#include "client/core/EventParameter.h"
#include "client/core/Keys.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/CommonTools.h"
#include "engine/io/Digest.h"
#include "engine/resource/Resources.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

/// Read before the first text asset.
struct TextKeys final : engine::WorldModule {
    // A failed read is logged and not passed on: the fields are assigned only after Keys::Read has
    // returned, so they keep their defaults and TextDecode hands data through as it came.
    explicit TextKeys(engine::World&) {
        try {
            Keys keys = Keys::Read(engine::Resources::Current().Folder() + "/keys");
            // Both keys start from the same entry, but each has its own setter and may differ
            // later.
            luaKey = codeKey = keys.luaKey;
            textEncode = keys.textEncode;
        } catch (const std::exception& e) {
            LogMgr::ErrorLog(std::string("Text assets are taken as plain: ") + e.what());
        }
    }
    static TextKeys& Current() { return engine::World::Current().Module<TextKeys>(); }

    bool textEncode = false;
    int32_t luaKey = 0, codeKey = 0;
};

}  // namespace

bool CommonTools::textEncode() { return TextKeys::Current().textEncode; }
void CommonTools::SettextEncode(bool value) { TextKeys::Current().textEncode = value; }
int32_t CommonTools::luaKey() { return TextKeys::Current().luaKey; }
void CommonTools::SetluaKey(int32_t value) { TextKeys::Current().luaKey = value; }
int32_t CommonTools::codeKey() { return TextKeys::Current().codeKey; }
void CommonTools::SetcodeKey(int32_t value) { TextKeys::Current().codeKey = value; }

engine::Bytes CommonTools::TextDecode(engine::Bytes data) {
    return textEncode() ? ScriptDecode(std::move(data)) : data;
}

engine::Bytes CommonTools::ScriptDecode(engine::Bytes data) {
    // Only the low byte of the key counts: 0x1234 works as 0x34. As this is an XOR, a second pass
    // with the same key undoes the first.
    auto key = static_cast<uint8_t>(luaKey());
    for (uint8_t& byte : data) byte ^= key;
    return data;
}

std::string CommonTools::BytesToString(engine::ByteView bytes) {
    std::string_view text = engine::AsText(bytes);
    // Without a NUL, find gives npos and substr takes the whole text.
    return std::string(text.substr(0, text.find('\0')));
}

std::string CommonTools::BytesToString2(engine::ByteView bytes, int pos, int maxLen) {
    // These checks come before the casts and the subspan, which need a position inside the bytes.
    if (maxLen < 1 || pos < 0 || static_cast<size_t>(pos) >= bytes.size()) return {};
    bytes = bytes.subspan(static_cast<size_t>(pos));
    return BytesToString(bytes.first(std::min(bytes.size(), static_cast<size_t>(maxLen))));
}

engine::Bytes CommonTools::StringToBytes(const std::string& srcStr) { return {srcStr.begin(), srcStr.end()}; }

std::string CommonTools::Md5Sum(const std::string& data) {
    std::string ascii;
    // Each UTF-16 unit outside ASCII is hashed as one '?', so a character made of a surrogate pair
    // counts as two.
    for (char16_t unit : engine::ToUtf16(data)) ascii += unit < 0x80 ? static_cast<char>(unit) : '?';
    return engine::Md5(engine::AsBytes(ascii));
}

int32_t CommonTools::ToInt32(const engine::Any& value) {
    if (!value) return 0;
    std::optional<int32_t> number;
    if (value.IsText()) {
        number = ParseNumber<int32_t>(value.As<std::string>());
    } else if (value.IsNumber()) {
        // In the default rounding mode halves go to the even neighbour: 2.5 gives 2 and 3.5 gives
        // 4. NaN fails the range test below and ends in the exception.
        double rounded = std::nearbyint(value.As<double>());
        if (rounded >= INT32_MIN && rounded <= INT32_MAX) number = static_cast<int32_t>(rounded);
    }
    if (!number) throw std::invalid_argument("a whole number of 32 bits was expected");
    return *number;
}

bool CommonTools::IsEventMsgNull(const EventParameter* msg) { return !msg || !msg->msgParameter; }

}  // namespace Orvex
