/*
 * Finds a world boss's name by way of its monster, and keeps the robot count.
 */
#include "client/config/ObjectDataConfig.h"

#include "client/config/ConfigDataMgr.h"

namespace Orvex {

ObjectDataConfig& ConfigDataMgr::Actor() { return Made(m_Actor); }

std::string ObjectDataConfig::GetWorldBossName(int id) {
    ConfigRow boss = m_CacheWorlBossFunc.Raw(id);
    return boss ? GetMonsterConfig(boss.Get<int>("monster")).Get<std::string>("name") : std::string();
}

int ObjectDataConfig::GetRobotCount() {
    if (m_CacheRobotCount < 0) {
        // Set before the call, so that a call that throws leaves 0 and isn't repeated.
        m_CacheRobotCount = 0;
        m_CacheRobotCount = BindNow<GetLuaInt>("ConfigData.PlayerInfoConfig.GetRobotCount").Raw(0);
    }
    return m_CacheRobotCount;
}

}  // namespace Orvex
