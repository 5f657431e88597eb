/*
 * Fills one table of texts from resources and answers lookups by key. Each file read later
 * overwrites the entries it has and leaves the others, so a language may be incomplete.
 */
#include "engine/ui/LocalTexts.h"

#include "engine/core/Log.h"
#include "engine/io/Bytes.h"
#include "engine/resource/Resources.h"
#include "engine/text/Words.h"

namespace engine {

LocalTexts::LocalTexts(World&) { Read("UI/Localization"); }

void LocalTexts::SetLanguage(const std::string& language) {
    World::Current().Module<LocalTexts>().Read("UI/Localization." + language);
}

void LocalTexts::Read(const std::string& path) {
    auto asset = Resources::Current().Load<TextAsset>(path);
    if (!asset) return;
    std::vector<uint8_t> bytes = asset->Bytes();
    for (auto& [key, text] : ReadPairs(AsText(bytes))) m_texts[key] = std::move(text);
}

const std::string& LocalTexts::Find(const std::string& key) {
    auto& texts = World::Current().Module<LocalTexts>().m_texts;
    // A missing key is stored as its own text, so the next lookup finds it and doesn't warn again.
    auto [entry, isNew] = texts.try_emplace(key, key);
    if (isNew) log::Warning("There is no text for the key \"" + key + "\"");
    return entry->second;
}

}  // namespace engine
