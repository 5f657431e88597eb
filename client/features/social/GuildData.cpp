/*
 * Holds the state of the own guild: its id, record, name, notice, members, events and
 * applications. The Send methods ask, and the handlers bound by RegisterNetMsg store the answer
 * first and raise a game event after, so listeners read the new state. OnGuildInfo starts it all:
 * it fills in the basics and, for a guild id other than 0, asks for members, aid and prayers.
 * GuildInfo is null until then and again after ClearData, so code that patches it tests it first.
 * Quitting, dismissal and being kicked lead back to that empty state.
 */
#include "client/features/social/GuildData.h"

#include "client/core/CurrencyType.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/features/social/ScriptList.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Constants.h"
#include "client/net/records/Guild.h"
#include "engine/core/Describe.h"

/// The guild, its members, and who wants to be one.
namespace Orvex {

namespace {

// For callers who want just the name: the server number that GetPlayerName splits off is dropped.
std::string NameOf(engine::ByteView name) {
    int server = 0;
    return PlayerData::GetPlayerName(UiUtil::GetNetString(name), server);
}

// A three-way result without a subtraction, which could overflow.
int Compare(auto a, auto b) { return (a > b) - (a < b); }

}  // namespace

// The cleanup event goes straight to ClearData, which the handlers for leaving a guild use too, so
// both ways empty the same things.
void GuildData::RegisterNetMsg() {
    Hear<&GuildData::ClearData>(GE_CLEANUP_USER_DATA, this);
    Hear<&GuildData::OnGuildList>(NetMsgDef::S_GUILD_LIST, this);
    Hear<&GuildData::OnGuildInfo>(NetMsgDef::S_GUILD_INFO, this);
    Hear<&GuildData::OnMemberList>(NetMsgDef::S_GUILD_MEMBER_LIST, this);
    Hear<&GuildData::OnEventList>(NetMsgDef::S_GUILD_EVENT_LIST, this);
    Hear<&GuildData::OnGuildCreate>(NetMsgDef::S_GUILD_CREATE, this);
    Hear<&GuildData::OnGuildUpdate>(NetMsgDef::S_GUILD_UPDATE, this);
    Hear<&GuildData::OnUpdateMaster>(NetMsgDef::S_GUILD_UPDATE_MASTER, this);
    Hear<&GuildData::OnUpdateNotice>(NetMsgDef::S_GUILD_UPDATE_NOTICE, this);
    Hear<&GuildData::OnBeInvited>(NetMsgDef::S_GUILD_BE_INVITED, this);
    Hear<&GuildData::OnOtherInfo>(NetMsgDef::S_GUILD_OTHER_INFO, this);
    Hear<&GuildData::OnApplyList>(NetMsgDef::S_GUILD_APPLY_LIST, this);
    Hear<&GuildData::OnApplyGuild>(NetMsgDef::S_GUILD_APPLY, this);
    Hear<&GuildData::OnApplyNumber>(NetMsgDef::S_GUILD_APPLY_NUM, this);
    Hear<&GuildData::OnVerifyApply>(NetMsgDef::S_GUILD_VERIFY_APPLY, this);
    Hear<&GuildData::OnQuitGuild>(NetMsgDef::S_GUILD_QUIT, this);
    Hear<&GuildData::OnDismissGuild>(NetMsgDef::S_GUILD_DISMISS, this);
    Hear<&GuildData::OnLevelUpGuild>(NetMsgDef::S_GUILD_LEVEL_UP, this);
    Hear<&GuildData::OnChangePos>(NetMsgDef::S_GUILD_CHANGE_POS, this);
    Hear<&GuildData::OnKickMember>(NetMsgDef::S_GUILD_KICK_MEMBER, this);
    Hear<&GuildData::OnChangeLeader>(NetMsgDef::S_GUILD_CHANGE_LEADER, this);
    RegisterActivities();
}

// Searches MemberList, so it gives null until OnMemberList has run, even when the guild is known.
// MasterID then gives 0 and MasterName an empty string.
std::shared_ptr<MsgData_sRespGuildMemsVo> GuildData::MasterInfo() const {
    for (const auto& member : MemberList)
        if (member->Pos == GuildJobType::GUILD_POS_MASTER) return member;
    return nullptr;
}
int64_t GuildData::MasterID() const {
    auto master = MasterInfo();
    return master ? master->Gid : 0;
}
std::string GuildData::MasterName() const {
    auto master = MasterInfo();
    return master ? NameOf(master->Name) : std::string();
}
// Here 1 means online, unlike a friend's OnlineStatus, where 0 does.
int GuildData::GetGuildMemberOnlines() const {
    return static_cast<int>(std::ranges::count_if(MemberList, [](const auto& member) { return member->Online == 1; }));
}
// Needs the member list as well as the id: after the first OnGuildInfo it stays false even for
// members until OnMemberList has run.
bool GuildData::IsInGuild(int64_t id) const { return GuildID != 0 && GetMemberInfo(id); }
std::shared_ptr<MsgData_sRespGuildMemsVo> GuildData::GetMemberInfo(int64_t id) const {
    return FindIn(MemberList, &MsgData_sRespGuildMemsVo::Gid, id);
}
// Below 0 when a goes first. The swapped arguments put online members and higher positions in
// front: a online and b offline compares 0 with 1 and gives -1. The levels aren't swapped, so they
// rise among equals.
int GuildData::CompareMember(const MsgData_sRespGuildMemsVo& a, const MsgData_sRespGuildMemsVo& b) {
    if (int online = Compare(b.Online == 1, a.Online == 1)) return online;
    if (int position = Compare(b.Pos, a.Pos)) return position;
    return Compare(a.Level, b.Level);
}

// The own position is held twice, in the member list and in GuildInfo, and both have to change
// together. The list isn't sorted again here; it keeps its order until the next OnMemberList.
void GuildData::SetMemberPos(int64_t id, int32_t pos) {
    const auto position = static_cast<int8_t>(pos);
    if (auto member = GetMemberInfo(id)) member->Pos = position;
    if (GuildInfo && id == PlayerData::Instance().RoleID) GuildInfo->Pos = position;
}
void GuildData::RemoveApplyInfo(int64_t id) { TakeFrom(ApplysList, &MsgData_sRespGuildApplysVo::Gid, id); }
// Raises no event itself; the handlers that call it do so afterwards.
void GuildData::ClearData() {
    GuildID = 0;
    GuildInfo = nullptr;
    GuildName.clear();
    Notice.clear();
    MemberList.clear();
    EventList.clear();
    ApplysList.clear();
    ClearActivities();
}

void GuildData::SendGuildListRequest(int32_t page, int32_t pagesize, bool onlyautoagree) {
    Send<MsgData_cQueryGuildList>("", page, pagesize, onlyautoagree);
}
// Ids 0 and 1 ask for the own guild, the others for a foreign one. The cast turns a negative id
// into a huge number, so -1 goes the foreign way, too.
void GuildData::SendQueryGuildInfoRequest(int64_t id) {
    if (static_cast<uint64_t>(id) > 1)
        Send<MsgData_cQueryOtherGuildInfo>("", id);
    else
        Send<MsgData_cQueryMyGuildInfo>("", id);
}
void GuildData::SendQueryGuildMemberRequest() { Send<MsgData_cQueryMyGuildMems>(""); }
void GuildData::SendQueryGuildEventRequest() { Send<MsgData_cQueryMyGuildEvent>(""); }
void GuildData::SendCreateGuildRequest(const std::string& name, const std::string& notice) {
    MsgData_cCreateGuild request;
    NetLogicGame::str2Bytes(name, request.Name);
    NetLogicGame::str2Bytes(notice, request.Notice);
    Send(request);
}
void GuildData::SendQuitGuildRequest() { Send<MsgData_cQuitGuild>(""); }
void GuildData::SendDismissGuildRequest() { Send<MsgData_cDismissGuild>(""); }
void GuildData::SendLevelUpGuildRequest() { Send<MsgData_cLvUpGuild>(""); }
void GuildData::SendChangePosRequest(int64_t id, int32_t pos) { Send<MsgData_cChangeGuildPos>("", id, pos); }
void GuildData::SendChangeNoticeRequest(const std::string& notice) {
    MsgData_cChangeGuildNotice request;
    NetLogicGame::str2Bytes(notice, request.Notice);
    Send(request);
}
// Size is taken from ids to match the entries. An op of 0 takes the applicants in, as
// OnVerifyApply reads it.
void GuildData::SendVerifyApplyRequest(int32_t op, const std::vector<int64_t>& ids) {
    MsgData_cVerifyGuildApply request;
    request.Verify = op;
    request.Size = static_cast<int32_t>(ids.size());
    for (int64_t id : ids) request.GuildApplyList.emplace_back().MemGid = id;
    Send(request);
}
void GuildData::SendKickMemeberRequest(int64_t id) { Send<MsgData_cKickGuildMem>("", id); }
void GuildData::SendApplyGuildRequest(int64_t id, int32_t op) { Send<MsgData_cApplyGuild>("", id, op); }
void GuildData::SendInviteRequest(int64_t id) { Send<MsgData_cInviteToGuild>("", id); }
void GuildData::SendInviteResultRequest(int64_t id, int32_t op) { Send<MsgData_cInviteToGuildResult>("", id, op); }
// The setting is stored at once, without waiting for an answer. The level is sent but not kept.
void GuildData::SendSetAutoVerifyRequest(int8_t isAuto, int32_t level) {
    if (GuildInfo) GuildInfo->Autoagree = isAuto;
    Send<MsgData_cSetAutoVerify>("", isAuto, level);
}
// Emptied first, so nothing outdated shows while the answer is on its way. ApplyNum keeps its
// value until OnApplyList sets it.
void GuildData::SendQueryApplyListRequest() {
    ApplysList.clear();
    Send<MsgData_cQueryMyGuildApplys>("");
}
void GuildData::SendChangeLeaderRequest(int64_t id) { Send<MsgData_cChangeLeader>("", id); }
void GuildData::SendSearchRequest(int32_t type, int32_t pagesize, const std::string& name) {
    MsgData_cSearchGuild request;
    request.Type = type;
    request.PageSize = pagesize;
    NetLogicGame::str2Bytes(name, request.Name);
    Send(request);
}

// The common way to report a result: value goes in through Get, value1 and id into fields of their
// own. A handler that has an object to pass on builds its event itself.
void GuildData::Tell(GameEvent ge, int32_t value, int32_t value1, int64_t id) {
    EventParameterPtr parameter = EventParameter::Get(value);
    parameter->intParameter1 = value1;
    parameter->longParameter = id;
    Raise(ge, parameter);
}
// The contribution is a currency in PlayerData as well. OnGuildInfo and OnUpDateMyInfo go through
// here to keep the two equal.
void GuildData::SetGuildPoints(int32_t contribution) {
    PlayerData::Instance().SetCurrency(CurrencyType::CURRENCY_TYPE_GUILD_POINT, contribution);
}

// The page isn't stored here but goes out whole with the event, so a listener that needs it later
// has to keep it.
void GuildData::OnGuildList(const MsgData_sGuildList& list) {
    EventParameterPtr parameter = EventParameter::Get(list.RecomendGuid);
    parameter->intParameter = list.Page;
    parameter->objParameter = ScriptList(list.GuildAllianceApplyList);
    Raise(GE_GUILD_LIST, parameter);
}

// The record is kept, not copied, so later patches by other handlers show in it. It must not be
// null, as it is read without a test.
void GuildData::OnGuildInfo(const std::shared_ptr<MsgData_sQueryMyGuildInfo>& info) {
    GuildInfo = info;
    GuildID = info->GuidId;
    SetGuildPoints(info->Contribution);
    GuildName = NameOf(info->GuildName);
    Notice = UiUtil::GetNetString(info->GuildNotice);
    // Everything above is set by now, so listeners see a complete state. The lines below read info
    // and not GuildInfo, which a listener may have cleared.
    RaiseGuarded(GE_GUILD_INFO, EventParameter::Get());
    // An id of 0 means no guild, so there are no members, aid or prayers to ask for.
    if (info->GuidId == 0) return;
    SendQueryGuildMemberRequest();
    SendAidInfoRequest();
    SendPrayInfoRequest();
}

void GuildData::OnMemberList(const MsgData_sQueryMyGuildMems& list) {
    MemberList = Share(list.GuildMemList);
    // Sorted before the event, so listeners get the final order. Members equal in all respects
    // keep the order of the message.
    std::ranges::stable_sort(MemberList, [](const auto& a, const auto& b) { return CompareMember(*a, *b) < 0; });
    UpdateMemberTime = static_cast<float>(engine::RealNow());
    Raise(GE_GUILD_MEMBER_LIST, EventParameter::Get());
}

void GuildData::OnEventList(const MsgData_sQueryMyGuildEvent& list) {
    EventList = Share(list.GuildEventList);
    Raise(GE_GUILD_EVENT_LIST, EventParameter::Get());
}

// The event goes out right after the request; the data of the new guild comes later, through
// OnGuildInfo and its own event.
void GuildData::OnGuildCreate(const MsgData_sCreateGuildRet& result) {
    if (result.Result == 0) SendQueryGuildInfoRequest(0);
    Tell(GE_GUILD_CREATE, result.Result);
}

// Brings the values of the guild as a whole; the own position, contribution and loyalty come with
// OnUpDateMyInfo. Without GuildInfo the message is dropped, with no event.
void GuildData::OnGuildUpdate(const MsgData_sUpdateGuildInfo& update) {
    if (!GuildInfo) return;
    // Both copies of the id are set in one go, so they can't drift apart.
    GuildInfo->GuidId = GuildID = update.GuildId;
    GuildInfo->AllianceGuildId = update.AllianceGuildId;
    GuildInfo->Rank = update.Rank;
    GuildInfo->Level = update.Level;
    GuildInfo->MemCnt = update.MemCnt;
    GuildInfo->ExtendNum = update.ExtendNum;
    GuildInfo->Captial = update.Captial;
    GuildInfo->Liveness = update.Liveness;
    GuildInfo->Power = update.Power;
    GuildInfo->GuildResList = update.GuildResList;
    Raise(GE_GUILD_UPDATE, EventParameter::Get());
}

void GuildData::OnUpdateMaster(const MsgData_sUpdateGuildMasterName& update) {
    Raise(GE_GUILD_UPDATE_MASTER, EventParameter::Get(NameOf(update.GuildMasterName)));
}
void GuildData::OnUpdateNotice(const MsgData_sUpdateGuildNotice& update) {
    Notice = UiUtil::GetNetString(update.GuildNotice);
    Raise(GE_GUILD_UPDATE_NOTICE, EventParameter::Get());
}
// Both names share one string, the inviter first: Ann inviting to Wolves gives "Ann,Wolves". A
// listener has to split it at the comma.
void GuildData::OnBeInvited(const MsgData_sNotifyBeInvitedGuild& invitation) {
    EventParameterPtr parameter = EventParameter::Get(NameOf(invitation.Name) + "," + NameOf(invitation.GuildName));
    parameter->longParameter = invitation.InviterId;
    Raise(GE_GUILD_BE_INVITED, parameter);
}
void GuildData::OnOtherInfo(const std::shared_ptr<MsgData_sQueryOtherGuildInfo>& info) {
    EventParameterPtr parameter = EventParameter::Get();
    parameter->objParameter = info;
    Raise(GE_GUILD_OTHER_INFO, parameter);
}

// The full list is here, so its size replaces the number that OnApplyNumber may have stored
// before.
void GuildData::OnApplyList(const MsgData_sQueryMyGuildApplys& list) {
    ApplysList = Share(list.GuildApplysList);
    if (GuildInfo) GuildInfo->ApplyNum = static_cast<int32_t>(ApplysList.size());
    Raise(GE_GUILD_APPLY_LIST, EventParameter::Get());
}
void GuildData::OnApplyGuild(const MsgData_sApplyGuild& result) {
    Tell(GE_GUILD_APPLY, result.Apply, result.ApplyFlag, result.GuildId);
}
void GuildData::OnApplyNumber(const MsgData_sGuildReplyCountTip& number) {
    if (GuildInfo) GuildInfo->ApplyNum = number.ReplyNum;
    Tell(GE_GUILD_APPLY_NUMBER, number.ReplyNum);
}

// Applications with a verdict leave the list whatever the result, and the count follows: of four
// applicants, verdicts on three leave ApplyNum at 1.
void GuildData::OnVerifyApply(const MsgData_sVerifyGuildApply& verdicts) {
    for (const auto& verdict : verdicts.GuildApplyList) RemoveApplyInfo(verdict.MemGid);
    if (GuildInfo) GuildInfo->ApplyNum = static_cast<int32_t>(ApplysList.size());
    EventParameterPtr parameter = EventParameter::Get(verdicts.Verify);
    parameter->objParameter = ScriptList(verdicts.GuildApplyList);
    RaiseGuarded(GE_GUILD_VERIFY_APPLY, parameter);
    const bool isAnyDone =
        std::ranges::any_of(verdicts.GuildApplyList, [](auto& verdict) { return verdict.Result == 0; });
    // Members are asked for again when applicants were accepted and at least one verdict
    // succeeded; a refusal adds nobody.
    if (verdicts.Verify == 0 && isAnyDone) SendQueryGuildMemberRequest();  // the new ones are there, too
}

// Cleared before the event, so listeners already see no guild. A failure leaves the state as it
// is.
void GuildData::OnQuitGuild(const MsgData_sQuitGuild& result) {
    if (result.Result == 0) ClearData();
    Tell(GE_GUILD_QUIT, result.Result);
}
void GuildData::OnDismissGuild(const MsgData_sDismissGuild& result) {
    if (result.Result == 0) ClearData();
    Tell(GE_GUILD_DISMISS, result.Result);
}
// Asks for the whole record again instead of counting the level up here; the new values arrive
// with OnGuildInfo, after this event.
void GuildData::OnLevelUpGuild(const MsgData_sLevelUpGuild& result) {
    if (result.Result == 0 && GuildInfo) SendQueryGuildInfoRequest(0);
    Tell(GE_GUILD_LEVEL_UP, result.Result);
}
void GuildData::OnChangePos(const MsgData_sChangeGuildPos& result) {
    if (result.Result == 0) SetMemberPos(result.MemGid, result.Pos);
    Tell(GE_GUILD_CHANGE_POS, result.Result, result.Pos, result.MemGid);
}
// When it is the own role, the whole state goes. For someone else just that member goes, and the
// event carries the removed record, since GetMemberInfo can't find it any more.
void GuildData::OnKickMember(const MsgData_sKickGuildMemeber& result) {
    EventParameterPtr parameter = EventParameter::Get(result.Result);
    parameter->longParameter = result.MemGid;
    if (result.Result == 0 && result.MemGid == PlayerData::Instance().RoleID)
        ClearData();
    else if (result.Result == 0)
        parameter->objParameter = TakeFrom(MemberList, &MsgData_sRespGuildMemsVo::Gid, result.MemGid);
    Raise(GE_GUILD_KICK_MEMBER, parameter);
}
// Both roles have to change, or MasterInfo, which stops at the first master it meets, could go on
// finding the old one. The message tells which position the old master gets.
void GuildData::OnChangeLeader(const MsgData_sChangeLeader& result) {
    if (result.Result == 0) {
        SetMemberPos(result.OldId, result.Pos);
        SetMemberPos(result.NewId, GuildJobType::GUILD_POS_MASTER);
    }
    Tell(GE_GUILD_CHANGE_LEADER, result.Result);
}

// MasterInfo, MasterID and MasterName are methods bound as properties, so a read searches the
// member list anew. A new member of the class has to be listed here or in DescribeActivities
// before scripts can reach it.
void GuildData::Describe(engine::TypeBuilder<GuildData>& type) {
    type.Method<&GuildData::RegisterNetMsg>()
        .Property<&GuildData::GuildID>()
        .Property<&GuildData::GuildInfo>()
        .Property<&GuildData::GuildName>()
        .Property<&GuildData::Notice>()
        .Property<&GuildData::MemberList>()
        .Property<&GuildData::UpdateMemberTime>()
        .Property<&GuildData::EventList>()
        .Property<&GuildData::ApplysList>()
        .Property<&GuildData::MasterInfo>()
        .Property<&GuildData::MasterID>()
        .Property<&GuildData::MasterName>()
        .Method<&GuildData::GetGuildAllMembersCount>()
        .Method<&GuildData::GetGuildMemberOnlines>()
        .Method<&GuildData::IsInGuild>()
        .Method<&GuildData::GetMemberInfo>()
        .Method<&GuildData::CompareMember>()
        .Method<&GuildData::SetMemberPos>()
        .Method<&GuildData::RemoveApplyInfo>()
        .Method<&GuildData::ClearData>()
        .Method<&GuildData::SendGuildListRequest>()
        .Method<&GuildData::SendQueryGuildInfoRequest>()
        .Method<&GuildData::SendQueryGuildMemberRequest>()
        .Method<&GuildData::SendQueryGuildEventRequest>()
        .Method<&GuildData::SendCreateGuildRequest>()
        .Method<&GuildData::SendQuitGuildRequest>()
        .Method<&GuildData::SendDismissGuildRequest>()
        .Method<&GuildData::SendLevelUpGuildRequest>()
        .Method<&GuildData::SendChangePosRequest>()
        .Method<&GuildData::SendChangeNoticeRequest>()
        .Method<&GuildData::SendVerifyApplyRequest>()
        .Method<&GuildData::SendVerifyApplyRequest>("SendVerifyApplyRequestForLua")
        .Method<&GuildData::SendVerifyOneApplyRequest>()
        .Method<&GuildData::SendKickMemeberRequest>()
        .Method<&GuildData::SendApplyGuildRequest>()
        .Method<&GuildData::SendInviteRequest>()
        .Method<&GuildData::SendInviteResultRequest>()
        .Method<&GuildData::SendSetAutoVerifyRequest>()
        .Method<&GuildData::SendQueryApplyListRequest>()
        .Method<&GuildData::SendChangeLeaderRequest>()
        .Method<&GuildData::SendSearchRequest>();
    DescribeActivities(type);
}

}  // namespace Orvex
