/*
 * Copies message records into the improvements of slots and pieces, and turns both into bytes and
 * back. A piece's rows are held by shared pointers and looked up one after another. Pack and
 * Uppack write no field tags, so the two must list the same fields in the same order. Row lists go
 * as a count followed by the rows, and the count is checked against the bytes left before any row
 * is made.
 */
#include "client/features/items/EquipInfo.h"

#include <algorithm>

#include "client/net/NetReadBuffer.h"
#include "client/net/NetWriteBuffer.h"
#include "client/net/records/Equipment.h"
#include "client/net/records/OtherPlayer.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// Serves both record types, which name these seven fields alike. Red, group and lordName stay as
// they were, as do lordLv and bless unless the caller sets them.
template <class Record>
void TakeOver(EquipPosInfo& slot, const Record& record) {
    slot.level = record.level;
    slot.exp = record.exp;
    slot.starLevel = record.starLevel;
    slot.vip1 = record.vip1;
    slot.vip2 = record.vip2;
    slot.vip3 = record.vip3;
    slot.madness = record.madness;
}

// Leaves attrAddLvl, superNum, isyuangu, grades and both row lists alone, so a caller whose record
// has them must copy them itself.
template <class Record>
void TakeOver(EquipAttInfo& equip, const Record& record) {
    equip.uid = record.uid;
    equip.strenLvl = record.strenLvl;
    equip.strenVal = record.strenVal;
    equip.groupId = record.groupId;
    equip.groupId2 = record.groupId2;
    equip.groupId2Bind = record.groupId2Bind;
    equip.group2Level = record.group2Level;
    equip.godLevel = record.godLevel;
    equip.blessLevel = record.blessLevel;
}

// Goes through the rows in order and gives the first match, so later rows with the same key stay
// out of reach.
template <class Row, class Key>
std::shared_ptr<Row> Find(const std::vector<std::shared_ptr<Row>>& rows, Key Row::* member, Key key) {
    auto found = std::ranges::find(rows, key, member);
    return found == rows.end() ? nullptr : *found;
}

template <class Row>
void PackRows(const std::vector<std::shared_ptr<Row>>& rows, NetWriteBuffer& buffer) {
    buffer.WriteInt32(static_cast<int32_t>(rows.size()));
    for (auto& row : rows) row->Pack(buffer);
}

// Appends to the rows, so the caller empties them first. The last parameter is what one row takes
// up in the buffer.
template <class Row>
void UppackRows(std::vector<std::shared_ptr<Row>>& rows, NetReadBuffer& buffer, int64_t rowBytes) {
    // Widened to 64 bits so that the product below can't overflow for a large 32-bit count.
    const int64_t count = buffer.ReadInt32();
    // Checked before a row is made, so a wrong count can't cause a huge allocation. With 16 bytes
    // a row and 40 left, a count of 2 passes as 32, while 3 needs 48 and throws.
    if (count < 0 || count * rowBytes > buffer.Left()) throw ReadError(count * rowBytes, buffer.Left());
    for (int64_t i = 0; i < count; ++i) rows.emplace_back(std::make_shared<Row>())->Uppack(buffer);
}

}  // namespace

void EquipPosInfo::UpdateEquipInfo(const MsgData_sEquipData& slot) { TakeOver(*this, slot); }
void EquipPosInfo::UpdateEquipInfo(const MsgData_sOtherEquipPosItem& slot) {
    TakeOver(*this, slot);
    lordLv = {slot.lordLv[0], slot.lordLv[1]};
    bless = slot.bless;
}

std::shared_ptr<EquipPosInfo> SlotOf(EquipPosInfos& slots, int32_t pos) {
    // A reference, so that the new object lands in the map: operator[] puts a null pointer there
    // for a new slot. The caller shares the object with the map, so changes to it show in both.
    std::shared_ptr<EquipPosInfo>& slot = slots[pos];
    if (!slot) slot = std::make_shared<EquipPosInfo>();
    return slot;
}

