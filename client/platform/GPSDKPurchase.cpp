#include <ctime>

#include "client/config/ConfigDataMgr.h"
#include "client/config/ConfigGetters.h"
#include "client/features/player/RoleData.h"
#include "client/features/player/RoleMgr.h"
#include "client/platform/GPSDK.h"
#include "engine/text/Format.h"

namespace Orvex {

void GPSDK::Pay(int configID) {
    const ConfigRow row = ConfigDataMgr::Instance().Common().GetRechargeConfig(configID);
    if (!row) return;
    curConfigId = configID;
    engine::PlatformService::Current().purchase(row.Get<std::string>("code"),
                                                GetOrderId(std::to_string(RoleMgr::Instance().ServerId)));
}

std::string GPSDK::GetOrderId(const std::string& severId) {
    return engine::Format("JQ_1_{0}_{1}_{2}", RoleData::Instance().serverID, severId, std::time(nullptr));
}

void GPSDK::onPurchaseSuccess(const engine::PurchaseInfo&) {
    GamePotSubmit();
    EventParameterPtr bought = EventParameter::Get(1);
    bought->intParameter1 = curConfigId;
    Raise(GE_THIRDPARTY_PAY, bought);
}

void GPSDK::onPurchaseFailure(const Error& error) { ShowError("결제", error); }

}  // namespace Orvex
