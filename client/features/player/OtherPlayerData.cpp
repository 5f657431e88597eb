/*
 * Holds what the server tells about one other role at a time. SendInfoQueryRequest sets the role
 * and asks; the answers come as separate messages, each stored before its event is raised. Until
 * then the getters give 0, so a caller should wait for the event of the record it needs. Item and
 * model IDs are worked out from BasicInfo on each call and aren't cached.
 */
#include "client/features/player/OtherPlayerData.h"

#include "client/actors/spawn/ActorLoader.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ItemDataConfig.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/OtherPlayer.h"
#include "engine/core/Describe.h"

namespace Orvex {

void OtherPlayerData::RegisterNetMsg() {
    Hear<&OtherPlayerData::OnEquipPos>(GE_EQUIP_OTHER_POSINFO, this);
    Hear<&OtherPlayerData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    auto net = CoreEntry::netMgr();
    net->bindMsgHandler(NetMsgDef::S_OTHER_PLAYER_INFO, HandlerFor<&OtherPlayerData::OnAnswer>(this));
    net->bindMsgHandler(NetMsgDef::S_OTHER_PLAYER_BASE, HandlerFor<&OtherPlayerData::OnBasic>(this));
    net->bindMsgHandler(NetMsgDef::S_OTHER_PLAYER_DETAIL, HandlerFor<&OtherPlayerData::OnDetail>(this));
    net->bindMsgHandler(NetMsgDef::S_OTHER_PLAYER_MOUNT, HandlerFor<&OtherPlayerData::OnMount>(this));
    net->bindMsgHandler(NetMsgDef::S_OTHER_PLAYER_BODY_TOOL, HandlerFor<&OtherPlayerData::OnBodyTool>(this));
}

// The type is a sum of OtherPlayerInfoType flags: 1 + 4 = 5 asks for the basic and the mount
// record in one request.
void OtherPlayerData::SendInfoQueryRequest(int64_t roleId, int type) {
    // The records of the former role have to go before the new answers arrive, or the getters
    // would mix two roles. Asking again about the same role keeps them, so a window can go on
    // showing them meanwhile.
    if (roleId != RoleID) DropRecords();
    RoleID = roleId;
    Send<MsgData_cOtherHumanInfo>("", roleId, type);
}

// Only lets go of the pointers: whoever still shares a record keeps it. No event tells of it.
void OtherPlayerData::DropRecords() {
    BasicInfo = nullptr;
    DetailInfo = nullptr;
    MountInfo = nullptr;
    BodyToolInfo = nullptr;
}

void OtherPlayerData::OnCleanup() {
    RoleID = 0;
    DropRecords();
    // The length must stay three, because OnBasic takes it as the number of flag bits to read.
    VIPState.assign(3, false);
}

void OtherPlayerData::OnAnswer(const MsgData_sOtherHumanInfoRet& answer) {
    // Carries just the result of the request; the records themselves come in their own messages.
    Raise(GE_OTHER_PLAYER_INFO, EventParameter::Get(answer.Result));
}

void OtherPlayerData::OnBasic(const std::shared_ptr<MsgData_sOtherHumanBSInfoRet>& basic) {
    // The three highest bits tell which memberships it has.
    constexpr int levelBits = 29;
    // With bit 31 set, the signed level is negative; as unsigned, it can be shifted and masked as
    // plain bits.
    const auto packed = static_cast<uint32_t>(basic->VIPLevel);
    // Entry 0 is bit 31, entry 1 bit 30 and entry 2 bit 29. For 0xA0000003 this gives true, false,
    // true, and the mask below leaves level 3.
    for (size_t i = 0; i < VIPState.size(); ++i) VIPState[i] = packed >> (31 - i) & 1;
    // Changes the received record itself, so later readers find the bare level. The flags must be
    // taken out first; unpacking the same record a second time would read all three as false.
    basic->VIPLevel = static_cast<int32_t>(packed & ((1u << levelBits) - 1));
    BasicInfo = basic;
    Raise(GE_OTHER_PLAYER_BASIC);
}

void OtherPlayerData::OnDetail(const std::shared_ptr<MsgData_sOtherHumanXXInfoRet>& detail) {
    DetailInfo = detail;
    Raise(GE_OTHER_PLAYER_DETAIL);
}
void OtherPlayerData::OnMount(const std::shared_ptr<MsgData_sOtherMountInfoRet>& mount) {
    MountInfo = mount;
    Raise(GE_OTHER_PLAYER_MOUNT);
}
void OtherPlayerData::OnBodyTool(const std::shared_ptr<MsgData_sOtherBodyTool>& tools) {
    BodyToolInfo = tools;
    Raise(GE_OTHER_PLAYER_BODY_TOOL);
}

void OtherPlayerData::OnEquipPos(const MsgData_sOtherEquipPos& slots) {
    // The message replaces all slots: one that it doesn't name is gone, and GetOtherEquipPosInfo
    // then makes a new one when asked.
    mEquipPosInfoData.clear();
    for (const MsgData_sOtherEquipPosItem& slot : slots.items) GetOtherEquipPosInfo(slot.pos)->UpdateEquipInfo(slot);
}

int OtherPlayerData::Prof() const { return BasicInfo ? BasicInfo->Prof : 0; }
int OtherPlayerData::RideID() const { return MountInfo ? MountInfo->RideLevel : 0; }

// Finds the slot of each worn item through the config and returns the first item whose "pos"
// matches, or 0 when none does.
int OtherPlayerData::GetEquipID(int pos) const {
    if (!BasicInfo) return 0;
    ItemDataConfig& items = ConfigDataMgr::Instance().BagItem();
    for (const MsgData_sOtherHumanItemEquipVO& worn : BasicInfo->ItemEquipList) {
        ConfigRow row = items.GetEquipGroupConfig(worn.TID);
        // The group config goes first and the plain equip config serves only as a fallback. An
        // item with a row in neither is passed over.
        if (!row) row = items.GetEquipConfig(worn.TID);
        if (row && row.Get<int>("pos") == pos) return worn.TID;
    }
    return 0;
}

int OtherPlayerData::GetDressModelID() const {
    if (!BasicInfo) return 0;
    // The fashion goes in along with the ordinary dress, and ActorLoader settles which model
    // results. The weapon and the wing work the same way.
    return ActorLoader::GetClothesModelID(BasicInfo->FashionDress, BasicInfo->Dress, BasicInfo->Prof, 0);
}
int OtherPlayerData::GetWeaponModelID() const {
    if (!BasicInfo) return 0;
    return ActorLoader::GetWeaponModelID(BasicInfo->FashionWeapon, BasicInfo->ShenBing, BasicInfo->Weapon,
                                         BasicInfo->Prof);
}
int OtherPlayerData::GetWingModelID() const {
    return BasicInfo ? ActorLoader::GetWingModelID(BasicInfo->FashionWing, BasicInfo->Wing, BasicInfo->Prof) : 0;
}

void OtherPlayerData::Describe(engine::TypeBuilder<OtherPlayerData>& type) {
    type.Property<&OtherPlayerData::Instance>()
        .Method<&OtherPlayerData::SendInfoQueryRequest>()
        .Property<&OtherPlayerData::RoleID>()
        .Property<&OtherPlayerData::BasicInfo>()
        .Property<&OtherPlayerData::DetailInfo>()
        .Property<&OtherPlayerData::MountInfo>()
        .Property<&OtherPlayerData::BodyToolInfo>()
        .Property<&OtherPlayerData::VIPState>()
        .Property<&OtherPlayerData::Prof>()
        .Property<&OtherPlayerData::RideID>()
        .Method<&OtherPlayerData::GetEquipID>()
        .Method<&OtherPlayerData::GetDressModelID>()
        .Method<&OtherPlayerData::GetWeaponModelID>()
        .Method<&OtherPlayerData::GetWingModelID>()
        .Method<&OtherPlayerData::GetOtherEquipPosInfo>();
}

}  // namespace Orvex
