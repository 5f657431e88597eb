#pragma once

#include <string>
#include <unordered_map>

#include "engine/core/World.h"

namespace engine {

/// The UI's fixed texts by key, from the resource "UI/Localization": lines "key = text", in which "\n" breaks a line.
/// Those of a language, "UI/Localization.English", replace them.
class LocalTexts final : public WorldModule {
public:
    explicit LocalTexts(World& world);

    /// Without a file for it the texts stay.
    static void SetLanguage(const std::string& language);
    /// The key itself when it has no text, which is logged once.
    static const std::string& Find(const std::string& key);

private:
    void Read(const std::string& path);

    std::unordered_map<std::string, std::string> m_texts;
};

}  // namespace engine
