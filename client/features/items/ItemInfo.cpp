/*
 * Fills an item stack from messages, from a row id or from packed bytes, and works out how long it
 * still lasts. A time limit is kept as a length plus the moment it was set, so the time left is
 * computed on request and no timer runs.
 */
#include "client/features/items/ItemInfo.h"

#include <algorithm>

#include "client/config/BagType.h"
#include "client/core/tools/UiUtil.h"
#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/records/Bag.h"
#include "client/net/records/OtherPlayer.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

template <class Record>
void TakeOver(ItemInfo& item, const Record& record) {
    item.mUID = record.UID;
    item.mID = record.ID;
    item.mCount = record.Count;
    item.mBag = record.Bag;
    item.mPos = record.Pos;
    item.mUseCount = record.UseCount;
    item.mTodayUse = record.TodayUse;
    item.mCanUseVal = record.CanUseVal;
    item.mFlag = record.Flag;
    // Goes through the setter so that the countdown starts when the record is taken over.
    item.SetTimeLimit(record.TimeLimt);
}

}  // namespace

// Use counts, flag and time limit are not reset here, so a reused object carries them along.
void ItemInfo::Init(int32_t id, int32_t bag, int32_t pos) {
    mUID = 0;
    mID = id;
    mCount = 1;
    mBag = bag;
    mPos = pos;
}
void ItemInfo::Init(const MsgData_sItemInfo& item) { TakeOver(*this, item); }
void ItemInfo::Init(const MsgData_sItemAdd& item) { TakeOver(*this, item); }
void ItemInfo::Init(const MsgData_sItemUpdate& item) { TakeOver(*this, item); }
void ItemInfo::Init(const MsgData_sOtherHumanItemEquipVO& equip, int32_t pos) {
    Init(equip.TID, ITEM_BAG_TYPE_EQUIP, pos);
}

void ItemInfo::SetTimeLimit(int32_t seconds) {
    mTimeLimt = seconds;
    relativeTime = UiUtil::GetNowTimeStamp();
}

// A result of 0 means either run out or without limit; TimeLimt() tells them apart, as it stays
// above 0 for an item that ran out.
int32_t ItemInfo::GetTimeLimit() {
    if (mTimeLimt <= 0) return mTimeLimt = 0;
    // A limit of 3600 set at 1000 leaves 3000 at 1600; at 5000 the difference is -400, which
    // becomes 0.
    return static_cast<int32_t>(std::max<int64_t>(0, mTimeLimt - (UiUtil::GetNowTimeStamp() - relativeTime)));
}

// The bag makes no difference: each call gives a new, empty item.
std::shared_ptr<ItemInfo> ItemInfo::GetItemInfoClass(int) { return std::make_shared<ItemInfo>(); }

// Uppack must read these in the same order and widths, as nothing in the bytes marks the fields.
void ItemInfo::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt64(mUID);
    for (int32_t value : {mID, mCount, mBag, mPos, mUseCount, mTodayUse}) buffer.WriteInt32(value);
    buffer.WriteInt64(mCanUseVal);
    buffer.WriteInt64(mFlag);
}

void ItemInfo::Uppack(NetReadBuffer& buffer) {
    mUID = buffer.ReadInt64();
    for (int32_t* value : {&mID, &mCount, &mBag, &mPos, &mUseCount, &mTodayUse}) *value = buffer.ReadInt32();
    mCanUseVal = buffer.ReadInt64();
    mFlag = buffer.ReadInt64();
}

// Scripts see the fields without their m. Writing TimeLimt goes through SetTimeLimit, so
// relativeTime moves with it.
void ItemInfo::Describe(engine::TypeBuilder<ItemInfo>& type) {
    using engine::Overload;
    type.Property<&ItemInfo::mUID>("UID")
        .Property<&ItemInfo::mID>("ID")
        .Property<&ItemInfo::mCount>("Count")
        .Property<&ItemInfo::mBag>("Bag")
        .Property<&ItemInfo::mPos>("Pos")
        .Property<&ItemInfo::mUseCount>("UseCount")
        .Property<&ItemInfo::mTodayUse>("TodayUse")
        .Property<&ItemInfo::mCanUseVal>("CanUseVal")
        .Property<&ItemInfo::mFlag>("Flag")
        .Property<&ItemInfo::TimeLimt, &ItemInfo::SetTimeLimit>()
        .Property<&ItemInfo::relativeTime>()
        .Property<&ItemInfo::IsLock>()
        .Property<&ItemInfo::IsTradeLock>()
        .Property<&ItemInfo::CD>()
        .Method<&ItemInfo::GetItemInfoClass>()
        .Method<&ItemInfo::Copy>()
        .Method<Overload<int32_t, int32_t, int32_t>(&ItemInfo::Init)>()
        .Method<Overload<const MsgData_sItemInfo&>(&ItemInfo::Init)>()
        .Method<Overload<const MsgData_sItemAdd&>(&ItemInfo::Init)>()
        .Method<Overload<const MsgData_sItemUpdate&>(&ItemInfo::Init)>()
        .Method<Overload<const MsgData_sOtherHumanItemEquipVO&, int32_t>(&ItemInfo::Init)>()
        .Method<&ItemInfo::SetTimeLimit>()
        .Method<&ItemInfo::GetTimeLimit>()
        .Method<&ItemInfo::Pack>()
        .Method<&ItemInfo::Uppack>();
}

}  // namespace Orvex
