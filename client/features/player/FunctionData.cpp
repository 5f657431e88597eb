/*
 * Tracks which functions the role has open and answers whether a given one is. The server sends a
 * whole list and then single additions; both land in openList before their event is raised, so
 * listeners already read the new state. IsFunctionOpen joins that set with the defaults from the
 * config, and NextOpenFunc builds on it.
 */
#include "client/features/player/FunctionData.h"

#include "client/config/CommonDataConfig.h"
#include "client/config/ConfigDataMgr.h"
#include "client/features/player/ShieldMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Progression.h"
#include "engine/core/Describe.h"

namespace Orvex {

void FunctionData::RegisterNetMsg() {
    Hear<&FunctionData::OnList>(NetMsgDef::S_FUNCTION_LIST, this);
    Hear<&FunctionData::OnOpen>(NetMsgDef::S_FUNCTION_OPEN, this);
    Hear<&FunctionData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
}

void FunctionData::UnregisterNetMsg() {
    for (int16_t message : {NetMsgDef::S_FUNCTION_LIST, NetMsgDef::S_FUNCTION_OPEN})
        CoreEntry::netMgr()->unbindMsgHandler(message);
}

void FunctionData::OnList(const std::shared_ptr<MsgData_sFunctionList>& list) {
    // Replaces the set, while OnOpen adds to it: IDs that the new list lacks are closed again.
    openList = {list->functionList.begin(), list->functionList.end()};
    Raise(GE_FunctionList, EventParameter::Get(list));
}

void FunctionData::OnOpen(const MsgData_sFunctionOpen& function) {
    // An ID that is there already changes nothing, but the event is still raised.
    openList.insert(function.functionID);
    Raise(GE_FunctionOpen, EventParameter::Get(int32_t{function.functionID}));
}

void FunctionData::OnCleanup() {
    functionOpenTime = 0;
    openList.clear();
    ShieldMgr::Instance().ReSet();
}

bool FunctionData::IsFunctionOpen(int id) const {
    CommonDataConfig& common = ConfigDataMgr::Instance().Common();
    common.FuncOpen();  // has to be read first
    // ID 0 counts as open, so NextOpenFunc can't return it as a pending function and its 0 stays
    // unambiguous.
    return id == 0 || common.IsDefaultOpen(id) || openList.contains(id);
}

int FunctionData::NextOpenFunc() const {
    // The config's order decides, not the size of the ID: with the order 3, 8, 5 and only 3 open,
    // the answer is 8.
    for (int id : ConfigDataMgr::Instance().Common().FuncOpenOrder())
        if (!IsFunctionOpen(id)) return id;
    return 0;
}

void FunctionData::Describe(engine::TypeBuilder<FunctionData>& type) {
    type.Property<&FunctionData::Instance>()
        .Property<&FunctionData::openList>()
        .Property<&FunctionData::functionOpenTime>()
        .Method<&FunctionData::IsFunctionOpen>()
        .Property<&FunctionData::NextOpenFunc>();
}

}  // namespace Orvex
