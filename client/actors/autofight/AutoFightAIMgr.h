#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// The local player fights by itself.
class AutoFightAIMgr final : public engine::Component {
public:
    bool AutoFight() const { return m_AutoFight; }
    void SetAutoFight(bool value) { m_AutoFight = value; }

    struct Settings {
        bool AutoStrikeBack = true;       // fights back by itself
        float StrikeBackGapWithIdle = 5;  // after so many idle seconds
        bool Relive = false;              // is revived and goes on
    } Config;
    double LastOPTime = 0;  // of the user's last input, in real time

private:
    bool m_AutoFight = false;
};

}  // namespace Orvex
