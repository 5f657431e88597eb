/*
 * Tracks which gem slots are open and turns the server's gem messages into client events. Only the
 * slot list and a successful opening change the map; insets and level-ups are just announced. The
 * requests go out through NetLogicGame and change nothing until the server answers.
 */
#include "client/features/player/StoneData.h"

#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Equipment.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// The value that marks an open slot in mStoneInfo; IsOpen takes any other as closed.
constexpr int32_t isOpen = 1;

}  // namespace

void StoneData::RegisterNetMsg() {
    Hear<&StoneData::OnInfo>(NetMsgDef::S_GEMSLOTINFO, this);
    Hear<&StoneData::OnSlotOpen>(NetMsgDef::S_GEMSLOTOPEN, this);
    Hear<&StoneData::OnInset>(NetMsgDef::S_GEMINSET, this);
    Hear<&StoneData::OnLevelUp>(NetMsgDef::S_GEMLEVELUP, this);
    Hear<&StoneData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
}

// Merges into the map: a slot that the message doesn't name keeps its state.
void StoneData::OnInfo(const MsgData_sGemOpenInfo& info) {
    for (const MsgData_sGemOpenItem& slot : info.Data) mStoneInfo[slot.Pos] = slot.IsOpen;
    Raise(GE_STONE_SLOTINFO);
}

// The map is changed before the event, so after result 0 for slot 3 a listener already finds
// IsOpen(3) true. A failure is announced as well, with the slot in intParameter1 and the map
// unchanged.
void StoneData::OnSlotOpen(const MsgData_sReqGemSlotOpen& slot) {
    if (slot.Result == 0) mStoneInfo[slot.Pos] = isOpen;
    EventParameterPtr parameter = EventParameter::Get(slot.Result);
    parameter->intParameter1 = slot.Pos;
    Raise(GE_STONE_OPENSLOT, parameter);
}

// The event carries no data, so listeners learn only that the server has answered.
void StoneData::OnInset() { Raise(GE_STONE_INSET); }

// Nothing is stored: the result, the id and the level travel only in the event, so a listener must
// take them from there.
void StoneData::OnLevelUp(const MsgData_sEquipGemUpLevel& up) {
    EventParameterPtr parameter = EventParameter::Get(up.Result);
    parameter->intParameter1 = up.ID;
    parameter->intParameter2 = up.Level;
    Raise(GE_STONE_LEVELUP, parameter);
}

// Looks up without inserting, so asking about an unknown slot doesn't add it to the map.
bool StoneData::IsOpen(int pos) const {
    auto found = mStoneInfo.find(pos);
    return found != mStoneInfo.end() && found->second == isOpen;
}

void StoneData::ReqInfo() { NetLogicGame::Instance().SendReqStoneInfo(); }
void StoneData::ReqSlotOpen(int pos) { NetLogicGame::Instance().SendReqStoneSlotOpen(pos); }
void StoneData::ReqInset(int pos, int64_t guid, int type) {
    NetLogicGame::Instance().SendReqStoneInset(pos, guid, type);
}
void StoneData::ReqStoneLvup(int id) { NetLogicGame::Instance().SendReqStoneLvUp(id); }

void StoneData::Describe(engine::TypeBuilder<StoneData>& type) {
    type.Property<&StoneData::Instance>()
        .Property<&StoneData::CurTabIndex>()
        .Property<&StoneData::mStoneInfo>()
        .Method<&StoneData::IsOpen>()
        .Method<&StoneData::ReqInfo>()
        .Method<&StoneData::ReqSlotOpen>()
        .Method<&StoneData::ReqInset>()
        .Method<&StoneData::ReqStoneLvup>();
}

}  // namespace Orvex
