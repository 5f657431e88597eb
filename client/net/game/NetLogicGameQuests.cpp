/*
 * Sends the gathering request and handles some notices about the role, its account and its changes
 * of shape. The loaded notice marks the player's data as ready before it raises its event. The two
 * change notices take another path: they go straight to the morph manager and raise no event from
 * here.
 */
#include "client/actors/states/TranformMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "engine/core/Describe.h"

/// Quests, gathering and notices.
namespace Orvex {

void NetLogicGame::SendReqStaticTrigger(int64_t serverID) {
    Send<MsgData_cStructDef>("", serverID);
    // Raised right after sending, without waiting for the server, so listeners learn that the
    // request was made and not that it succeeded. They get the same id.
    Raise(GE_CS_SEND_COLLECT, EventParameter::Get(serverID));
}

/// The server has loaded the role. The game goes on without what it couldn't load.
void handlers::OnHunmanDataLoaded(const MessageHandler& row, const MsgDataPtr& message) {
    const int32_t result = row.Read<MsgData_sHunmanDataLoaded>(message).Result;
    if (result != 0) LogMgr::LogError("Server hunman data load error,result:{0}", result);
    // Set before the event, so that listeners already find the data marked as ready. The event
    // carries no result; a failure shows only in the log.
    PlayerData::Instance().SetDataInited();
    row.Raise(EventParameter::Get());
}

void handlers::OnGetVerifyAccount(const MessageHandler& row, const MsgDataPtr& message) {
    EventParameterPtr parameter = EventParameter::Get(message);
    // The bytes are turned into text here, once, so listeners can read stringParameter directly.
    parameter->stringParameter = CommonTools::BytesToString(row.Read<MsgData_sVerifyAccount>(message).data);
    row.Raise(parameter);
}

void handlers::OnChangeBegin(const MessageHandler&, const MsgDataPtr& message) {
    // The manager may be absent; the message is then dropped and not kept for later.
    if (auto morphs = CoreEntry::gMorphMgr()) morphs->OnChangeBegin(*message);
}
void handlers::OnChangeEnd(const MessageHandler&, const MsgDataPtr& message) {
    if (auto morphs = CoreEntry::gMorphMgr()) morphs->OnChangeEnd(*message);
}

void NetLogicGame::DescribeQuests(engine::TypeBuilder<NetLogicGame>& type) {
    type.Method<&NetLogicGame::SendReqStaticTrigger>();
}

}  // namespace Orvex
