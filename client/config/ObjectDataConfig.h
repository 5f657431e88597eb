#pragma once

#include "client/config/ConfigGetters.h"

namespace Orvex {

/// The objects of the world: monsters, NPCs, morphs, professions, robots and what stands about.
class ObjectDataConfig {
public:
    ConfigRow GetMonsterConfig(int id) { return m_CacheMonsterFunc.Raw(id); }
    ConfigRow GetNPCConfig(int id) { return m_CacheNPCFunc.Raw(id); }
    ConfigRow GetChangeConfig(int id) { return m_CacheChangeFunc.Raw(id); }
    ConfigRow GetPlayerInfoConfig(int id) { return m_CachePlayerInfoFunc.Raw(id); }
    ConfigRow GetLevelUpConfig(int id) { return m_CacheLevelUpFunc.Raw(id); }
    /// The scripts have no such rows.
    static ConfigRow GetDianFengConfig(int) { return {}; }
    /// Of the boss's monster; empty when either has no row.
    std::string GetWorldBossName(int id);
    ConfigRow GetRobotConfig(int id) { return m_CacheRobotFunc.Raw(id); }
    /// Asked for once.
    int GetRobotCount();
    ConfigRow GetStatusConfig(int id) { return m_CacheStatusFunc.Raw(id); }

private:
    using Getter = engine::lua::LuaFunction<GetLuaTable>;

    Getter m_CacheMonsterFunc{"ConfigData.DungeonConfig.GetMonsterCfg"};
    Getter m_CacheNPCFunc{"ConfigData.NpcConfig.GetNPCCfg"};
    Getter m_CacheChangeFunc{"ConfigData.AngelConfig.GetChangeCfg"};
    Getter m_CachePlayerInfoFunc{"ConfigData.RoleConfig.GetPlayerInfoCfg"};
    Getter m_CacheLevelUpFunc{"ConfigData.PlayerInfoConfig.GetLevelUpInfoCfg"};
    Getter m_CacheWorlBossFunc{"ConfigData.ActivityConfig.GetWorldBossCfg"};
    Getter m_CacheRobotFunc{"ConfigData.PlayerInfoConfig.GetRobotCfg"};
    Getter m_CacheStatusFunc{"ConfigData.PlayerInfoConfig.GetStatusInfoCfg"};
    int m_CacheRobotCount = -1;  // not known
};

}  // namespace Orvex
