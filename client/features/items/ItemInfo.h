#pragma once

#include <cstdint>
#include <memory>

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

class NetReadBuffer;
class NetWriteBuffer;
struct MsgData_sItemAdd;
struct MsgData_sItemInfo;
struct MsgData_sItemUpdate;
struct MsgData_sOtherHumanItemEquipVO;

/// One stack of an item.
class ItemInfo {
public:
    int64_t mUID = 0;
    int32_t mID = 0;  // its row
    int32_t mCount = 0;
    int32_t mBag = 0, mPos = 0;  // where it lies
    int32_t mUseCount = 0, mTodayUse = 0;
    int64_t mCanUseVal = 0;
    int64_t mFlag = 0;
    int64_t relativeTime = 0;  // Unix seconds at which its time limit was set

    bool IsLock() const { return mFlag & 1; }
    bool IsTradeLock() const { return mFlag & 2; }
    /// Always 0: the bag's data know when it can be used again.
    int CD() const { return 0; }

    /// Seconds that it lasted when that was set; 0: for good.
    int32_t TimeLimt() const { return mTimeLimt; }
    void SetTimeLimit(int32_t seconds);
    /// Seconds that it still lasts.
    int32_t GetTimeLimit();

    static std::shared_ptr<ItemInfo> GetItemInfoClass(int bag);
    std::shared_ptr<ItemInfo> Copy() const { return std::make_shared<ItemInfo>(*this); }

    /// A single one.
    void Init(int32_t id, int32_t bag, int32_t pos);
    void Init(const MsgData_sItemInfo& item);
    void Init(const MsgData_sItemAdd& item);
    void Init(const MsgData_sItemUpdate& item);
    /// What another player wears in that slot.
    void Init(const MsgData_sOtherHumanItemEquipVO& equip, int32_t pos);

    // As messages have it, without the time limit.

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);

    static void Describe(engine::TypeBuilder<ItemInfo>& type);

private:
    int32_t mTimeLimt = 0;
};

}  // namespace Orvex
