#pragma once

#include "client/net/records/Scene.h"

/// The maps of the game server: where one arrives, and the ways from one to another.
namespace demo {

class GameLink;
class GameServer;
class Tables;
struct View;

constexpr int32_t firstMap = 1001;
/// Dungeons and the arena: a player comes back from there to where it was, also by a new login.
constexpr int32_t bossMap = 1005, trialMap = 1006, arenaMap = 1007, secretMap = 1008, waterMap = 1009,
                  treasureMap = 1010;
inline bool IsForVisits(int32_t map) { return map >= bossMap && map <= treasureMap; }
/// The instance that such a player has for itself; 0 in a map that all share.
int64_t VisitOf(const View& view);
/// Whether the two could meet there.
bool IsSamePlace(const View& one, const View& other);

/// What a client is told that comes into the map. Each entry is an instance of its own.
Orvex::MsgData_sEnterScene EntryOf(int32_t map);
/// The same with the place where players arrive, unless it names another one. The first map stands in for one that the
/// client's tables lack.
Orvex::MsgData_sEnterScene WithPlace(Orvex::MsgData_sEnterScene entry, const Tables& rows);
/// Into a map for visits. `admission` is what the client is told first.
void Visit(GameLink& link, int32_t map, const Orvex::MsgData& admission);
/// What happens on the visit. The client is told again should its link be lost there.
void TellVisitor(GameLink& link, const Orvex::MsgData& record);
void ComeBack(GameLink& link);
void AddMapAnswers(GameServer& server);

}  // namespace demo
