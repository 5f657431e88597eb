/*
 * Keeps the progress of each role and answers its requests to go further. At each link the
 * callback in AddPractice tells the client where its role stands; later requests are checked
 * against table rows and against what the role has or can pay, then change its Practice and get a
 * reply. Kills fill the tasks of the day, a finished task gives vitality, and vitality goes into
 * the rank. Rank, inner power and keys are also passed to link.Strengthen, each as a source of its
 * own.
 */
#include <algorithm>
#include <ctime>
#include <set>
#include <utility>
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
constexpr const char *ranks = "t_guanzhi", *tasks = "t_huoyue", *schools = "t_neigong", *stars = "t_keystar";

struct Practice {
    MsgData_sGuanZhiInfo rank;
    int32_t vitality = 0;
    std::time_t day = 0;               // since 1970
    std::map<int32_t, int32_t> done;   // how far each task of the day is
    std::set<int32_t> rewards;         // of the day, that were taken
    std::map<int32_t, int32_t> nodes;  // of each school of inner power
    std::map<int32_t, int32_t> pills;  // of each kind, that were used
    std::set<int32_t> gemSlots{0};     // that are open
    std::vector<MsgData_sMagickeyinfo> keys;
};

int32_t Column(const GameLink& link, const char* table, int32_t row, const char* name) {
    return static_cast<int32_t>(link.Rows().Number(table, row, name));
}

void TellRank(GameLink& link, const MsgData_cGuanZhiInfo&, Practice& own) {
    // Lifts a new role to rank 1. RaiseRank looks up the next rank from this id, so this has to
    // run at the link, before such a request.
    own.rank.id = std::max(own.rank.id, 1);
    link.Send(own.rank);
    link.Strengthen(Source::Rank, Strength::Of(link.Rows(), ranks, 1, own.rank.id));
}

void TellVitality(GameLink& link, const Practice& own) {
    MsgData_sHuoYueDu day;
    day.vitality = own.vitality;
    size_t next = 0;
    for (int32_t id : own.rewards) day.rewardList[next++].id = id;
    for (auto [id, num] : own.done) {
        MsgData_sHuoYueDuTaskVo& task = day.list.emplace_back();
        task.id = id;
        task.num = num;
    }
    day.count = static_cast<uint32_t>(day.list.size());
    link.Send(day);
}

/// What was done and taken yesterday no longer counts.
void BeginDay(GameLink& link, Practice& own) {
    constexpr std::time_t seconds = 86400;
    const std::time_t today = std::time(nullptr) / seconds;
    // exchange stores today and returns the day kept before. Time 172799 is day 1 and 172800 is
    // day 2, so days change at midnight UTC. Vitality isn't cleared, as it can still be put into
    // the rank.
    if (std::exchange(own.day, today) == today) return;
    own.done.clear();
    own.rewards.clear();
    TellVitality(link, own);
}

void CountKill(GameLink& link, int32_t monster, Practice& own) {
    BeginDay(link, own);
    for (int32_t id : link.Rows().Rows(tasks)) {
        const int32_t wanted = Column(link, tasks, id, "monster"), count = Column(link, tasks, id, "count");
        // A wanted monster of 0 stands for any. A finished task is passed over: with a count of 5,
        // the fifth kill brings the vitality and the sixth changes nothing.
        if ((wanted != 0 && wanted != monster) || own.done[id] == count) continue;
        MsgData_sHuoYueDuFinish task;
        task.id = id;
        task.num = ++own.done[id];
        if (task.num == count) own.vitality += task.vitality = Column(link, tasks, id, "vitality");
        link.Send(task);
    }
}

/// First vitality is put into the rank, as much as the next one takes; then the role rises.
void RaiseRank(GameLink& link, const MsgData_cGuanZhiLevelUp& request, Practice& own) {
    constexpr int32_t add = 1, promote = 2;
    const int32_t next = Column(link, ranks, own.rank.id, "next_id");
    // What the next rank still takes. With 100 wanted, 70 put in and 50 vitality at hand, adding
    // moves 30 and leaves 20; then nothing is missing and promote gets as far as Pay.
    const int32_t missing = Column(link, ranks, next, "vitality") - own.rank.val;
    MsgData_sGuanZhiLevelUp reply;
    if (const int32_t share = std::min(own.vitality, missing); request.type == add && share > 0) {
        own.vitality -= share;
        own.rank.val += share;
    } else if (request.type == promote && missing <= 0 && link.Pay(ranks, next)) {
        // What was put in doesn't carry over to the new rank.
        own.rank = {};
        own.rank.id = next;
        link.Strengthen(Source::Rank, Strength::Of(link.Rows(), ranks, 1, next));
    } else {
        reply.result = refused;
    }
    reply.id = own.rank.id;
    reply.val = own.rank.val;
    link.Send(reply);
}

void RewardDay(GameLink& link, const MsgData_cHuoYueReward& request, Practice& own) {
    BeginDay(link, own);
    const int32_t count = Column(link, tasks, request.id, "count");
    MsgData_sHuoYueReward reply;
    reply.id = request.id;
    // The count has to be above 0, or a task without one would pass as done with 0 of 0. Asking
    // that first also keeps such ids out of done.
    const bool isDone = count > 0 && own.done[request.id] == count;
    // insert is reached only for a finished task and reports false the second time, so each reward
    // is given once a day.
    reply.result = isDone && own.rewards.insert(request.id).second ? fine : refused;
    link.Send(reply);
    if (reply.result == fine) link.Earn(0, Column(link, tasks, request.id, "gold"));
}

