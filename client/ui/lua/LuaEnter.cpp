/*
 * Runs the scripts' InitEnter and then enters the game. Run, inherited from SlicedStart, hands its
 * progress to SetProgress and ends in InitEnd. The scripts fill just a part of the bar: with
 * m_Param at 0.3 and a length of 699, their end leaves it at about 210.
 */
#include "client/ui/lua/LuaEnter.h"

#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/features/player/RoleMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

void UILuaEnter::SetProgress(float value) {
    const float length = m_MaxProgress * value;
    if (m_Fill) m_Fill->SetSize({length, m_Fill->Size().y});
    if (m_Thumb) m_Thumb->SetAnchoredPosition({length, m_Thumb->AnchoredPosition().y});
}

void LuaEnter::DoLoad() { StartRoutine(Run("InitEnter")); }

void LuaEnter::SetProgress(float value) {
    if (EnterUI) EnterUI->SetProgress(value * m_Param);
}

void LuaEnter::InitEnd() {
    // The role's messages can be bound only once a run.
    if (!LuaMgr::IsLuaInit()) {
        LuaMgr::SetIsLuaInit(true);
        RoleData::Instance().RegisterNetMsg();
        PlayerData::Instance().RegisterNetMsg();
    }
    // Outside the check, so a later entry skips the binding but still enters the game.
    RoleMgr::Instance().EnterGame();
}

void UILuaEnter::Describe(engine::TypeBuilder<UILuaEnter>& type) {
    type.Field<&UILuaEnter::m_Fill>().Field<&UILuaEnter::m_Thumb>().Field<&UILuaEnter::m_MaxProgress>();
}

void LuaEnter::Describe(engine::TypeBuilder<LuaEnter>& type) {
    type.Field<&LuaEnter::EnterUI>().Field<&LuaEnter::m_Param>().Method<&LuaEnter::DoLoad>();
}

}  // namespace Orvex
