#include "client/features/player/PlayerData.h"

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/RideData.h"
#include "client/features/player/SkillData.h"
#include "client/net/NetMgr.h"
#include "client/net/game/DailyMsgMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "client/ui/hud/HPBarManager.h"
#include "engine/core/Describe.h"

namespace Orvex {

PlayerData::PlayerData(engine::World&) {
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&PlayerData::OnCleanup>(this), true);
    // They listen from now on.
    FubenMsgMgr::Instance();
    DailyMsgMgr::Instance();
}

void PlayerData::RegisterNetMsg() {
    CoreEntry::netMgr()->AddHandler(NetMsgDef::S_MEINFO, MsgHandler::Of<&PlayerData::OnMeInfo>(this));
    CoreEntry::netMgr()->AddHandler(NetMsgDef::S_MODLE_FIGHT_CHANGE, MsgHandler::Of<&PlayerData::OnPower>(this));
    SkillData::Instance().RegisterNetMsg();
    RideData::Instance().RegisterNetMsg();
    HPBarManager::Instance().RegisterGameEventListener();
}

void PlayerData::OnUpdateAttr(const std::vector<MsgData_sClientAttr>& changes) {
    const auto life = [this] { return std::pair(mBasicAttr.CurHP(), mBasicAttr.MaxHP()); };
    const auto old = life();
    for (auto& change : changes)
        mBasicAttr.SetBasicAttrValue(BaseAttr::GetBasicAttrTypeFromStatType(change.AttrType), change.AttrValue);
    if (life() != old) Raise(GE_PLAYER_HP, EventParameter::Get());
}

void PlayerData::OnMeInfo(const MsgDataPtr& message) {
    auto* me = dynamic_cast<MsgData_sMeInfo*>(message.get());
    if (!me) return;
    mBasicAttr.ClearBasicAttr();
    RoleID = me->RoleID;
    mBasicAttr.mName = UiUtil::GetNetString(me->RoleName);
    mBasicAttr.SetProf(me->Job);
    mBasicAttr.SetGender(me->Gender);
    mBasicAttr.Dress = me->Dress;
    mBasicAttr.Weapon = me->Weapon;
    mBasicAttr.Wing = me->Wing;
    mBasicAttr.FashionDress = me->FashionDress;
    mBasicAttr.FashionWeapon = me->FashionWeapon;
    mBasicAttr.FashionWing = me->FashionWing;
    mBasicAttr.FashionState = me->FashionState;
    mBasicAttr.EquipStarMin = me->EquipStarMin;
    mBasicAttr.ShenBing = me->ShenBing;
    mBasicAttr.Footprints = me->Footprints;
    mBasicAttr.FaBao = me->FaBao;
    mBasicAttr.ZhenFa = me->ZhenFaID;
    mBasicAttr.Faction = me->ZhenYing;
    mBasicAttr.MinglunID = me->MingLunLevel;
    mBasicAttr.mLordId = me->GuanZhi;
    mBasicAttr.LordSuitId = me->LordSuitId;
    mBasicAttr.WeddingId = me->WeddingId;
    mBasicAttr.TransferLevel = BaseAttr::GetTransferLevel(me->TransferID);
    if (auto fights = CoreEntry::gAutoAIMgr()) fights->ReloadConfig();
}

void PlayerData::OnPower(const MsgDataPtr& message) {
    constexpr int ofSkills = 9;
    auto* power = dynamic_cast<MsgData_sModleFightChange*>(message.get());
    if (!power) return;
    if (power->ModleType == ofSkills) SkillData::Instance().Power = power->Value;
    EventParameterPtr parameter = EventParameter::Get(power->Value);
    parameter->intParameter = power->ModleType;
    Raise(GE_MODLE_POWER_CHANGE, parameter);
}

void PlayerData::Describe(engine::TypeBuilder<PlayerData>& type) {
    type.Property<&PlayerData::Instance>()
        .Property<&PlayerData::Attr>("BaseAttr")
        .Property<&PlayerData::DataIsInited>()
        .Property<&SkillData::Instance>("SkillData")
        .Property<&PlayerData::RoleID>();
}

}  // namespace Orvex
