/*
 * Answers questions about items, wings, clothes and bag slots from rows that the Lua getters
 * return. Where two tables may hold an id, the first is tried and the second serves as fallback.
 */
#include "client/config/ItemDataConfig.h"

#include "client/config/BagType.h"

namespace Orvex {

// Without a Lua environment both sizes stay 0.
ItemDataConfig::ItemDataConfig() {
    auto* environment = engine::lua::Environment::Current();
    if (!environment) return;
    ConfigRow table(environment->Find("ConfigData.ItemConfig"));
    m_BagInitSize = table.Get<int>("BagInitSize");
    m_DepotInitSize = table.Get<int>("StorageInitSize");
}

ConfigRow ItemDataConfig::GetItemConfig(int id) const {
    ConfigRow item = m_CacheItemFunc.Raw(id);
    return item ? item : GetEquipConfig(id);
}

int ItemDataConfig::GetWingModelID(int id) const {
    ConfigRow skin = m_CacheWingSkinFunc.Raw(id);
    // Skin ids are tried as they are, wing rows lie 1000 higher: id 5 reads row 1005. The 64-bit
    // sum avoids signed overflow.
    return (skin ? skin : m_CacheWingFunc.Raw(static_cast<int>(id + int64_t{1000}))).Get<int>("modelID");
}

int ItemDataConfig::GetFashionModelID(int id, int job, int equipStarMin) {
    ConfigRow fashion = m_CacheFashionFunc.Raw(id);
    if (!fashion) return 0;
    // Job 2 with star 3 reads "vmesh2_light3", with star 0 "vmesh2".
    std::string column = "vmesh" + std::to_string(job);
    if (int star = GetFashionStar(equipStarMin); star > 0) column += "_light" + std::to_string(star);
    return fashion.Get<int>(column);
}

const std::string& ItemDataConfig::GetQualityColor(int quality) const {
    static const std::string colors[] = {"ffffff", "34ceef", "b57fff", "e8c01f", "ff0000"};
    return colors[quality < 0 || quality > 4 ? 0 : quality];
}

int ItemDataConfig::GetOpenNeedTime(int bag, int pos) const {
    switch (bag) {
        case ITEM_BAG_TYPE_COMMON:
            // Rows count from the first slot beyond the initial size: with size 30, pos 30 reads
            // row 1. The factor 60 turns minutes into seconds.
            return m_CacheBagCostFunc.Raw(pos - m_BagInitSize + 1).Get<int>("autoTime") * 60;
        case ITEM_BAG_TYPE_STORAGE:
        case ITEM_BAG_TYPE_STORAGE_2:
        case ITEM_BAG_TYPE_STORAGE_3:
        case ITEM_BAG_TYPE_STORAGE_4:
            return m_CacheDepotCostFunc.Raw(pos - m_DepotInitSize + 1).Get<int>("autoTime") * 60;
        default:
            return 0;
    }
}

}  // namespace Orvex
