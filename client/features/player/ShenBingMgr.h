#pragma once

#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"

namespace Orvex {

/// Special weapons, which are shown in place of the equipment's.
class ShenBingMgr {
public:
    // Models; 0 without such a row.

    static int GetShenBingModelId(int id) { return Rows().GetShenBingConfig(id).Get<int>("model"); }
    static int GetShenBingSkinModelID(int id) { return Rows().GetShenBingSkinConfig(id).Get<int>("model"); }

private:
    static ItemDataConfig& Rows() { return ConfigDataMgr::Instance().BagItem(); }
};

}  // namespace Orvex
