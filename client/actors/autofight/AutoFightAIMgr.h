#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// The local player fights by itself.
class AutoFightAIMgr final : public engine::Component {
public:
    bool AutoFight() const { return m_AutoFight; }
    void SetAutoFight(bool value) { m_AutoFight = value; }

private:
    bool m_AutoFight = false;
};

}  // namespace Orvex
