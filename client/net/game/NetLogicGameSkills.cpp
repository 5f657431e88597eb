/*
 * Sends casts and interrupts, and filters the server's cast messages by who is casting. Messages
 * on the start, end, preparation and change of a cast are passed on for others, while a cool-down
 * is passed on for the main player alone. The filters rest on IsMainPlayer, which compares the
 * caster's id with the player's serverID. A cast starts its cool-down on the client before the
 * request goes out.
 */
#include <algorithm>
#include <limits>

#include "client/actors/MainPlayer.h"
#include "client/actors/skills/SkillCastMgr.h"
#include "client/core/LogMgr.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Combat.h"
#include "engine/core/Describe.h"

/// Casts, cool-downs and buffs. The main player's own casts run on the client, so the server's word of them is dropped.
namespace Orvex {

namespace {

// False also when there is no main player yet, so a caller that negates it must decide whether
// that case should count as "someone else".
bool IsMainPlayer(int64_t serverId) {
    CPlayerObject* player = MainPlayer();
    return player && player->serverID == serverId;
}

// Works for each record with a CasterID. The first test drops the message while there is no main
// player; IsMainPlayer alone would let it through.
template <class Record>
void PassOthersCast(const MessageHandler& row, const MsgDataPtr& message) {
    if (MainPlayer() && !IsMainPlayer(row.Read<Record>(message).CasterID)) row.Pass(message);
}

}  // namespace

void NetLogicGame::SendReqCastSkill(int32_t nSkillID, int64_t nTargetID, double PosX, double PosY, float selfPosX,
                                    float selfPosY, float selfDir, const std::vector<int64_t>& targets) {
    MsgData_cCastMagic request;
    request.SkillID = nSkillID;
    request.TargetID = nTargetID;
    request.PosX = PosX;
    request.PosY = PosY;
    request.SelfPosX = selfPosX;
    request.SelfPosY = selfPosY;
    request.Dir = selfDir;
    // The largest number the count field can hold. It is a size_t so that std::min below gets two
    // values of one type.
    constexpr size_t mostTargets = std::numeric_limits<decltype(request.TargetCount)>::max();
    if (targets.size() > mostTargets)
        LogMgr::ErrorLog("SendReqCastSkill: skill {0} hits {1} targets, only the first {2} are sent", nSkillID,
                         targets.size(), mostTargets);
    // Keeps the first targets in the caller's order. If the limit is 127, then 130 targets send
    // 127 and leave out the last three.
    request.TargetList.assign(targets.begin(), targets.begin() + std::min(targets.size(), mostTargets));
    // Taken from the shortened list and not from targets, so the count fits its type and agrees
    // with what is sent.
    request.TargetCount = static_cast<int8_t>(request.TargetList.size());
    // Starts the cool-down without waiting for the server's answer. Without a cast manager the
    // request is still sent.
    if (auto casts = ModuleMgr::MM().GSkillCastMgr) casts->UpdateClientCDTime(nSkillID);
    Send(request);
}

// The target and the position are accepted but not sent; the skill's id is enough for the request.
void NetLogicGame::SendReqBreakSkill(int32_t nSkillID, int64_t, double, double) {
    Send<MsgData_cInterruptCast>("SendReqBreakSkill SkillID:{0}", nSkillID);
}

/// Also before there is a main player.
void handlers::OnCastBegin(const MessageHandler& row, const MsgDataPtr& message) {
    if (!IsMainPlayer(row.Read<MsgData_sCastBegan>(message).CasterID)) row.Pass(message);
}
void handlers::OnCastEnd(const MessageHandler& row, const MsgDataPtr& message) {
    PassOthersCast<MsgData_sCastEnd>(row, message);
}
void handlers::OnCastPrepBegan(const MessageHandler& row, const MsgDataPtr& message) {
    PassOthersCast<MsgData_sCastPrepBegan>(row, message);
}
void handlers::OnCastPrepEnded(const MessageHandler& row, const MsgDataPtr& message) {
    PassOthersCast<MsgData_sCastPrepEnd>(row, message);
}
void handlers::OnCastChangeBegan(const MessageHandler& row, const MsgDataPtr& message) {
    PassOthersCast<MsgData_sCastChanBegan>(row, message);
}
void handlers::OnCastChangeEnd(const MessageHandler& row, const MsgDataPtr& message) {
    PassOthersCast<MsgData_sCastChanEnd>(row, message);
}
// The reverse of the cast filters: cool-downs of others are dropped, and so are all of them while
// there is no main player.
void handlers::OnSkillMagicCooldown(const MessageHandler& row, const MsgDataPtr& message) {
    if (IsMainPlayer(row.Read<MsgData_sCooldown>(message).CasterID)) row.Pass(message);
}

void NetLogicGame::DescribeSkills(engine::TypeBuilder<NetLogicGame>& type) {
    type.Method<&NetLogicGame::SendReqCastSkill>().Method<&NetLogicGame::SendReqBreakSkill>();
}

}  // namespace Orvex
