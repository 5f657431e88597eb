#pragma once

#include "client/config/ConfigGetters.h"

namespace Orvex {

/// Mounts. A mount without a row of its own may be a skin.
class RideDataConfig {
public:
    ConfigRow GetRideConfig(int id) { return m_CacheHorseFunc.Raw(id); }
    std::string GetRideName(int id) { return RideOrSkin(id).Get<std::string>("name"); }
    int GetRideSound(int id) { return RideOrSkin(id).Get<int>("sound"); }
    /// For the local player's profession.
    int GetModelID(int id) { return RideOrSkin(id).Get<int>("model" + std::to_string(playerProf)); }
    /// Resource path of the mount's model, as panels show it or as it runs in the world.
    std::string GetRideSkin(int id, bool bShowUI);
    /// How far a way must be for the player to mount by itself.
    float AutoMountDistance();

    /// The player's state keeps it up to date.
    int playerProf = 0;

private:
    ConfigRow RideOrSkin(int id);

    engine::lua::LuaFunction<GetLuaTable> m_CacheHorseFunc{"ConfigData.HorseConfig.GetHorseCfg"};
    engine::lua::LuaFunction<GetLuaTable> m_CacheHorseSkinFunc{"ConfigData.HorseConfig.GetHorseSkinCfg"};
    float m_AutoMountDistance = -1;  // not known
};

}  // namespace Orvex
