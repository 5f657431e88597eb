#pragma once

#include <cstdint>
#include <string>

#include "client/core/GameEvent.h"
#include "client/features/social/SharedList.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sApplyGuild;
struct MsgData_sBackAidBapInfo;
struct MsgData_sBackAidInfo;
struct MsgData_sBackAidUpLevelInfo;
struct MsgData_sChangeGuildPos;
struct MsgData_sChangeLeader;
struct MsgData_sCreateAlliance;
struct MsgData_sCreateGuildRet;
struct MsgData_sDismissGuild;
struct MsgData_sDismissGuildAlliance;
struct MsgData_sGetUnionPray;
struct MsgData_sGuildAllianceVerify;
struct MsgData_sGuildContribute;
struct MsgData_sGuildList;
struct MsgData_sGuildMilitary;
struct MsgData_sGuildQueryTanhe;
struct MsgData_sGuildReplyCountTip;
struct MsgData_sGuildTanhe;
struct MsgData_sKickGuildMemeber;
struct MsgData_sLevelUpGuild;
struct MsgData_sLevelUpMyGuildSkill;
struct MsgData_sLvUpGuildSkill;
struct MsgData_sNotifyBeInvitedGuild;
struct MsgData_sPrayVo;
struct MsgData_sQueryAllianceGuildInfo;
struct MsgData_sQueryGuildAllianceApplys;
struct MsgData_sQueryMyGuildApplys;
struct MsgData_sQueryMyGuildEvent;
struct MsgData_sQueryMyGuildInfo;
struct MsgData_sQueryMyGuildMems;
struct MsgData_sQueryOtherGuildInfo;
struct MsgData_sQuitGuild;
struct MsgData_sResPlayerNameChange;
struct MsgData_sRespGuildAllianceApplysVo;
struct MsgData_sRespGuildApplysVo;
struct MsgData_sRespGuildEventVo;
struct MsgData_sRespGuildMemsVo;
struct MsgData_sUnionPray;
struct MsgData_sUpdateGuildInfo;
struct MsgData_sUpdateGuildMasterName;
struct MsgData_sUpdateGuildNotice;
struct MsgData_sUpdateMyGuildMemInfo;
struct MsgData_sVerifyGuildApply;

/// The guild that the role is in. What a position may do is up to the server.
class GuildData final : public engine::WorldModule {
public:
    static GuildData& Instance() { return engine::World::Current().Module<GuildData>(); }

    explicit GuildData(engine::World&) {}
    GuildData(const GuildData&) = delete;

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    // The guild and its members: GuildData.cpp.

    int64_t GuildID = 0;                                   // 0 without one
    std::shared_ptr<MsgData_sQueryMyGuildInfo> GuildInfo;  // null before the server has told, and after leaving
    std::string GuildName, Notice;
    SharedList<MsgData_sRespGuildMemsVo> MemberList;
    float UpdateMemberTime = 0;  // when that list came, in seconds of real time
    SharedList<MsgData_sRespGuildEventVo> EventList;
    SharedList<MsgData_sRespGuildApplysVo> ApplysList;

    /// Null when there is none.
    std::shared_ptr<MsgData_sRespGuildMemsVo> MasterInfo() const;
    int64_t MasterID() const;
    std::string MasterName() const;
    int GetGuildAllMembersCount() const { return static_cast<int>(MemberList.size()); }
    int GetGuildMemberOnlines() const;
    bool IsInGuild(int64_t id) const;
    /// Null when there is none.
    std::shared_ptr<MsgData_sRespGuildMemsVo> GetMemberInfo(int64_t id) const;
    /// Below 0 when `a` comes first: who is online, then the higher position, then the lower level.
    static int CompareMember(const MsgData_sRespGuildMemsVo& a, const MsgData_sRespGuildMemsVo& b);

    void SetMemberPos(int64_t id, int32_t pos);
    void RemoveApplyInfo(int64_t id);
    /// The role has no guild any more.
    void ClearData();

    // Nothing changes before the server has answered, but for the lists that an answer fills anew.

    static void SendGuildListRequest(int32_t page, int32_t pagesize, bool onlyautoagree);
    /// 0 and 1 are the own guild.
    static void SendQueryGuildInfoRequest(int64_t id);
    static void SendQueryGuildMemberRequest();
    static void SendQueryGuildEventRequest();
    static void SendCreateGuildRequest(const std::string& name, const std::string& notice);
    static void SendQuitGuildRequest();
    static void SendDismissGuildRequest();
    static void SendLevelUpGuildRequest();
    static void SendChangePosRequest(int64_t id, int32_t pos);
    static void SendChangeNoticeRequest(const std::string& notice);
    static void SendVerifyApplyRequest(int32_t op, const std::vector<int64_t>& ids);
    static void SendVerifyOneApplyRequest(int32_t op, int64_t id) { SendVerifyApplyRequest(op, {id}); }
    static void SendKickMemeberRequest(int64_t id);
    static void SendApplyGuildRequest(int64_t id, int32_t op);
    static void SendInviteRequest(int64_t id);
    /// To the one who has invited the role.
    static void SendInviteResultRequest(int64_t id, int32_t op);
    /// Whoever has that level may join; the own record follows at once.
    void SendSetAutoVerifyRequest(int8_t isAuto, int32_t level);
    void SendQueryApplyListRequest();
    static void SendChangeLeaderRequest(int64_t id);
    static void SendSearchRequest(int32_t type, int32_t pagesize, const std::string& name);

