#include "client/features/social/TeamData.h"

#include "client/net/game/Request.h"
#include "client/net/records/Dungeons.h"

namespace Orvex {

void TeamData::SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) {
    Send<MsgData_cEnterDulpPrepare>("", prepare, type);
}

}  // namespace Orvex
