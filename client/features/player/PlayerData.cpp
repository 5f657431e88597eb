#include "client/features/player/PlayerData.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/net/NetMgr.h"
#include "client/net/game/DailyMsgMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "engine/core/Describe.h"

namespace Orvex {

PlayerData::PlayerData(engine::World&) {
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&PlayerData::OnCleanup>(this), true);
    // They listen from now on.
    FubenMsgMgr::Instance();
    DailyMsgMgr::Instance();
}

void PlayerData::RegisterNetMsg() {
    CoreEntry::netMgr()->AddHandler(NetMsgDef::S_MEINFO, MsgHandler::Of<&PlayerData::OnMeInfo>(this));
}

void PlayerData::OnUpdateAttr(const std::vector<MsgData_sClientAttr>& changes) {
    for (auto& change : changes)
        mBasicAttr.SetBasicAttrValue(BaseAttr::GetBasicAttrTypeFromStatType(change.AttrType), change.AttrValue);
}

void PlayerData::OnMeInfo(const MsgDataPtr& message) {
    if (auto* me = dynamic_cast<MsgData_sMeInfo*>(message.get())) RoleID = me->RoleID;
}

void PlayerData::Describe(engine::TypeBuilder<PlayerData>& type) {
    type.Property<&PlayerData::Instance>()
        .Property<&PlayerData::Attr>("BaseAttr")
        .Property<&PlayerData::DataIsInited>()
        .Property<&PlayerData::RoleID>();
}

}  // namespace Orvex
