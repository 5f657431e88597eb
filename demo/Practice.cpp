#include <algorithm>
#include <set>
#include <vector>

#include "client/config/BagType.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Bag.h"
#include "client/net/records/Equipment.h"
#include "client/net/records/MagicKey.h"
#include "client/net/records/Progression.h"
#include "demo/Features.h"
#include "demo/RoleState.h"

/// What a role practises: its official rank, inner power, gems, pills and the magic key.
namespace demo {

using namespace Orvex;

namespace {

constexpr int32_t fine = 0, refused = 1;

struct Practice {
    MsgData_sGuanZhiInfo rank;
    int32_t vitality = 100;
    std::set<int32_t> rewards;         // of the day, that were taken
    std::map<int32_t, int32_t> nodes;  // of each school of inner power
    std::map<int32_t, int32_t> pills;  // of each kind, that were used
    std::set<int32_t> gemSlots{0};     // that are open
    std::vector<MsgData_sMagickeyinfo> keys;
};

void TellRank(GameLink& link, const MsgData_cGuanZhiInfo&, Practice& own) {
    own.rank.id = std::max(own.rank.id, 1);
    link.Send(own.rank);
}

void TellVitality(GameLink& link, const Practice& own) {
    MsgData_sHuoYueDu day;
    day.vitality = own.vitality;
    size_t next = 0;
    for (int32_t id : own.rewards) day.rewardList[next++].id = id;
    MsgData_sHuoYueDuTaskVo& task = day.list.emplace_back();
    task.id = 1;
    task.num = 2;
    day.count = 1;
    link.Send(day);
}

void RaiseRank(GameLink& link, const MsgData_cGuanZhiLevelUp& request, Practice& own) {
    constexpr int32_t add = 1, promote = 2, share = 10;
    auto column = [&](const char* name) {
        return static_cast<int32_t>(link.Rows().Number("t_guanzhi", own.rank.id, name));
    };
    MsgData_sGuanZhiLevelUp reply;
    if (request.type == add && own.vitality >= share) {
        own.vitality -= share;
        reply.val = own.rank.val += share;
    } else if (request.type == promote && column("next_id") != 0 && own.rank.val >= column("vitality")) {
        own.rank.id = column("next_id");
        own.rank.val = 0;
    } else {
        reply.result = refused;
    }
    reply.id = own.rank.id;
    link.Send(reply);
}

void RewardDay(GameLink& link, const MsgData_cHuoYueReward& request, Practice& own) {
    constexpr int32_t rewards = 10;
    MsgData_sHuoYueReward reply;
    reply.id = request.id;
    const bool isThere = request.id >= 1 && request.id <= rewards;
    reply.result = isThere && own.rewards.insert(request.id).second ? fine : refused;
    link.Send(reply);
}

void TellInnerPower(GameLink& link, const Practice& own) {
    MsgData_sNeiGongInfo info;
    for (auto [id, node] : own.nodes) {
        MsgData_sNeiGonginset& school = info.Items.emplace_back();
        school.id = id;
        school.NodeId = node;
        school.Level = 1;
    }
    info.count = static_cast<uint32_t>(info.Items.size());
    link.Send(info);
}

void OpenNode(GameLink& link, const MsgData_cOpenNode& request, Practice& own) {
    MsgData_sOpenNode reply;
    reply.id = request.id;
    reply.Level = 1;
    if (link.Rows().Number("t_neigong", request.id, "nodes") > own.nodes[request.id])
        ++own.nodes[request.id];
    else
        reply.result = refused;
    reply.NodeId = own.nodes[request.id];
    link.Send(reply);
}

void UsePill(GameLink& link, const MsgData_cUseAttrDan& request, Practice& own) {
    MsgData_sUseAttrDan reply;
    reply.Type = request.Type;
    reply.PillNumber = ++own.pills[request.Type];
    link.Send(reply);
}

constexpr int32_t gemSlots = 6;

void TellGemSlots(GameLink& link, const MsgData_cReqGemOpenInfo&, Practice& own) {
    MsgData_sGemOpenInfo info;
    for (int32_t pos = 0; pos < gemSlots; ++pos) {
        MsgData_sGemOpenItem& slot = info.Data.emplace_back();
        slot.Pos = pos;
        slot.IsOpen = own.gemSlots.contains(pos);
    }
    info.Size = gemSlots;
    link.Send(info);
}

void OpenGemSlot(GameLink& link, const MsgData_cReqGemSlotOpen& request, Practice& own) {
    MsgData_sReqGemSlotOpen reply;
    reply.Pos = request.Pos;
    const bool isThere = request.Pos >= 0 && request.Pos < gemSlots;
    reply.Result = isThere && own.gemSlots.insert(request.Pos).second ? fine : refused;
    link.Send(reply);
}

void TellKeys(GameLink& link, const Practice& own) {
    MsgData_sUpdateMagicKeyInfo keys;
    keys.items = own.keys;
    keys.count = static_cast<uint32_t>(keys.items.size());
    link.Send(keys);
}

void Polish(MsgData_sMagickeyinfo& key) {
    constexpr int32_t powerOfStar = 40;
    key.FightPower = powerOfStar * ++key.starCount;
}

/// Into the next slot of its bag.
void TellItem(GameLink& link, const Practice& own, size_t pos) {
    MsgData_sItemAdd item;
    item.UID = own.keys[pos].guid;
    item.ID = own.keys[pos].magickeyID;
    item.Count = 1;
    item.Bag = TIEM_BAG_TYPE_MAGICKEY;
    item.Pos = static_cast<int32_t>(pos);
    link.Send(NetMsgDef::S_ITEM_ADD, item);
}

void AddKey(const GameLink& link, Practice& own, int32_t kind) {
    constexpr int64_t firstSlot = 90;  // far from those of the bag
    MsgData_sMagickeyinfo& key = own.keys.emplace_back();
    key.guid = link.role * 100 + firstSlot + std::ssize(own.keys);
    key.magickeyID = kind;
    key.level = 1;
    Polish(key);
}

void GreetWithKeys(GameLink& link, Practice& own) {
    constexpr int32_t gourd = 6001;
    if (own.keys.empty()) AddKey(link, own, gourd);
    for (size_t pos = 0; pos < own.keys.size(); ++pos) TellItem(link, own, pos);
    TellKeys(link, own);
}

/// One of each kind; the order's number is the kind.
void MakeKey(GameLink& link, const MsgData_cMakeMagicKey& request, Practice& own) {
    const double price = link.Rows().Number("t_magickey", request.MakeOrder, "price");
    const bool isOwn = std::ranges::count(own.keys, request.MakeOrder, &MsgData_sMagickeyinfo::magickeyID) > 0;
    MsgData_sMakeMagicKey reply;
    reply.result = price > 0 && !isOwn && link.Gained().gold >= price ? fine : refused;
    if (reply.result == fine) {
        link.Earn(0, -price);
        AddKey(link, own, request.MakeOrder);
        TellItem(link, own, own.keys.size() - 1);
        TellKeys(link, own);
        reply.items.emplace_back().guid = own.keys.back().guid;
        reply.count = 1;
    }
    link.Send(reply);
}

void PolishKey(GameLink& link, const MsgData_cMagicKeyStarLevelUp& request, Practice& own) {
    auto key = std::ranges::find(own.keys, request.guid, &MsgData_sMagickeyinfo::guid);
    MsgData_sMagicKeyStarLevelUp reply;
    reply.result = key != own.keys.end() ? fine : refused;
    if (reply.result == fine) Polish(*key);
    TellKeys(link, own);
    link.Send(reply);
}

}  // namespace

void AddPractice(GameServer& server) {
    auto all = MakeRoles<Practice>();
    server.OnLogin([all](GameLink& link) {
        Practice& own = (*all)[link.role];
        TellRank(link, {}, own);
        TellVitality(link, own);
        TellInnerPower(link, own);
        GreetWithKeys(link, own);
    });
    Answer(server, all, TellRank);
    Answer(server, all, RaiseRank);
    Answer(server, all, RewardDay);
    Answer(server, all, OpenNode);
    Answer(server, all, UsePill);
    Answer(server, all, TellGemSlots);
    Answer(server, all, OpenGemSlot);
    Answer(server, all, MakeKey);
    Answer(server, all, PolishKey);
}

}  // namespace demo
