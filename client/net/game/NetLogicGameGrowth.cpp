/*
 * Builds the requests for peak levels, magic keys, gems and companions; no answers are handled
 * here. Requests with plain values go out in one Send call, while those with a list fill a record
 * first and send it last. In such a record the count field has to agree with the list beside it,
 * so both are set from the same input. No state is kept between calls, and apart from the magic
 * key ids to decompose, values aren't checked before they are sent.
 */
#include "client/core/LogMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Appearance.h"
#include "client/net/records/Bag.h"
#include "client/net/records/Equipment.h"
#include "client/net/records/MagicKey.h"
#include "client/net/records/Progression.h"
#include "engine/core/Describe.h"

/// Peak levels, magic keys, gems and companions.
namespace Orvex {

void NetLogicGame::SendReqDianfengInfo() { Send<MsgData_cDianfengInfo>(""); }

void NetLogicGame::SendReqDianfengSave(const std::vector<DianfengInfo_Attr>& data) {
    MsgData_cDianfengSave request;
    // The size counts entries, not bytes: three attributes give 3, and an empty list gives 0 and
    // is still sent.
    request.ListSize = static_cast<uint32_t>(data.size());
    request.Data = data;
    Send(request);
}

void NetLogicGame::SendReqDianfengReset(int32_t type) { Send<MsgData_cDianfengReset>("", type); }

// Takes a list of Lua values and reads the field UID of each. One bad item stops the whole
// request, because the throw comes before Send; the server never gets a part of the list.
void NetLogicGame::SendReqMagicKeyDecompose(const std::vector<engine::lua::Value>& items) {
    MsgData_cResMagicKeyDecompose request;
    for (const engine::lua::Value& item : items) {
        const auto id = item.Field<int64_t>("UID");
        // An id of 0 counts as missing. The number in the error starts at 1, as Lua lists do: when
        // the third value is bad, two ids are already in the request, so the text says "item 3 has
        // no UID".
        if (id == 0) throw engine::lua::BadValue("item " + std::to_string(request.items.size() + 1) + " has no UID");
        request.items.emplace_back().id = id;
    }
    // Equals request.items.size() here, since each pass of the loop either adds one entry or
    // throws.
    request.count = static_cast<uint32_t>(items.size());
    Send(request);
}

void NetLogicGame::SendMagkicKeyStarLevelUp(int64_t guid) {
    Send<MsgData_cMagicKeyStarLevelUp>("SendMagkicKeyStarLevelUp : {0}", guid);
}

void NetLogicGame::SendMakeMagicKey(int32_t makeorder, int32_t makecount, int32_t bindFlag, int32_t isvip) {
    Send<MsgData_cMakeMagicKey>("SendMakeMagicKey : makeorder {0} makecount {1}  bindFlag {2} isvip {3}", makeorder,
                                makecount, bindFlag, isvip);
}

// Feeds exactly one pill per call. The list form of the record is still used, so count is 1 to
// match the single entry, and TrainDanNum is 1 for the number of that pill.
void NetLogicGame::SendTrainMagicKey(int64_t guid, int64_t TrainDanguid) {
    MsgData_cTrainMagicKey request;
    request.guid = guid;
    request.count = 1;
    // The reference points into the list and would dangle if another entry were added and the list
    // moved its memory; fill one entry before adding the next.
    MsgData_cTrainMagicKeyItem& pill = request.items.emplace_back();
    pill.TrainDanguid = TrainDanguid;
    pill.TrainDanNum = 1;
    Send(request);
}

void NetLogicGame::SendRequestMagicKeySkillLingWu(int64_t magickId, int64_t itemID,
                                                  const std::vector<int32_t>& indexes) {
    MsgData_cRequestMagickeySkillLingwu request;
    request.magickId = magickId;
    request.itemID = itemID;
    request.count = static_cast<uint32_t>(indexes.size());
    // One entry for each index, in the caller's order and with duplicates kept, so the count set
    // above holds.
    for (int32_t index : indexes) request.items.emplace_back().indexNum = index;
    LogMgr::Log("SendRequestMagicKeySkillLingWu magickId: {0} itemID:{1}  Count:{2}", magickId, itemID, request.count);
    Send(request);
}

void NetLogicGame::SendReqMagicKeyGodInset(int64_t guid, int64_t magicGuid, int32_t type) {
    Send<MsgData_cReqMaigcKeyGodInset>("SendReqMagicKeyGodInset guid: {0} magicGuid:{1}  type:{2}", guid, magicGuid,
                                       type);
}

void NetLogicGame::SendReqStoneInfo() { Send<MsgData_cReqGemOpenInfo>(""); }
void NetLogicGame::SendReqStoneSlotOpen(int32_t pos) { Send<MsgData_cReqGemSlotOpen>("", pos); }
void NetLogicGame::SendReqStoneInset(int32_t pos, int64_t guid, int32_t type) {
    Send<MsgData_cReqEquipGemInset>("", pos, guid, type);
}
void NetLogicGame::SendReqStoneLvUp(int32_t id) { Send<MsgData_cEquipGemUpLevel>("", id); }
// The parameters and the values sent differ in order: count comes before pos in the call, but
// after it in the request. SendReqItemCompose(5, 1, 10, 2) hands over 5, 1, 2, 10. As all are
// int32_t, putting them in the "same" order would compile and swap the two.
void NetLogicGame::SendReqItemCompose(int32_t id, int32_t type, int32_t count, int32_t pos) {
    Send<MsgData_cItemCompose>("", id, type, pos, count);
}

void NetLogicGame::SendReqHongyanAct(int32_t id, int32_t type) {
    Send<MsgData_cHongyanAct>("SendReqHongyanAct : id:{0} type:{1}", id, type);
}
void NetLogicGame::SendReqHongyanFight(int32_t id, int32_t state) {
    Send<MsgData_cHongyanFight>("SendReqHongyanFight : id:{0} state:{1}", id, state);
}
void NetLogicGame::SendReqBeautyWomanUseAtt(int32_t id) { Send<MsgData_cBeautyWomanUseAtt>("", id); }

// Names the methods above for the type builder, in the order they stand in; a new request needs
// its own entry.
void NetLogicGame::DescribeGrowth(engine::TypeBuilder<NetLogicGame>& type) {
    type.Method<&NetLogicGame::SendReqDianfengInfo>()
        .Method<&NetLogicGame::SendReqDianfengSave>()
        .Method<&NetLogicGame::SendReqDianfengReset>()
        .Method<&NetLogicGame::SendReqMagicKeyDecompose>()
        .Method<&NetLogicGame::SendMagkicKeyStarLevelUp>()
        .Method<&NetLogicGame::SendMakeMagicKey>()
        .Method<&NetLogicGame::SendTrainMagicKey>()
        .Method<&NetLogicGame::SendRequestMagicKeySkillLingWu>()
        .Method<&NetLogicGame::SendReqMagicKeyGodInset>()
        .Method<&NetLogicGame::SendReqStoneInfo>()
        .Method<&NetLogicGame::SendReqStoneSlotOpen>()
        .Method<&NetLogicGame::SendReqStoneInset>()
        .Method<&NetLogicGame::SendReqStoneLvUp>()
        .Method<&NetLogicGame::SendReqItemCompose>()
        .Method<&NetLogicGame::SendReqHongyanAct>()
        .Method<&NetLogicGame::SendReqHongyanFight>()
        .Method<&NetLogicGame::SendReqBeautyWomanUseAtt>();
}

}  // namespace Orvex
