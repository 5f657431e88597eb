/*
 * Keeps the logged-in role in step with the server and tells the rest of the client and the
 * scripts when it changes. The constructor creates the models, RegisterNetMsg later connects the
 * messages, and S_MEINFO then fills the one shared BaseAttr and asks the server for mail, team and
 * arena data. The scripts' ModelManager is called at three points: after registration, after the
 * role's data has been taken over, and at cleanup. Describe gives the scripts their view of the
 * same data, so names and accessors there are a contract with them.
 */
#include "client/features/player/PlayerData.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/COtherPlayer.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/RideDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/FunctionData.h"
#include "client/features/player/RoleData.h"
#include "client/features/social/TeamData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Arena.h"
#include "client/net/records/Login.h"
#include "client/net/records/Progression.h"
#include "client/net/records/Scene.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

/// The scripts' own models follow the role by these functions of "ModelManager".
void TellScripts(const char* function) {
    using engine::lua::Table;
    // Without a running script environment the call is simply skipped.
    auto* scripts = engine::lua::Environment::Current();
    if (!scripts) return;
    const Table models(scripts->Find("ModelManager"));
    engine::lua::Function<void(Table)> call(models.Get<engine::lua::Value>(function));
    call.name = std::string("ModelManager.") + function;
    // The table is passed as the first argument, as a Lua call with a colon would do, so the
    // script function finds ModelManager in self.
    call(models);
}

// Makes one getter per BaseAttr member, so Describe can offer the members as if they were
// PlayerData's own. The auto return type yields a copy, so changing the result leaves the role's
// record alone.
template <auto member>
auto OfRole() {
    return PlayerData::Instance().Attr().*member;
}

}  // namespace

PlayerData::PlayerData(engine::World&) {
    // Heard from construction on, so a cleanup is handled even when RegisterNetMsg has not run
    // yet.
    Hear<&PlayerData::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    MakeModels();
}

// The C++ handlers and models are registered ahead of the scripts, which come last.
void PlayerData::RegisterNetMsg() {
    Hear<&PlayerData::OnTeleportFreeTime>(NetMsgDef::S_TELEPORT_FREE_TIME, this);
    Hear<&PlayerData::OnMeInfo>(NetMsgDef::S_MEINFO, this);
    Hear<&PlayerData::OnWorldLevel>(NetMsgDef::S_WORLDLEVEL, this);
    Hear<&PlayerData::OnPower>(NetMsgDef::S_MODLE_FIGHT_CHANGE, this);
    Hear<&PlayerData::OnPKRule>(NetMsgDef::S_SET_PK_RULE, this);
    Hear<&PlayerData::OnEnterScene>(GE_SC_MAINPLAYER_ENTER_SCENE, this);
    RegisterModels();
    TellScripts("RegisterNetMsg");
}

void PlayerData::UnregisterNetMsg() { FunctionData::Instance().UnregisterNetMsg(); }

std::string PlayerData::GetPlayerName(const std::string& name, int& server) {
    server = 0;
    return name;
}

// The job is kept in two places, the attributes and the mount configuration. Setting the attribute
// alone would leave the configuration with the former job; scripts that assign Job come through
// here too.
void PlayerData::SetJob(int job) {
    mBasicAttr.SetProf(job);
    ConfigDataMgr::Instance().Ride().playerProf = job;
}

// Takes over the whole role at login. The order matters: fields first, then GE_PLAYER_INFO, then
// requests and scripts, and GE_PLAYER_DATA_INIT at the very end.
void PlayerData::OnMeInfo(const MsgData_sMeInfo& me) {
    RoleData::Instance().serverID = me.RoleID;
    RoleData::Instance().faction = me.ZhenYing;
    // Has to stay ahead of the assignments below, which fill the record anew.
    mBasicAttr.ClearBasicAttr();
    RoleID = me.RoleID;
    Icon = me.Icon;
    mBasicAttr.mName = UiUtil::GetNetString(me.RoleName);
    SetJob(me.Job);
    mBasicAttr.SetGender(me.Gender);
    mBasicAttr.Dress = me.Dress;
    mBasicAttr.Weapon = me.Weapon;
    mBasicAttr.Wing = me.Wing;
    mBasicAttr.FashionDress = me.FashionDress;
    mBasicAttr.FashionWeapon = me.FashionWeapon;
    mBasicAttr.FashionWing = me.FashionWing;
    mBasicAttr.FashionState = me.FashionState;
    mBasicAttr.EquipStarMin = me.EquipStarMin;
    // Held twice: GetWeaponModelID reads ShenBingId, while the other copy travels with the
    // attributes.
    mBasicAttr.ShenBing = ShenBingId = me.ShenBing;
    mBasicAttr.Footprints = me.Footprints;
    mBasicAttr.FaBao = me.FaBao;
    mBasicAttr.ZhenFa = me.ZhenFaID;
    mBasicAttr.Faction = me.ZhenYing;
    mBasicAttr.MinglunID = me.MingLunLevel;
    mBasicAttr.mLordId = me.GuanZhi;
    mBasicAttr.LordSuitId = me.LordSuitId;
    mBasicAttr.WeddingId = me.WeddingId;
    mBasicAttr.TransferLevel = BaseAttr::GetTransferLevel(me.TransferID);
    // Raised once the fields above are set, so a listener can read the new role from here. The
    // player object and the script models have not been brought up to date by this method yet.
    Raise(GE_PLAYER_INFO);
    if (auto fights = CoreEntry::gAutoAIMgr()) fights->ReloadConfig();

    NetLogicGame::Instance().SendReqDianfengInfo();
    NetLogicGame::Instance().SendReqGetMailList();
    // The role's data may come before its object is in the world; then there is nothing to copy
    // to, and the attributes still hold the values.
    if (CPlayerObject* player = MainPlayer()) {
        player->m_BaseAttr->mName = mBasicAttr.mName;
        player->m_BaseAttr->mLordId = mBasicAttr.mLordId;
        player->mFaction = me.ZhenYing;
    }
    TeamData::SendTeamInfoRequest(0);
    TellScripts("InitPlayerData");
    Send<MsgData_cReqMeArenaInfo>("");
    Send<MsgData_cReqArenaList>("", 1);
    // Comes after InitPlayerData, so listeners that need the script models should use this event
    // and not GE_PLAYER_INFO.
    Raise(GE_PLAYER_DATA_INIT);
}

