#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "client/config/ConfigGetters.h"

namespace Orvex {

/// Notices, activities, camps, models, opened functions and other tables that many share.
class CommonDataConfig {
public:
    using Rows = std::map<int, ConfigRow>;

    ConfigRow GetSystemNoticeConfig(int id) { return m_CacheSysNoticeFunc.Raw(id); }
    ConfigRow GetNoticeConfig(int id) { return m_CacheNoticeFunc.Raw(id); }
    ConfigRow GetActivityConfig(int id) { return m_CacheActivityFunc.Raw(id); }
    std::string GetActivityName(int id) { return GetActivityConfig(id).Get<std::string>("name"); }
    std::string GetEmoji(const std::string& emojiKey) { return m_CacheEmojiFunc.Raw(emojiKey); }
    ConfigRow GetShadowConfig(int id) { return m_CacheShadowFunc.Raw(id); }
    ConfigRow GetRechargeConfig(int id) { return m_CacheRechargeFunc.Raw(id); }
    ConfigRow GetModelConfig(int id) { return m_CacheModelFunc.Raw(id); }
    ConfigRow GetHorseConfig(int id) { return m_CacheHorseFunc.Raw(id); }
    ConfigRow GetCampConfig(int id) { return m_CacheCampFunc.Raw(id); }
    /// 1 friend, 2 enemy, 0 neither. Asked for in every choice of a target: what was read once is kept.
    int GetCampRelation(int faction1, int faction2);
    ConfigRow GetTeamTargetConfig(int id) { return m_CacheTeamTargetFunc.Raw(id); }

    // Tables that are read whole, once. None while the scripts lack them.

    /// Which functions of the game open when.
    const Rows& FuncOpen();
    const std::vector<int>& FuncOpenOrder();
    /// Knows of none before the first use of FuncOpen.
    bool IsDefaultOpen(int id) const { return m_DefaultOpen.contains(id); }
    ConfigRow GetLevelOpen(int id) { return At(FuncOpen(), id); }
    const Rows& Animations();
    ConfigRow GetAnimationConfig(int id) { return At(Animations(), id); }
    /// The first row, by its number, with that name of an analytics event.
    ConfigRow GetEventTokenConfig(const std::string& eventname);

private:
    using Getter = engine::lua::LuaFunction<GetLuaTable>;

    static ConfigRow At(const Rows& rows, int id);
    static const Rows& ReadOnce(std::optional<Rows>& rows, const char* path);

    Getter m_CacheSysNoticeFunc{"ConfigData.CommonConfig.GetSysNoticeCfg"};
    Getter m_CacheNoticeFunc{"ConfigData.ChatConfig.GetNoticeCfg"};
    Getter m_CacheActivityFunc{"ConfigData.ActivityConfig.GetActivityCfg"};
    engine::lua::LuaFunction<GetEmojiIcon> m_CacheEmojiFunc{"ConfigData.ChatConfig.GetEmojiIcon"};
    Getter m_CacheShadowFunc{"ConfigData.HorseConfig.GetShadowCfg"};
    Getter m_CacheRechargeFunc{"ConfigData.RechargeConfig.GetDiamondCfg"};
    Getter m_CacheModelFunc{"ConfigData.RoleConfig.GetModel"};
    Getter m_CacheHorseFunc{"ConfigData.HorseConfig.GetHorseCfg"};
    Getter m_CacheCampFunc{"ConfigData.CommonConfig.GetCampCfg"};
    Getter m_CacheTeamTargetFunc{"ConfigData.CommonConfig.GetTeamTargetCfg"};

    std::unordered_map<int64_t, int> m_campRelations;  // by the pair
    std::optional<Rows> m_FuncOpen, m_CacheAnimationConfig, m_SubmitEventTokenCfg;
    std::map<int, bool> m_DefaultOpen;
    std::optional<std::vector<int>> m_FuncOpenOrder;
};

}  // namespace Orvex
