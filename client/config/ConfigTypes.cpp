#include "client/config/ConfigTypes.h"

#include "client/config/GameDBMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/SettingMgr.h"
#include "client/config/UpSetting.h"

namespace Orvex {

void RegisterConfigTypes() {
    engine::RegisterTypes<CommonSetting, UpSetting, SettingMgr, LocalizeDocument, GameDBMgr>();
}

}  // namespace Orvex
