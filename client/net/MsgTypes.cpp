/*
 * Ties the ids of reply records to their types in NetMgr, then lets the scripts' "Net" table do
 * its part, and registers the net types with the engine.
 */
#include "client/net/MsgTypes.h"

#include "client/core/CoreEntry.h"
#include "client/net/NetMgr.h"
#include "client/net/NetTypes.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/ServerList.h"
#include "client/net/records/Constants.h"
#include "engine/core/Describe.h"

namespace Orvex {

void registerMsgType_game::init() {
    engine::Ref<NetMgr> net = CoreEntry::netMgr();
    engine::TypeOf<MsgData_sLogin>();  // all records with it
    // What FindType returns is dereferenced, so the records have to be described before this loop.
    for (const RecordLayout* record : AllRecords())
        if (record->use == RecordLayout::Reply) net->registerMsgType(record->id, *engine::FindType(*record->cpp));
    auto* scripts = engine::lua::Environment::Current();
    engine::lua::Table table(scripts ? scripts->Find("Net") : engine::lua::Value());
    // The table is passed to its own function, as a Lua call with a colon does.
    table.Get<engine::lua::Function<void(engine::lua::Table)>>("OnRegisterMsgType")(table);
}

void RegisterNetTypes() {
    engine::RegisterTypes<MsgData_sLogin, NetMsgDef, GuildJobType, RelationType, ChatChannel, ChatParamType,
                          NetReadBuffer, NetWriteBuffer, NetMgr, ServerList, ServerData, GroupData>();
}

}  // namespace Orvex
