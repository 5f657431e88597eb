/*
 * Holds what the client knows of the player's equipment: slot data by position, and attributes by
 * the uid of each piece. ResisterMsg ties the messages to the handlers. Those that fill in
 * attributes go through GetEquipAttrInfo, which makes a missing piece, so it doesn't matter which
 * message about a piece comes first. The group handlers form a chain: a successful OnEquipGroup
 * sends the second request itself, and the later replies end in GE_CC_EquipGroupUpdate. When an
 * item is removed from a bag, its attributes go too.
 */
#include "client/features/items/EquipDataMgr.h"

#include <algorithm>

#include "client/config/ConfigDataMgr.h"
#include "client/features/items/BagData.h"
#include "client/features/items/BagDataLua.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Equipment.h"
#include "engine/core/Describe.h"

namespace Orvex {

// Until this has run, no message reaches the handlers and the maps stay as they are. Scripts can
// call it as well.
void EquipDataMgr::ResisterMsg() {
    Hear<&EquipDataMgr::OnEquipPosInfo>(GE_EQUIP_POSINFO, this);
    Hear<&EquipDataMgr::OnEquipAdd>(GE_EQUIP_EQUIPADD, this);
    Hear<&EquipDataMgr::OnEquipSuper>(GE_EQUIP_EQUIPSUPER, this);
    Hear<&EquipDataMgr::OnEquipExtra>(GE_EQUIP_EQUIPEXTRA, this);
    Hear<&EquipDataMgr::OnEquipNewSuper>(GE_EQUIP_EQUIPNEWSUPER, this);
    Hear<&EquipDataMgr::OnEquipInfo>(GE_EQUIP_EQUIPINFO, this);
    Hear<&EquipDataMgr::OnItemDel>(GE_BAG_ITEM_DEL, this);
    Hear<&EquipDataMgr::OnEquipGroup>(GE_SC_EquipGroup, this);
    Hear<&EquipDataMgr::OnEquipGroupTwo>(GE_SC_EquipGroupTwo, this);
    Hear<&EquipDataMgr::OnEquipGroupPeel>(GE_SC_EquipGroupPeel, this);
    Hear<&EquipDataMgr::OnEquipGroupLvlUp>(GE_SC_EquipGroupLvlUp, this);
    Hear<&EquipDataMgr::onEquipStarSelect>(GE_EQUIP_STARSELECT, this);
    Hear<&EquipDataMgr::OnEquipPeiYang>(GE_EquipPeiYang, this);
    Hear<&EquipDataMgr::OnClearData>(GE_CLEANUP_USER_DATA, this);
}

void EquipDataMgr::OnClearData() {
    // Drops this class's hold on the data; a piece that someone else still shares lives on, but
    // later messages fill a new object.
    mEquipPosInfoData.clear();
    mEquipAttinfo.clear();
}

int32_t EquipDataMgr::GetMinEqupStar() {
    // Position 0 gives the starting value and the loop goes up to and including RingL, so the
    // weakest slot decides: stars 5, 3 and 7 give 3.
    int32_t least = GetEquipPosInfo(0)->starLevel;
    for (int32_t pos = 1; pos <= static_cast<int32_t>(PlayerEquipPos::RingL); ++pos)
        least = std::min(least, GetEquipPosInfo(pos)->starLevel);
    return least;
}

std::shared_ptr<EquipAttInfo> EquipDataMgr::GetEquipAttrInfo(int64_t uid) {
    // A reference into the map: an unknown uid gets an entry at once, and filling `piece` fills
    // the map. Merely asking therefore adds a blank piece that knows just its uid. Use
    // GetCurEquipAttInfo or EquipAttrInfo where a missing piece should stay missing.
    std::shared_ptr<EquipAttInfo>& piece = mEquipAttinfo[uid];
    if (!piece) {
        piece = std::make_shared<EquipAttInfo>();
        piece->uid = uid;
    }
    return piece;
}

// Searches the map passed in, not mEquipAttinfo, and adds nothing; null when the uid isn't there.
std::shared_ptr<EquipAttInfo> EquipDataMgr::GetCurEquipAttInfo(
    int64_t equipUid, const std::map<int64_t, std::shared_ptr<EquipAttInfo>>& pieces) {
    auto found = pieces.find(equipUid);
    return found == pieces.end() ? nullptr : found->second;
}

bool EquipDataMgr::IsEquipGroupListPos(int32_t Pos, const std::map<int64_t, int32_t>& groupPosList) {
    // The positions are the values of the map, so each entry may have to be looked at. An empty
    // map gives false.
    return std::ranges::any_of(groupPosList, [Pos](auto& worn) { return worn.second == Pos; });
}

int EquipDataMgr::GetEquipCurGroupNum(int groupId) { return BagDataLua::Instance().GetEquipCurGroupNum(groupId); }

int EquipDataMgr::GetEquipStarModelID(int job, int equipstarid) {
    // Each job has its own column in the star's row: job 2 reads "model2".
    return m_CacheEquipStarupFunc(equipstarid).Get<int>("model" + std::to_string(job));
}
int EquipDataMgr::GetFashionStar(int equipstarid) {
    return m_CacheEquipStarupFunc(equipstarid).Get<int>("fashions_effectlv");
}

// First step of an inlay. When it succeeds, OnEquipGroup sends Send_CS_EquipGroupTwo without help
// from the caller.
void EquipDataMgr::Send_CS_EquipGroup(int64_t equipId, int64_t itemUid) {
    Send<MsgData_cEquipGroup>("", equipId, itemUid);
}
void EquipDataMgr::Send_CS_EquipGroupTwo(int64_t equipId, int32_t groupId, int32_t isBind) {
    Send<MsgData_cEquipGroupTwo>("", equipId, groupId, isBind);
}
void EquipDataMgr::Send_CS_EquipSmelt(int32_t flag, int64_t needId, int32_t) {
    MsgData_cEquipSmelt request;
    request.flags = flag;
    // Tells how many entries the list has, so it has to change along with the single emplace_back
    // below.
    request.count = 1;
    request.list.emplace_back().uid = needId;
    Send(request);
}
void EquipDataMgr::Send_CS_EquipGroupLvlUp(int64_t equipUid, int32_t) { Send<MsgData_cEquipGroupLvlUp>("", equipUid); }
void EquipDataMgr::Send_CS_EquipGroupPeel(int64_t equipUid) { Send<MsgData_cEquipGroupPeel>("", equipUid); }

// Stays within the client: the object is wrapped in an event for local listeners, and nothing goes
// to the server.
void EquipDataMgr::Send_CC_MyEquipSelectClick(const engine::Any& obj) {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = obj;
    Raise(GE_CC_MyEquipSelectClick, parameter);
}

void EquipDataMgr::OnEquipPosInfo(const MsgData_sEquipPosInfo& slots) {
    selectstar = slots.selectstar;
    // Slots are updated in place; those the message doesn't name keep their values.
    for (auto& slot : slots.items) GetEquipPosInfo(slot.pos)->UpdateEquipInfo(slot);
}

void EquipDataMgr::OnEquipAdd(const MsgData_sEquipAdd& equip) { GetEquipAttrInfo(equip.uid)->Add(equip); }

void EquipDataMgr::OnEquipSuper(const MsgData_sEquipSuper& pieces) {
    for (auto& piece : pieces.items) {
        auto held = GetEquipAttrInfo(piece.uid);
        // Set once for each piece, before its rows, so a piece without rows still gets its number.
        held->superNum = piece.superNum;
        for (auto& row : piece.items) held->UpdateEquipSuperVO(&row);
    }
}

void EquipDataMgr::OnEquipExtra(const MsgData_sEquipExtra& pieces) {
    for (auto& piece : pieces.items) GetEquipAttrInfo(piece.uid)->UpdateExtra(&piece);
}

void EquipDataMgr::OnEquipNewSuper(const MsgData_sEquipNewSuper& pieces) {
    // The piece is looked up for each row, so one without rows makes no entry here, unlike in
    // OnEquipSuper.
    for (auto& piece : pieces.items)
        for (auto& row : piece.items) GetEquipAttrInfo(piece.uid)->UpdateEquipNewSuperVO(&row);
}

void EquipDataMgr::OnEquipInfo(const MsgData_sEquipInfo& pieces) {
    for (auto& piece : pieces.items) GetEquipAttrInfo(piece.uid)->UpdateEquipItemInfo(&piece);
}

void EquipDataMgr::onEquipStarSelect(const MsgData_sEquipPosStarSelect& choice) {
    // A refused choice leaves the star that was selected before.
    if (choice.result == 0) selectstar = choice.star;
}

void EquipDataMgr::OnItemDel(const EventParameter& item) {
    // The reason matters: BagData::Swap reports MovedAway for a piece that just changes its slot,
    // as when it is put on, and its attributes have to survive that.
    if (item.intParameter2 == BagData::Removed) DelEquipAttrInfo(item.objParameter.As<int64_t>());
}

// The item is in; what it makes of the piece is asked for next.
void EquipDataMgr::OnEquipGroup(const MsgData_sEquipGroup& inlaid) {
    constexpr int32_t unbound = 0;
    const ConfigRow row = ConfigDataMgr::Instance().BagItem().GetItemConfig(inlaid.itemId);
    // The group comes from the inlaid item's own row. If the inlay failed or the item has no row,
    // the chain ends here, without an event.
    if (inlaid.result == 0 && row) Send_CS_EquipGroupTwo(inlaid.equipUid, row.Get<int>("use_param_1"), unbound);
}

void EquipDataMgr::OnEquipGroupTwo(const std::shared_ptr<MsgData_sEquipGroupTwo>& reply) {
    // Makes the piece if it isn't known yet, so the group isn't lost when its attributes come
    // later. The event is raised on failure too, and listeners find the result in the reply.
    if (reply->result == 0) GetEquipAttrInfo(reply->equipUid)->groupId = reply->groupId;
    Raise(GE_CC_EquipGroupUpdate, EventParameter::Get(reply));
}

void EquipDataMgr::OnEquipGroupLvlUp(const std::shared_ptr<MsgData_sEquipGroupLvlUp>& reply) {
    auto piece = EquipAttrInfo(reply->equipUid);
    // An unknown piece is left alone here, as there is no entry whose level could change; the
    // event still goes out.
    if (reply->result == 0 && piece) piece->group2Level = reply->equipLevel;
    Raise(GE_CC_EquipGroupUpdate, EventParameter::Get(reply));
}

void EquipDataMgr::OnEquipGroupPeel(const std::shared_ptr<MsgData_sEquipGroupPeel>& reply) {
    auto piece = EquipAttrInfo(reply->equipUid);
    // Group and level are reset together, since the level belongs to the group just taken off.
    if (reply->result == 0 && piece) piece->groupId = piece->group2Level = 0;
    Raise(GE_CC_EquipGroupUpdate, EventParameter::Get(reply));
}

void EquipDataMgr::OnEquipPeiYang(const MsgData_sEquipPeiYang& rolled) {
    // Emptied before the checks, so after a failed roll, or one for an unknown piece, no earlier
    // offer is left to be shown.
    PeiYangitems.clear();
    auto piece = EquipAttrInfo(rolled.id);
    if (rolled.result != 0 || !piece) return;
    for (auto& row : piece->NewSuperitems) {
        // One entry for each row the piece has, in the piece's order, with 0 where the roll offers
        // nothing. Rows 11, 12 and 13 with an offer of 40 for row 12 give 0, 40 and 0. The piece
        // itself isn't changed.
        auto offer = std::ranges::find(rolled.items, row->id, &MsgData_sNewSuperVO::id);
        PeiYangitems.push_back({row->id, offer == rolled.items.end() ? 0 : offer->wash});
    }
}

void EquipDataMgr::Describe(engine::TypeBuilder<EquipDataMgr>& type) {
    // Scripts reach the one manager through this property and then see the same maps as the
    // handlers above.
    type.Property<&EquipDataMgr::Instance>()
        .Property<&EquipDataMgr::selectstar>()
        .Property<&EquipDataMgr::mEquipPosInfoData>()
        .Property<&EquipDataMgr::mEquipAttinfo>()
        .Property<&EquipDataMgr::PeiYangitems>()
        .Method<&EquipDataMgr::ResisterMsg>()
        .Method<&EquipDataMgr::GetEquipPosInfo>()
        .Method<&EquipDataMgr::GetMinEqupStar>()
        .Method<&EquipDataMgr::EquipAttrInfo>()
        .Method<&EquipDataMgr::GetEquipAttrInfo>()
        .Method<&EquipDataMgr::DelEquipAttrInfo>()
        .Method<&EquipDataMgr::GetCurEquipAttInfo>()
        .Method<&EquipDataMgr::IsEquipGroupListPos>()
        .Method<&EquipDataMgr::GetEquipCurGroupNum>()
        .Method<&EquipDataMgr::GetEquipStarModelID>()
        .Method<&EquipDataMgr::GetFashionStar>()
        .Method<&EquipDataMgr::Send_CS_EquipGroup>()
        .Method<&EquipDataMgr::Send_CS_EquipGroupTwo>()
        .Method<&EquipDataMgr::Send_CS_EquipSmelt>()
        .Method<&EquipDataMgr::Send_CS_EquipGroupLvlUp>()
        .Method<&EquipDataMgr::Send_CS_EquipGroupPeel>()
        .Method<&EquipDataMgr::Send_CC_MyEquipSelectClick>();
}

}  // namespace Orvex
