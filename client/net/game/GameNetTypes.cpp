/*
 * Hands four classes of the game's network side to the engine's type registry in one call.
 */
#include "client/net/game/GameNetTypes.h"

#include "client/net/game/DailyMsgMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/NetReconnect.h"

namespace Orvex {

void RegisterGameNetTypes() { engine::RegisterTypes<NetLogicGame, NetReconnect, FubenMsgMgr, DailyMsgMgr>(); }

}  // namespace Orvex
