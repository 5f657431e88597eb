#pragma once

#include <memory>

#include "client/config/CommonDataConfig.h"
#include "client/config/ItemDataConfig.h"
#include "client/config/RideDataConfig.h"
#include "client/config/TableConfigs.h"

namespace Orvex {

class MapDataConfig;
class ObjectDataConfig;
class SkillDataConfig;

/// Gives the configuration tables of the scripts to native code, a facade for each area:
///
///     int model = ConfigDataMgr::Instance().BagItem().GetItemConfig(id).Get<int>("modelID");
///
/// A facade is made at its first use, which must not come before the scripts of the tables have run: some look for
/// their getters only then.
class ConfigDataMgr final : public engine::WorldModule {
public:
    static ConfigDataMgr& Instance() { return engine::World::Current().Module<ConfigDataMgr>(); }
    explicit ConfigDataMgr(engine::World&) {}

    AudioDataConfig& Audio() { return Made(m_Audio); }
    RoleDataConfig& Role() { return Made(m_Role); }
    ItemDataConfig& BagItem() { return Made(m_BagItem); }
    ShopDataConfig& Shop() { return Made(m_Shop); }
    ConstsDataConfig& Consts() { return Made(m_Consts); }
    CommonDataConfig& Common() { return Made(m_Common); }
    GuildDataConfig& Guild() { return Made(m_Guild); }
    RideDataConfig& Ride() { return Made(m_Ride); }
    TaskDataConfig& Task() { return Made(m_Task); }
    HeroDataConfig& HeroConfig() { return Made(m_HeroConfig); }

    // Each is defined in the source of its facade, as `return Made(m_Skill);`.
    SkillDataConfig& Skill();
    ObjectDataConfig& Actor();
    MapDataConfig& Map();

private:
    template <class Facade>
    static Facade& Made(std::shared_ptr<Facade>& facade) {
        if (!facade) facade = std::make_shared<Facade>();
        return *facade;
    }

    std::shared_ptr<AudioDataConfig> m_Audio;
    std::shared_ptr<RoleDataConfig> m_Role;
    std::shared_ptr<SkillDataConfig> m_Skill;
    std::shared_ptr<ItemDataConfig> m_BagItem;
    std::shared_ptr<ShopDataConfig> m_Shop;
    std::shared_ptr<ConstsDataConfig> m_Consts;
    std::shared_ptr<CommonDataConfig> m_Common;
    std::shared_ptr<GuildDataConfig> m_Guild;
    std::shared_ptr<ObjectDataConfig> m_Actor;
    std::shared_ptr<RideDataConfig> m_Ride;
    std::shared_ptr<MapDataConfig> m_Map;
    std::shared_ptr<TaskDataConfig> m_Task;
    std::shared_ptr<HeroDataConfig> m_HeroConfig;
};

}  // namespace Orvex
