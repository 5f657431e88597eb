/*
 * Sends the role on its way through CrossScenePathFinder, to a place or just to a map, and stops
 * it again.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/features/player/PlayerData.h"
#include "client/world/MapMgr.h"
#include "client/world/SceneDataMgr.h"

/// Where the role is sent.
namespace Orvex {

bool PlayerData::MoveToPos(engine::Vec3 end, int mapId, float near) {
    const int map = mapId ? mapId : MapMgr::Instance().EnterMapId;
    const CPlayerObject* player = MainPlayer();
    engine::Vec3 place(0);
    // GetNearPoint fills in the place to walk to. Failing here leaves PathTarget and a walk
    // already under way as they were.
    if (!player || !SceneDataMgr::Instance().GetNearPoint(map, player->GetPosition(), end, place, near)) return false;
    PathTarget = place;
    CrossScenePathFinder::Instance().StartPathFinder(map, place, true);
    return true;
}

void PlayerData::MovoToMap(int mapId) {
    // No place is chosen on the map, and PathTarget keeps its value.
    CrossScenePathFinder::Instance().StartPathFinder(mapId, engine::Vec3(0), false);
}

void PlayerData::StopMove() {
    if (CPlayerObject* player = MainPlayer()) player->StopMove(true);
    // Cancelled even without a player, so that no route stays pending.
    CrossScenePathFinder::Instance().CancelMove();
}

engine::Node* PlayerData::GetPlayer() {
    CPlayerObject* player = MainPlayer();
    return player ? &player->GetNode() : nullptr;
}

}  // namespace Orvex
