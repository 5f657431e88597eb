/*
 * Passes one registration call on to four managers in a fixed order; it binds no handler of its
 * own and leaves the role's fields untouched.
 */
#include "client/features/player/RoleData.h"

#include "client/features/items/EquipDataMgr.h"
#include "client/net/game/CommonNetMsgMgr.h"
#include "client/ui/hud/HPBarManager.h"
#include "client/world/cutscene/PlotAniMgr.h"

namespace Orvex {

void RoleData::RegisterNetMsg() {
    CommonNetMsgMgr::Instance().ResisterMsg();
    HPBarManager::Instance().RegisterGameEventListener();
    PlotAniMgr::Instance().RegisterGameEventListener();
    EquipDataMgr::Instance().ResisterMsg();
}

}  // namespace Orvex
