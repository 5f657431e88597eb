#pragma once

#include <string>
#include <unordered_map>

#include "engine/core/World.h"

namespace engine {

/// The UI's fixed texts by key, from the resource "UI/Localization": lines "key = text", in which "\n" breaks a line.
class LocalTexts final : public WorldModule {
public:
    explicit LocalTexts(World& world);

    /// The key itself when it has no text, which is logged once.
    static const std::string& Find(const std::string& key);

private:
    std::unordered_map<std::string, std::string> m_texts;
};

}  // namespace engine
