/*
 * Puts the role's id and level into a text for the event logger.
 */
#include "client/net/game/RoleReport.h"

#include "client/features/player/PlayerData.h"
#include "client/platform/EventLoggerMgr.h"
#include "engine/text/Format.h"

namespace Orvex {

// The tail follows the level directly, so it must bring its own separator.
void ReportRole(const std::string& eventId, std::string_view head, std::string_view tail) {
    PlayerData& player = PlayerData::Instance();
    EventLoggerMgr::Instance().OnEvent(eventId, engine::Format("{0} : accountId:{1};  level:{2}{3}", head,
                                                               player.RoleID, player.Attr().Level(), tail));
}

}  // namespace Orvex
