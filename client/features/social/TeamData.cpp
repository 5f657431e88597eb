/*
 * Holds the state of the role's team and of the searches, requests and invitations around it.
 * RegisterNetMsg ties the server's messages to the On... handlers, which first change the fields
 * and then raise an event, so listeners read the new state from here. The Send... methods pass
 * requests on; some of them also change local state at once, such as emptying a list that the
 * answer will fill. Leave resets what belongs to one team and serves both the role's own exit and
 * the cleanup of user data. The automatic search is a flag with a time stamp, which requests,
 * server settings and team changes all touch.
 */
#include "client/features/social/TeamData.h"

#include "client/config/CommonDataConfig.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ConfigGetters.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/Team.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// What Leave puts into TargetID, where the other numbers go back to 0.
constexpr int32_t noTarget = 1000;
constexpr int8_t captain = 1;

// One clock for the invitation times and the auto team stamp, so they can be compared with each
// other.
float Now() { return static_cast<float>(engine::RealNow()); }

// The event carries the id and the very record that Members holds, not a copy. The member must not
// be null.
EventParameterPtr About(const std::shared_ptr<MsgData_sTeamRole>& member) {
    EventParameterPtr parameter = EventParameter::Get(member->RoleID);
    parameter->objParameter = member;
    return parameter;
}

// What both messages about a member tell.
template <class Record>
void CopyLook(MsgData_sTeamRole& to, const Record& from) {
    // RoleID is left out on purpose of the callers: a join sets it before, and an update has found
    // the record by it. Both message types must have all these fields under the same names.
    to.RoleName = from.RoleName;
    to.Line = from.Line;
    to.MapID = from.MapID;
    to.Prof = from.Prof;
    to.Level = from.Level;
    to.GuildName = from.GuildName;
    to.TeamPos = from.TeamPos;
    to.Online = from.Online;
    to.Icon = from.Icon;
    to.Arms = from.Arms;
    to.Dress = from.Dress;
    to.FashionsHead = from.FashionsHead;
    to.FashionsArms = from.FashionsArms;
    to.FashionsDress = from.FashionsDress;
    to.WuhunID = from.WuhunID;
    to.Wing = from.Wing;
    to.SuitFlag = from.SuitFlag;
    to.MagicWeapon = from.MagicWeapon;
    to.VIPLevel = from.VIPLevel;
    to.RoomType = from.RoomType;
}
// Kept apart from CopyLook because HP, MP and power also come in a message of their own. Neither
// copy touches the other's fields, so a look update can't put back old HP.
template <class Record>
void CopyStrength(MsgData_sTeamRole& to, const Record& from) {
    to.HP = from.HP;
    to.MaxHP = from.MaxHP;
    to.Mp = from.Mp;
    to.MaxMP = from.MaxMP;
    to.Power = from.Power;
}

// Turns a robot into an ordinary member record, so that Members needs just one type. What isn't
// set here keeps the record's defaults.
MsgData_sTeamRole MemberOf(const MsgData_sTeamRobotMember& robot) {
    MsgData_sTeamRole member;
    member.RoleID = robot.RoleID;
    member.RoleName = robot.RoleName;
    member.Prof = robot.Prof;
    member.Level = robot.Level;
    member.Power = robot.Power;
    member.Arms = robot.Arms;
    member.Dress = robot.Dress;
    member.Wing = robot.Wing;
    member.MagicWeapon = robot.MagicWeapon;
    member.HP = robot.HP;
    member.MaxHP = robot.MaxHP;
    member.Line = robot.Line;
    member.MapID = robot.MapID;
    // Not taken from the message: a robot counts as online from the start.
    member.Online = 1;
    return member;
}

}  // namespace