    // What the guild does: GuildActivities.cpp.

    std::shared_ptr<MsgData_sBackAidInfo> AidInfo;
    std::shared_ptr<MsgData_sBackAidBapInfo> TempAidAttr;            // rolled, until the role takes or leaves it
    std::vector<int32_t> PrayState = std::vector<int32_t>(prayers);  // 1 for each that was made today
    SharedList<MsgData_sPrayVo> PrayInfos;
    SharedList<MsgData_sRespGuildAllianceApplysVo> AllianceApplysList;
    std::shared_ptr<MsgData_sQueryAllianceGuildInfo> AllianceInfo;

    /// How much of that item the guild has.
    int GetResNumber(int32_t id) const;
    /// The skill of the group, from 1 on; 0 when there is none.
    int GetGuildSkill(int gid) const;
    void RemoveAllianceApplyInfo(int64_t id);

    static void SendLevelUpGuildSkillRequest(int32_t group);
    static void SendContributeRequest(int32_t item, int32_t count);
    static void SendLevelUpMySkillRequest(int32_t group);
    static void SendAllianceApplysVerifyRequest(int32_t op, const std::vector<int64_t>& ids);
    /// 0 is the own guild.
    void SendGuildAllianceRequest(int64_t id) const;
    void SendQueryAllianceApplysRequest();
    /// Settles what was rolled.
    void SendAidOPRequest(int32_t op);
    static void SendAidInfoRequest();
    static void SendAidBapRequest();
    static void SendAidLevelUpRequest();
    static void SendPrayInfoRequest();
    static void SendPrayOPRequest(int32_t id);
    /// Whether the master may be impeached.
    static void SendQueryTanhe();
    static void SendTanhe();

    static void Describe(engine::TypeBuilder<GuildData>& type);

private:
    static constexpr int prayers = 3;

    static void Tell(GameEvent ge, int32_t value = 0, int32_t value1 = 0, int64_t id = 0);
    void SetGuildPoints(int32_t contribution);

    void OnGuildList(const MsgData_sGuildList& list);
    void OnGuildInfo(const std::shared_ptr<MsgData_sQueryMyGuildInfo>& info);
    void OnMemberList(const MsgData_sQueryMyGuildMems& list);
    void OnEventList(const MsgData_sQueryMyGuildEvent& list);
    void OnGuildCreate(const MsgData_sCreateGuildRet& result);
    void OnGuildUpdate(const MsgData_sUpdateGuildInfo& update);
    void OnUpdateMaster(const MsgData_sUpdateGuildMasterName& update);
    void OnUpdateNotice(const MsgData_sUpdateGuildNotice& update);
    void OnBeInvited(const MsgData_sNotifyBeInvitedGuild& invitation);
    void OnOtherInfo(const std::shared_ptr<MsgData_sQueryOtherGuildInfo>& info);
    void OnApplyList(const MsgData_sQueryMyGuildApplys& list);
    void OnApplyGuild(const MsgData_sApplyGuild& result);
    void OnApplyNumber(const MsgData_sGuildReplyCountTip& number);
    void OnVerifyApply(const MsgData_sVerifyGuildApply& verdicts);
    void OnQuitGuild(const MsgData_sQuitGuild& result);
    void OnDismissGuild(const MsgData_sDismissGuild& result);
    void OnLevelUpGuild(const MsgData_sLevelUpGuild& result);
    void OnChangePos(const MsgData_sChangeGuildPos& result);
    void OnKickMember(const MsgData_sKickGuildMemeber& result);
    void OnChangeLeader(const MsgData_sChangeLeader& result);

    void RegisterActivities();
    void ClearActivities();
    void OnLevelUpGuildSkill(const MsgData_sLvUpGuildSkill& result);
    void OnContribute(const MsgData_sGuildContribute& donation);
    void OnLevelUpMyGuildSkill(const MsgData_sLevelUpMyGuildSkill& result);
    void OnAidInfo(const std::shared_ptr<MsgData_sBackAidInfo>& info);
    void OnAidBap(const std::shared_ptr<MsgData_sBackAidBapInfo>& rolled);
    void OnAidLevelUp(const MsgData_sBackAidUpLevelInfo& result);
    void OnUpDateMyInfo(const MsgData_sUpdateMyGuildMemInfo& update);
    void OnPrayInfo(const MsgData_sGetUnionPray& info);
    void OnPray(const MsgData_sUnionPray& result);
    void OnCreateAlliance(const MsgData_sCreateAlliance& result);
    void OnDismissAlliance(const MsgData_sDismissGuildAlliance& end);
    void OnAllianceApplyList(const MsgData_sQueryGuildAllianceApplys& list);
    void OnAllianceInfo(const std::shared_ptr<MsgData_sQueryAllianceGuildInfo>& info);
    void OnAllianceVerifyApply(const MsgData_sGuildAllianceVerify& verdicts);
    void OnMilitary(const MsgData_sGuildMilitary& military);
    void OnTanheQuery(const MsgData_sGuildQueryTanhe& result);
    void OnTanhe(const MsgData_sGuildTanhe& result);
    void OnPlayerNameChange(const MsgData_sResPlayerNameChange& change);
    static void DescribeActivities(engine::TypeBuilder<GuildData>& type);
};

}  // namespace Orvex
