#include "client/platform/SDKMgr.h"

#include "client/assets/settings/UpSetting.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"

namespace Orvex {

void SDKMgr::Init(engine::SceneObject& obj) {
    UpSetting& settings = UpSetting::Instance();
    // A build that doesn't say has the component.
    if (!settings.GetBoolValue("useThirdPartyLogin") || settings.GetIntValue("thirdPartyComponent") == 0) return;
    if (const engine::TypeInfo* type = engine::FindType("Orvex.GPSDK")) m_service = obj.Add(*type);
}

int SDKMgr::SDKType() const {
    UpSetting& settings = UpSetting::Instance();
    return settings.GetBoolValue("useThirdPartyLogin") ? settings.GetIntValue("thirdPartyComponent") : -1;
}

void SDKMgr::Exit() {
    if (HasService()) Raise(GE_THIRDPARTY_EXIT, EventParameter::Get(0));
}

}  // namespace Orvex