void TeamData::RegisterNetMsg() {
    // This one is the client's own event; the others are messages from the server.
    Hear<&TeamData::OnCleanupUserData>(GE_CLEANUP_USER_DATA, this);
    Hear<&TeamData::OnTeamInfo>(NetMsgDef::S_TEAM_INFO, this);
    Hear<&TeamData::OnMemberJoin>(NetMsgDef::S_TEAM_ROLE_JOIN, this);
    Hear<&TeamData::OnMemberUpdate>(NetMsgDef::S_TEAM_ROLE_UPDATE, this);
    Hear<&TeamData::OnMemberExit>(NetMsgDef::S_TEAM_EXIT, this);
    Hear<&TeamData::OnJoinRequest>(NetMsgDef::S_TEAM_JOIN_REQUEST, this);
    Hear<&TeamData::OnInviteRequest>(NetMsgDef::S_TEAM_INVITE_REQUEST, this);
    Hear<&TeamData::OnNearbyTeam>(NetMsgDef::S_TEAM_NEARBY_TEAM, this);
    Hear<&TeamData::OnNearbyRole>(NetMsgDef::S_TEAM_NEARBY_ROLE, this);
    Hear<&TeamData::OnMemberUpdateHPMP>(NetMsgDef::S_TEAM_ROLE_UPDATE_HPMP, this);
    Hear<&TeamData::OnDungeonUpdate>(NetMsgDef::S_TEAM_DUNGEON_UPDATE, this);
    Hear<&TeamData::OnDungeonUpdatePrepare>(NetMsgDef::S_TEAM_UPDATE_DUNGEON_PREPARE, this);
    Hear<&TeamData::OnTargetList>(NetMsgDef::S_TEAM_TARGET_LIST, this);
    Hear<&TeamData::OnAutoSetting>(NetMsgDef::S_TEAM_AUTO_SETTING, this);
    Hear<&TeamData::OnAutoResult>(NetMsgDef::S_TEAM_AUTO_TEAM, this);
    Hear<&TeamData::OnRobotJoin>(NetMsgDef::S_TEAM_ROBOT_MEMBER_JOIN, this);
}

// Null when nobody has that id. Otherwise it is the shared record itself, which the update
// handlers rely on to change a member in place.
std::shared_ptr<MsgData_sTeamRole> TeamData::GetTeamRole(int64_t id) const {
    return FindIn(Members, &MsgData_sTeamRole::RoleID, id);
}
bool TeamData::IsInTeam(int64_t id) const { return TeamID != 0 && GetTeamRole(id); }
// Searched anew at each call, so an update that changes TeamPos is enough to move the captaincy.
// It gives 0 when no member has that position, as with an empty team.
int64_t TeamData::CaptainRoleID() const {
    for (const auto& member : Members)
        if (member->TeamPos == captain) return member->RoleID;
    return 0;
}
bool TeamData::IsSecretTeam() const {
    if (TeamID == 0) return false;
    const ConfigRow target = ConfigDataMgr::Instance().Common().GetTeamTargetConfig(TargetID);
    // A target without a config row counts as not secret.
    return target && target.Get<int32_t>("TagType") == SecretTeamType;
}

std::shared_ptr<TeamData::RequestJoinInfo> TeamData::GetJoinRequestInfo(int64_t id) const {
    return FindIn(JoinRequestInfos, &RequestJoinInfo::RoleID, id);
}
void TeamData::RemoveJoinRequestInfo(int64_t id) {
    // The event is the same one that a new request raises, so listeners should read
    // JoinRequestInfos again and not take it for an arrival. Without a matching entry nothing is
    // raised.
    if (TakeFrom(JoinRequestInfos, &RequestJoinInfo::RoleID, id)) Raise(GE_TEAM_JOIN_REQUEST, EventParameter::Get());
}
std::shared_ptr<TeamData::InviteJoinInfo> TeamData::GetInviteJoinInfo(int64_t id) const {
    return FindIn(mInviteJoinInfos, &InviteJoinInfo::TeamID, id);
}
// Invitations form a queue: new ones go to the back and this looks at the oldest without taking
// it. RemoveFirstInviteJoinInfo then moves on to the next.
std::shared_ptr<TeamData::InviteJoinInfo> TeamData::GetNextInviteJoinInfo() const {
    return mInviteJoinInfos.empty() ? nullptr : mInviteJoinInfos.front();
}
void TeamData::RemoveFirstInviteJoinInfo() {
    // Erasing from an empty vector is undefined, hence the check. No event follows, unlike with
    // join requests.
    if (!mInviteJoinInfos.empty()) mInviteJoinInfos.erase(mInviteJoinInfos.begin());
}
// When the role last invited that one, by the clock of Now(); 0 when it hasn't. Leaving a team
// keeps these times.
float TeamData::GetInviteTime(int64_t id) const {
    auto invited = m_InviteTime.find(id);
    return invited == m_InviteTime.end() ? 0 : invited->second;
}
std::shared_ptr<MsgData_sDungeonTeamStatus> TeamData::GetTeamStatus(int64_t id) const {
    return FindIn(RoleStatusList, &MsgData_sDungeonTeamStatus::RoleID, id);
}

