#pragma once

#include <string>

#include "client/config/ConfigGetters.h"

namespace Orvex {

/// The rows of maps and of what is placed in them. None without such a row, or while the scripts lack the table.
class MapDataConfig {
public:
    ConfigRow GetMapConfig(int id) { return m_CacheMapFunc.Raw(id); }
    ConfigRow GetCollectionConfig(int id) { return m_CacheCollectionFunc.Raw(id); }
    ConfigRow GetPortalConfig(int id) { return m_CachePortalFunc.Raw(id); }
    ConfigRow GetTrapConfig(int id) { return m_CacheTrapFunc.Raw(id); }
    ConfigRow GetPositionConfig(int id) { return m_CachePositionFunc.Raw(id); }
    ConfigRow GetDoorConfig(int id) { return m_CacheDoorFunc.Raw(id); }
    std::string GetMapName(int id) { return GetMapConfig(id).Get<std::string>("name"); }
    void InitConfig() {}

private:
    using Getter = engine::lua::LuaFunction<GetLuaTable>;
    Getter m_CacheMapFunc{"ConfigData.LoginConfig.GetMapCfg"};
    Getter m_CacheCollectionFunc{"ConfigData.TaskConfig.GetCollectCfg"};
    Getter m_CachePortalFunc{"ConfigData.CommonConfig.GetPortalCfg"};
    Getter m_CacheTrapFunc{"ConfigData.TaskConfig.GetTrapCfg"};
    Getter m_CachePositionFunc{"ConfigData.MapConfig.GetPositionCfg"};
    Getter m_CacheDoorFunc{"ConfigData.MapConfig.GetDoorCfg"};
};

}  // namespace Orvex
