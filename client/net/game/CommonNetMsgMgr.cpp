/*
 * Copies the server's level-up reply into the equipment slot it names and tells the UI; nothing is
 * heard until ResisterMsg has been called.
 */
#include "client/net/game/CommonNetMsgMgr.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/items/EquipDataMgr.h"
#include "client/net/records/Equipment.h"

namespace Orvex {

void CommonNetMsgMgr::ResisterMsg() {
    CoreEntry::gEventMgr()->AddListener(GE_EQUIP_POSLEVELUP,
                                        EventFunction::Of<&CommonNetMsgMgr::OnEquipPosLevelUp>(this), true);
}

void CommonNetMsgMgr::OnEquipPosLevelUp(GameEvent, EventParameter* parameter) {
    constexpr int refused = 1;
    auto* reply = parameter ? parameter->Message<MsgData_sEquipPosLevelUp>() : nullptr;
    // Only a result of 1 stops the update; other values go through.
    if (!reply || reply->result == refused) return;
    EquipPosInfo& slot = *EquipDataMgr::Instance().GetEquipPosInfo(reply->pos);
    slot.level = reply->level;
    slot.exp = reply->exp;
    slot.starLevel = reply->starLevel;
    slot.vip1 = reply->vip1;
    slot.vip2 = reply->vip2;
    slot.vip3 = reply->vip3;
    slot.madness = reply->madness;
    // Raised after the fields are written, so listeners that look up the slot by its position find
    // the new values.
    Raise(GE_EQUIP_POSLEVELUPUI, EventParameter::Get(reply->pos));
}

}  // namespace Orvex
