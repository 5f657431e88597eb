/*
 * Turns the store's answer to a purchase into a request to the game server and an event for the
 * rest of the game. The one component sits on an object of its own, made when Instance is first
 * called. Its callback sends the decoded receipt if the result is 1, then raises the payment event
 * with the result and payID.
 */
#include "client/platform/IAPMgr.h"

#include <nlohmann/json.hpp>

#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/net/game/Request.h"
#include "client/net/records/Login.h"
#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/io/Digest.h"

namespace Orvex {

engine::Ref<IAPMgr> IAPMgr::Instance() {
    if (!instance) {
        engine::SceneObject& object = engine::SceneObject::Create(mIAPGOName);
        object.SurviveSceneLoads();
        instance = &object.Add<IAPMgr>();
    }
    return instance;
}

void IAPMgr::IAPPayCallback(const std::string& data) {
    const auto answer = nlohmann::json::parse(data);
    const int result = answer.at("re").get<int>();
    if (result == 1) {
        if (auto receipt = engine::DecodeBase64(answer.at("msg").get<std::string>())) {
            MsgData_cIAPVerify request;
            request.Size = static_cast<int32_t>(receipt->size());
            request.ReceiptData = std::move(*receipt);
            Send(request);
        } else {
            LogMgr::ErrorLog("The store's receipt isn't Base64");
        }
    }
    // Raised for other results and for a receipt that can't be decoded too, so result 1 alone
    // doesn't tell that a receipt was sent.
    EventParameterPtr parameter = EventParameter::Get(result);
    parameter->intParameter1 = payID;
    Raise(GE_THIRDPARTY_PAY, parameter);
}

void IAPMgr::Describe(engine::TypeBuilder<IAPMgr>& type) {
    type.Property<&IAPMgr::Instance>().Method<&IAPMgr::Init>().Method<&IAPMgr::Pay>().Method<&IAPMgr::IAPPayCallback>();
}

}  // namespace Orvex