void TeamData::SendTeamInfoRequest(int64_t id) { Send<MsgData_cTeamInfo>("", id); }
void TeamData::SendCreateTeamRequest2(int64_t roleid, int32_t target) { Send<MsgData_cTeamCreate>("", roleid, target); }
void TeamData::SendApplyRequest(int64_t teamid, bool autoSure) { Send<MsgData_cTeamApply>("", teamid, autoSure); }
void TeamData::SendInviteRequest(int64_t role, int32_t type) {
    // Set when asking, whatever the answer will be; a later invitation to the same role overwrites
    // it.
    m_InviteTime[role] = Now();
    Send<MsgData_cTeamInvite>("", role, type);
}
void TeamData::SendQuitRequest() { Send<MsgData_cTeamQuit>(""); }
void TeamData::SendTransferRequest(int64_t role) { Send<MsgData_cTeamTransfer>("", role); }
void TeamData::SendFireRequest(int64_t role) { Send<MsgData_cTeamFire>("", role); }
void TeamData::SendJoinApproveRequest(int64_t role, int32_t op) {
    Send<MsgData_cTeamJoinApprove>("", role, op);
    // The entry goes with either verdict and before the server has answered. This also raises
    // GE_TEAM_JOIN_REQUEST.
    RemoveJoinRequestInfo(role);
}
// The invitation stays in the queue, so the caller has to remove it. Until then OnInviteRequest
// ignores further ones from the same team.
void TeamData::SendInviteApproveRequest(int64_t team, int32_t op, int32_t type) {
    Send<MsgData_cTeamInviteApprove>("", team, op, type);
}
void TeamData::SendSettingRequest(int32_t autoteam, int32_t autoenter) {
    Send<MsgData_cTeamSetting>("", autoteam, autoenter);
}
void TeamData::SendNearbyTeamRequest() {
    // Emptied first so that the last search isn't taken for the new answer. No event tells of it;
    // the one for the answer does. Nearby roles and target teams work the same way.
    NearbyTeam.clear();
    Send<MsgData_cTeamNearbyTeam>("");
}
void TeamData::SendNearbyRoleRequest() {
    NearbyRoles.clear();
    Send<MsgData_cTeamNearbyRole>("");
}
void TeamData::SendReplyTeamDungeonRequest(int32_t reply) { Send<MsgData_cReplyTeamDungeon>("", reply); }
void TeamData::SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) {
    Send<MsgData_cEnterDulpPrepare>("", prepare, type);
}
void TeamData::SendSecreZhaomuRequest() { Send<MsgData_cTeamSecreZhaoMu>(""); }
void TeamData::SendTargetTeamRequest(int32_t target) {
    TargetTeam.clear();
    Send<MsgData_cTargetTeamList>("", target);
}

// What MsgData_cAutoTeam carries.
constexpr int32_t start = 1, stop = 2;

void TeamData::SendSetAutoTeamRequest() {
    // Flipped before sending, because the message tells the new state: from off, m_AutoTeam
    // becomes true and 1 goes out. If the server then confirms the same setting, OnAutoSetting
    // finds no difference and raises nothing.
    SetAutoTeam(!m_AutoTeam);
    Send<MsgData_cAutoTeam>("", m_AutoTeam ? start : stop);
}
// Unlike SendSetAutoTeamRequest this leaves m_AutoTeam alone, which changes when the server
// answers. While the search is on, the call stops it and targetId isn't used.
void TeamData::SendAutoTeamRequest(int32_t targetId) {
    if (m_AutoTeam)
        Send<MsgData_cAutoTeam>("", stop);
    else
        Send<MsgData_cSetAutoTeam>("", targetId);
}
// Renews the stamp even when the flag keeps its value.
void TeamData::SetAutoTeam(bool isOn) {
    m_AutoTeam = isOn;
    m_AutoTeamTimeStamp = Now();
}

