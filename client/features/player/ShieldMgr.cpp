/*
 * Mirrors the cape that the server reports. OnInfo is the one place that fills `info` and `curId`;
 * the answer to a model change is only logged, and the requests just send.
 */
#include "client/features/player/ShieldMgr.h"

#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/core/LogMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Appearance.h"
#include "engine/core/Describe.h"

namespace Orvex {

ShieldMgr::ShieldMgr(engine::World&) {
    Hear<&ShieldMgr::OnInfo>(GE_SC_PiFengUpdateInfo, this);
    Hear<&ShieldMgr::OnChangeModel>(GE_SC_PiFengChangeModel, this);
}

// `curId` is the cape's level. Both fields are set before the event is raised, so that listeners
// read the new state.
void ShieldMgr::OnInfo(const std::shared_ptr<MsgData_sPiFengInfo>& cape) {
    info = cape;
    curId = cape->level;
    Raise(GE_CC_PiFengInfo, EventParameter::Get(cape));
}

// Neither outcome touches `curId`, which moves with the next OnInfo.
void ShieldMgr::OnChangeModel(const MsgData_sPiFengChangeModel& change) {
    LogMgr::LogError(change.result != 0 ? "更换失败 {0}" : "更换成功 {0}", change.result);
}

int ShieldMgr::GetShieldModelId(int id) {
    return ConfigDataMgr::Instance().BagItem().GetShieldConfig(id).Get<int>("model");
}

void ShieldMgr::Send_CS_PiFengLevelUp(int autoBuy, int upType) { Send<MsgData_cPiFengLevelUp>("", autoBuy, upType); }
void ShieldMgr::Send_CS_PiFengChangeModel(int level) { Send<MsgData_cPiFengChangeModel>("", level); }

// The constructor binds no event to this, so it has to be called when the role leaves. Afterwards
// `info` is null until the server's next record.
void ShieldMgr::ReSet() {
    info = nullptr;
    curId = 0;
    Power = 0;
}

void ShieldMgr::Describe(engine::TypeBuilder<ShieldMgr>& type) {
    type.Property<&ShieldMgr::Instance>()
        .Property<&ShieldMgr::info>()
        .Property<&ShieldMgr::curId>()
        .Property<&ShieldMgr::Power>()
        .Method<&ShieldMgr::GetShieldModelId>()
        .Method<&ShieldMgr::Send_CS_PiFengLevelUp>()
        .Method<&ShieldMgr::Send_CS_PiFengChangeModel>()
        .Method<&ShieldMgr::ReSet>();
}

}  // namespace Orvex
