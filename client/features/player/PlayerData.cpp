#include "client/features/player/PlayerData.h"

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/SkillData.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "engine/core/Describe.h"

namespace Orvex {

PlayerData::PlayerData(engine::World&) {
    Hear<&PlayerData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    MakeModels();
}

void PlayerData::RegisterNetMsg() {
    Hear<&PlayerData::OnMeInfo>(NetMsgDef::S_MEINFO, this);
    Hear<&PlayerData::OnPower>(NetMsgDef::S_MODLE_FIGHT_CHANGE, this);
    Hear<&PlayerData::OnPKRule>(NetMsgDef::S_SET_PK_RULE, this);
    RegisterModels();
}

void PlayerData::OnUpdateAttr(const std::vector<MsgData_sClientAttr>& changes) {
    const auto life = [this] { return std::pair(mBasicAttr.CurHP(), mBasicAttr.MaxHP()); };
    const auto old = life();
    for (auto& change : changes)
        mBasicAttr.SetBasicAttrValue(BaseAttr::GetBasicAttrTypeFromStatType(change.AttrType), change.AttrValue);
    if (life() != old) Raise(GE_PLAYER_HP, EventParameter::Get());
}

void PlayerData::OnMeInfo(const MsgData_sMeInfo& me) {
    mBasicAttr.ClearBasicAttr();
    RoleID = me.RoleID;
    mBasicAttr.mName = UiUtil::GetNetString(me.RoleName);
    mBasicAttr.SetProf(me.Job);
    ConfigDataMgr::Instance().Ride().playerProf = me.Job;
    mBasicAttr.SetGender(me.Gender);
    mBasicAttr.Dress = me.Dress;
    mBasicAttr.Weapon = me.Weapon;
    mBasicAttr.Wing = me.Wing;
    mBasicAttr.FashionDress = me.FashionDress;
    mBasicAttr.FashionWeapon = me.FashionWeapon;
    mBasicAttr.FashionWing = me.FashionWing;
    mBasicAttr.FashionState = me.FashionState;
    mBasicAttr.EquipStarMin = me.EquipStarMin;
    mBasicAttr.ShenBing = me.ShenBing;
    mBasicAttr.Footprints = me.Footprints;
    mBasicAttr.FaBao = me.FaBao;
    mBasicAttr.ZhenFa = me.ZhenFaID;
    mBasicAttr.Faction = me.ZhenYing;
    mBasicAttr.MinglunID = me.MingLunLevel;
    mBasicAttr.mLordId = me.GuanZhi;
    mBasicAttr.LordSuitId = me.LordSuitId;
    mBasicAttr.WeddingId = me.WeddingId;
    mBasicAttr.TransferLevel = BaseAttr::GetTransferLevel(me.TransferID);
    if (auto fights = CoreEntry::gAutoAIMgr()) fights->ReloadConfig();
}

void PlayerData::OnPower(const MsgData_sModleFightChange& power) {
    constexpr int ofSkills = 9;
    if (power.ModleType == ofSkills) SkillData::Instance().Power = power.Value;
    EventParameterPtr parameter = EventParameter::Get(power.Value);
    parameter->intParameter = power.ModleType;
    Raise(GE_MODLE_POWER_CHANGE, parameter);
}

void PlayerData::Describe(engine::TypeBuilder<PlayerData>& type) {
    type.Property<&PlayerData::Instance>()
        .Property<&PlayerData::m_attr>("BaseAttr")
        .Property<&PlayerData::DataIsInited>()
        .Property<&PlayerData::RoleID>();
    DescribeModels(type);
}

}  // namespace Orvex
