/*
 * Finds the scripts' bag model on first need and keeps it for later questions.
 */
#include "client/features/items/BagDataLua.h"

namespace Orvex {

bool BagDataLua::IsInvalid() {
    if (!m_Model)
        if (auto* scripts = engine::lua::Environment::Current())
            m_Model = Table(scripts->Find("ModelManager.BagDataModel"));
    return !m_Model;
}

}  // namespace Orvex
