#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "client/features/items/ItemInfo.h"

namespace Orvex {

struct MsgData_sQueryItemResult;

/// One of the role's bags: slots, of which each holds an item or none. Scripts write into the bag itself, no copy.
class BagInfo {
public:
    BagInfo() = default;
    BagInfo(const BagInfo&) = delete;
    BagInfo& operator=(BagInfo&&) = default;

    int64_t mID = 0;
    int32_t mBagType = 0;
    int32_t mSize = 0;                                        // slots that are open
    std::map<int32_t, std::shared_ptr<ItemInfo>> mItemInfos;  // by slot

    /// Seconds until another slot opens by itself.
    int32_t OpenLastTime() const;
    void SetOpenLastTime(int32_t seconds);

    // Null, or 0, where there is none.

    std::shared_ptr<ItemInfo> GetItemInfo(int32_t pos) const;
    int32_t GetItemID(int32_t pos) const;
    int32_t GetItemNumber(int32_t id) const;
    std::shared_ptr<ItemInfo> GetItemInfoById(int32_t itemid) const;
    std::vector<std::shared_ptr<ItemInfo>> GetItemListByID(int32_t iItemID) const;
    /// By the columns `main` and `sub` of its row.
    std::shared_ptr<ItemInfo> GetItemByType(int32_t main_type, int32_t sub_type) const;

    int32_t GetEmptyNumber() const { return mSize - static_cast<int32_t>(mItemInfos.size()); }
    bool IsHaveEmptyGrid() const { return GetEmptyNumber() > 0; }
    /// Whether so many more fit in.
    bool IsCanPut(int32_t id, int32_t num) const;

    void Init(const MsgData_sQueryItemResult& all);
    void Clear() { *this = {}; }
    /// False, with a line in the log, when its slot is taken.
    bool AddItem(const std::shared_ptr<ItemInfo>& item);
    bool AddItem(const MsgData_sItemAdd& item);
    void DeleteItem(int32_t pos) { mItemInfos.erase(pos); }
    void UpdateItem(const MsgData_sItemUpdate& item);

    static void Describe(engine::TypeBuilder<BagInfo>& type);

private:
    int32_t mOpenLastTime = 0;
    double mRecordTime = 0;  // real time at which that was so
};

}  // namespace Orvex
