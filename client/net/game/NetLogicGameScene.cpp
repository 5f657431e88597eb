/*
 * Sends movement, teleport, revival and pick-up requests, and applies the server's word on
 * teleports, attributes and states. A teleport runs from SendTeleportRequest, which checks the
 * distance, through DoTeleport, which stops the player and sets MoveMsgHub::bFly, to
 * OnTeleportResult, which clears it again. The attribute and state handlers update PlayerData for
 * the player's own role and pass the message on for every role.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/actors/spawn/CSConverter.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "client/config/LocalizeDocument.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Scene.h"
#include "client/ui/panels/UITips.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"

/// Movement, teleports, revival and what lies on the ground.
namespace Orvex {

void NetLogicGame::SendReqMoveTo(int32_t srcX, int32_t srcY, int32_t dirX, int32_t dirY) {
    Send<MsgData_cMoveTo>("", srcX, srcY, dirX, dirY);
}

// Tells the server of a place by a short move that ends there. The start is one unit back on x and
// z: for a place at x 10, z 20 it is x 9, z 19. Both points are turned into server positions
// before they are cut to whole numbers.
void NetLogicGame::SendReqJumpTo(engine::Vec3 place) {
    const engine::Vec2 from = CSConverter::ConvertToServerPosition(place - engine::Vec3(1, 0, 1));
    const engine::Vec2 to = CSConverter::ConvertToServerPosition(place);
    SendReqMoveTo(engine::ToInt(from.x), engine::ToInt(from.y), engine::ToInt(to.x), engine::ToInt(to.y));
}

void NetLogicGame::SendReqChangeDir(double dir) {
    MsgData_cChangeDir request;
    request.Dir = dir;
    Send(request);
}

void NetLogicGame::SendReqMoveStop(int32_t stopX, int32_t stopY, int32_t dir) {
    Send<MsgData_cMoveStop>("", stopX, stopY, dir);
}

void NetLogicGame::SendTeleportRequest(int32_t type, int32_t map, int32_t x, int32_t y) {
    constexpr float near = 4;  // world units
    constexpr int alreadyThere = 1303;
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    // The distance counts only on the map the player is on; for another map the coordinates can't
    // be compared and the teleport goes ahead.
    if (map == MapMgr::Instance().EnterMapId) {
        const engine::Vec3 at = player->GetPosition();
        // The y of the request is the world's z; height plays no part.
        const float dx = at.x - static_cast<float>(x), dz = at.z - static_cast<float>(y);
        // Compares squares and so needs no root. From (10, 20) to (12, 23) it is 4 + 9 = 13, below
        // 16, and only the tip is shown. To (14, 20) it is exactly 16, so the teleport is made.
        if (dx * dx + dz * dz < near * near) return UITips::ShowTips(LocalizeDocument::GetDoc(alreadyThere));
    }
    DoTeleport(type, map, x, y);
}

// Can be called directly, which skips the distance check. Fighting and walking are stopped before
// the request is sent, and bFly is set first too, so that it is already true when the answer
// comes.
void NetLogicGame::DoTeleport(int32_t type, int32_t map, int32_t x, int32_t y) {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    AutoFightAIMgr::Stop();
    player->StopMove(false);
    MoveMsgHub::bFly = true;
    Send<MsgData_cTeleport>("", type, map, x, y);
}

void NetLogicGame::SendReqRevive(int32_t reviveType, int32_t moneyType) {
    Send<MsgData_cRevive>("", reviveType, moneyType);
}

void NetLogicGame::SendReqPickUpItem(const std::vector<int64_t>& ids) {
    MsgData_cPickUpItem request;
    // Counts the ids, not their bytes.
    request.DataSize = static_cast<uint32_t>(ids.size());
    request.IDs = ids;
    Send(request);
}

void handlers::OnTeleportResult(const MessageHandler& row, const MsgDataPtr& message) {
    auto& result = row.Read<MsgData_sTeleportResult>(message);
    // The steps don't depend on the result, which listeners get as intParameter1. Without a player
    // there is no place to report, but the flag below must still be cleared.
    if (CPlayerObject* player = MainPlayer()) {
        NetLogicGame::Instance().SendReqJumpTo(player->GetPosition());
        player->SetAutoPathFind(false);
    }
    MoveMsgHub::bFly = false;
    // The braces make the value an int32_t, which selects the overload, and refuse a conversion
    // that could lose bits.
    EventParameterPtr parameter = EventParameter::Get(int32_t{result.Type});
    parameter->intParameter1 = result.Result;
    row.Raise(parameter);
    // Comes after the event, so listeners run before the path across scenes is cancelled.
    CrossScenePathFinder::Instance().CancelMove();
}

void handlers::OnAttrInfo(const MessageHandler& row, const MsgDataPtr& message) {
    auto& change = row.Read<MsgData_sRoleAttrInfoNotify>(message);
    PlayerData& player = PlayerData::Instance();
    // Stored before the message is passed on, so listeners that read PlayerData see the new
    // values. Changes of other roles leave it untouched.
    if (change.RoleID == player.RoleID) player.OnUpdateAttr(change.AttrList);
    row.Pass(message);
}

void handlers::OnStateChanged(const MessageHandler& row, const MsgDataPtr& message) {
    auto& change = row.Read<MsgData_sStateChanged>(message);
    PlayerData& player = PlayerData::Instance();
    // IsSet is a number; anything but 0 sets the bit.
    if (change.RoleID == player.RoleID) player.Attr().SetUnitBit(change.State, change.IsSet != 0);
    row.Pass(message);
}

// SendReqJumpTo isn't listed; in this file OnTeleportResult calls it.
void NetLogicGame::DescribeScene(engine::TypeBuilder<NetLogicGame>& type) {
    type.Method<&NetLogicGame::SendReqMoveTo>()
        .Method<&NetLogicGame::SendReqChangeDir>()
        .Method<&NetLogicGame::SendReqMoveStop>()
        .Method<&NetLogicGame::SendTeleportRequest>()
        .Method<&NetLogicGame::DoTeleport>()
        .Method<&NetLogicGame::SendReqRevive>()
        .Method<&NetLogicGame::SendReqPickUpItem>();
}

}  // namespace Orvex
