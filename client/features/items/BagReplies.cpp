/*
 * Applies the server's replies to the bags and tells the rest of the client through events. Two
 * views have to stay in step: each bag's map by slot, and mItems, which finds an item by its uid.
 * Handlers that replace or remove items therefore take the old ones out of mItems before the bag
 * changes, and enter new ones afterwards. Bag events follow once the bags have their final state.
 * Some replies touch no bag and are just passed on or logged.
 */
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/items/BagData.h"
#include "client/net/records/Bag.h"
#include "client/ui/panels/UITips.h"
#include "client/world/sound/SoundMgr.h"

/// What the server's replies do to the bags.
namespace Orvex {

// Like GetBagInfo, but an unknown bag leaves an error in the log; callers still have to check for
// null.
BagInfo* BagData::FindBag(int bag) {
    BagInfo* found = GetBagInfo(bag);
    if (!found) LogMgr::ErrorLog("未知背包编号 id:{0}", bag);
    return found;
}

void BagData::Forget(const ItemInfo& item) {
    auto known = mItems.find(item.mUID);
    // Compares the object as well as the uid: if the uid already leads to another object, that
    // newer entry has to stay.
    if (known != mItems.end() && known->second.get() == &item) mItems.erase(known);
}

void BagData::OnBagInfo(const MsgData_sQueryItemResult& all) {
    BagInfo* bag = FindBag(all.Bag);
    if (!bag) return;
    // Has to run before Init, which empties the map and with it the list of what to forget.
    for (auto& [pos, item] : bag->mItemInfos) Forget(*item);
    bag->Init(all);
    for (auto& [pos, item] : bag->mItemInfos) mItems[item->mUID] = item;
    TriggerEventBagInfo(all.Bag);
}

void BagData::OnItemAdd(const MsgData_sItemAdd& item) {
    BagInfo* bag = FindBag(item.Bag);
    if (!bag) return;
    // Only an item that the bag took is indexed. When the slot was taken, mItems keeps what it
    // had.
    if (bag->AddItem(item)) mItems[item.UID] = bag->GetItemInfo(item.Pos);
    TriggerEventItemAdd(item.Bag, item.Pos, item.ID, item.Count);
    if (item.Bag == ITEM_BAG_TYPE_EQUIP) ShowEquipChange(item.ID);
}

void BagData::OnItemDel(const MsgData_sItemDel& item) {
    BagInfo* bag = FindBag(item.Bag);
    // This shared pointer keeps the item alive past DeleteItem, so its uid and id can still go
    // into the event.
    auto held = bag ? bag->GetItemInfo(item.Pos) : nullptr;
    if (!held) return;
    Forget(*held);
    bag->DeleteItem(item.Pos);
    TriggerEventItemDel(Removed, item.Bag, item.Pos, held->mUID, held->mID);
}

void BagData::OnItemUpdate(const MsgData_sItemUpdate& item) {
    BagInfo* bag = FindBag(item.Bag);
    if (!bag) return;
    const auto held = bag->GetItemInfo(item.Pos);
    // A copy by value, since UpdateItem overwrites the held object in place. The event needs the
    // earlier count: 5 before and 8 now gives a change of 3.
    const ItemInfo old = held ? *held : ItemInfo();
    // Forget looks up by the item's present uid, which the update may replace, so it can't wait
    // until later.
    if (held) Forget(*held);
    bag->UpdateItem(item);
    // Null when the update emptied the slot (id or count 0); then nothing is indexed.
    if (auto now = bag->GetItemInfo(item.Pos)) mItems[item.UID] = now;
    TriggerEventItemUpdate(item.Bag, item.Pos, item.ID, item.Count - old.mCount, item.Pos, old.mID, old.mUID);
    if (item.Bag == ITEM_BAG_TYPE_EQUIP) ShowEquipChange(item.ID);
}

void BagData::OnSwapItem(const MsgData_sSwapItemResult& swap) {
    LogMgr::Log("交换物品回复 srcbag:{0} desbag:{1} srcpos:{2} dstpos:{3}", swap.SrcBag, swap.DstBag, swap.SrcPos,
                swap.DstPos);
    if (swap.Result == 0) {
        // Swap dereferences both bags, so they are checked here. A failed swap skips this and
        // still raises the event, with its result inside.
        if (!GetBagInfo(swap.SrcBag) || !GetBagInfo(swap.DstBag)) return;
        Swap(swap);
    }
    Raise(GE_CC_BAGCHANGEOVER, EventParameter::Get(std::make_shared<MsgData_sSwapItemResult>(swap)));
}

void BagData::Swap(const MsgData_sSwapItemResult& swap) {
    constexpr int putsOn = 900011;
    BagInfo &source = *GetBagInfo(swap.SrcBag), &target = *GetBagInfo(swap.DstBag);
    const auto moved = source.GetItemInfo(swap.SrcPos), back = target.GetItemInfo(swap.DstPos);
    if (moved == back) return;  // both slots are empty, or one
    // Both slots are emptied before either is filled, because AddItem refuses a taken slot.
    // `moved` and `back` keep the items alive meanwhile. The objects stay the same, so mItems
    // needs no change.
    source.DeleteItem(swap.SrcPos);
    target.DeleteItem(swap.DstPos);
    if (moved) {
        if (swap.DstBag == ITEM_BAG_TYPE_EQUIP || swap.DstBag == ITEM_BAG_TYPE_RIDE)
            CoreEntry::gAudioMgr()->PlayUISound(putsOn, nullptr);
        // AddItem files an item under its own mPos, so bag and slot have to be rewritten first.
        moved->mBag = swap.DstBag;
        moved->mPos = swap.DstPos;
        target.AddItem(moved);
        if (swap.DstBag == ITEM_BAG_TYPE_EQUIP) ShowEquipChange(moved->mID);
    }
    if (back) {
        back->mBag = swap.SrcBag;
        back->mPos = swap.SrcPos;
        source.AddItem(back);
    }
    if (moved && back) {
        // Both items already carry their new slots here, so the fifth argument is the slot to
        // which the other item went.
        TriggerEventItemUpdate(swap.SrcBag, swap.SrcPos, back->mID, back->mCount, moved->mPos, moved->mID, moved->mUID);
        TriggerEventItemUpdate(swap.DstBag, swap.DstPos, moved->mID, moved->mCount, back->mPos, back->mID, back->mUID);
    } else if (back) {
        TriggerEventItemAdd(swap.SrcBag, swap.SrcPos, back->mID, back->mCount);
        TriggerEventItemDel(MovedAway, swap.DstBag, swap.DstPos, back->mUID, back->mID);
    } else {
        // `moved` can't be null here: the early return covered two empty slots.
        TriggerEventItemDel(MovedAway, swap.SrcBag, swap.SrcPos, moved->mUID, moved->mID);
        TriggerEventItemAdd(swap.DstBag, swap.DstPos, moved->mID, moved->mCount);
    }
}

void BagData::OnUseItem(const MsgData_sUseItemResult& used) {
    const ConfigRow row = ConfigDataMgr::Instance().BagItem().GetItemConfig(used.ID);
    // The column is in thousandths of a second: 1500 gives 1.5 s.
    const double rest = row.Get<int>("cd") * 0.001;
    if (used.Result == 0 && rest > 0) {
        const double ready = engine::RealNow() + rest;
        m_UseTime[used.ID] = ready;
        // The group gets the same end time as the item itself; a group below 1 means none.
        if (const int group = row.Get<int>("groupcd"); group >= 1) m_CDGroupUseTime[group] = ready;
    }
    EventParameterPtr parameter = EventParameter::Get(used.Result);
    parameter->intParameter1 = used.ID;
    parameter->intParameter2 = used.Count;
    Raise(GE_BAG_USE_ITEM, parameter);
}

void BagData::OnSellItem(const MsgData_sSellItemResult& sold) {
    Raise(GE_BAG_SELLITEM_RESULT, EventParameter::Get(sold.Result));
    LogMgr::Log("出售物品回复 result:{0} uid:{1} id:{2} count:{3} flag:{4}", sold.Result, sold.UID, sold.ID, sold.Count,
                sold.Flag);
}

void BagData::OnFastSellItem(const MsgData_sSellItemListResult& sold) {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = std::make_shared<MsgData_sSellItemListResult>(sold);
    Raise(GE_BAG_FAST_SELL, parameter);
}

void BagData::OnOpenOptionalResult(const MsgData_sOpenOptionalResult& opened) {
    Raise(GE_SC_BAG_OPEN_OPTIONAL_RESULT, EventParameter::Get(std::make_shared<MsgData_sOpenOptionalResult>(opened)));
}

void BagData::OnExpandBagTips(const MsgData_sExpandBagTips& tip) {
    constexpr int money = 0;
    LogMgr::Log("背包扩充提示 bag:{0}", tip.Bag);
    // Asks for one slot more than are open now, so a bag of 40 asks for 41. The size itself
    // changes in OnExpandBag, when the server agrees.
    if (const BagInfo* bag = GetBagInfo(tip.Bag)) SendExpandBagRequest(tip.Bag, bag->mSize + 1, money);
}

void BagData::OnExpandBag(const MsgData_sExpandBagResult& expansion) {
    constexpr int grown = 1603;
    LogMgr::Log("背包扩充回复 bag:{0} size:{1} result:{2}", expansion.Bag, expansion.NewSize, expansion.Result);
    BagInfo* bag = GetBagInfo(expansion.Bag);
    if (expansion.Result != 0 || !bag) return;
    // The old size is kept for the event and the tip: growing from 40 to 45 reports 5. The
    // countdown to the next slot then starts again from the new size.
    const int32_t old = std::exchange(bag->mSize, expansion.NewSize);
    bag->SetOpenLastTime(ConfigDataMgr::Instance().BagItem().GetOpenNeedTime(expansion.Bag, expansion.NewSize));
    TriggerEventBagSize(expansion.Bag, old, expansion.NewSize);
    if (expansion.Bag == ITEM_BAG_TYPE_COMMON)
        UITips::ShowTips(LocalizeDocument::GetDoc(grown, std::to_string(expansion.NewSize - old)));
}

void BagData::OnPackBag(const MsgData_sPackItemResult& packed) {
    LogMgr::Log("背包整理回复 bag:{0} result:{1}", packed.BagType, packed.Result);
}
void BagData::OnDiscardItem(const MsgData_sDiscardItemResult& discarded) {
    LogMgr::Log("丢弃回复 bag:{0} pos:{1} result:{2}", discarded.Bag, discarded.Pos, discarded.Result);
}
void BagData::OnSplitItem(const MsgData_sSplitItemResult& split) {
    LogMgr::Log("拆分物品回复 result:{0}", split.Result);
}

}  // namespace Orvex
