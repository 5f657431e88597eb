/*
 * Sends the requests that change equipment and star nodes, and handles the server's answers. A
 * request is one call of Send with a record type, a text and the values; nothing is changed on the
 * client at that point. The answers come in through the handlers, which log or report them and
 * hand the message to listeners through the row, by Pass or by Raise. DescribeEquipment lists the
 * request methods for the type builder.
 */
#include "client/core/LogMgr.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/game/RoleReport.h"
#include "client/net/records/Equipment.h"
#include "client/net/records/Progression.h"
#include "client/platform/EventLoggerMgr.h"
#include "engine/core/Describe.h"

/// Equipment and inner power.
namespace Orvex {

// The numbers in the text count the values after it: {0} is pos, {1} keeplvl, {2} autobuy. All
// three are int32_t, so a swapped pair would still compile.
void NetLogicGame::SendEquipPosLevelUp(int32_t pos, int32_t keeplvl, int32_t autobuy) {
    Send<MsgData_cEquipPosLevelUp>("SendEquipPosLevelUp  pos: {0} keeplvl : {1} autobuy : {2}", pos, keeplvl, autobuy);
}
void NetLogicGame::SendEquipPosStarLevelUp(int32_t pos, int32_t autobuy) {
    Send<MsgData_cEquipPosStarLevelUp>("SendEquipPosLevelUp  pos: {0}  autobuy : {1}", pos, autobuy);
}
void NetLogicGame::SendReqStarSelect(int32_t star) {
    Send<MsgData_cEquipPosStarSelect>("SendReqStarSelect  star: {0}  ", star);
}
// Source and target are both plain int64_t ids, and the compiler can't tell them apart: srcid goes
// first, then tarid.
void NetLogicGame::SendEquipInherit(int64_t srcid, int64_t tarid, int32_t autoBuy) {
    Send<MsgData_cEquipInherit>("SendEquipInherit", srcid, tarid, autoBuy);
}
void NetLogicGame::SendEquipPeiYang(int64_t uid) { Send<MsgData_cEquipPeiYang>("SendEquipPeiYang", uid); }
void NetLogicGame::SendEquipPeiYangSet(int64_t uid) { Send<MsgData_cEquipPeiYangSet>("SendEquipPeiYangSet", uid); }
void NetLogicGame::SendReqOpenNode(int32_t id) { Send<MsgData_cOpenNode>("SendReqOpenNode id:{0}", id); }

/// The event comes first: its listeners bring the slot up to date.
void handlers::OnEquipPosLevelUp(const MessageHandler& row, const MsgDataPtr& message) {
    row.Pass(message);
    const std::string event = "Zhuangbei";
    auto& slot = row.Read<MsgData_sEquipPosLevelUp>(message);
    // Puts the result and the slot's position before the tail that each case gives. With result 0,
    // pos 3 and level 12 the text is ";  Result:0;  EquipPos:3;   EquipLevel:12". The tail brings
    // its own leading semicolon, so a new case must do so too.
    auto report = [&](std::string_view head, const std::string& tail) {
        ReportRole(event, head, engine::Format(";  Result:{0};  EquipPos:{1}{2}", slot.result, slot.pos, tail));
    };
    // The result also tells which fields are reported: 0 takes the level, 2 the star level, 3 the
    // three vip values.
    switch (slot.result) {
        case 0:
            return report("Zhuangbei_Qianghua", engine::Format(";   EquipLevel:{0}", slot.level));
        case 2:
            return report("Zhuangbei_Shengxing", engine::Format(";  EquipStar{0}", slot.starLevel));
        case 3:
            return report("Zhuangbei_Dazao", engine::Format(";  EquipZuanshi{0};  EquipWangzhe{1};  EquipZhizun{2}",
                                                            slot.vip1, slot.vip2, slot.vip3));
        // Other results, 1 among them, are still counted under the same event, but without the
        // role report and its details.
        default:
            EventLoggerMgr::Instance().OnEvent(event, "");
    }
}

void handlers::OnEquipAdd(const MessageHandler& row, const MsgDataPtr& message) {
    row.Log(*message);
    LogRecord(*message, "Superitems i:{0} uid:{1} id:{2} val:{3} ", "Superitems: # uid id val");
    LogRecord(*message, "NewSuperitems i:{0} id:{1} wash:{2}", "NewSuperitems: # id wash");
    row.Raise(EventParameter::Get(message));
}

// The inner lines have the piece's number, too.

void handlers::OnEquipSuper(const MessageHandler& row, const MsgDataPtr& message) {
    auto& items = row.Read<MsgData_sEquipSuper>(message).items;
    // EnableLog stands in the loop's condition, so with logging off the pieces aren't walked at
    // all. The event below is raised either way.
    for (size_t i = 0; LogMgr::EnableLog && i < items.size(); ++i) {
        LogMgr::Log("OnEquipSuper i:{0} uid:{1} superNum:{2} count:{3}", i, items[i].uid, items[i].superNum,
                    items[i].count);
        for (auto& super : items[i].items)
            LogMgr::Log("SuperVO  i:{0} uid:{1} id:{2} val:{3}", i, super.uid, super.id, super.val);
    }
    row.Raise(EventParameter::Get(message));
}

void handlers::OnEquipNewSuper(const MessageHandler& row, const MsgDataPtr& message) {
    auto& items = row.Read<MsgData_sEquipNewSuper>(message).items;
    for (size_t i = 0; LogMgr::EnableLog && i < items.size(); ++i) {
        LogMgr::Log("OnEquipSuper i:{0} uid:{1}", i, items[i].uid);
        for (auto& super : items[i].items) LogMgr::Log("NewSuperVO  i:{0} id:{1} wash:{2}", i, super.id, super.wash);
    }
    row.Raise(EventParameter::Get(message));
}

void handlers::OnOpenNode(const MessageHandler& row, const MsgDataPtr& message) {
    row.Log(*message);
    auto& node = row.Read<MsgData_sOpenNode>(message);
    // The report is made whatever the result is, and carries the result so that failed tries can
    // be told from the others. Listeners hear of the message after it.
    ReportRole("XingZuo", "XingZuo_Level",
               engine::Format(";  Result:{0};  id:{1};  SuccessID:{2};  XingzuoLevel:{3}", node.result, node.id,
                              node.NodeId, node.Level));
    row.Raise(EventParameter::Get(message));
}

// Each entry is a pointer to a member, so an overload of one of these names would make its pointer
// ambiguous and stop the build. A new request method has to be added here to be described.
void NetLogicGame::DescribeEquipment(engine::TypeBuilder<NetLogicGame>& type) {
    type.Method<&NetLogicGame::SendEquipPosLevelUp>()
        .Method<&NetLogicGame::SendEquipPosStarLevelUp>()
        .Method<&NetLogicGame::SendReqStarSelect>()
        .Method<&NetLogicGame::SendEquipInherit>()
        .Method<&NetLogicGame::SendEquipPeiYang>()
        .Method<&NetLogicGame::SendEquipPeiYangSet>()
        .Method<&NetLogicGame::SendReqOpenNode>();
}

}  // namespace Orvex
