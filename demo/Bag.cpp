#include <algorithm>
#include <chrono>
#include <map>
#include <memory>

#include "client/net/records/Bag.h"
#include "demo/Features.h"
#include "demo/GameServer.h"
#include "demo/Unpack.h"

/// A bag with potions for every role, and the shop that sells more of them.
namespace demo {

using namespace Orvex;

namespace {

using Clock = std::chrono::steady_clock;

constexpr int16_t buying = 3039;  // the scripts' own message
constexpr int32_t first = 3;      // that a new role has

struct Potion {
    int32_t item, shop;
    int life;
    int32_t slot;
};
constexpr Potion potions[] = {{1001, 1, 80, 0}, {1002, 2, 300, 1}};
constexpr auto pause = std::chrono::seconds(6);  // between two

struct Bag {
    std::map<int32_t, int32_t> counts{{0, first}};  // by slot
    Clock::time_point ready;
};

/// The record of what lies in the slot, as all of the bag's messages have it.
template <class Record>
Record Item(const GameLink& link, const Potion& potion, int32_t count) {
    Record item;
    item.UID = link.role * 100 + potion.slot;
    item.ID = potion.item;
    item.Count = count;
    item.Pos = potion.slot;
    return item;
}

void Show(GameLink& link, const Bag& bag) {
    MsgData_sQueryItemResult all;
    all.ID = link.role;
    all.Size = 40;
    for (const Potion& potion : potions)
        if (auto slot = bag.counts.find(potion.slot); slot != bag.counts.end())
            all.ItemInfoList.push_back(Item<MsgData_sItemInfo>(link, potion, slot->second));
    all.ItemCount = static_cast<uint32_t>(all.ItemInfoList.size());
    link.Send(NetMsgDef::S_QUERY_ITEM_RESULT, all);
}

void Drink(GameLink& link, Bag& bag, const MsgData_cUseItem& request) {
    constexpr int32_t done = 0, refused = 1;
    MsgData_sUseItemResult reply;
    reply.Pos = request.Pos;
    reply.Count = 1;
    reply.Result = refused;
    auto potion = std::ranges::find(potions, request.Pos, &Potion::slot);
    if (potion != std::end(potions)) reply.ID = potion->item;
    auto slot = bag.counts.find(request.Pos);
    if (slot != bag.counts.end() && link.life > 0 && Clock::now() >= bag.ready) {
        reply.Result = done;
        bag.ready = Clock::now() + pause;
        link.Heal(potion->life);
        link.Send(NetMsgDef::S_ITEM_UPDATE, Item<MsgData_sItemUpdate>(link, *potion, --slot->second));
        if (slot->second == 0) bag.counts.erase(slot);
    }
    link.Send(NetMsgDef::S_USE_ITEM_RESULT, reply);
}

void Buy(GameLink& link, Bag& bag, const Request& request) {
    constexpr int32_t stack = 99;
    NetReadBuffer body;
    body.Init(request.body, 0, static_cast<int32_t>(request.body.size()));
    const int32_t shop = body.ReadInt32(), count = body.ReadInt32();
    auto potion = std::ranges::find(potions, shop, &Potion::shop);
    if (potion == std::end(potions) || count < 1 || count > stack) return;
    const double price = link.Rows().Number("t_shop", shop, "price") * count;
    if (price > link.Gained().gold) return;
    link.Earn(0, -price);
    const bool isNew = !bag.counts.contains(potion->slot);
    int32_t& held = bag.counts[potion->slot];
    held = std::min(held + count, stack);
    if (isNew)
        link.Send(NetMsgDef::S_ITEM_ADD, Item<MsgData_sItemAdd>(link, *potion, held));
    else
        link.Send(NetMsgDef::S_ITEM_UPDATE, Item<MsgData_sItemUpdate>(link, *potion, held));
}

}  // namespace

void AddBag(GameServer& server) {
    auto bags = std::make_shared<std::map<int64_t, Bag>>();  // by role
    server.OnLogin([bags](GameLink& link) { Show(link, (*bags)[link.role]); });
    server.On(NetMsgDef::C_QUERY_ITEM, [bags](GameLink& link, const Request&) { Show(link, (*bags)[link.role]); });
    server.On(NetMsgDef::C_USE_ITEM, [bags](GameLink& link, const Request& request) {
        Drink(link, (*bags)[link.role], Unpacked<MsgData_cUseItem>(request));
    });
    server.On(buying, [bags](GameLink& link, const Request& request) { Buy(link, (*bags)[link.role], request); });
}

}  // namespace demo
