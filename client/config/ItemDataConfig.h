/*
 * Wraps the script functions that return rows about items and equipment, so that callers ask by id
 * and get a row or a single column. There are two kinds of getter: the first group is bound
 * through BindNow while the object is constructed, the late ones are given just the name of their
 * script function. Methods that go through a late getter aren't const, GetFashionModelID among
 * them because it calls GetFashionStar.
 */
#pragma once

#include "client/config/ConfigGetters.h"

namespace Orvex {

/// Items, equipment and what is worn.
class ItemDataConfig {
public:
    ItemDataConfig();

    /// The item's row, else that of the equipment with this id.
    ConfigRow GetItemConfig(int id) const;
    ConfigRow GetEquipConfig(int id) const { return m_CacheEquipFunc.Raw(id); }
    // Works for equipment ids too, through the fallback in GetItemConfig.
    std::string GetItemName(int id) const { return GetItemConfig(id).Get<std::string>("name"); }
    ConfigRow GetEquipGroupConfig(int groupID) { return m_CacheEquipGroupFunc.Raw(groupID); }
    ConfigRow GetShenBingConfig(int id) { return m_CacheShenBingFunc.Raw(id); }
    ConfigRow GetShenBingSkinConfig(int id) { return m_CacheShenBingSkinFunc.Raw(id); }
    ConfigRow GetShieldConfig(int id) { return m_CacheShieldFunc.Raw(id); }

    // Asks the item table directly, without the fallback to equipment; the wing's id stands in
    // link_param.
    int GetWingIdFromItem(int itemId) const { return m_CacheItemFunc.Raw(itemId).Get<int>("link_param"); }
    int GetWingModelID(int id) const;
    int GetFootPrintModelID(int id) { return m_CacheFootPrintFunc.Raw(id).Get<int>("modelID"); }
    int GetFashionModelID(int id, int job, int equipStarMin);
    /// How bright clothes shine at that star level of the equipment.
    int GetFashionStar(int equipstarid) { return m_CacheStarFunc.Raw(equipstarid).Get<int>("fashions_effectlv"); }

    /// Six hexadecimal digits; those of quality 0 for an unknown one.
    const std::string& GetQualityColor(int quality) const;
    /// Seconds after which the slot opens by itself.
    int GetOpenNeedTime(int bag, int pos) const;

private:
    using Getter = engine::lua::Function<GetLuaTable>;
    using LateGetter = engine::lua::LuaFunction<GetLuaTable>;

    // These initializers run before the constructor's body, which reads the two sizes.
    Getter m_CacheEquipFunc = BindNow<GetLuaTable>("ConfigData.RoleConfig.GetEquipCfg");
    Getter m_CacheBagCostFunc = BindNow<GetLuaTable>("ConfigData.ItemConfig.GetPacketCostCfg");
    Getter m_CacheDepotCostFunc = BindNow<GetLuaTable>("ConfigData.ItemConfig.GetStorageCostCfg");
    Getter m_CacheItemFunc = BindNow<GetLuaTable>("ConfigData.ItemConfig.GetItemCfg");
    Getter m_CacheWingFunc = BindNow<GetLuaTable>("ConfigData.RoleConfig.GetNewWingCfg");
    Getter m_CacheWingSkinFunc = BindNow<GetLuaTable>("ConfigData.RoleConfig.GetNewWingSkinCfg");
    Getter m_CacheFashionFunc = BindNow<GetLuaTable>("ConfigData.RoleConfig.GetFashionsCfg");
    LateGetter m_CacheEquipGroupFunc{"ConfigData.EquipConfig.GetEquipGroupCfg"};
    LateGetter m_CacheFootPrintFunc{"ConfigData.FootConfig.GetfootprintCfg"};
    LateGetter m_CacheShenBingFunc{"ConfigData.RoleConfig.GetShenBingCfg"};
    LateGetter m_CacheShenBingSkinFunc{"ConfigData.RoleConfig.GetShenBingSkinCfg"};
    LateGetter m_CacheShieldFunc{"ConfigData.ShieldConfig.GetShieldCfg"};
    LateGetter m_CacheStarFunc{"ConfigData.EquipConfig.GetEquipstarupCfg"};
    // Slots a bag has from the start; GetOpenNeedTime subtracts them to find the cost row.
    int m_BagInitSize = 0, m_DepotInitSize = 0;
};

}  // namespace Orvex
