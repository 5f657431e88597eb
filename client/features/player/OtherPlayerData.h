#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "client/features/items/EquipDataMgr.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sOtherBodyTool;
struct MsgData_sOtherEquipPos;
struct MsgData_sOtherHumanBSInfoRet;
struct MsgData_sOtherHumanInfoRet;
struct MsgData_sOtherHumanXXInfoRet;
struct MsgData_sOtherMountInfoRet;

/// What can be asked about another role; several at once.
enum OtherPlayerInfoType : int {
    INFO_TYPE_BASIC = 1,
    INFO_TYPE_DETAIL = 2,
    INFO_TYPE_MOUNT = 4,
    INFO_TYPE_WUHUN = 8,
    INFO_TYPE_EQUIP = 16,
    INFO_TYPE_SUPER_HOLE = 32,
    INFO_TYPE_BODY_TOOL = 64,
    INFO_TYPE_LZ = 128,
    INFO_TYPE_SB = 256,
    INFO_TYPE_EQUIP_POS = 1024,
    INFO_TYPE_EQUIP_NEW = 8388608,
};

/// The other role that the player looks at. Its records are null until the server has sent them.
class OtherPlayerData final : public engine::WorldModule {
public:
    static OtherPlayerData& Instance() { return engine::World::Current().Module<OtherPlayerData>(); }

    explicit OtherPlayerData(engine::World&) {}
    OtherPlayerData(const OtherPlayerData&) = delete;

    /// At each new link.
    void RegisterNetMsg();
    void SendInfoQueryRequest(int64_t roleId, int type);

    int64_t RoleID = 0;
    std::shared_ptr<MsgData_sOtherHumanBSInfoRet> BasicInfo;
    std::shared_ptr<MsgData_sOtherHumanXXInfoRet> DetailInfo;
    std::shared_ptr<MsgData_sOtherMountInfoRet> MountInfo;
    std::shared_ptr<MsgData_sOtherBodyTool> BodyToolInfo;
    std::vector<bool> VIPState{false, false, false};

    // 0 while the record is missing.

    int Prof() const;
    int RideID() const;
    /// What it wears in that slot.
    int GetEquipID(int pos) const;
    int GetDressModelID() const;
    int GetWeaponModelID() const;
    int GetWingModelID() const;
    /// Made at its first use.
    std::shared_ptr<EquipPosInfo> GetOtherEquipPosInfo(int pos) { return SlotOf(mEquipPosInfoData, pos); }

    static void Describe(engine::TypeBuilder<OtherPlayerData>& type);

private:
    void OnAnswer(const MsgData_sOtherHumanInfoRet& answer);
    void OnBasic(const std::shared_ptr<MsgData_sOtherHumanBSInfoRet>& basic);
    void OnDetail(const std::shared_ptr<MsgData_sOtherHumanXXInfoRet>& detail);
    void OnMount(const std::shared_ptr<MsgData_sOtherMountInfoRet>& mount);
    void OnBodyTool(const std::shared_ptr<MsgData_sOtherBodyTool>& tools);
    void OnEquipPos(const MsgData_sOtherEquipPos& slots);
    void OnCleanup();
    void DropRecords();

    EquipPosInfos mEquipPosInfoData;  // by slot
};

}  // namespace Orvex
