/*
 * Keeps a Bags record for each role and answers the client's requests about it. Most handlers look
 * a stack up with Find, which yields a copy, decide whether the request holds, and store the
 * change through Put, which also tells the client. An empty slot has no entry in the maps, and
 * FreeSlot and Discard rely on that. Swap, Pack and the first filling write the maps directly, so
 * they have to leave no stack with a count of 0 behind and tell the client in their own way.
 */
#include <algorithm>
#include <chrono>
#include <set>
#include <utility>

#include "client/actors/entity/AttrTypes.h"
#include "client/net/records/Bag.h"
#include "client/net/records/Scene.h"
#include "demo/Bags.h"
#include "demo/Features.h"

/// What the roles carry and wear, and the shop that sells potions.
namespace demo {

using namespace Orvex;

namespace {

using Clock = Bags::Clock;

constexpr int32_t fine = 0, refused = 1;
constexpr int32_t smallPotion = 1001, quiltedArmour = 5112;  // that a new role has
constexpr int32_t equipmentSlots = 10;
constexpr int32_t equipment = 5;  // the column `main` of what can be worn

/// The record of what lies in the slot, as all of the bag's messages have it.
template <class Record>
Record Told(int32_t bag, int32_t pos, const Stack& stack) {
    Record record;
    record.UID = stack.uid;
    record.ID = stack.item;
    record.Count = stack.count;
    record.Bag = bag;
    record.Pos = pos;
    return record;
}

}  // namespace

int32_t ItemColumn(const GameLink& link, int32_t item, const char* name) {
    const Tables& rows = link.Rows();
    // The t_equip number is read first and handed on as the last argument of the t_item lookup, so
    // a caller needn't know which table has the item.
    return static_cast<int32_t>(rows.Number("t_item", item, name, rows.Number("t_equip", item, name)));
}

int32_t Bags::SizeOf(int32_t bag) const {
    // Any other bag has size 0, which makes Fits refuse all of its slots.
    return bag == ITEM_BAG_TYPE_COMMON ? size : bag == ITEM_BAG_TYPE_EQUIP ? equipmentSlots : 0;
}
Stack Bags::Find(int32_t bag, int32_t pos) {
    // Indexing adds an empty map for a bag number not seen before, so Find can't be const. The
    // result is a copy: changing it leaves the bag as it was until it is put back.
    auto found = slots[bag].find(pos);
    return found == slots[bag].end() ? Stack() : found->second;
}
int32_t Bags::SlotOf(int64_t uid) {
    for (const auto& [pos, stack] : Common())
        if (stack.uid == uid) return pos;
    return -1;
}
int32_t Bags::FreeSlot() {
    // Goes up from 0, so the lowest free slot wins: with 0, 1 and 3 taken it is 2.
    for (int32_t pos = 0; pos < size; ++pos)
        if (!Common().contains(pos)) return pos;
    return -1;
}

void Put(GameLink& link, Bags& own, int32_t pos, const Stack& stack) {
    constexpr int32_t bag = ITEM_BAG_TYPE_COMMON;
    if (stack.count == 0) {
        // The uid is the key of the piece's improvements and has to be read before the slot is
        // erased.
        own.improved.erase(own.Find(bag, pos).uid);
        own.Common().erase(pos);
        MsgData_sItemDel gone;
        gone.Pos = pos;
        return link.Send(NetMsgDef::S_ITEM_DEL, gone);
    }
    // `second` is true when the slot was empty before; that alone decides between an add and an
    // update.
    if (own.Common().insert_or_assign(pos, stack).second)
        link.Send(NetMsgDef::S_ITEM_ADD, Told<MsgData_sItemAdd>(bag, pos, stack));
    else
        link.Send(NetMsgDef::S_ITEM_UPDATE, Told<MsgData_sItemUpdate>(bag, pos, stack));
}

namespace {

void Show(GameLink& link, Bags& own, int32_t bag) {
    MsgData_sQueryItemResult all;
    all.ID = link.role;
    all.Bag = bag;
    all.Size = own.SizeOf(bag);
    for (auto& [pos, stack] : own.slots[bag]) all.ItemInfoList.push_back(Told<MsgData_sItemInfo>(bag, pos, stack));
    all.ItemCount = static_cast<uint32_t>(all.ItemInfoList.size());
    link.Send(NetMsgDef::S_QUERY_ITEM_RESULT, all);
}

Stack Make(const GameLink& link, Bags& own, int32_t item, int32_t count) {
    // Role 7's third stack gets the uid 700003. `made` goes up with each stack, so that the role's
    // next one gets another uid.
    const Stack stack{link.role * 100000 + ++own.made, item, count};
    if (ItemColumn(link, item, "main") != equipment) return stack;
    // The better its quality, the more attributes it has besides its own.
    constexpr BaseAttrType extras[] = {BaseAttrType::Crit, BaseAttrType::Dodge, BaseAttrType::Attack,
                                       BaseAttrType::Defence};
    MsgData_sEquipAdd& piece = own.improved[stack.uid];
    piece.uid = stack.uid;
    // The quality is the number of extras, up to the four listed: 2 gives Crit and Dodge. cmp_less
    // compares by value, so a negative quality gives none instead of turning into a huge unsigned
    // number.
    for (size_t i = 0; i < std::size(extras) && std::cmp_less(i, ItemColumn(link, item, "quality")); ++i) {
        piece.NewSuperitems[i].id = static_cast<int32_t>(extras[i]);
        piece.NewSuperitems[i].wash = 3;
    }
    return stack;
}

/// False when there is no room.
bool Give(GameLink& link, Bags& own, int32_t item, int32_t count) {
    constexpr int32_t gold = 1;
    // Gold goes to the role through Earn and takes no slot, so there is room for it even with a
    // full bag.
    if (item == gold) return link.Earn(0, count), true;
    const int32_t most = ItemColumn(link, item, "repeats");
    // The whole count has to fit on one stack, as it isn't spread over several: where 99 go into a
    // slot, 10 more fit on a stack of 89 but not on one of 90.
    for (auto& [pos, stack] : own.Common())
        if (stack.item == item && stack.count + count <= most) {
            stack.count += count;
            return Put(link, own, pos, Stack(stack)), true;
        }
    const int32_t pos = own.FreeSlot();
    if (pos < 0) return false;
    const Stack stack = Make(link, own, item, count);
    // Make adds an entry to `improved` for equipment alone, so finding one tells that this is a
    // piece. Its record goes out before the message about the slot.
    if (auto piece = own.improved.find(stack.uid); piece != own.improved.end()) link.Send(piece->second);
    Put(link, own, pos, stack);
    return true;
}

/// False when there isn't so much.
bool Take(GameLink& link, Bags& own, int32_t item, int32_t count) {
    // Everything is counted first, so that a role with too few loses nothing.
    int32_t has = 0;
    for (const auto& [pos, stack] : own.Common()) has += stack.item == item ? stack.count : 0;
    if (has < count) return false;
    // Walks over a copy, because Put erases emptied slots from the real map. Taking 5 from stacks
    // of 3 and 4 empties the first and leaves 2 in the second.
    for (auto [pos, stack] : std::map(own.Common())) {
        if (stack.item != item || count == 0) continue;
        const int32_t taken = std::min(count, stack.count);
        stack.count -= taken;
        count -= taken;
        Put(link, own, pos, stack);
    }
    return true;
}

void ShowLooks(GameLink& link, Bags& own) {
    constexpr int32_t clothes = 3, weapon = 4;  // what has changed
    constexpr int32_t weaponSlot = 0, clothesSlot = 2;
    // For a bare slot Find gives an empty Stack, so the client is told item 0.
    link.Show(clothes, own.Find(ITEM_BAG_TYPE_EQUIP, clothesSlot).item);
    link.Show(weapon, own.Find(ITEM_BAG_TYPE_EQUIP, weaponSlot).item);
}

void Greet(GameLink& link, Bags& own) {
    // Make raises `made`, so a role is filled up only before its first stack; who has sold
    // everything gets nothing new. The maps are written without Put, since Show sends both bags
    // whole further down.
    if (own.made == 0) {
        own.Common()[0] = Make(link, own, smallPotion, 3);
        own.Common()[1] = Make(link, own, quiltedArmour, 1);
        for (const char* column : {"dress", "arm"}) {
            const auto item = static_cast<int32_t>(link.Rows().Number("t_playerinfo", link.job, column));
            // The item's own column `pos` is the slot in which it is worn, the same one that Fits
            // compares.
            own.Worn()[ItemColumn(link, item, "pos")] = Make(link, own, item, 1);
        }
    }
    TellEquipment(link, own);  // panels look at it once they hear of the bags
    Show(link, own, ITEM_BAG_TYPE_COMMON);
    Show(link, own, ITEM_BAG_TYPE_EQUIP);
    ShowLooks(link, own);
}

void Query(GameLink& link, const MsgData_cQueryItem& request, Bags& own) { Show(link, own, request.BagType); }

void Use(GameLink& link, const MsgData_cUseItem& request, Bags& own) {
    Stack stack = own.Find(ITEM_BAG_TYPE_COMMON, request.Pos);
    const int life = ItemColumn(link, stack.item, "hp"), group = ItemColumn(link, stack.item, "groupcd");
    MsgData_sUseItemResult reply;
    reply.Pos = request.Pos;
    reply.Count = 1;
    reply.ID = stack.item;
    // Refused when the item heals nothing, the role has no life left, or its group isn't ready.
    // All potions of a group share one time in `ready`, so drinking one holds back the others.
    reply.Result = life > 0 && link.life > 0 && Clock::now() >= own.ready[group] ? fine : refused;
    if (reply.Result == fine) {
        own.ready[group] = Clock::now() + std::chrono::milliseconds(ItemColumn(link, stack.item, "cd"));
        link.Heal(life);
        // This lowers a copy. Put makes it count, and clears the slot after the last potion.
        --stack.count;
        Put(link, own, request.Pos, stack);
    }
    link.Send(NetMsgDef::S_USE_ITEM_RESULT, reply);
}

/// Whether the role can have that in the slot.
bool Fits(const GameLink& link, const Bags& own, const Stack& stack, int32_t bag, int32_t pos) {
    if (pos < 0 || pos >= own.SizeOf(bag)) return false;
    // An empty stack fits any slot that exists, which lets a piece be taken off into a free one.
    // The common bag takes every item.
    if (stack.count == 0 || bag != ITEM_BAG_TYPE_EQUIP) return true;
    // An item with job 0 suits every role.
    const int32_t job = ItemColumn(link, stack.item, "job");
    return ItemColumn(link, stack.item, "main") == equipment && ItemColumn(link, stack.item, "pos") == pos &&
           (job == 0 || job == link.job) && ItemColumn(link, stack.item, "level") <= link.Gained().level;
}

// Moving and exchanging are the same here, as a free slot counts as a stack of 0. Both directions
// are checked, because what lay in the target goes back to the source and has to fit there too.
void Swap(GameLink& link, const MsgData_cSwapItem& request, Bags& own) {
    const Stack moved = own.Find(request.SrcBag, request.SrcPos), back = own.Find(request.DstBag, request.DstPos);
    MsgData_sSwapItemResult reply;
    reply.SrcBag = request.SrcBag;
    reply.DstBag = request.DstBag;
    reply.SrcPos = request.SrcPos;
    reply.DstPos = request.DstPos;
    reply.Result =
        Fits(link, own, moved, request.DstBag, request.DstPos) && Fits(link, own, back, request.SrcBag, request.SrcPos)
            ? fine
            : refused;
    link.Send(NetMsgDef::S_SWAP_ITEM_RESULT, reply);
    if (reply.Result != fine) return;
    // No S_ITEM messages are sent for the two slots: the client learns of the move from the result
    // above.
    own.slots[request.SrcBag][request.SrcPos] = back;
    own.slots[request.DstBag][request.DstPos] = moved;
    // A move into a free slot has just stored a stack of 0 at the source. Left there, it would
    // make FreeSlot take the slot for occupied.
    for (auto& [bag, slots] : own.slots) std::erase_if(slots, [](auto& slot) { return slot.second.count == 0; });
    // Within one bag the role wears the same as before, so looks and strength stay.
    if (request.SrcBag == request.DstBag) return;
    ShowLooks(link, own);
    TellStrength(link, own);
}

MsgData_sSellItemResult SellOne(GameLink& link, Bags& own, int32_t pos) {
    // A copy, because the count is still needed for the price after Put has emptied the slot: 5
    // pieces at 20 earn 100. Without a price above 0 nothing is changed.
    const Stack stack = own.Find(ITEM_BAG_TYPE_COMMON, pos);
    const int32_t price = ItemColumn(link, stack.item, "sell");
    MsgData_sSellItemResult reply;
    reply.Result = price > 0 ? fine : refused;
    reply.UID = stack.uid;
    reply.ID = stack.item;
    reply.Count = stack.count;
    if (price <= 0) return reply;
    Put(link, own, pos, {});
    link.Earn(0, price * stack.count);
    return reply;
}

void Sell(GameLink& link, const MsgData_cSellItem& request, Bags& own) {
    link.Send(NetMsgDef::S_SELL_ITEM_RESULT, SellOne(link, own, request.Pos));
}

void SellAll(GameLink& link, const MsgData_cSellItemList& request, Bags& own) {
    MsgData_sSellItemListResult reply;
    // Every position gets its result, the refused ones too, in the order of the request.
    for (int32_t pos : request.PosList) reply.ResultList.push_back(SellOne(link, own, pos));
    reply.Count = static_cast<int32_t>(reply.ResultList.size());
    link.Send(NetMsgDef::S_FAST_SELL_ITEM_RESULT, reply);
}

void Discard(GameLink& link, const MsgData_cDiscardItem& request, Bags& own) {
    MsgData_sDiscardItemResult reply;
    reply.Pos = request.Pos;
    reply.Result = own.Common().contains(request.Pos) ? fine : refused;
    if (reply.Result == fine) Put(link, own, request.Pos, {});
    link.Send(NetMsgDef::S_DISCARD_ITEM_RESULT, reply);
}

/// By their numbers, and each kind in as few slots as it needs.
void Pack(GameLink& link, const MsgData_cPackItem&, Bags& own) {
    std::vector<Stack> stacks;
    for (auto& [pos, stack] : own.Common()) stacks.push_back(stack);
    // Stable, so that stacks of one kind keep the order of their slots.
    std::ranges::stable_sort(stacks, {}, &Stack::item);
    own.Common().clear();
    int32_t next = 0;
    for (Stack stack : stacks) {
        // Fills up the slot written last before a new one is begun: where 99 go into a slot, two
        // stacks of 60 become 99 and 21. For the first stack `next - 1` is -1, where nothing is
        // found.
        auto last = own.Common().find(next - 1);
        if (last != own.Common().end() && last->second.item == stack.item) {
            const int32_t moved = std::min(stack.count, ItemColumn(link, stack.item, "repeats") - last->second.count);
            if (moved > 0) last->second.count += moved, stack.count -= moved;
        }
        // A stack that was merged completely gets no slot, and its uid disappears with it.
        if (stack.count > 0) own.Common()[next++] = stack;
    }
    Show(link, own, ITEM_BAG_TYPE_COMMON);
    link.Send(NetMsgDef::S_PACK_ITEM_RESULT, MsgData_sPackItemResult());
}

void Split(GameLink& link, const MsgData_cSplitItem& request, Bags& own) {
    Stack stack = own.Find(ITEM_BAG_TYPE_COMMON, request.Pos);
    const int32_t pos = own.FreeSlot();
    MsgData_sSplitItemResult reply;
    // The count has to stay below the stack's, so that the old slot keeps at least one. Splitting
    // 4 off 10 leaves 6 there and makes a stack of 4 with its own uid in the free slot.
    reply.Result = pos >= 0 && request.Count > 0 && request.Count < stack.count ? fine : refused;
    if (reply.Result == fine) {
        stack.count -= request.Count;
        Put(link, own, request.Pos, stack);
        Put(link, own, pos, Make(link, own, stack.item, request.Count));
    }
    link.Send(NetMsgDef::S_SPLIT_ITEM_RESULT, reply);
}

/// `NewSize` is how many more.
void Expand(GameLink& link, const MsgData_cExpandBag& request, Bags& own) {
    constexpr int32_t first = 40, most = 80;
    MsgData_sExpandBagResult reply;
    reply.Bag = request.Bag;
    double price = 0;
    // Row 1 is the first slot beyond 40, so a bag of 45 that grows by 2 costs the rows 6 and 7.
    for (int32_t slot = own.size; slot < std::min(own.size + request.NewSize, most); ++slot)
        price += link.Rows().Number("t_packetcost", slot - first + 1, "cost");
    // Pay stands last, so it is called only when all other conditions hold.
    const bool isFine = request.Bag == ITEM_BAG_TYPE_COMMON && request.NewSize > 0 &&
                        request.NewSize <= most - own.size && link.Pay(price);
    reply.Result = isFine ? fine : refused;
    if (isFine) own.size += request.NewSize;
    // The reply has the whole size, while the request has the growth.
    reply.NewSize = own.size;
    link.Send(NetMsgDef::S_EXPAND_BAG_RESULT, reply);
}

/// As many as the gold pays, up to what is asked for.
void Buy(GameLink& link, Bags& own, const Request& request) {
    constexpr int32_t most = 99;
    NetReadBuffer body;
    body.Init(request.body, 0, static_cast<int32_t>(request.body.size()));
    // Each read moves on through the body, so the shop's row has to be read before the number
    // wanted.
    const int32_t shop = body.ReadInt32(), wanted = body.ReadInt32();
    const auto item = static_cast<int32_t>(link.Rows().Number("t_shop", shop, "item"));
    const double price = link.Rows().Number("t_shop", shop, "price");
    if (item == 0 || price <= 0 || wanted > most) return;
    // With 250 gold, a price of 60 and 10 wanted, 250 / 60 is cut to 4. A negative wish gives a
    // negative count, which the next condition turns away.
    const auto count = static_cast<int32_t>(std::min<double>(wanted, link.Gained().gold / price));
    // Paid after Give has succeeded, so a full bag costs nothing.
    if (count > 0 && Give(link, own, item, count)) link.Earn(0, -price * count);
}

}  // namespace

void AddBag(GameServer& server) {
    constexpr int16_t buying = 3039;  // the scripts' own message
    // Each handler holds a copy of this pointer to the same roles, so one sees what another has
    // stored. The link's role picks the entry.
    auto all = MakeRoles<Bags>();
    AddEquipment(server, all);
    server.OnLink([all](GameLink& link) { Greet(link, (*all)[link.role]); });
    // Through these two, code that has only the server can give and take items by the bag's own
    // rules.
    server.Give = [all](GameLink& link, int32_t item, int32_t count) {
        return Give(link, (*all)[link.role], item, count);
    };
    server.Take = [all](GameLink& link, int32_t item, int32_t count) {
        return Take(link, (*all)[link.role], item, count);
    };
    Answer(server, all, Query);
    Answer(server, all, Use);
    Answer(server, all, Swap);
    Answer(server, all, Sell);
    Answer(server, all, SellAll);
    Answer(server, all, Discard);
    Answer(server, all, Pack);
    Answer(server, all, Split);
    Answer(server, all, Expand);
    server.On(buying, [all](GameLink& link, const Request& request) { Buy(link, (*all)[link.role], request); });
}

}  // namespace demo
