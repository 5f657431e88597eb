#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "client/features/social/SharedList.h"
#include "engine/core/World.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

struct MsgData_sAutoTeamResult;
struct MsgData_sAutoTeamSetting;
struct MsgData_sDungeonTeamStatus;
struct MsgData_sTargetTeamInfo;
struct MsgData_sTargetTeamList;
struct MsgData_sTeamCase;
struct MsgData_sTeamDungeonUpdate;
struct MsgData_sTeamInfo;
struct MsgData_sTeamInviteRequest;
struct MsgData_sTeamJoinRequest;
struct MsgData_sTeamNearbyRole;
struct MsgData_sTeamNearbyRoleInfo;
struct MsgData_sTeamNearbyTeam;
struct MsgData_sTeamRobotMemberJoin;
struct MsgData_sTeamRole;
struct MsgData_sTeamRoleExit;
struct MsgData_sTeamRoleJoin;
struct MsgData_sTeamRoleUpdate;
struct MsgData_sTeamRoleUpdateInfo;
struct MsgData_sUpdateTeamPreparte;

/// The team of the player's role, and who wants to join it or to have the role in another.
class TeamData final : public engine::WorldModule {
public:
    static TeamData& Instance() { return engine::World::Current().Module<TeamData>(); }

    explicit TeamData(engine::World&) {}
    TeamData(const TeamData&) = delete;

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    static constexpr int TEAM_MEMBER_MAX = 3;
    inline static engine::WorldValue<int32_t> SecretTeamType = 2;  // the "TagType" of targets in secret dungeons

    /// A role that asks to join.
    struct RequestJoinInfo {
        int64_t RoleID = 0;
        int32_t Server = 0;
        std::string Name;
        int32_t Prof = 0, Level = 0, Power = 0;
        static void Describe(engine::TypeBuilder<RequestJoinInfo>& type);
    };
    /// A team that wants to have the role.
    struct InviteJoinInfo {
        int64_t TeamID = 0;
        int32_t Type = 0;
        std::string LeaderName;
        static void Describe(engine::TypeBuilder<InviteJoinInfo>& type);
    };

    int64_t TeamID = 0;       // 0 without one
    int32_t TargetID = 1000;  // what the team is for
    int32_t PowerLimit = 0;
    int32_t GloryLevelLimit = 0;
    SharedList<MsgData_sTeamRole> Members;  // the role itself, too

    /// Null when there is none.
    std::shared_ptr<MsgData_sTeamRole> GetTeamRole(int64_t id) const;
    bool IsInTeam(int64_t id) const;
    /// 0 without one.
    int64_t CaptainRoleID() const;
    bool IsSecretTeam() const;
    /// One that the server plays.
    bool IsRobot(int64_t roleId) const { return mRobotRecord.contains(roleId); }

    // The last answers about others.

    SharedList<MsgData_sTeamCase> NearbyTeam;
    SharedList<MsgData_sTeamNearbyRoleInfo> NearbyRoles;  // those without a team
    SharedList<MsgData_sTargetTeamInfo> TargetTeam;

    // Who waits for an answer, the oldest first.

    bool AutoAgree = false;  // whoever asks may join
    SharedList<RequestJoinInfo> JoinRequestInfos;
    std::shared_ptr<RequestJoinInfo> GetJoinRequestInfo(int64_t id) const;
    void RemoveJoinRequestInfo(int64_t id);
    std::shared_ptr<InviteJoinInfo> GetInviteJoinInfo(int64_t id) const;
    std::shared_ptr<InviteJoinInfo> GetNextInviteJoinInfo() const;
    void RemoveFirstInviteJoinInfo();
    void ClearInviteJoinInfo() { mInviteJoinInfos.clear(); }
    /// When that role was last invited, in seconds of real time; 0: never.
    float GetInviteTime(int64_t id) const;

    // The dungeon that the team gets ready for.

    int32_t DungeonId = 0;
    int32_t CaptionLine = 0;  // the map's line
    SharedList<MsgData_sDungeonTeamStatus> RoleStatusList;
    std::shared_ptr<MsgData_sDungeonTeamStatus> GetTeamStatus(int64_t id) const;

    // The server looks for members or a team meanwhile.

    bool AutoTeam() const { return m_AutoTeam; }
    /// When this or the team last changed, in seconds of real time.
    float AutoTeamTimeStamp() const { return m_AutoTeamTimeStamp; }

    // Nothing changes before the server has answered, but for the lists that an answer fills anew.

    /// 0 is the role's own.
    static void SendTeamInfoRequest(int64_t id);
    static void SendCreateTeamRequest(int64_t roleid) { SendCreateTeamRequest2(roleid, 0); }
    static void SendCreateTeamRequest2(int64_t roleid, int32_t target);
    static void SendApplyRequest(int64_t teamid, bool autoSure);
    void SendInviteRequest(int64_t role, int32_t type);
    static void SendQuitRequest();
    /// The role becomes the captain.
    static void SendTransferRequest(int64_t role);
    static void SendFireRequest(int64_t role);
    /// 1 lets the role in.
    void SendJoinApproveRequest(int64_t role, int32_t op);
    static void SendInviteApproveRequest(int64_t team, int32_t op, int32_t type);
    static void SendSettingRequest(int32_t autoteam, int32_t autoenter);
    void SendNearbyTeamRequest();
    void SendNearbyRoleRequest();
    static void SendReplyTeamDungeonRequest(int32_t reply);
    static void SendEnterTeamDungeonRequest(int32_t prepare, int32_t type);
    /// Calls for members of a secret-dungeon team.
    static void SendSecreZhaomuRequest();
    void SendTargetTeamRequest(int32_t target);
    void SendSetAutoTeamRequest();
    void SendAutoTeamRequest(int32_t targetId);

    static void Describe(engine::TypeBuilder<TeamData>& type);

private:
    void OnTeamInfo(const MsgData_sTeamInfo& team);
    void OnMemberJoin(const MsgData_sTeamRoleJoin& joined);
    void OnMemberUpdate(const MsgData_sTeamRoleUpdate& update);
    void OnMemberExit(const MsgData_sTeamRoleExit& left);
    void OnMemberUpdateHPMP(const MsgData_sTeamRoleUpdateInfo& update);
    void OnJoinRequest(const MsgData_sTeamJoinRequest& request);
    void OnInviteRequest(const MsgData_sTeamInviteRequest& request);
    void OnNearbyTeam(const MsgData_sTeamNearbyTeam& nearby);
    void OnNearbyRole(const MsgData_sTeamNearbyRole& nearby);
    void OnDungeonUpdate(const MsgData_sTeamDungeonUpdate& update);
    void OnDungeonUpdatePrepare(const MsgData_sUpdateTeamPreparte& update);
    void OnTargetList(const MsgData_sTargetTeamList& list);
    void OnAutoSetting(const MsgData_sAutoTeamSetting& setting);
    void OnAutoResult(const MsgData_sAutoTeamResult& result);
    void OnRobotJoin(const MsgData_sTeamRobotMemberJoin& robots);
    void OnCleanupUserData();

    void Leave();
    void DropMember(int64_t id);
    void SetAutoTeam(bool isOn);

    std::map<int64_t, uint8_t> mRobotRecord;  // by role
    SharedList<InviteJoinInfo> mInviteJoinInfos;
    std::map<int64_t, float> m_InviteTime;  // by role
    bool m_AutoTeam = false;
    float m_AutoTeamTimeStamp = 0;
};

}  // namespace Orvex
