/*
 * Parses the keys file line by line and throws at the first line it can't take in, so a caller
 * never gets a half-read table.
 */
#include "client/core/Keys.h"

#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "engine/io/Files.h"

namespace Orvex {

Keys Keys::Read(const std::string& file) {
    auto text = engine::files::ReadText(file);
    if (!text) throw std::runtime_error("There is no file " + file);
    Keys keys;
    bool hasTable = false;
    std::istringstream lines(*text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string name, equals;
        if (!(words >> name) || name.starts_with("//")) continue;
        // Base 0 accepts 16, 0x10 and 020 alike.
        words >> equals >> std::setbase(0);
        if (name == "luaKey") {
            words >> keys.luaKey;
        } else if (name == "textEncode") {
            words >> keys.textEncode;
        } else if (name == "EncryptKey") {
            hasTable = true;
            for (uint8_t& key : keys.EncryptKey) {
                // Read as an int, because a uint8_t would take a single character. 256 fails the
                // line instead of wrapping to 0.
                int value = -1;
                words >> value;
                if (value < 0 || value > 255) words.setstate(std::ios::failbit);
                key = static_cast<uint8_t>(value);
            }
        }
        // Checked after the values, so this also catches a table with fewer than 30 numbers.
        if (!words || equals != "=") throw std::runtime_error(file + " has a damaged line: " + name);
    }
    if (!hasTable) throw std::runtime_error(file + " lacks EncryptKey");
    return keys;
}

}  // namespace Orvex
