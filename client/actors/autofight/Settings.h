#pragma once

#include <memory>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex::AutoFightAI {

/// The player's options for auto-fight, kept for each role. A change is stored at once.
class Settings : public std::enable_shared_from_this<Settings> {
public:
    Settings() = default;
    Settings(const Settings&) = delete;  // scripts write into the one that they are given

    // `BuyPotion()`, `SetBuyPotion(value)` and `KEY_BUY_POTION` for each.
#define OPTION(type, name, variable, constant, key, otherwise) \
    static constexpr const char* constant = key;               \
    type name() const;                                         \
    void Set##name(type value);
#include "client/actors/autofight/Settings.def"

    static bool AutoStrikeBack() { return true; }
    /// Seconds without any touch before the character strikes back.
    static float StrikeBackGapWithIdle() { return 5; }
    /// Those of the current role.
    static std::shared_ptr<Settings> LoadSettings();

    bool m_Relive = false;  // for scripts

    static void Describe(engine::TypeBuilder<Settings>& type);

private:
    void Load();

    float m_KeepLifePercent = 0.5f;  // of the full life; below it a potion is due
    bool m_BuyPotion = false;        // when none is left
    bool m_AutoTeamAccpet = false;
    bool m_UseSpecialSkill = false;
};

}  // namespace Orvex::AutoFightAI
