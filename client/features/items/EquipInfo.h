#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "client/net/records/EquipVO.h"

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

struct MsgData_sEquipAdd;
struct MsgData_sEquipData;
struct MsgData_sEquipExtraVO;
struct MsgData_sItemEquipVO;
struct MsgData_sNewSuperVO;
struct MsgData_sOtherEquipPosItem;
struct MsgData_sOtherHumanItemEquipVO;
struct MsgData_sSuperVO;

/// Where the role wears its equipment.
enum class PlayerEquipPos : int {
    Weapon,
    Shoulder,
    Cloth,
    Belt,
    Pant,
    Shoes,
    Gloves,
    Necklace,
    Accessory,
    RingL,
};

/// What a slot gives to the equipment that is worn there.
struct EquipPosInfo {
    int32_t level = 0, exp = 0, starLevel = 0;
    int32_t vip1 = 0, vip2 = 0, vip3 = 0;
    int32_t madness = 0;
    int32_t red = 0, group = 0;
    std::pair<int32_t, int32_t> lordLv;
    std::pair<std::string, std::string> lordName;
    int32_t bless = 0;

    void UpdateEquipInfo(const MsgData_sEquipData& slot);
    void UpdateEquipInfo(const MsgData_sOtherEquipPosItem& slot);

    // For links in chat lines.

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);

    static void Describe(engine::TypeBuilder<EquipPosInfo>& type);
};
using EquipPosInfos = std::map<int32_t, std::shared_ptr<EquipPosInfo>>;
/// Made at its first use.
std::shared_ptr<EquipPosInfo> SlotOf(EquipPosInfos& slots, int32_t pos);

/// How one piece of equipment was improved.
struct EquipAttInfo {
    int64_t uid = 0;
    int32_t strenLvl = 0, strenVal = 0;
    int32_t attrAddLvl = 0;
    int32_t groupId = 0, groupId2 = 0, groupId2Bind = 0, group2Level = 0;
    int32_t superNum = 0;
    int32_t isyuangu = 0;
    int32_t godLevel = 0, blessLevel = 0;
    int32_t grades = 0;
    std::vector<std::shared_ptr<EquipSuperVO>> Superitems;
    std::vector<std::shared_ptr<EquipNewSuperVO>> NewSuperitems;  // those with id 0 are empty

    /// By its own uid, not the piece's. Null when there is none.
    std::shared_ptr<EquipSuperVO> GetEquipSuperVO(int64_t rowUid) const;
    std::shared_ptr<EquipNewSuperVO> GetEquipNewSuperVO(int32_t id) const;
    bool HasEquipNewSuperVO() const;
    /// Those that were washed.
    int32_t GetNewSuperNum() const;

    // Scripts may call these without a record, which changes nothing.

    void AddEquipSuperVO(const MsgData_sSuperVO* row);
    void AddEquipNewSuperVO(const MsgData_sNewSuperVO* row);
    // Change the row that is there, or add one.
    void UpdateEquipSuperVO(const MsgData_sSuperVO* row);
    void UpdateEquipNewSuperVO(const MsgData_sNewSuperVO* row);

    /// Its rows come after those that are there.
    void Add(const MsgData_sEquipAdd& equip);
    void UpdateEquipItemInfo(const MsgData_sItemEquipVO* equip);
    void UpdateExtra(const MsgData_sEquipExtraVO* extra);
    void UpdateOtherHumanEquipVO(const MsgData_sOtherHumanItemEquipVO* equip);

    // For links in chat lines, without the grades. What announces more rows than there are throws ReadError.

    void Pack(NetWriteBuffer& buffer) const;
    void Uppack(NetReadBuffer& buffer);

    static void Describe(engine::TypeBuilder<EquipAttInfo>& type);
};

}  // namespace Orvex
