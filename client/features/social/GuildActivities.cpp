/*
 * Handles what members do for and with their guild: requests go out through the Send methods, and
 * answers come to the On handlers that RegisterActivities binds. A handler first brings the shared
 * state up to date, often fields of GuildInfo, which may be null, and then raises a game event.
 * Where an answer reports a success, the new value is sometimes worked out here instead of being
 * read from the message. ClearActivities drops applications, alliance, prayer states and the
 * rolled aid when the guild's data is cleared.
 */
#include "client/actors/MainPlayer.h"
#include "client/actors/entity/PlayerHP.h"
#include "client/core/CurrencyType.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/features/social/GuildData.h"
#include "client/features/social/ScriptList.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Guild.h"
#include "client/net/records/GuildAlliance.h"
#include "client/net/records/Login.h"
#include "engine/core/Describe.h"

/// Donations, skills, aid, prayers, the alliance and the impeachment of the master.
namespace Orvex {

// Called at the end of RegisterNetMsg, so both halves of the class start to listen together.
void GuildData::RegisterActivities() {
    Hear<&GuildData::OnPlayerNameChange>(GE_PLAYER_NAME_CHANGE, this);
    Hear<&GuildData::OnLevelUpGuildSkill>(NetMsgDef::S_GUILD_LEVEL_UP_SKILL, this);
    Hear<&GuildData::OnContribute>(NetMsgDef::S_GUILD_CONTRIBUTE, this);
    Hear<&GuildData::OnLevelUpMyGuildSkill>(NetMsgDef::S_GUILD_LEVEL_UP_MY_SKILL, this);
    Hear<&GuildData::OnAidInfo>(NetMsgDef::S_GUILD_AID_INFO, this);
    Hear<&GuildData::OnAidBap>(NetMsgDef::S_GUILD_AID_BAP, this);
    Hear<&GuildData::OnAidLevelUp>(NetMsgDef::S_GUILD_AID_LEVEL_UP, this);
    Hear<&GuildData::OnUpDateMyInfo>(NetMsgDef::S_GUILD_UPDATE_MY_INFO, this);
    Hear<&GuildData::OnPrayInfo>(NetMsgDef::S_GUILD_PRAY_INFO, this);
    Hear<&GuildData::OnPray>(NetMsgDef::S_GUILD_PRAY, this);
    Hear<&GuildData::OnCreateAlliance>(NetMsgDef::S_GUILD_CREATE_ALLIANCE, this);
    Hear<&GuildData::OnDismissAlliance>(NetMsgDef::S_GUILD_DISMISS_ALLIANCE, this);
    Hear<&GuildData::OnAllianceApplyList>(NetMsgDef::S_GUILD_ALLIANCE_APPLY_LIST, this);
    Hear<&GuildData::OnAllianceInfo>(NetMsgDef::S_GUILD_ALLIANCE_INFO, this);
    Hear<&GuildData::OnAllianceVerifyApply>(NetMsgDef::S_GUILD_ALLIANCE_VERIFY_APPLY, this);
    Hear<&GuildData::OnMilitary>(NetMsgDef::S_GUILD_MILITARY, this);
    Hear<&GuildData::OnTanheQuery>(NetMsgDef::S_GUILD_QUERY_TANHE, this);
    Hear<&GuildData::OnTanhe>(NetMsgDef::S_GUILD_TANHE, this);
}

// A result of 0 means either that the resource isn't in the list or has run out, or that no guild
// is known.
int GuildData::GetResNumber(int32_t id) const {
    if (GuildInfo)
        for (const auto& resource : GuildInfo->GuildResList)
            if (resource.ItemId == id) return resource.Count;
    return 0;
}
// Groups count from 1, the list from 0: with five skills, gid 5 reads index 4, while 0 and 6 give
// 0. The range is checked before the cast, which would turn a negative number into a huge index.
int GuildData::GetGuildSkill(int gid) const {
    if (!GuildInfo || gid <= 0 || gid > static_cast<int>(GuildInfo->GuildSkillList.size())) return 0;
    return GuildInfo->GuildSkillList[static_cast<size_t>(gid) - 1].SkillId;
}
void GuildData::RemoveAllianceApplyInfo(int64_t id) {
    TakeFrom(AllianceApplysList, &MsgData_sRespGuildAllianceApplysVo::Id, id);
}
// ClearData ends with this. The assign also restores the full length of PrayState, which OnPray
// needs and scripts may have changed.
void GuildData::ClearActivities() {
    AllianceApplysList.clear();
    AllianceInfo = nullptr;
    PrayState.assign(prayers, 0);
    TempAidAttr = nullptr;
}

void GuildData::SendLevelUpGuildSkillRequest(int32_t group) { Send<MsgData_cLvUpGuildSkill>("", group); }
void GuildData::SendContributeRequest(int32_t item, int32_t count) { Send<MsgData_cGuildContribute>("", item, count); }
void GuildData::SendLevelUpMySkillRequest(int32_t group) { Send<MsgData_cLevelUpMyGuildSkill>("", group); }
// Size has to match the number of entries, so both come from ids.
void GuildData::SendAllianceApplysVerifyRequest(int32_t op, const std::vector<int64_t>& ids) {
    MsgData_cGuildAllianceVerify request;
    request.Verify = op;
    request.Size = static_cast<int32_t>(ids.size());
    for (int64_t id : ids) request.GuildAllianceApplyList.emplace_back().GuildId = id;
    Send(request);
}
// An id of 0 stands for the own guild.
void GuildData::SendGuildAllianceRequest(int64_t id) const { Send<MsgData_cCreateAlliance>("", id ? id : GuildID); }
// Emptied before asking, so no outdated application shows until OnAllianceApplyList brings the new
// list.
void GuildData::SendQueryAllianceApplysRequest() {
    AllianceApplysList.clear();
    Send<MsgData_cQueryGuildAllianceApplys>("");
}
// The roll kept by OnAidBap is dropped at once, whatever op is, without waiting for an answer.
void GuildData::SendAidOPRequest(int32_t op) {
    TempAidAttr = nullptr;
    Send<MsgData_cReqClearBapAidInfo>("", op);
}
void GuildData::SendAidInfoRequest() { Send<MsgData_cReqAidInfo>(""); }
void GuildData::SendAidBapRequest() { Send<MsgData_cReqUnionBapAid>(""); }
void GuildData::SendAidLevelUpRequest() { Send<MsgData_cReqAidUpLevel>(""); }
void GuildData::SendPrayInfoRequest() { Send<MsgData_cReqGetUnionPray>(""); }
void GuildData::SendPrayOPRequest(int32_t id) { Send<MsgData_cReqUnionPray>("", id); }
void GuildData::SendQueryTanhe() { Send<MsgData_cGuildQueryTanhe>(""); }
void GuildData::SendTanhe() { Send<MsgData_cGuildTanhe>(""); }

void GuildData::OnLevelUpGuildSkill(const MsgData_sLvUpGuildSkill& result) {
    Tell(GE_GUILD_LEVEL_UP_SKILL, result.Result, result.GroupId);
}
// The message brings new totals, not differences, so they replace the old ones. The event goes out
// even without a guild.
void GuildData::OnContribute(const MsgData_sGuildContribute& donation) {
    if (GuildInfo) {
        GuildInfo->Captial = donation.Captial;
        GuildInfo->GuildResList = donation.GuildResList;
    }
    Raise(GE_GUILD_CONTRIBUTE, EventParameter::Get());
}
// The new skill id is counted up here: for group 3, a SkillId of 7 at index 2 becomes 8. This
// rests on successive levels having successive ids. A group outside the list changes nothing, yet
// the event still goes out.
void GuildData::OnLevelUpMyGuildSkill(const MsgData_sLevelUpMyGuildSkill& result) {
    if (result.Result == 0 && GuildInfo && result.Id >= 1 &&
        result.Id <= static_cast<int32_t>(GuildInfo->GuildSkillList.size()))
        ++GuildInfo->GuildSkillList[static_cast<size_t>(result.Id) - 1].SkillId;
    Tell(GE_GUILD_LEVEL_UP_MY_SKIL, result.Result, result.Id);
}

void GuildData::OnAidInfo(const std::shared_ptr<MsgData_sBackAidInfo>& info) {
    AidInfo = info;
    Raise(GE_GUILD_AID_INFO, EventParameter::Get());
}
// The roll stays until SendAidOPRequest or ClearActivities drops it or another one replaces it.
// The event carries the same object, not a copy.
void GuildData::OnAidBap(const std::shared_ptr<MsgData_sBackAidBapInfo>& rolled) {
    TempAidAttr = rolled;
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = rolled;
    Raise(GE_GUILD_AID_BAP, parameter);
}
// Changes the object that OnAidInfo stored, so whoever holds it sees the new level.
void GuildData::OnAidLevelUp(const MsgData_sBackAidUpLevelInfo& result) {
    if (result.Result == 0 && AidInfo) ++AidInfo->AidLevel;
    Tell(GE_GUILD_AID_LEVEL_UP, result.Result);
}

void GuildData::OnUpDateMyInfo(const MsgData_sUpdateMyGuildMemInfo& update) {
    // The local pointer keeps the record alive: a listener of the currency event may replace or
    // clear GuildInfo, and the lines after it still write to a valid object.
    if (const auto guild = GuildInfo) {
        guild->Pos = update.Pos;
        // The exchange stores the new value and returns the old one, so a change from 100 to 150
        // raises the currency event and another 150 doesn't. The points are set before it, so
        // listeners read the new amount.
        const int32_t old = std::exchange(guild->Contribution, update.Con);
        SetGuildPoints(update.Con);
        if (old != update.Con) RaiseGuarded(GE_PLAYER_CURRENCY, EventParameter::Get());
        guild->TotalContribution = update.TotalCon;
        guild->Loyalty = update.Loyalty;
    }
    Raise(GE_GUILD_UPDATE_MY_INFO, EventParameter::Get());
}

// Index 0 holds the state of prayer 1, and so on; OnPray uses the same shift.
void GuildData::OnPrayInfo(const MsgData_sGetUnionPray& info) {
    PrayState = {info.Pray1, info.Pray2, info.Pray3};
    PrayInfos = Share(info.PrayList);
    Raise(GE_GUILD_PRAY_INFO, EventParameter::Get());
}
void GuildData::OnPray(const MsgData_sUnionPray& result) {
    if (result.Result == 0 && result.PrayID >= 1 && result.PrayID <= prayers) {
        // The checked access throws when the list is too short; then the entry below isn't added
        // and the event isn't raised.
        PrayState.at(static_cast<size_t>(result.PrayID) - 1) = 1;  // scripts may have cut it
        auto& prayer = *PrayInfos.emplace_back(std::make_shared<MsgData_sPrayVo>());
        // The own prayer is added to the list here instead of asking for the list again. The name
        // is turned into bytes, the form that the record's field takes.
        NetLogicGame::str2Bytes(PlayerData::Instance().Attr().mName, prayer.Name);
        prayer.PrayID = result.PrayID;
        prayer.Time = UiUtil::GetNowTimeStamp();
    }
    Tell(GE_GUILD_PRAY, result.Result, result.PrayID);
}

void GuildData::OnCreateAlliance(const MsgData_sCreateAlliance& result) {
    if (result.Result == 0 && GuildInfo) GuildInfo->AllianceGuildId = result.GuildId;
    Tell(GE_GUILD_CREATE_ALLIANCE, result.Result);
}
// An AllianceGuildId of 0 stands for no alliance.
void GuildData::OnDismissAlliance(const MsgData_sDismissGuildAlliance& end) {
    if (GuildInfo) GuildInfo->AllianceGuildId = 0;
    LogMgr::Log("解散同盟 id:{0}", end.GuildId);
    Raise(GE_GUILD_DISMISS_ALLIANCE, EventParameter::Get());
}
void GuildData::OnAllianceApplyList(const MsgData_sQueryGuildAllianceApplys& list) {
    AllianceApplysList = Share(list.GuildAllianceApplysList);
    Raise(GE_GUILD_ALLIANCE_APPLY_LIST, EventParameter::Get());
}
void GuildData::OnAllianceInfo(const std::shared_ptr<MsgData_sQueryAllianceGuildInfo>& info) {
    AllianceInfo = info;
    Raise(GE_GUILD_ALLIANCE_INFO, EventParameter::Get());
}
// An answered application leaves the list whatever the verdict. The verdicts travel with the
// event, as the entries can't be looked up there any more.
void GuildData::OnAllianceVerifyApply(const MsgData_sGuildAllianceVerify& verdicts) {
    for (const auto& verdict : verdicts.GuildAllianceApplyList) RemoveAllianceApplyInfo(verdict.GuildId);
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = ScriptList(verdicts.GuildAllianceApplyList);
    Raise(GE_GUILD_ALLIANCE_VERIFY_APPLY, parameter);
}

// The event carries the power itself, so listeners get it even when there is no GuildInfo to store
// it in.
void GuildData::OnMilitary(const MsgData_sGuildMilitary& military) {
    if (GuildInfo) GuildInfo->Power = military.m_i8power;
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = military.m_i8power;
    Raise(GE_GUILD_Military, parameter);
}
void GuildData::OnTanheQuery(const MsgData_sGuildQueryTanhe& result) { Tell(GE_GUILD_TANHE_QUERY, result.Result); }
void GuildData::OnTanhe(const MsgData_sGuildTanhe& result) { Tell(GE_GUILD_TANHE, result.Result, result.Priority); }

// One message serves several kinds of name. Type 2 counts when ServerID is the own role, type 3
// for whichever actor it names; the rest is ignored.
void GuildData::OnPlayerNameChange(const MsgData_sResPlayerNameChange& change) {
    constexpr int32_t ofGuild = 2, ofSpouse = 3;
    const std::string name = UiUtil::GetNetString(change.Name);
    EventParameterPtr parameter = EventParameter::Get();
    if (change.ServerID == RoleData::Instance().serverID && change.Type == ofGuild) {
        int server = 0;
        GuildName = PlayerData::GetPlayerName(name, server);
        CPlayerObject* player = MainPlayer();
        // GuildName is already up to date here; without a player or its mHealth the event would
        // have nothing to carry.
        if (!player || !player->mHealth) return;
        parameter->objParameter = player->mHealth;
        Raise(GE_CC_UpdateGuild, parameter);
    } else if (change.Type == ofSpouse) {
        auto actors = CoreEntry::gActorMgr();
        CActorObject* actor = actors ? actors->GetActorByServerID(change.ServerID) : nullptr;
        // No actor with that id means nothing to update and no event. The name goes out as it
        // came, not passed through GetPlayerName as above.
        if (!actor || !actor->mHealth) return;
        parameter->objParameter = actor->mHealth;
        parameter->stringParameter = name;
        Raise(GE_CC_UpdateMateName, parameter);
    }
}

// Adds to the builder that Describe hands over, so scripts see one type.
void GuildData::DescribeActivities(engine::TypeBuilder<GuildData>& type) {
    type.Property<&GuildData::AidInfo>()
        .Property<&GuildData::TempAidAttr>()
        .Property<&GuildData::PrayState>()
        .Property<&GuildData::PrayInfos>()
        .Property<&GuildData::AllianceApplysList>()
        .Property<&GuildData::AllianceInfo>()
        .Method<&GuildData::GetResNumber>()
        .Method<&GuildData::GetGuildSkill>()
        .Method<&GuildData::RemoveAllianceApplyInfo>()
        .Method<&GuildData::SendLevelUpGuildSkillRequest>()
        .Method<&GuildData::SendContributeRequest>()
        .Method<&GuildData::SendLevelUpMySkillRequest>()
        .Method<&GuildData::SendAllianceApplysVerifyRequest>()
        .Method<&GuildData::SendGuildAllianceRequest>()
        .Method<&GuildData::SendQueryAllianceApplysRequest>()
        .Method<&GuildData::SendAidOPRequest>()
        .Method<&GuildData::SendAidInfoRequest>()
        .Method<&GuildData::SendAidBapRequest>()
        .Method<&GuildData::SendAidLevelUpRequest>()
        .Method<&GuildData::SendPrayInfoRequest>()
        .Method<&GuildData::SendPrayOPRequest>()
        .Method<&GuildData::SendQueryTanhe>()
        .Method<&GuildData::SendTanhe>();
}

}  // namespace Orvex
