#include "engine/ui/LocalTexts.h"

#include <string_view>

#include "engine/core/Log.h"
#include "engine/resource/Resources.h"

namespace engine {

namespace {

std::string_view Trimmed(std::string_view text) {
    size_t begin = text.find_first_not_of(" \t\r");
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(" \t\r") - begin + 1);
}

}  // namespace

LocalTexts::LocalTexts(World& world) {
    auto asset = world.Module<Resources>().Load<TextAsset>("UI/Localization");
    if (!asset) return;
    std::vector<uint8_t> bytes = asset->Bytes();
    std::string_view rest(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    while (!rest.empty()) {
        size_t end = std::min(rest.find('\n'), rest.size());
        std::string_view line = rest.substr(0, end);
        rest.remove_prefix(std::min(end + 1, rest.size()));
        size_t equals = line.find('=');
        if (equals == std::string_view::npos || line.starts_with("//")) continue;
        std::string text(Trimmed(line.substr(equals + 1)));
        for (size_t at; (at = text.find("\\n")) != std::string::npos;) text.replace(at, 2, 1, '\n');
        m_texts[std::string(Trimmed(line.substr(0, equals)))] = std::move(text);
    }
}

const std::string& LocalTexts::Find(const std::string& key) {
    auto& texts = World::Current().Module<LocalTexts>().m_texts;
    auto [entry, isNew] = texts.try_emplace(key, key);
    if (isNew) log::Warning("There is no text for the key \"" + key + "\"");
    return entry->second;
}

}  // namespace engine
