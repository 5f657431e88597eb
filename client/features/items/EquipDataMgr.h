#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "client/config/ConfigGetters.h"
#include "client/features/items/EquipInfo.h"
#include "engine/core/World.h"

namespace Orvex {

class EventParameter;
struct MsgData_sEquipExtra;
struct MsgData_sEquipGroup;
struct MsgData_sEquipGroupLvlUp;
struct MsgData_sEquipGroupPeel;
struct MsgData_sEquipGroupTwo;
struct MsgData_sEquipInfo;
struct MsgData_sEquipNewSuper;
struct MsgData_sEquipPeiYang;
struct MsgData_sEquipPosInfo;
struct MsgData_sEquipPosStarSelect;
struct MsgData_sEquipSuper;

/// How the role's equipment was improved: each slot, and each piece.
class EquipDataMgr final : public engine::WorldModule {
public:
    static EquipDataMgr& Instance() { return engine::World::Current().Module<EquipDataMgr>(); }

    explicit EquipDataMgr(engine::World&) {}
    EquipDataMgr(const EquipDataMgr&) = delete;

    void ResisterMsg();

    int32_t selectstar = 0;                                          // whose clothes the role shows
    EquipPosInfos mEquipPosInfoData;                                 // by slot
    std::map<int64_t, std::shared_ptr<EquipAttInfo>> mEquipAttinfo;  // by the piece's uid
    std::vector<EquipNewSuperVO> PeiYangitems;                       // what the last cultivation offers

    /// Made at its first use.
    std::shared_ptr<EquipPosInfo> GetEquipPosInfo(int32_t pos) { return SlotOf(mEquipPosInfoData, pos); }
    /// Of all slots.
    int32_t GetMinEqupStar();

    /// Null for a piece that nobody has told of.
    std::shared_ptr<EquipAttInfo> EquipAttrInfo(int64_t uid) const { return GetCurEquipAttInfo(uid, mEquipAttinfo); }
    /// Made at its first use.
    std::shared_ptr<EquipAttInfo> GetEquipAttrInfo(int64_t uid);
    void DelEquipAttrInfo(int64_t uid) { mEquipAttinfo.erase(uid); }
    static std::shared_ptr<EquipAttInfo> GetCurEquipAttInfo(
        int64_t equipUid, const std::map<int64_t, std::shared_ptr<EquipAttInfo>>& pieces);

    /// Whether one of the pieces is worn there.
    static bool IsEquipGroupListPos(int32_t Pos, const std::map<int64_t, int32_t>& groupPosList);
    /// Pieces of that set which the role wears.
    static int GetEquipCurGroupNum(int groupId);

    /// The clothes that equipment of that star level gives the job; 0: its own.
    int GetEquipStarModelID(int job, int equipstarid);
    /// How bright fashions shine.
    int GetFashionStar(int equipstarid);

    static void Send_CS_EquipGroup(int64_t equipId, int64_t itemUid);
    static void Send_CS_EquipGroupTwo(int64_t equipId, int32_t groupId, int32_t isBind);
    static void Send_CS_EquipSmelt(int32_t flag, int64_t needId, int32_t needNum);
    static void Send_CS_EquipGroupLvlUp(int64_t equipUid, int32_t type);
    static void Send_CS_EquipGroupPeel(int64_t equipUid);
    /// Tells panels what was chosen in one of them.
    static void Send_CC_MyEquipSelectClick(const engine::Any& obj);

    static void Describe(engine::TypeBuilder<EquipDataMgr>& type);

private:
    void OnEquipPosInfo(const MsgData_sEquipPosInfo& slots);
    void OnEquipAdd(const MsgData_sEquipAdd& equip);
    void OnEquipSuper(const MsgData_sEquipSuper& pieces);
    void OnEquipExtra(const MsgData_sEquipExtra& pieces);
    void OnEquipNewSuper(const MsgData_sEquipNewSuper& pieces);
    void OnEquipInfo(const MsgData_sEquipInfo& pieces);
    void onEquipStarSelect(const MsgData_sEquipPosStarSelect& choice);
    void OnItemDel(const EventParameter& item);
    void OnEquipGroup(const MsgData_sEquipGroup& inlaid);
    void OnEquipGroupTwo(const std::shared_ptr<MsgData_sEquipGroupTwo>& reply);
    void OnEquipGroupLvlUp(const std::shared_ptr<MsgData_sEquipGroupLvlUp>& reply);
    void OnEquipGroupPeel(const std::shared_ptr<MsgData_sEquipGroupPeel>& reply);
    void OnEquipPeiYang(const MsgData_sEquipPeiYang& rolled);
    void OnClearData();

    engine::lua::LuaFunction<GetLuaTable> m_CacheEquipStarupFunc{"ConfigData.EquipConfig.GetEquipstarupCfg"};
};

}  // namespace Orvex
