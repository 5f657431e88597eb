/*
 * Keeps one bag as a map from slot to item, filled from server records and searched by slot, id or
 * type. Init replaces the whole content, while AddItem, UpdateItem and DeleteItem change single
 * slots. An empty slot has no entry, so free room is the number of open slots minus the size of
 * the map. Items are shared pointers, so a caller that keeps one sees later updates made to the
 * same object.
 */
#include "client/features/items/BagInfo.h"

#include <algorithm>

#include "client/config/ConfigDataMgr.h"
#include "client/core/LogMgr.h"
#include "client/net/records/Bag.h"
#include "engine/core/Describe.h"
#include "engine/lua/Stack.h"

namespace Orvex {

namespace {

ConfigRow RowOf(int32_t id) { return ConfigDataMgr::Instance().BagItem().GetItemConfig(id); }

template <class Record>
std::shared_ptr<ItemInfo> MakeItem(const Record& record) {
    auto item = ItemInfo::GetItemInfoClass(record.Bag);
    item->Init(record);
    return item;
}

}  // namespace

int32_t BagInfo::OpenLastTime() const {
    // Takes off the whole seconds gone since the value was set: 60 set and 12.7 s gone gives 60 -
    // 12 = 48. Once the time is over it stays at 0.
    return std::max(0, mOpenLastTime - static_cast<int32_t>(engine::RealNow() - mRecordTime));
}
void BagInfo::SetOpenLastTime(int32_t seconds) {
    mOpenLastTime = seconds;
    mRecordTime = engine::RealNow();
}

std::shared_ptr<ItemInfo> BagInfo::GetItemInfo(int32_t pos) const {
    auto found = mItemInfos.find(pos);
    return found == mItemInfos.end() ? nullptr : found->second;
}

int32_t BagInfo::GetItemID(int32_t pos) const {
    auto item = GetItemInfo(pos);
    return item ? item->mID : 0;
}

int32_t BagInfo::GetItemNumber(int32_t id) const {
    int32_t number = 0;
    for (auto& item : GetItemListByID(id)) number += item->mCount;
    return number;
}

std::shared_ptr<ItemInfo> BagInfo::GetItemInfoById(int32_t itemid) const {
    auto items = GetItemListByID(itemid);
    // The map is ordered by slot, so this is the match in the highest slot; GetItemByType returns
    // the one in the lowest.
    return items.empty() ? nullptr : items.back();
}

std::vector<std::shared_ptr<ItemInfo>> BagInfo::GetItemListByID(int32_t iItemID) const {
    std::vector<std::shared_ptr<ItemInfo>> items;
    for (auto& [pos, item] : mItemInfos)
        if (item->mID == iItemID) items.push_back(item);
    return items;
}

std::shared_ptr<ItemInfo> BagInfo::GetItemByType(int32_t main_type, int32_t sub_type) const {
    for (auto& [pos, item] : mItemInfos)
        if (const ConfigRow row = RowOf(item->mID);
            row && row.Get<int>("main") == main_type && row.Get<int>("sub") == sub_type)
            return item;
    return nullptr;
}

bool BagInfo::IsCanPut(int32_t id, int32_t num) const {
    constexpr int equipment = 5;
    const ConfigRow row = RowOf(id);
    if (!row) return true;
    const int64_t stack = row.Get<int>("main") == equipment ? 1 : std::max(1, row.Get<int>("repeats"));
    // Free slots are filled first, then the room left in held stacks. With 50 to add, stacks of 20
    // and 2 free slots, 10 are left over; held stacks of 15 and 12 can take 5 + 8, so it fits. A
    // negative number of free slots counts as 0.
    int64_t left = num - stack * std::max(0, GetEmptyNumber());
    if (left > 0 && stack > 1)
        for (auto& item : GetItemListByID(id)) left -= std::max<int64_t>(0, stack - item->mCount);
    return left <= 0;
}

void BagInfo::Init(const MsgData_sQueryItemResult& all) {
    mID = all.ID;
    mBagType = all.Bag;
    mSize = all.Size;
    SetOpenLastTime(all.OpenLastTime);
    mItemInfos.clear();
    for (const MsgData_sItemInfo& item : all.ItemInfoList) {
        // An item without a row gets no entry and so uses up no slot. Of two items for one slot
        // the first stays.
        if (!RowOf(item.ID))
            LogMgr::ErrorLog("物品配置不存在 bag:{0} pos:{1} id:{2}", item.Bag, item.Pos, item.ID);
        else if (!mItemInfos.try_emplace(item.Pos, MakeItem(item)).second)
            LogMgr::ErrorLog("格子已有物品 bag:{0} pos:{1}", item.Bag, item.Pos);
    }
}

bool BagInfo::AddItem(const std::shared_ptr<ItemInfo>& item) {
    if (!item) throw engine::lua::BadValue("an item is missing");
    // try_emplace leaves a taken slot as it was, and `slot` then points at the item already there.
    auto [slot, isFree] = mItemInfos.try_emplace(item->mPos, item);
    if (!isFree)
        LogMgr::ErrorLog("物品添加失败，该格子已有物品 bag:{0} pos:{1}", slot->second->mBag, slot->second->mPos);
    return isFree;
}
bool BagInfo::AddItem(const MsgData_sItemAdd& item) { return AddItem(MakeItem(item)); }

void BagInfo::UpdateItem(const MsgData_sItemUpdate& item) {
    // For an empty slot this makes a null entry. It has to be filled before the searches run, as
    // they dereference each item.
    std::shared_ptr<ItemInfo>& held = mItemInfos[item.Pos];
    if (!held) {
        LogMgr::WarningLog("该格子原本并没有物品 bag:{0} pos:{1}", item.Bag, item.Pos);
        held = ItemInfo::GetItemInfoClass(item.Bag);
    }
    // Writes into the held object, so others who share it see the new values. Deleting comes last
    // because `held` refers into the map.
    held->Init(item);
    if (item.ID == 0 || item.Count == 0) DeleteItem(item.Pos);
}

void BagInfo::Describe(engine::TypeBuilder<BagInfo>& type) {
    using engine::Overload;
    type.Property<&BagInfo::mID>("ID")
        .Property<&BagInfo::mBagType>("BagType")
        .Property<&BagInfo::mSize>("Size")
        .Property<&BagInfo::mItemInfos>("ItemInfos")
        .Property<&BagInfo::OpenLastTime, &BagInfo::SetOpenLastTime>()
        .Method<&BagInfo::GetItemInfo>()
        .Method<&BagInfo::GetItemID>()
        .Method<&BagInfo::GetItemNumber>()
        .Method<&BagInfo::GetItemInfoById>()
        .Method<&BagInfo::GetItemListByID>()
        .Method<&BagInfo::GetItemByType>()
        .Method<&BagInfo::GetEmptyNumber>()
        .Method<&BagInfo::IsHaveEmptyGrid>()
        .Method<&BagInfo::IsCanPut>()
        .Method<&BagInfo::Init>()
        .Method<&BagInfo::Clear>()
        .Method<Overload<const std::shared_ptr<ItemInfo>&>(&BagInfo::AddItem)>()
        .Method<Overload<const MsgData_sItemAdd&>(&BagInfo::AddItem)>()
        .Method<&BagInfo::DeleteItem>()
        .Method<&BagInfo::UpdateItem>();
}

}  // namespace Orvex
