/*
 * Starts purchases and tells the client what the store has sold. Pay remembers the row in
 * curConfigId and hands the product's code to the service. onPurchaseSuccess then starts
 * TellPurchase, which turns the product back into a row, waiting for the tables if need be, and
 * raises GE_THIRDPARTY_PAY.
 */
#include <ctime>
#include <optional>

#include "client/config/ConfigDataMgr.h"
#include "client/config/ConfigGetters.h"
#include "client/core/LogMgr.h"
#include "client/features/player/RoleData.h"
#include "client/features/player/RoleMgr.h"
#include "client/platform/GPSDK.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

/// The row of a store's product; 0 when there is none, nothing while there are no tables yet.
std::optional<int> PackageOf(const std::string& productId) {
    const auto packages = ReadRows("t_diamond");
    if (!packages) return std::nullopt;
    for (auto& [id, package] : *packages)
        if (package.Get<std::string>("code") == productId) return id;
    return 0;
}

}  // namespace

void GPSDK::Pay(int configID) {
    const ConfigRow row = ConfigDataMgr::Instance().Common().GetRechargeConfig(configID);
    if (!row) return;
    // Remembered before the request, since TellPurchase falls back on it. An unknown row leaves
    // the old value.
    curConfigId = configID;
    engine::PlatformService::Current().purchase(row.Get<std::string>("code"),
                                                GetOrderId(std::to_string(RoleMgr::Instance().ServerId)));
}

std::string GPSDK::GetOrderId(const std::string& severId) {
    // Role 7 on server 3 at second 1700000000 gives "JQ_1_7_3_1700000000".
    return engine::Format("JQ_1_{0}_{1}_{2}", RoleData::Instance().serverID, severId, std::time(nullptr));
}

void GPSDK::onPurchaseSuccess(const engine::PurchaseInfo& purchase) {
    GamePotSubmit();
    StartRoutine(TellPurchase(purchase));
}

// Takes its own copy, because it may go on frames after the callback's reference has ended.
engine::Routine GPSDK::TellPurchase(engine::PurchaseInfo purchase) {
    std::optional<int> package = curConfigId;  // of a store that names no product
    while (!purchase.productId.empty() && !(package = PackageOf(purchase.productId))) co_await engine::NextFrame();
    // A found 0 also ends the loop, as the optional then holds a value. It is logged and
    // curConfigId stays, yet the event still goes out with 0.
    if (*package)
        curConfigId = *package;
    else
        LogMgr::ErrorLog("The store has sold {0}, which is no package", purchase.productId);
    EventParameterPtr bought = EventParameter::Get(1);
    bought->intParameter1 = *package;
    bought->stringParameter = purchase.uniqueId;
    Raise(GE_THIRDPARTY_PAY, bought);
}

void GPSDK::onPurchaseFailure(const Error& error) { ShowError("결제", error); }

}  // namespace Orvex
