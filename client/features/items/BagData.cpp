/*
 * Answers questions about the role's bags, sends the player's actions on them to the server and
 * raises the events that tell listeners of changes. Lookups go through a bounds-checked bag
 * number, or through the uid index for a single item. Requests change nothing here: they only send
 * a message. The event helpers pack their arguments into the general fields of an EventParameter,
 * so sender and listener must agree on which field holds what. Bags, uid index and cooldown times
 * belong together and are emptied together when the user data is cleaned up.
 */
#include "client/features/items/BagData.h"

#include "client/actors/MainPlayer.h"
#include "client/config/ConfigDataMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Bag.h"
#include "engine/core/Describe.h"

namespace Orvex {

// Only the clean-up event is bound here, so until this has run, that event leaves the old data in
// place.
void BagData::RegisterNetMsg() { Hear<&BagData::OnCleanupUserData>(GE_CLEANUP_USER_DATA, this); }

// All four stores go at once. A uid index or cooldown left behind would still answer for items
// whose bags are already cleared.
void BagData::OnCleanupUserData() {
    for (BagInfo& bag : mBags) bag.Clear();
    mItems.clear();
    m_UseTime.clear();
    m_CDGroupUseTime.clear();
}

// The one place where a bag number is checked; the lookups below rely on its null for numbers
// outside 0 to ITEM_BAG_TYPE_NUM - 1. The pointer leads into mBags itself, so changes made through
// it are seen by every later lookup.
BagInfo* BagData::GetBagInfo(int bag) { return bag < 0 || bag >= ITEM_BAG_TYPE_NUM ? nullptr : &mBags[bag]; }

std::shared_ptr<ItemInfo> BagData::GetItemInfo(int bag, int pos) {
    const BagInfo* found = GetBagInfo(bag);
    return found ? found->GetItemInfo(pos) : nullptr;
}
int BagData::GetItemNumber(int bag, int id) {
    const BagInfo* found = GetBagInfo(bag);
    return found ? found->GetItemNumber(id) : 0;
}
std::shared_ptr<ItemInfo> BagData::GetItemInfoById(int bag, int itemid) {
    const BagInfo* found = GetBagInfo(bag);
    return found ? found->GetItemInfoById(itemid) : nullptr;
}
std::vector<std::shared_ptr<ItemInfo>> BagData::GetItemListByID(int bag, int itemid) {
    const BagInfo* found = GetBagInfo(bag);
    return found ? found->GetItemListByID(itemid) : std::vector<std::shared_ptr<ItemInfo>>();
}
std::shared_ptr<ItemInfo> BagData::GetItemByType(int bag, int main_type, int sub_type) {
    const BagInfo* found = GetBagInfo(bag);
    return found ? found->GetItemByType(main_type, sub_type) : nullptr;
}
// An unknown bag counts as one that nothing fits into.
bool BagData::IsCanPut(int bag, int id, int num) {
    const BagInfo* found = GetBagInfo(bag);
    return found && found->IsCanPut(id, num);
}

// Searches the uid index and not the bags, so the caller needs no bag number, and an item missing
// from the index is not found even if a bag holds it.
std::shared_ptr<ItemInfo> BagData::GetItemInfoByUID(int64_t uid) const {
    auto found = mItems.find(uid);
    return found == mItems.end() ? nullptr : found->second;
}

// The later of the item's own time and its group's decides: 120 for the item and 150 for the group
// give 150. A time that was never recorded counts as 0.
double BagData::GetCDUseTime(int id) const {
    auto time = [](const std::map<int32_t, double>& times, int key) {
        auto found = times.find(key);
        return found == times.end() ? 0 : found->second;
    };
    const ConfigRow row = ConfigDataMgr::Instance().BagItem().GetItemConfig(id);
    const double own = time(m_UseTime, id);
    // The group is known only from the item's config row; without a row the item's own time stands
    // alone.
    return row ? std::max(own, time(m_CDGroupUseTime, row.Get<int>("groupcd"))) : own;
}

std::string BagData::GetEquipName(int pos) {
    auto item = GetItemInfo(ITEM_BAG_TYPE_EQUIP, pos);
    return item ? ConfigDataMgr::Instance().BagItem().GetItemName(item->mID) : "";
}

void BagData::ShowEquipChange(int id) {
    constexpr int lastSlotThatShows = 10;
    const ConfigRow row = ConfigDataMgr::Instance().BagItem().GetItemConfig(id);
    // Slot 10 still shows and slot 11 does not. An id without a config row ends here as well,
    // before its "pos" is used.
    if (!row || row.Get<int>("pos") > lastSlotThatShows) return;
    if (CPlayerObject* player = MainPlayer()) player->ShowEquipChange();
}

void BagData::SendQueryItemRequest(int bag) { Send<MsgData_cQueryItem>("", PlayerData::Instance().RoleID, bag); }
void BagData::SendDiscardItemRequest(int bag, int pos) { Send<MsgData_cDiscardItem>("", bag, pos); }
void BagData::SendSwapItemRequest(int srcbag, int srcpos, int dstbag, int dstpos) {
    // The message wants both bags first and then both positions, unlike the parameters: a swap
    // from bag 1, slot 5 to bag 2, slot 7 is sent as 1, 2, 5, 7.
    Send<MsgData_cSwapItem>("", srcbag, dstbag, srcpos, dstpos);
}
void BagData::SendUseItemRequest(int bag, int pos, int num, int xzid) {
    Send<MsgData_cUseItem>("", bag, pos, num, xzid);
}
void BagData::SendSellItemRequest(int bag, int pos) { Send<MsgData_cSellItem>("", bag, pos); }
void BagData::SendPackItemRequest(int bag) { Send<MsgData_cPackItem>("", bag); }
void BagData::SendExpandBagRequest(int bag, int size, int mt) {
    // The server is sent the number of slots to add, not the total: 50 asked for with mSize at 40
    // sends 10. This needs mSize to be up to date. Nothing is sent for an unknown bag.
    if (const BagInfo* found = GetBagInfo(bag)) Send<MsgData_cExpandBag>("", bag, size - found->mSize, mt);
}
void BagData::SendSplitItemRequest(int bag, int pos, int num) { Send<MsgData_cSplitItem>("", bag, pos, num); }
void BagData::SendFastSellRequest(int bag, const std::vector<int32_t>& positions) {
    // An empty selection sends no message at all.
    if (positions.empty()) return;
    MsgData_cSellItemList request;
    request.Bag = bag;
    // Count travels beside the list and has to match its length.
    request.Count = static_cast<int32_t>(positions.size());
    request.PosList = positions;
    Send(request);
}
void BagData::SendUseOptionalBox(int bag, int pos, int boxIdx) { Send<MsgData_cUseOptionalBox>("", bag, pos, boxIdx); }

void BagData::TriggerEventBagInfo(int bag) { Raise(GE_BAG_INFO, EventParameter::Get(bag)); }

// The item's id goes as decimal text, because both int fields are taken by position and count; a
// listener has to turn it back into a number.
void BagData::TriggerEventItemAdd(int bag, int pos, int ID, int count) {
    EventParameterPtr parameter = EventParameter::Get(bag);
    parameter->intParameter1 = pos;
    parameter->intParameter2 = count;
    parameter->stringParameter = std::to_string(ID);
    Raise(GE_BAG_ITEM_ADD, parameter);
}

// Here intParameter2 holds the kind of removal, one of Gone, where the add and update events carry
// a count. The uid is given twice, as objParameter and as longParameter.
void BagData::TriggerEventItemDel(int type, int bag, int pos, int64_t uid, int cfgId) {
    EventParameterPtr parameter = EventParameter::Get(bag);
    parameter->intParameter1 = pos;
    parameter->intParameter2 = type;
    parameter->objParameter = uid;
    parameter->longParameter = uid;
    parameter->longParameter2 = cfgId;
    Raise(GE_BAG_ITEM_DEL, parameter);
}

// The new state lies in the int fields and the text, the old one in the long fields: uid, position
// and config id in that order.
void BagData::TriggerEventItemUpdate(int bag, int pos, int ID, int count, int oldpos, int oldCfgId, int64_t oldUid) {
    EventParameterPtr parameter = EventParameter::Get(bag);
    parameter->intParameter1 = pos;
    parameter->intParameter2 = count;
    parameter->stringParameter = std::to_string(ID);
    parameter->longParameter = oldUid;
    parameter->longParameter1 = oldpos;
    parameter->longParameter2 = oldCfgId;
    Raise(GE_BAG_ITEM_UPDATE, parameter);
}

// The old size comes first, then the new one, so that a listener can tell growth by comparing the
// two.
void BagData::TriggerEventBagSize(int bag, int osize, int nsize) {
    EventParameterPtr parameter = EventParameter::Get(bag);
    parameter->intParameter1 = osize;
    parameter->intParameter2 = nsize;
    Raise(GE_BAG_SIZE, parameter);
}

// SendFastSellRequest is entered twice, the second time as "SendFastSellRequestForLua", so both
// names lead to the same function. The handlers for the server's replies are not listed.
void BagData::Describe(engine::TypeBuilder<BagData>& type) {
    type.Property<&BagData::Instance>()
        .Method<&BagData::RegisterNetMsg>()
        .Method<&BagData::GetBagInfo>()
        .Method<&BagData::GetItemInfo>()
        .Method<&BagData::GetItemNumber>()
        .Method<&BagData::GetItemInfoById>()
        .Method<&BagData::GetItemListByID>()
        .Method<&BagData::GetItemByType>()
        .Method<&BagData::GetItemInfoByUID>()
        .Method<&BagData::GetItems>()
        .Method<&BagData::GetCDUseTime>()
        .Method<&BagData::GetEquipName>()
        .Method<&BagData::IsCanPut>()
        .Method<&BagData::ShowEquipChange>()
        .Method<&BagData::SendQueryItemRequest>()
        .Method<&BagData::SendDiscardItemRequest>()
        .Method<&BagData::SendSwapItemRequest>()
        .Method<&BagData::SendUseItemRequest>()
        .Method<&BagData::SendSellItemRequest>()
        .Method<&BagData::SendPackItemRequest>()
        .Method<&BagData::SendExpandBagRequest>()
        .Method<&BagData::SendSplitItemRequest>()
        .Method<&BagData::SendFastSellRequest>()
        .Method<&BagData::SendFastSellRequest>("SendFastSellRequestForLua")
        .Method<&BagData::SendUseOptionalBox>()
        .Method<&BagData::TriggerEventBagInfo>()
        .Method<&BagData::TriggerEventItemAdd>()
        .Method<&BagData::TriggerEventItemDel>()
        .Method<&BagData::TriggerEventItemUpdate>()
        .Method<&BagData::TriggerEventBagSize>();
}

}  // namespace Orvex
