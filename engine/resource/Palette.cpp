/*
 * Reads named colours from text and looks them up through Resources; one unreadable value makes
 * the whole palette fail.
 */
#include "engine/resource/Palette.h"

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/resource/Resources.h"
#include "engine/text/Words.h"

namespace engine {

Palette::Palette(std::string name, std::string_view text) : Asset(std::move(name)) {
    for (auto& [key, digits] : ReadPairs(text)) {
        auto color = Read(digits);
        if (!color) throw std::runtime_error(key + " is no colour");
        colors[key] = *color;
    }
}

Color Palette::Find(const std::string& name) {
    if (auto palette = Resources::Current().Load<Palette>("UI/Colors"))
        if (auto found = palette->colors.find(name); found != palette->colors.end()) return found->second;
    log::Error("There is no colour \"" + name + "\"");
    return {};
}

std::optional<Color> Palette::Read(std::string digits) {
    // Without alpha the colour is opaque: "AEBAD6" becomes "AEBAD6FF", packed as 0xAEBAD6FF.
    if (digits.size() == 6) digits += "FF";
    // Checked before std::stoul, which would also accept signs, spaces or a prefix, as in
    // "0x12AB34". Eight hex digits fit 32 bits exactly.
    if (digits.size() != 8 || digits.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        return std::nullopt;
    return Color::FromPacked(static_cast<uint32_t>(std::stoul(digits, nullptr, 16)));
}

void Palette::Describe(TypeBuilder<Palette>& type) { type.Method<&Palette::Find>(); }

}  // namespace engine