void TeamData::OnTeamInfo(const MsgData_sTeamInfo& team) {
    TeamID = team.TeamID;
    // The list replaces the old one completely, with new records. Pointers taken from Members
    // before this no longer follow the team.
    Members = Share(team.RoleList);
    mRobotRecord.clear();
    m_AutoTeamTimeStamp = Now();
    // Listeners see the new team here, but m_AutoTeam still has its old value; the second event
    // tells of its change.
    RaiseGuarded(GE_TEAM_INFO, EventParameter::Get());
    // The captain alone lets the server look for others.
    if (!m_AutoTeam || CaptainRoleID() == PlayerData::Instance().RoleID) return;
    // With the search on and the role being 5, a captain 7 ends it, while a captain 5 lets it go
    // on. A team in which nobody is marked as captain gives 0 and ends it too.
    m_AutoTeam = false;
    Raise(GE_TEAM_AUTO_SETTING, EventParameter::Get());
}

void TeamData::OnMemberJoin(const MsgData_sTeamRoleJoin& joined) {
    auto member = std::make_shared<MsgData_sTeamRole>();
    member->RoleID = joined.RoleID;
    CopyLook(*member, joined);
    CopyStrength(*member, joined);
    // In the list before the event, so that listeners find the member through GetTeamRole as well.
    Members.push_back(member);
    Raise(GE_TEAM_JOIN, About(member));
}

void TeamData::OnMemberUpdate(const MsgData_sTeamRoleUpdate& update) {
    auto member = GetTeamRole(update.RoleID);
    // An update for somebody who isn't in Members is dropped; it doesn't add them.
    if (!member) return;
    CopyLook(*member, update);
    Raise(GE_TEAM_ROLE_UPDATE, About(member));
}

void TeamData::OnMemberUpdateHPMP(const MsgData_sTeamRoleUpdateInfo& update) {
    auto member = GetTeamRole(update.RoleID);
    if (!member) return;
    CopyStrength(*member, update);
    Raise(GE_TEAM_ROLE_UPDATE_HPMP, About(member));
}

void TeamData::OnMemberExit(const MsgData_sTeamRoleExit& left) {
    // Somebody else's exit takes out one member, and the role's own ends the whole team below.
    if (left.RoleID != PlayerData::Instance().RoleID) return DropMember(left.RoleID);
    Leave();
    m_AutoTeamTimeStamp = Now();
    // The role's own exit is told as new team information with a TeamID of 0, not as GE_TEAM_EXIT.
    RaiseGuarded(GE_TEAM_INFO, EventParameter::Get());
    m_AutoTeam = false;
    Raise(GE_TEAM_AUTO_SETTING, EventParameter::Get());
}

// Raises nothing; telling the listeners is up to the caller. Invitations, search results and the
// dungeon state aren't part of the team and stay.
void TeamData::Leave() {
    TeamID = 0;
    TargetID = noTarget;
    PowerLimit = GloryLevelLimit = 0;
    Members.clear();
    mRobotRecord.clear();
    JoinRequestInfos.clear();
}

void TeamData::DropMember(int64_t id) {
    // The record is taken out but still held here, so its name can go into the event. For an id
    // that isn't in the list the event is raised all the same, with the id and no name from here.
    auto member = TakeFrom(Members, &MsgData_sTeamRole::RoleID, id);
    EventParameterPtr parameter = EventParameter::Get(id);
    if (member) parameter->stringParameter = UiUtil::GetNetString(member->RoleName);
    RaiseGuarded(GE_TEAM_EXIT, parameter);
}

void TeamData::OnRobotJoin(const MsgData_sTeamRobotMemberJoin& robots) {
    // Without a team TeamID is 0, so a message with TeamId 0 would pass the comparison alone; the
    // first test keeps it out.
    if (robots.TeamId == 0 || robots.TeamId != TeamID) return;
    for (const MsgData_sTeamRobotMember& robot : robots.RoleList) {
        Members.push_back(std::make_shared<MsgData_sTeamRole>(MemberOf(robot)));
        // The mark is how an empty list later knows whom to remove.
        mRobotRecord[robot.RoleID] = 1;
    }
    // One event for the whole batch and without a member in it, unlike OnMemberJoin, so listeners
    // have to read Members again.
    if (!robots.RoleList.empty()) return Raise(GE_TEAM_JOIN, EventParameter::Get());
    // An empty list: all of them go.
    const auto gone = mRobotRecord;
    // This goes over a copy because DropMember raises an event each time, and a listener that led
    // to a change of mRobotRecord would upset a loop over the map itself. With 901 and 902 marked,
    // two exits are told, and the marks go after both.
    for (const auto& [id, one] : gone) DropMember(id);
    mRobotRecord.clear();
}