void PlayerData::OnCleanup() {
    m_DataIsInited = false;
    // The scripts are reset while the attributes still hold the old role, but DataIsInited already
    // answers false.
    TellScripts("Reset");
    // Assigns into the existing object instead of replacing it, so scripts that kept BaseAttr see
    // it emptied and later see the next role in it.
    mBasicAttr = {};
}

void PlayerData::Describe(engine::TypeBuilder<PlayerData>& type) {
    // A name given as a string is the one the scripts use: m_attr is BaseAttr to them, and OfRole
    // getters need one since they are no members of PlayerData. Job is registered with a setter as
    // well, so assigning it runs SetJob.
    type.Property<&PlayerData::Instance>()
        .Property<&PlayerData::m_attr>("BaseAttr")
        .Property<&PlayerData::DataIsInited>()
        .Method<&PlayerData::SetDataInited>()
        .Method<&PlayerData::RegisterNetMsg>()
        .Method<&PlayerData::UnregisterNetMsg>()
        .Method<&PlayerData::GetPlayerName, 0>()
        .Property<&PlayerData::RoleID>()
        .Property<&PlayerData::Icon>()
        .Property<&PlayerData::Job, &PlayerData::SetJob>()
        .Property<&OfRole<&BaseAttr::mName>>("Name")
        .Property<&OfRole<&BaseAttr::Wing>>("Wing")
        .Property<&OfRole<&BaseAttr::ZhenFa>>("ZhenFa")
        .Property<&OfRole<&BaseAttr::Faction>>("Faction")
        .Property<&OfRole<&BaseAttr::Dress>>("Dress")
        .Property<&OfRole<&BaseAttr::Weapon>>("Weapon")
        .Property<&OfRole<&BaseAttr::FashionWing>>("FashionWing")
        .Property<&OfRole<&BaseAttr::FashionDress>>("FashionDress")
        .Property<&OfRole<&BaseAttr::FashionWeapon>>("FashionWeapon")
        .Property<&OfRole<&BaseAttr::FashionState>>("FashionState")
        .Property<&OfRole<&BaseAttr::Footprints>>("Footprints")
        .Property<&OfRole<&BaseAttr::FaBao>>("FaBao")
        .Constant("ServerGroup", 0)
        .Property<&PlayerData::ShenBingId>()
        .Method<&PlayerData::GetDressModelID>()
        .Method<&PlayerData::GetWeaponModelID>()
        .Method<&PlayerData::GetWingModelID>()
        .Method<&PlayerData::GetWeddingID>()
        .Method<&PlayerData::OnShowChanged>()
        .Property<&PlayerData::CurPKMode>()
        .Property<&PlayerData::SelfPK>()
        .Property<&PlayerData::CurPKState>()
        .Method<&PlayerData::IsCanAttack>()
        .Method<&PlayerData::SendSetPKRuleRequest>()
        .Property<&PlayerData::LastNoteSwitchPKTime>()
        .Property<&PlayerData::PathTarget>()
        .Method<&PlayerData::MoveToPos>()
        .Method<&PlayerData::MovoToMap>()
        .Method<&PlayerData::StopMove>()
        .Method<&PlayerData::GetPlayer>()
        .Property<&PlayerData::ReviceHideLessTime>();
    // Both add to the same type, so currencies, attributes and models appear beside the properties
    // above.
    DescribeAttributes(type);
    DescribeModels(type);
}

}  // namespace Orvex
