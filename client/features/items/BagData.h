#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/config/BagType.h"
#include "client/features/items/BagInfo.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sDiscardItemResult;
struct MsgData_sExpandBagResult;
struct MsgData_sExpandBagTips;
struct MsgData_sItemDel;
struct MsgData_sOpenOptionalResult;
struct MsgData_sPackItemResult;
struct MsgData_sSellItemListResult;
struct MsgData_sSellItemResult;
struct MsgData_sSplitItemResult;
struct MsgData_sSwapItemResult;
struct MsgData_sUseItemResult;

/// The role's bags: requests to the server, and the events that tell of changes. What lies in them the scripts keep
/// (BagDataLua), which also write the bags' sizes here.
class BagData final : public engine::WorldModule {
public:
    static BagData& Instance() { return engine::World::Current().Module<BagData>(); }

    explicit BagData(engine::World&) {}
    BagData(const BagData&) = delete;

    void RegisterNetMsg();

    // Null, 0 or empty where there is none. `bag` is a BagType.

    BagInfo* GetBagInfo(int bag);
    std::shared_ptr<ItemInfo> GetItemInfo(int bag, int pos);
    int GetItemNumber(int bag, int id);
    std::shared_ptr<ItemInfo> GetItemInfoById(int bag, int itemid);
    std::vector<std::shared_ptr<ItemInfo>> GetItemListByID(int bag, int itemid);
    std::shared_ptr<ItemInfo> GetItemByType(int bag, int main_type, int sub_type);
    std::shared_ptr<ItemInfo> GetItemInfoByUID(int64_t uid) const;
    const std::map<int64_t, std::shared_ptr<ItemInfo>>& GetItems() const { return mItems; }
    /// Real time from which on the item can be used.
    double GetCDUseTime(int id) const;
    std::string GetEquipName(int pos);
    bool IsCanPut(int bag, int id, int num);

    /// The local player shines when it puts that on.
    static void ShowEquipChange(int id);

    // Requests.

    static void SendQueryItemRequest(int bag);
    static void SendDiscardItemRequest(int bag, int pos);
    static void SendSwapItemRequest(int srcbag, int srcpos, int dstbag, int dstpos);
    /// `xzid`: what was chosen, of an item that lets one choose.
    static void SendUseItemRequest(int bag, int pos, int num, int xzid);
    static void SendSellItemRequest(int bag, int pos);
    static void SendPackItemRequest(int bag);
    /// `size` slots in all; `mt` is the kind of money.
    void SendExpandBagRequest(int bag, int size, int mt);
    static void SendSplitItemRequest(int bag, int pos, int num);
    static void SendFastSellRequest(int bag, const std::vector<int32_t>& positions);
    static void SendUseOptionalBox(int bag, int pos, int boxIdx);

    // Events; GameEvents.def says what each carries.

    enum Gone : int { Removed = 1, MovedAway = 2 };
    static void TriggerEventBagInfo(int bag);
    static void TriggerEventItemAdd(int bag, int pos, int ID, int count);
    static void TriggerEventItemDel(int type, int bag, int pos, int64_t uid, int cfgId);
    static void TriggerEventItemUpdate(int bag, int pos, int ID, int count, int oldpos, int oldCfgId, int64_t oldUid);
    static void TriggerEventBagSize(int bag, int osize, int nsize);

    // What the server's replies do to bags that are kept here. No message is bound to them: each has one handler alone,
    // and that is the scripts'.

    void OnBagInfo(const MsgData_sQueryItemResult& all);
    void OnItemAdd(const MsgData_sItemAdd& item);
    void OnItemDel(const MsgData_sItemDel& item);
    void OnItemUpdate(const MsgData_sItemUpdate& item);
    void OnSwapItem(const MsgData_sSwapItemResult& swap);
    void OnUseItem(const MsgData_sUseItemResult& used);
    void OnSellItem(const MsgData_sSellItemResult& sold);
    void OnFastSellItem(const MsgData_sSellItemListResult& sold);
    void OnOpenOptionalResult(const MsgData_sOpenOptionalResult& opened);
    void OnExpandBagTips(const MsgData_sExpandBagTips& tip);
    void OnExpandBag(const MsgData_sExpandBagResult& expansion);
    void OnPackBag(const MsgData_sPackItemResult& packed);
    void OnDiscardItem(const MsgData_sDiscardItemResult& discarded);
    void OnSplitItem(const MsgData_sSplitItemResult& split);

    static void Describe(engine::TypeBuilder<BagData>& type);

private:
    void OnCleanupUserData();
    /// With a line in the log for an unknown bag.
    BagInfo* FindBag(int bag);
    void Swap(const MsgData_sSwapItemResult& swap);
    /// An item that has a new record elsewhere by now stays known there.
    void Forget(const ItemInfo& item);

    std::array<BagInfo, ITEM_BAG_TYPE_NUM> mBags;
    std::map<int64_t, std::shared_ptr<ItemInfo>> mItems;  // by uid
    // When each can be used again, in real time: an item, and a group of them.
    std::map<int32_t, double> m_UseTime, m_CDGroupUseTime;
};

}  // namespace Orvex
