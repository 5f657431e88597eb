#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace Orvex {

/// What scrambles texts and the link: the plain file "keys" of the content folder, "name = value" a line. The game
/// server must hold the same table.
struct Keys {
    /// Throws std::runtime_error when the file is missing or damaged.
    static Keys Read(const std::string& file);

    int32_t luaKey = 0;       // its lowest byte scrambles texts and scripts
    bool textEncode = false;  // whether the text assets that come with the file are scrambled
    std::array<uint8_t, 30> EncryptKey{};
};

}  // namespace Orvex