/// Each gives the same again.
void CountNodes(GameLink& link, const Practice& own) {
    // Summed from scratch rather than raised by one node: a school with 3 open nodes counts its
    // row 3 times.
    Strength all;
    for (auto [school, nodes] : own.nodes)
        for (int32_t node = 0; node < nodes; ++node) all += Strength::Of(link.Rows(), schools, school);
    link.Strengthen(Source::InnerPower, all);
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
    CountNodes(link, own);
}

void OpenNode(GameLink& link, const MsgData_cOpenNode& request, Practice& own) {
    MsgData_sOpenNode reply;
    reply.id = request.id;
    reply.Level = 1;
    // find rather than [], so a refused request leaves no empty school for TellInnerPower to list.
    const auto school = own.nodes.find(request.id);
    const int32_t open = school == own.nodes.end() ? 0 : school->second;
    // With 9 nodes in the row and 8 open, the ninth can still be paid for; with 9 open, Pay isn't
    // called.
    const bool canOpen = Column(link, schools, request.id, "nodes") > open && link.Pay(schools, request.id);
    reply.result = canOpen ? fine : refused;
    reply.NodeId = canOpen ? own.nodes[request.id] = open + 1 : open;
    link.Send(reply);
    CountNodes(link, own);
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
    // The range is checked before insert, so a position outside it isn't kept. A slot that is open
    // already, as 0 is from the start, is refused.
    reply.Result = isThere && own.gemSlots.insert(request.Pos).second ? fine : refused;
    link.Send(reply);
}

void TellKeys(GameLink& link, Practice& own) {
    Strength all;
    for (MsgData_sMagickeyinfo& key : own.keys) {
        const Strength strength = Strength::Of(link.Rows(), stars, 1, key.starCount);
        // Written into the kept keys before they are copied into the record below, so the client
        // gets the power that fits the present stars.
        key.FightPower = static_cast<int32_t>(strength.Power());
        all += strength;
    }
    MsgData_sUpdateMagicKeyInfo keys;
    keys.items = own.keys;
    keys.count = static_cast<uint32_t>(keys.items.size());
    link.Send(keys);
    link.Strengthen(Source::MagicKeys, all);
}

/// Into the next slot of its bag.
void TellItem(GameLink& link, const Practice& own, size_t pos) {
    MsgData_sItemAdd item;
    item.UID = own.keys[pos].guid;
    item.ID = own.keys[pos].magickeyID;
    item.Count = 1;
    item.Bag = TIEM_BAG_TYPE_MAGICKEY;
    // The slot is the key's index, which stays the same because keys are only added at the end.
    item.Pos = static_cast<int32_t>(pos);
    link.Send(NetMsgDef::S_ITEM_ADD, item);
}

void AddKey(const GameLink& link, Practice& own, int32_t kind) {
    constexpr int64_t firstSlot = 90;  // far from those of the bag
    MsgData_sMagickeyinfo& key = own.keys.emplace_back();
    // The size already includes the new key: role 7 gets 791, then 792. The numbers stay below
    // those of role 8 for up to nine keys.
    key.guid = link.role * 100 + firstSlot + std::ssize(own.keys);
    key.magickeyID = kind;
    key.level = key.starCount = 1;
}

void GreetWithKeys(GameLink& link, Practice& own) {
    constexpr int32_t gourd = 6001;
    // Only a role without keys gets the gourd, so linking again adds none. Each key is told as an
    // item before TellKeys sends the details.
    if (own.keys.empty()) AddKey(link, own, gourd);
    for (size_t pos = 0; pos < own.keys.size(); ++pos) TellItem(link, own, pos);
    TellKeys(link, own);
}

/// One of each kind; the order's number is the kind.
void MakeKey(GameLink& link, const MsgData_cMakeMagicKey& request, Practice& own) {
    const double price = link.Rows().Number("t_magickey", request.MakeOrder, "price");
    const bool isOwn = std::ranges::count(own.keys, request.MakeOrder, &MsgData_sMagickeyinfo::magickeyID) > 0;
    MsgData_sMakeMagicKey reply;
    // A kind without a price is refused, and so is a second key of one kind; Pay comes last and
    // isn't called for either.
    reply.result = price > 0 && !isOwn && link.Pay(price) ? fine : refused;
    if (reply.result == fine) {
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
    // Pays for the star to come: a key with 1 star needs row 2. A guid the role doesn't have is
    // caught before key is dereferenced.
    reply.result = key != own.keys.end() && link.Pay(stars, key->starCount + 1) ? fine : refused;
    if (reply.result == fine) ++key->starCount;
    TellKeys(link, own);
    link.Send(reply);
}

}  // namespace

void AddPractice(GameServer& server) {
    // The callbacks below share this one map, so what a role has reached lasts from one link to
    // the next.
    auto all = MakeRoles<Practice>();
    server.OnLink([all](GameLink& link) {
        Practice& own = (*all)[link.role];
        TellRank(link, {}, own);
        // Has to come before TellVitality, which would otherwise report the tasks and rewards of
        // an earlier day.
        BeginDay(link, own);
        TellVitality(link, own);
        TellInnerPower(link, own);
        GreetWithKeys(link, own);
    });
    server.OnKill([all](GameLink& link, int32_t monster) { CountKill(link, monster, (*all)[link.role]); });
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
