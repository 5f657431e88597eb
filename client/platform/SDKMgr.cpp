#include "client/platform/SDKMgr.h"

#include "client/config/UpSetting.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"

namespace Orvex {

SDKMgr& SDKMgr::Instance() {
    static SDKMgr instance;
    return instance;
}

void SDKMgr::Init(engine::SceneObject& obj) {
    UpSetting& settings = UpSetting::Instance();
    if (!settings.GetBoolValue("useThirdPartyLogin") || !settings.GetBoolValue("thirdPartyComponent")) return;
    if (const engine::TypeInfo* type = engine::FindType("Orvex.GPSDK")) m_service = obj.Add(*type);
}

void SDKMgr::Exit() {
    if (HasService()) CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_EXIT, EventParameter::Get(0));
}

}  // namespace Orvex