void TeamData::OnJoinRequest(const MsgData_sTeamJoinRequest& request) {
    // A role that asks again while its request still waits adds no second entry.
    if (GetJoinRequestInfo(request.RoleID)) return;
    auto info = std::make_shared<RequestJoinInfo>();
    info->RoleID = request.RoleID;
    info->Name = PlayerData::GetPlayerName(UiUtil::GetNetString(request.RoleName), info->Server);
    info->Prof = request.Prof;
    info->Level = request.Level;
    info->Power = request.Power;
    JoinRequestInfos.push_back(info);
    // The entry must be in the list by now. With AutoAgree, SendJoinApproveRequest sends 1 and
    // takes it out again, and that removal is what raises the event; both ways thus end in
    // GE_TEAM_JOIN_REQUEST.
    if (AutoAgree)
        SendJoinApproveRequest(request.RoleID, 1);
    else
        Raise(GE_TEAM_JOIN_REQUEST, EventParameter::Get());
}

void TeamData::OnInviteRequest(const MsgData_sTeamInviteRequest& request) {
    // One waiting invitation for each team, whoever of it sends the next.
    if (GetInviteJoinInfo(request.TeamID)) return;
    // InviteJoinInfo has no field for the server, so this value is dropped after the call.
    int server = 0;
    auto info = std::make_shared<InviteJoinInfo>();
    info->TeamID = request.TeamID;
    info->Type = request.Type;
    info->LeaderName = PlayerData::GetPlayerName(UiUtil::GetNetString(request.LeaderName), server);
    mInviteJoinInfos.push_back(info);
    Raise(GE_TEAM_INVITE_REQUEST, EventParameter::Get());
}

void TeamData::OnNearbyTeam(const MsgData_sTeamNearbyTeam& nearby) {
    NearbyTeam = Share(nearby.TeamList);
    Raise(GE_TEAM_NEARBY_TEAM, EventParameter::Get());
}
void TeamData::OnNearbyRole(const MsgData_sTeamNearbyRole& nearby) {
    NearbyRoles = Share(nearby.RoleList);
    // Roles with a TeamState other than 0 go before the event, so listeners don't see them: states
    // 0, 2, 0 leave two entries.
    std::erase_if(NearbyRoles, [](const auto& role) { return role->TeamState != 0; });
    Raise(GE_TEAM_NEARBY_ROLE, EventParameter::Get());
}
void TeamData::OnTargetList(const MsgData_sTargetTeamList& list) {
    TargetTeam = Share(list.TeamList);
    Raise(GE_TEAM_TARGET_LIST, EventParameter::Get());
}

void TeamData::OnDungeonUpdate(const MsgData_sTeamDungeonUpdate& update) {
    DungeonId = update.DungeonId;
    CaptionLine = update.Line;
    // Sets whose state can be updated: OnDungeonUpdatePrepare looks roles up in this list and
    // ignores those who aren't in it.
    RoleStatusList = Share(update.RoleList);
    Raise(GE_TEAM_DUNGEON_UPDATE, EventParameter::Get());
}
void TeamData::OnDungeonUpdatePrepare(const MsgData_sUpdateTeamPreparte& update) {
    auto status = GetTeamStatus(update.RoleID);
    if (!status) return;
    // The new status comes in the field named RoomType.
    status->Status = update.RoomType;
    Raise(GE_TEAM_DUNGEON_UPDATE_PREPARE, EventParameter::Get(update.RoleID));
}

void TeamData::OnAutoSetting(const MsgData_sAutoTeamSetting& setting) {
    const bool isOn = setting.Setting != 0;
    // An unchanged setting neither renews the stamp nor raises an event.
    if (isOn == m_AutoTeam) return;
    SetAutoTeam(isOn);
    Raise(GE_TEAM_AUTO_SETTING, EventParameter::Get());
}
void TeamData::OnAutoResult(const MsgData_sAutoTeamResult& result) {
    LogMgr::Log("AutoTeamResult:{0}", result.Result);
    // The search is over with any result; the value is just logged.
    SetAutoTeam(false);
    Raise(GE_TEAM_AUTO_SETTING, EventParameter::Get());
}