void EquipPosInfo::Pack(NetWriteBuffer& buffer) const {
    // This order is the format: Uppack reads the values back by position alone.
    for (int32_t value : {level, exp, starLevel, vip1, vip2, vip3, madness, red, group, lordLv.first, lordLv.second})
        buffer.WriteInt32(value);
    buffer.WriteString(lordName.first, 0);
    buffer.WriteString(lordName.second, 0);
    buffer.WriteInt32(bless);
}
void EquipPosInfo::Uppack(NetReadBuffer& buffer) {
    for (int32_t* value :
         {&level, &exp, &starLevel, &vip1, &vip2, &vip3, &madness, &red, &group, &lordLv.first, &lordLv.second})
        *value = buffer.ReadInt32();
    lordName.first = buffer.ReadString(0);
    lordName.second = buffer.ReadString(0);
    bless = buffer.ReadInt32();
}

std::shared_ptr<EquipSuperVO> EquipAttInfo::GetEquipSuperVO(int64_t rowUid) const {
    return Find(Superitems, &EquipSuperVO::uid, rowUid);
}
std::shared_ptr<EquipNewSuperVO> EquipAttInfo::GetEquipNewSuperVO(int32_t id) const {
    return Find(NewSuperitems, &EquipNewSuperVO::id, id);
}
bool EquipAttInfo::HasEquipNewSuperVO() const {
    return std::ranges::any_of(NewSuperitems, [](auto& row) { return row->id != 0; });
}
// Empty rows don't count even when they have a wash value: ids 0, 5, 7 with washes 3, 0, 2 give 1.
int32_t EquipAttInfo::GetNewSuperNum() const {
    return static_cast<int32_t>(
        std::ranges::count_if(NewSuperitems, [](auto& row) { return row->id != 0 && row->wash > 0; }));
}

// Doesn't look for a row with the same uid; UpdateEquipSuperVO does that. The values are copied
// into a new row, so the record may go away afterwards.
void EquipAttInfo::AddEquipSuperVO(const MsgData_sSuperVO* row) {
    if (row) Superitems.push_back(std::make_shared<EquipSuperVO>(EquipSuperVO{row->uid, row->id, row->val}));
}
void EquipAttInfo::AddEquipNewSuperVO(const MsgData_sNewSuperVO* row) {
    if (row) NewSuperitems.push_back(std::make_shared<EquipNewSuperVO>(EquipNewSuperVO{row->id, row->wash}));
}

void EquipAttInfo::UpdateEquipSuperVO(const MsgData_sSuperVO* row) {
    auto held = row ? GetEquipSuperVO(row->uid) : nullptr;
    // Reached both without a record and without a matching row; the add call ignores the former.
    if (!held) return AddEquipSuperVO(row);
    held->id = row->id;
    held->val = row->val;
}
void EquipAttInfo::UpdateEquipNewSuperVO(const MsgData_sNewSuperVO* row) {
    auto held = row ? GetEquipNewSuperVO(row->id) : nullptr;
    if (!held) return AddEquipNewSuperVO(row);
    held->wash = row->wash;
}

// Also copies the fields that TakeOver leaves alone. Calling this twice on one object doubles its
// rows, as they are appended unchecked.
void EquipAttInfo::Add(const MsgData_sEquipAdd& equip) {
    TakeOver(*this, equip);
    attrAddLvl = equip.attrAddLvl;
    superNum = equip.superNum;
    isyuangu = equip.isyuangu;
    grades = equip.grades;
    for (auto& row : equip.Superitems) AddEquipSuperVO(&row);
    for (auto& row : equip.NewSuperitems) AddEquipNewSuperVO(&row);
}
void EquipAttInfo::UpdateEquipItemInfo(const MsgData_sItemEquipVO* equip) {
    if (equip) TakeOver(*this, *equip);
}
void EquipAttInfo::UpdateExtra(const MsgData_sEquipExtraVO* extra) {
    if (!extra) return;
    uid = extra->uid;
    attrAddLvl = extra->level;
}
// The record's names differ from those that TakeOver expects, so it is copied by hand: Bind
// becomes groupId2Bind and GroupLevel becomes group2Level. The uid keeps its value.
void EquipAttInfo::UpdateOtherHumanEquipVO(const MsgData_sOtherHumanItemEquipVO* equip) {
    if (!equip) return;
    strenLvl = equip->StrenLevel;
    strenVal = equip->StrenVal;
    groupId = equip->GroupId;
    groupId2 = equip->GroupId2;
    groupId2Bind = equip->Bind;
    group2Level = equip->GroupLevel;
    godLevel = equip->GodLevel;
    blessLevel = equip->BlessLevel;
}

