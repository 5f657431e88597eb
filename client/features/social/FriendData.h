#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "client/features/social/SharedList.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_cFriendApproveVO;
struct MsgData_sAddFriendApply;
struct MsgData_sFindFriendTarget;
struct MsgData_sFriendRecommendList;
struct MsgData_sFriendRecommendVO;
struct MsgData_sFriendReward;
struct MsgData_sFriendRewardGet;
struct MsgData_sRelationList;
struct MsgData_sRelationOnLineStatus;
struct MsgData_sRelationVO;
struct MsgData_sRemoveRelation;

/// Whom the role knows, and as what: the RelationType. One can be several at once.
class FriendData final : public engine::WorldModule {
public:
    static FriendData& Instance() { return engine::World::Current().Module<FriendData>(); }

    explicit FriendData(engine::World&) {}
    FriendData(const FriendData&) = delete;

    /// Once, when the scripts have started.
    void RegisterNetMsg();

    struct RoleSimpleInfo {
        int64_t ID = 0;
        int32_t Server = 0, Prof = 0;
        std::string Name;
        int32_t Level = 0;
        int64_t Power = 0;
        static void Describe(engine::TypeBuilder<RoleSimpleInfo>& type);
    };
    using Relations = SharedList<MsgData_sRelationVO>;

    /// Null for a stranger.
    std::shared_ptr<MsgData_sRelationVO> GetRelation(int64_t id) const;
    Relations GetRelationList(int type) const;
    /// Online ones first, then the higher level.
    Relations FriendList() const;
    /// Who last killed the role, or was killed, first.
    Relations EnemyList() const;
    Relations BlackList() const;
    Relations RecentList() const;

    // Of a record's RelationFlag. There are types from 1 to 8.

    static bool CheckRelation(int8_t flag, int type);
    static int8_t RemoveRelation(int8_t flag, int type);

    // False for a stranger.

    bool IsOnline(int64_t id) const;
    bool IsFriend(int64_t id) const;
    bool IsEnemy(int64_t id) const;
    bool IsInBlackList(int64_t id) const;
    static int GetOnlineNumber(const Relations& list);
    /// Below 0 when `a` comes first.
    static int CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b);

    SharedList<MsgData_sFriendRecommendVO> RecommendList;
    /// Without those who are friends by now.
    void CheckRecommendList();
    RoleSimpleInfo FindRole;                          // whom the last search has found
    SharedList<RoleSimpleInfo> HaveReward;            // friends whose rewards wait
    SharedList<MsgData_sFriendReward> FriendRewards;  // always empty
    SharedList<RoleSimpleInfo> AddApplyList;          // who wants to be a friend, the oldest first
    std::shared_ptr<RoleSimpleInfo> GetAddApplyInfo(int64_t id) const;
    std::shared_ptr<RoleSimpleInfo> GetFirstAddApplyInfo() const;
    void RemoveFirstAddApplyInfo();
    void RemoveAddApplyInfo(int64_t guid);
    /// Without those who are on the black list by now.
    void RefreshApplyList();

    static void SendFindRequest(const std::string& name);
    static void SendApproveRequest(const std::vector<MsgData_cFriendApproveVO>& list);
    static void SendApproveOnRequest(int64_t role, int32_t agree);
    static void SendAddBlackRequest(int64_t role);
    static void SendRemoveRelationRequest(int64_t role, int32_t type);
    static void SendAddFriendRequest(int64_t id) { SendAddRecommendRequest({id}); }
    static void SendAddRecommendRequest(const std::vector<int64_t>& ids);
    void SendAskRecommendListRequest();
    static void SendFriendInfoRequest();
    static void SendGetRewardRequest();

    static void Describe(engine::TypeBuilder<FriendData>& type);

private:
    bool Is(int64_t id, int type) const;
    void OnFindResult(const MsgData_sFindFriendTarget& found);
    void OnRelationInfo(const MsgData_sRelationList& list);
    void OnRemoveRelation(const MsgData_sRemoveRelation& removed);
    void OnRecommendList(const MsgData_sFriendRecommendList& list);
    void OnOnlineStatus(const MsgData_sRelationOnLineStatus& status);
    void OnHaveReward(const MsgData_sFriendReward& reward);
    void OnGetReward(const MsgData_sFriendRewardGet& result);
    void OnAddApply(const MsgData_sAddFriendApply& apply);
    void OnCleanupUserData();

    std::map<int64_t, std::shared_ptr<MsgData_sRelationVO>> m_RelationInfo;  // by role
};

}  // namespace Orvex