// Raises no event. Leave does the part about the team, and the rest clears what outlasts a team
// but belongs to the user, with the stamp going to 0 and not to the present time.
void TeamData::OnCleanupUserData() {
    Leave();
    NearbyTeam.clear();
    NearbyRoles.clear();
    TargetTeam.clear();
    mInviteJoinInfos.clear();
    m_InviteTime.clear();
    DungeonId = CaptionLine = 0;
    RoleStatusList.clear();
    AutoAgree = m_AutoTeam = false;
    m_AutoTeamTimeStamp = 0;
}

void TeamData::RequestJoinInfo::Describe(engine::TypeBuilder<RequestJoinInfo>& type) {
    type.Property<&RequestJoinInfo::RoleID>()
        .Property<&RequestJoinInfo::Server>()
        .Property<&RequestJoinInfo::Name>()
        .Property<&RequestJoinInfo::Prof>()
        .Property<&RequestJoinInfo::Level>()
        .Property<&RequestJoinInfo::Power>();
}
void TeamData::InviteJoinInfo::Describe(engine::TypeBuilder<InviteJoinInfo>& type) {
    type.Property<&InviteJoinInfo::TeamID>().Property<&InviteJoinInfo::Type>().Property<&InviteJoinInfo::LeaderName>();
}

// CaptainRoleID is listed as a property although it is a function, so it is read like a field. The
// message handlers and the maps of robots and invitation times aren't listed.
void TeamData::Describe(engine::TypeBuilder<TeamData>& type) {
    type.Method<&TeamData::RegisterNetMsg>()
        .Constant("TEAM_MEMBER_MAX", TEAM_MEMBER_MAX)
        .Property<&TeamData::SecretTeamType>()
        .Property<&TeamData::TeamID>()
        .Property<&TeamData::TargetID>()
        .Property<&TeamData::PowerLimit>()
        .Property<&TeamData::GloryLevelLimit>()
        .Property<&TeamData::Members>()
        .Method<&TeamData::GetTeamRole>()
        .Method<&TeamData::IsInTeam>()
        .Property<&TeamData::CaptainRoleID>()
        .Method<&TeamData::IsSecretTeam>()
        .Method<&TeamData::IsRobot>()
        .Property<&TeamData::NearbyTeam>()
        .Property<&TeamData::NearbyRoles>()
        .Property<&TeamData::TargetTeam>()
        .Property<&TeamData::AutoAgree>()
        .Property<&TeamData::JoinRequestInfos>()
        .Method<&TeamData::GetJoinRequestInfo>()
        .Method<&TeamData::RemoveJoinRequestInfo>()
        .Method<&TeamData::GetInviteJoinInfo>()
        .Method<&TeamData::GetNextInviteJoinInfo>()
        .Method<&TeamData::RemoveFirstInviteJoinInfo>()
        .Method<&TeamData::ClearInviteJoinInfo>()
        .Method<&TeamData::GetInviteTime>()
        .Property<&TeamData::DungeonId>()
        .Property<&TeamData::CaptionLine>()
        .Property<&TeamData::RoleStatusList>()
        .Method<&TeamData::GetTeamStatus>()
        .Property<&TeamData::AutoTeam>()
        .Property<&TeamData::AutoTeamTimeStamp>()
        .Method<&TeamData::SendTeamInfoRequest>()
        .Method<&TeamData::SendCreateTeamRequest>()
        .Method<&TeamData::SendCreateTeamRequest2>()
        .Method<&TeamData::SendApplyRequest>()
        .Method<&TeamData::SendInviteRequest>()
        .Method<&TeamData::SendQuitRequest>()
        .Method<&TeamData::SendTransferRequest>()
        .Method<&TeamData::SendFireRequest>()
        .Method<&TeamData::SendJoinApproveRequest>()
        .Method<&TeamData::SendInviteApproveRequest>()
        .Method<&TeamData::SendSettingRequest>()
        .Method<&TeamData::SendNearbyTeamRequest>()
        .Method<&TeamData::SendNearbyRoleRequest>()
        .Method<&TeamData::SendReplyTeamDungeonRequest>()
        .Method<&TeamData::SendEnterTeamDungeonRequest>()
        .Method<&TeamData::SendSecreZhaomuRequest>()
        .Method<&TeamData::SendTargetTeamRequest>()
        .Method<&TeamData::SendSetAutoTeamRequest>()
        .Method<&TeamData::SendAutoTeamRequest>();
}

}  // namespace Orvex