void EquipAttInfo::Pack(NetWriteBuffer& buffer) const {
    buffer.WriteInt64(uid);
    for (int32_t value : {strenLvl, strenVal, attrAddLvl, groupId, groupId2, groupId2Bind, group2Level, superNum,
                          isyuangu, godLevel, blessLevel})
        buffer.WriteInt32(value);
    PackRows(Superitems, buffer);
    PackRows(NewSuperitems, buffer);
}
void EquipAttInfo::Uppack(NetReadBuffer& buffer) {
    // Bytes per row for the count checks. They must not exceed what a row's own Uppack reads, or
    // complete links would be refused.
    constexpr int64_t superBytes = 16, newSuperBytes = 8;
    // UppackRows appends, so rows from an earlier read must go first. When a count is refused, the
    // fields read by then keep their new values.
    Superitems.clear();
    NewSuperitems.clear();
    uid = buffer.ReadInt64();
    for (int32_t* value : {&strenLvl, &strenVal, &attrAddLvl, &groupId, &groupId2, &groupId2Bind, &group2Level,
                           &superNum, &isyuangu, &godLevel, &blessLevel})
        *value = buffer.ReadInt32();
    UppackRows(Superitems, buffer, superBytes);
    UppackRows(NewSuperitems, buffer, newSuperBytes);
}

// UpdateEquipInfo is overloaded, so its address alone is ambiguous; Overload picks each version by
// its parameter.
void EquipPosInfo::Describe(engine::TypeBuilder<EquipPosInfo>& type) {
    using engine::Overload;
    type.Property<&EquipPosInfo::level>()
        .Property<&EquipPosInfo::exp>()
        .Property<&EquipPosInfo::starLevel>()
        .Property<&EquipPosInfo::vip1>()
        .Property<&EquipPosInfo::vip2>()
        .Property<&EquipPosInfo::vip3>()
        .Property<&EquipPosInfo::madness>()
        .Property<&EquipPosInfo::red>()
        .Property<&EquipPosInfo::group>()
        .Property<&EquipPosInfo::lordLv>()
        .Property<&EquipPosInfo::lordName>()
        .Property<&EquipPosInfo::bless>()
        .Method<Overload<const MsgData_sEquipData&>(&EquipPosInfo::UpdateEquipInfo)>()
        .Method<Overload<const MsgData_sOtherEquipPosItem&>(&EquipPosInfo::UpdateEquipInfo)>()
        .Method<&EquipPosInfo::Pack>()
        .Method<&EquipPosInfo::Uppack>();
}

void EquipAttInfo::Describe(engine::TypeBuilder<EquipAttInfo>& type) {
    type.Property<&EquipAttInfo::uid>()
        .Property<&EquipAttInfo::strenLvl>()
        .Property<&EquipAttInfo::strenVal>()
        .Property<&EquipAttInfo::attrAddLvl>()
        .Property<&EquipAttInfo::groupId>()
        .Property<&EquipAttInfo::groupId2>()
        .Property<&EquipAttInfo::groupId2Bind>()
        .Property<&EquipAttInfo::group2Level>()
        .Property<&EquipAttInfo::superNum>()
        .Property<&EquipAttInfo::isyuangu>()
        .Property<&EquipAttInfo::godLevel>()
        .Property<&EquipAttInfo::blessLevel>()
        .Property<&EquipAttInfo::grades>()
        .Property<&EquipAttInfo::Superitems>()
        .Property<&EquipAttInfo::NewSuperitems>()
        .Method<&EquipAttInfo::GetEquipSuperVO>()
        .Method<&EquipAttInfo::GetEquipNewSuperVO>()
        .Method<&EquipAttInfo::HasEquipNewSuperVO>()
        .Method<&EquipAttInfo::GetNewSuperNum>()
        .Method<&EquipAttInfo::AddEquipSuperVO>()
        .Method<&EquipAttInfo::AddEquipNewSuperVO>()
        .Method<&EquipAttInfo::UpdateEquipSuperVO>()
        .Method<&EquipAttInfo::UpdateEquipNewSuperVO>()
        .Method<&EquipAttInfo::UpdateEquipItemInfo>()
        .Method<&EquipAttInfo::UpdateExtra>()
        .Method<&EquipAttInfo::UpdateOtherHumanEquipVO>()
        .Method<&EquipAttInfo::Pack>()
        .Method<&EquipAttInfo::Uppack>();
}

}  // namespace Orvex
