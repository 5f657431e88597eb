/*
 * Answers the requests by which roles improve their gear, and turns everything worn into one
 * Strength. The state lives in each role's Bags: pieces by uid in improved, levels by position in
 * wornSlots, and the last cultivation in offered. A handler checks the request, changes the Bags
 * if it may, and sends a reply with fine or refused; where the worn gear may count differently,
 * TellStrength then works the sum out anew. Two improvements take two requests in order: Inlay
 * before JoinSet, and Cultivate before TakeOffer. AddEquipment registers the handlers and lets the
 * server describe a role's gear to others.
 */
#include <algorithm>
#include <random>

#include "client/actors/entity/AttrTypes.h"
#include "client/net/records/OtherPlayer.h"
#include "demo/Bags.h"

/// How roles improve their equipment, and how strong it makes them.
namespace demo {

using namespace Orvex;

namespace {

constexpr int8_t fine = 0, refused = 1;
constexpr const char* slotLevels = "t_slotlevel";

/// Null for what is no piece of equipment.
MsgData_sEquipAdd* PieceOf(Bags& own, int64_t uid) {
    // Looks up without adding, so a uid that a client makes up leaves no entry behind.
    auto found = own.improved.find(uid);
    return found == own.improved.end() ? nullptr : &found->second;
}

void TellSlots(GameLink& link, const Bags& own) {
    MsgData_sEquipPosInfo slots;
    // The slot is a copy: its position is filled in for the message from the map's key, and the
    // stored one stays as it is.
    for (auto [pos, slot] : own.wornSlots) {
        slot.pos = pos;
        slots.items.push_back(slot);
    }
    slots.count = static_cast<uint32_t>(slots.items.size());
    link.Send(slots);
}

void Add(Strength& all, int32_t attribute, double value) {
    switch (static_cast<BaseAttrType>(attribute)) {
        case BaseAttrType::Attack:
            all.attack += value;
            break;
        case BaseAttrType::Defence:
            all.defence += value;
            break;
        case BaseAttrType::Crit:
            all.crit += value;
            break;
        case BaseAttrType::Dodge:
            all.dodge += value;
            break;
        // Other attributes may stand on a piece, but add nothing to these four sums.
        default:
            break;
    }
}

/// What all that is worn gives.
Strength StrengthOf(const Tables& rows, Bags& own) {
    Strength all;
    std::map<int32_t, int32_t> sets;  // how many pieces of each there are
    for (const auto& [pos, stack] : own.Worn()) {
        // The item's own row decides where the level of its slot counts: a piece with attack gets
        // the gain as attack, one without gets it as defence.
        const Strength plain = Strength::Of(rows, "t_equip", stack.item);
        all += plain;
        (plain.attack > 0 ? all.attack : all.defence) += rows.Number(slotLevels, own.wornSlots[pos].level, "gain");
        // This adds an empty entry for a worn item that has none yet, which is why the Bags can't
        // be const here.
        const MsgData_sEquipAdd& piece = own.improved[stack.uid];
        ++sets[piece.groupId];
        // Each level within the set is worth one point of defence.
        all.defence += piece.group2Level;
        for (const MsgData_sNewSuperVO& extra : piece.NewSuperitems) Add(all, extra.id, extra.wash);
    }
    // A set's bonus is added once, however many pieces there are beyond the need: with a need of
    // 3, four worn pieces give the same bonus as three. Pieces without a set are counted under 0.
    for (auto [set, count] : sets)
        if (count >= rows.Number("t_equipgroup", set, "need", 99)) all += Strength::Of(rows, "t_equipgroup", set);
    return all;
}

void StrengthenSlot(GameLink& link, const MsgData_cEquipPosLevelUp& request, Bags& own) {
    MsgData_sEquipPosLevelUp reply;
    reply.pos = request.pos;
    // Pay comes last, so an empty position costs nothing. The price is that of the level to reach:
    // a slot at level 4 pays by row 5. Levels are kept by position, not by the uid of the piece in
    // it.
    const bool canRise = own.Worn().contains(request.pos) && link.Pay(slotLevels, own.wornSlots[request.pos].level + 1);
    reply.result = canRise ? fine : refused;
    if (canRise) reply.level = ++own.wornSlots[request.pos].level;
    link.Send(reply);
    // A refusal has changed nothing, so neither the slots nor the strength need telling again.
    if (!canRise) return;
    TellSlots(link, own);
    TellStrength(link, own);
}

void ChooseStar(GameLink& link, const MsgData_cEquipPosStarSelect& request, Bags&) {
    MsgData_sEquipPosStarSelect reply;
    reply.star = request.star;
    link.Send(reply);
}

/// A seal is used up. The client then asks for the set that it stands for.
void Inlay(GameLink& link, const MsgData_cEquipGroup& request, Bags& own) {
    MsgData_sEquipAdd* piece = PieceOf(own, request.equipUid);
    const int32_t pos = own.SlotOf(request.itemUid);
    Stack seal = own.Find(ITEM_BAG_TYPE_COMMON, pos);
    // What isn't a seal is expected to have no positive number in this column, and is refused
    // below.
    const int32_t set = ItemColumn(link, seal.item, "use_param_1");
    MsgData_sEquipGroup reply;
    reply.equipUid = request.equipUid;
    reply.itemUid = request.itemUid;
    reply.itemId = seal.item;
    reply.result = piece && piece->groupId == 0 && set > 0 ? fine : refused;
    if (reply.result == fine) {
        // The set only waits in groupId2. StrengthOf reads groupId, so nothing is gained before
        // JoinSet moves it there, and no strength is told here.
        piece->groupId2 = set;
        // The stack is a copy, so the smaller count takes effect only through Put.
        --seal.count;
        Put(link, own, pos, seal);
    }
    link.Send(reply);
}

void JoinSet(GameLink& link, const MsgData_cEquipGroupTwo& request, Bags& own) {
    MsgData_sEquipAdd* piece = PieceOf(own, request.equipUid);
    MsgData_sEquipGroupTwo reply;
    reply.equipUid = request.equipUid;
    reply.groupId = request.groupId;
    reply.isBind = request.isBind;
    // The client must name the very set that waits. Without the test for more than 0, a request
    // for set 0 would match a piece on which nothing waits.
    reply.result = piece && request.groupId > 0 && piece->groupId2 == request.groupId ? fine : refused;
    // Moves the set over and clears the waiting place in one step: with 7 waiting, groupId becomes
    // 7 and groupId2 becomes 0, so the same request is refused the second time.
    if (reply.result == fine) piece->groupId = std::exchange(piece->groupId2, 0);
    link.Send(reply);
    TellStrength(link, own);
}

void RaiseSet(GameLink& link, const MsgData_cEquipGroupLvlUp& request, Bags& own) {
    MsgData_sEquipAdd* piece = PieceOf(own, request.equipUid);
    // No piece counts as set 0, which fails the first test below before anything is paid.
    const int32_t set = piece ? piece->groupId : 0;
    const double price = link.Rows().Number("t_equipgroup", set, "price");
    MsgData_sEquipGroupLvlUp reply;
    reply.equipUid = request.equipUid;
    const bool canRise =
        set > 0 && piece->group2Level < link.Rows().Number("t_equipgroup", set, "most") && link.Pay(price);
    // With a most of 5, a piece at 4 rises to 5, and the next request is refused without payment
    // because the limit is tested before Pay.
    reply.result = canRise ? fine : refused;
    if (canRise) ++piece->group2Level;
    // A refused client hears the present level too, as long as the piece exists.
    if (piece) reply.equipLevel = piece->group2Level;
    link.Send(reply);
    TellStrength(link, own);
}

void LeaveSet(GameLink& link, const MsgData_cEquipGroupPeel& request, Bags& own) {
    MsgData_sEquipAdd* piece = PieceOf(own, request.equipUid);
    MsgData_sEquipGroupPeel reply;
    reply.equipUid = request.equipUid;
    reply.result = piece && piece->groupId > 0 ? fine : refused;
    // The level goes with the set, so the next set starts from 0 and the defence that the level
    // gave is lost.
    if (piece) piece->groupId = piece->group2Level = 0;
    link.Send(reply);
    TellStrength(link, own);
}

/// Twice what the shop pays, but only for equipment that isn't worn.
void Smelt(GameLink& link, const MsgData_cEquipSmelt& request, Bags& own) {
    for (const MsgData_cEquipSmeltList& entry : request.list) {
        const int32_t pos = own.SlotOf(entry.uid);
        MsgData_sEquipSmelt reply;
        reply.equipUid = entry.uid;
        // Other things in the bag have a uid as well; PieceOf keeps them from being smelted.
        reply.result = pos >= 0 && PieceOf(own, entry.uid) ? fine : refused;
        if (reply.result == fine) {
            // The price must be read before Put empties the slot. A piece that sells for 50 brings
            // 100.
            link.Earn(0, 2 * ItemColumn(link, own.Find(ITEM_BAG_TYPE_COMMON, pos).item, "sell"));
            Put(link, own, pos, {});
        }
        link.Send(reply);
    }
}

/// New values for the piece's attributes, as long as one can grow. They count once the player takes them.
void Cultivate(GameLink& link, const MsgData_cEquipPeiYang& request, Bags& own) {
    static std::mt19937 random{std::random_device()()};
    const auto most =
        static_cast<int32_t>(link.Rows().Number("t_consts", static_cast<int32_t>(Price::Cultivation), "val2"));
    auto canGrow = [most](const MsgData_sNewSuperVO& row) { return row.id != 0 && row.wash < most; };
    MsgData_sEquipPeiYang reply;
    reply.id = request.id;
    // Payment is the last condition, so nothing is taken for an unknown piece or for one whose
    // attributes have all reached the most.
    const MsgData_sEquipAdd* piece = PieceOf(own, request.id);
    if (piece && std::ranges::any_of(piece->NewSuperitems, canGrow) && link.Pay(Price::Cultivation))
        for (MsgData_sNewSuperVO row : piece->NewSuperitems) {
            if (row.id == 0) continue;
            // The remainder runs from 0 to most - 1, so values run from 1 to most: with a most of
            // 100, a remainder of 37 gives 38. The new value may be lower than the old one, and
            // the piece itself stays unchanged.
            row.wash = 1 + static_cast<int32_t>(random() % static_cast<uint32_t>(most));
            reply.items.push_back(row);
        }
    reply.result = reply.items.empty() ? refused : fine;
    reply.count = static_cast<uint32_t>(reply.items.size());
    // Kept for TakeOffer. A refused reply is kept as well and so replaces an earlier offer.
    own.offered = reply;
    link.Send(reply);
}

void TakeOffer(GameLink& link, const MsgData_cEquipPeiYangSet& request, Bags& own) {
    MsgData_sEquipAdd* piece = PieceOf(own, request.id);
    MsgData_sEquipPeiYangSet reply;
    reply.id = request.id;
    // The offer must have been made for this same piece, not for another one cultivated since.
    reply.result = piece && own.offered.id == request.id && own.offered.result == fine ? fine : refused;
    if (reply.result == fine) {
        std::ranges::copy(own.offered.items, piece->NewSuperitems.begin());
        // An offer can be taken once; clearing it also keeps TellEquipment from sending it again.
        own.offered = {};
        MsgData_sEquipNewSuper news;
        news.count = 1;
        news.items.push_back({});
        news.items[0].uid = request.id;
        news.items[0].items = piece->NewSuperitems;
        link.Send(news);
    }
    link.Send(reply);
    TellStrength(link, own);
}

}  // namespace

void TellEquipment(GameLink& link, Bags& own) {
    for (const auto& [uid, piece] : own.improved) link.Send(piece);
    // An offer that is still open is sent again, so that the player can yet take it.
    if (!own.offered.items.empty()) link.Send(own.offered);
    TellSlots(link, own);
    TellStrength(link, own);
}

void TellStrength(GameLink& link, Bags& own) { link.Strengthen(Source::Equipment, StrengthOf(link.Rows(), own)); }

void AddEquipment(GameServer& server, const OfRoles<Bags>& all) {
    Answer(server, all, StrengthenSlot);
    Answer(server, all, ChooseStar);
    Answer(server, all, Inlay);
    Answer(server, all, JoinSet);
    Answer(server, all, RaiseSet);
    Answer(server, all, LeaveSet);
    Answer(server, all, Smelt);
    Answer(server, all, Cultivate);
    Answer(server, all, TakeOffer);
    // The function is kept in the server that it refers to, and shares the roles' Bags with the
    // handlers above.
    server.TellGear = [&server, all](int64_t role, MsgData_sOtherHumanBSInfoRet& basics,
                                     MsgData_sOtherEquipPos& slots) {
        Bags& own = (*all)[role];
        const Strength strength = server.GainedBy(role).InFights();
        // Power is added to what the caller has already put there, while the four values below are
        // set outright.
        basics.Power += static_cast<int32_t>(strength.Power());
        basics.Att = static_cast<int32_t>(strength.attack);
        basics.Def = static_cast<int32_t>(strength.defence);
        basics.Dodge = static_cast<int32_t>(strength.dodge);
        basics.Crit = static_cast<int32_t>(strength.crit);
        for (const auto& [pos, stack] : own.Worn()) {
            MsgData_sOtherHumanItemEquipVO& told = basics.ItemEquipList.emplace_back();
            const MsgData_sEquipAdd& piece = own.improved[stack.uid];
            told.TID = stack.item;
            told.StrenLevel = piece.strenLvl;
            told.GroupId = piece.groupId;
            told.GroupLevel = piece.group2Level;
            // The length comes from the message's list, so the piece must have at least as many
            // rows.
            for (size_t i = 0; i < told.NewSuperList.size(); ++i) {
                told.NewSuperList[i].id = piece.NewSuperitems[i].id;
                told.NewSuperList[i].wash = piece.NewSuperitems[i].wash;
            }
        }
        for (const auto& [pos, slot] : own.wornSlots) {
            MsgData_sOtherEquipPosItem& told = slots.items.emplace_back();
            told.pos = pos;
            told.level = slot.level;
        }
        basics.ItemEquipCount = static_cast<uint32_t>(basics.ItemEquipList.size());
        slots.count = static_cast<uint32_t>(slots.items.size());
    };
}

}  // namespace demo
