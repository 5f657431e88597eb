/*
 * Asks the scripts for the number of hero talks and keeps the answer.
 */
#include "client/config/TableConfigs.h"

namespace Orvex {

int HeroDataConfig::GetHeroTalkCount() {
    if (m_CacheHeroTalkCount >= 0) return m_CacheHeroTalkCount;
    // Set first, so that a call that throws leaves 0 and isn't repeated.
    m_CacheHeroTalkCount = 0;
    return m_CacheHeroTalkCount = engine::lua::LuaFunction<GetLuaInt>("ConfigData.HeroConfig.GetHeroTalkCount").Raw(0);
}

}  // namespace Orvex
