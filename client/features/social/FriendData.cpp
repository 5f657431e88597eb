/*
 * Keeps what the client knows of other roles: one record per role id in m_RelationInfo, whose
 * RelationFlag has a bit for each kind of tie, besides lists of recommended roles, applicants and
 * waiting rewards. The Send methods put requests on the wire and leave the relations alone. The On
 * handlers, bound by RegisterNetMsg, change the state when the server's messages come and then
 * raise a game event, so listeners read the new state. Lists by kind of tie are built from the map
 * on demand.
 */
#include "client/features/social/FriendData.h"

#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Constants.h"
#include "client/net/records/Friends.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// Turns a type into its bit: 1 gives 1, 3 gives 4, 8 gives 128. A type outside 1 to 8 gives 0, so
// a check with it fails and a removal with it changes nothing.
int BitOf(int type) { return type >= 1 && type <= 8 ? 1 << (type - 1) : 0; }

// Gives -1, 0 or 1 without a subtraction, which could overflow.
int Compare(auto a, auto b) { return (a > b) - (a < b); }

// Takes records that have RoleID, RoleName and Level. Prof and Power stay 0 until the caller sets
// them, as OnAddApply does.
template <class Record>
std::shared_ptr<FriendData::RoleSimpleInfo> InfoOf(const Record& record) {
    auto info = std::make_shared<FriendData::RoleSimpleInfo>();
    info->ID = record.RoleID;
    info->Name = PlayerData::GetPlayerName(UiUtil::GetNetString(record.RoleName), info->Server);
    info->Level = record.Level;
    return info;
}

}  // namespace

// Until this has run, no message reaches the handlers and the lists stay empty.
void FriendData::RegisterNetMsg() {
    Hear<&FriendData::OnCleanupUserData>(GE_CLEANUP_USER_DATA, this);
    Hear<&FriendData::OnFindResult>(NetMsgDef::S_FRIEND_FIND, this);
    Hear<&FriendData::OnRelationInfo>(NetMsgDef::S_FRIEND_RELATION_LIST, this);
    Hear<&FriendData::OnRemoveRelation>(NetMsgDef::S_FRIEND_REMOVE_RELATION, this);
    Hear<&FriendData::OnRecommendList>(NetMsgDef::S_FRIEND_RECOMMEND_LIST, this);
    Hear<&FriendData::OnOnlineStatus>(NetMsgDef::S_FRIEND_ONLINE_STATUS, this);
    Hear<&FriendData::OnHaveReward>(NetMsgDef::S_FRIEND_HAVE_REWARD, this);
    Hear<&FriendData::OnGetReward>(NetMsgDef::S_FRIEND_GET_REWARD, this);
    Hear<&FriendData::OnAddApply>(NetMsgDef::S_FRIEND_ADD_APPLY, this);
}

// The pointer is shared with the map, so later changes by OnOnlineStatus or OnRemoveRelation show
// through it. OnRelationInfo puts a new record in its place instead, and a pointer kept from
// before goes stale.
std::shared_ptr<MsgData_sRelationVO> FriendData::GetRelation(int64_t id) const {
    auto known = m_RelationInfo.find(id);
    return known == m_RelationInfo.end() ? nullptr : known->second;
}
// Walks the whole map, so the result is in rising order of role id. A role with several bits turns
// up in several lists; one whose flag has dropped to 0 stays in the map but is in none.
FriendData::Relations FriendData::GetRelationList(int type) const {
    Relations list;
    for (const auto& [id, relation] : m_RelationInfo)
        if (CheckRelation(relation->RelationFlag, type)) list.push_back(relation);
    return list;
}
FriendData::Relations FriendData::FriendList() const {
    Relations list = GetRelationList(RelationType::RELATION_TYPE_FRIEND);
    // The stable sort leaves friends who are equal in both respects in order of role id, so their
    // order doesn't change between calls.
    std::ranges::stable_sort(list, [](const auto& a, const auto& b) { return CompareFirend(*a, *b) < 0; });
    return list;
}
FriendData::Relations FriendData::EnemyList() const {
    Relations list = GetRelationList(RelationType::RELATION_TYPE_ENEMY);
    std::ranges::stable_sort(list, [](const auto& a, const auto& b) { return a->KillTime > b->KillTime; });
    return list;
}
FriendData::Relations FriendData::BlackList() const { return GetRelationList(RelationType::RELATION_TYPE_BLACK); }
FriendData::Relations FriendData::RecentList() const { return GetRelationList(RelationType::RELATION_TYPE_RECENT); }

// The flag is widened to int with its sign, so type 8 works too: a flag of -128 has the bit 128
// set.
bool FriendData::CheckRelation(int8_t flag, int type) { return flag & BitOf(type); }
// Clears one bit and keeps the others: a flag of 5 stands for types 1 and 3, and without type 1 it
// becomes 4.
int8_t FriendData::RemoveRelation(int8_t flag, int type) { return static_cast<int8_t>(flag & ~BitOf(type)); }

// OnlineStatus is 0 for someone online; OnOnlineStatus fills it with the time of the last login.
bool FriendData::IsOnline(int64_t id) const {
    auto relation = GetRelation(id);
    return relation && relation->OnlineStatus == 0;
}
bool FriendData::Is(int64_t id, int type) const {
    auto relation = GetRelation(id);
    return relation && CheckRelation(relation->RelationFlag, type);
}
bool FriendData::IsFriend(int64_t id) const { return Is(id, RelationType::RELATION_TYPE_FRIEND); }
bool FriendData::IsEnemy(int64_t id) const { return Is(id, RelationType::RELATION_TYPE_ENEMY); }
bool FriendData::IsInBlackList(int64_t id) const { return Is(id, RelationType::RELATION_TYPE_BLACK); }
int FriendData::GetOnlineNumber(const Relations& list) {
    return static_cast<int>(std::ranges::count_if(list, [](const auto& role) { return role->OnlineStatus == 0; }));
}
// The arguments are swapped to sort downwards. With a online and b offline, the first Compare gets
// 0 and 1 and gives -1, so a goes first whatever the levels. With both online at levels 30 and 50,
// the second gives 1 and b goes first.
int FriendData::CompareFirend(const MsgData_sRelationVO& a, const MsgData_sRelationVO& b) {
    if (int online = Compare(b.OnlineStatus == 0, a.OnlineStatus == 0)) return online;
    return Compare(b.Level, a.Level);
}

// OnRecommendList doesn't filter by itself. This goes by the relations of the moment, so new
// friends need another run.
void FriendData::CheckRecommendList() {
    std::erase_if(RecommendList, [this](const auto& role) { return IsFriend(role->RoleID); });
}
std::shared_ptr<FriendData::RoleSimpleInfo> FriendData::GetAddApplyInfo(int64_t id) const {
    return FindIn(AddApplyList, &RoleSimpleInfo::ID, id);
}
std::shared_ptr<FriendData::RoleSimpleInfo> FriendData::GetFirstAddApplyInfo() const {
    return AddApplyList.empty() ? nullptr : AddApplyList.front();
}
// Together with GetFirstAddApplyInfo this works through the applicants one by one. An entry
// fetched before stays valid, as it is shared.
void FriendData::RemoveFirstAddApplyInfo() {
    if (!AddApplyList.empty()) AddApplyList.erase(AddApplyList.begin());
}
void FriendData::RemoveAddApplyInfo(int64_t guid) { TakeFrom(AddApplyList, &RoleSimpleInfo::ID, guid); }
// OnAddApply turns away those already on the black list; this catches those put there after they
// had applied.
void FriendData::RefreshApplyList() {
    std::erase_if(AddApplyList, [this](const auto& role) { return IsInBlackList(role->ID); });
}

void FriendData::SendFindRequest(const std::string& name) {
    MsgData_cFindFriend request;
    NetLogicGame::str2Bytes(name, request.RoleName);
    Send(request);
}
void FriendData::SendApproveRequest(const std::vector<MsgData_cFriendApproveVO>& list) {
    MsgData_cFriendApproveList request;
    request.ApproveCount = static_cast<uint32_t>(list.size());
    request.ApproveList = list;
    Send(request);
}
void FriendData::SendApproveOnRequest(int64_t role, int32_t agree) {
    MsgData_cFriendApproveVO answer;
    answer.Agree = agree;
    answer.RoleID = role;
    SendApproveRequest({answer});
}
void FriendData::SendAddBlackRequest(int64_t role) { Send<MsgData_cAddBlackList>("", role); }
void FriendData::SendRemoveRelationRequest(int64_t role, int32_t type) {
    Send<MsgData_cRemoveRelation>("", role, type);
}
// Without ids nothing is sent. SendAddFriendRequest comes through here as well, with a list of
// one.
void FriendData::SendAddRecommendRequest(const std::vector<int64_t>& ids) {
    if (ids.empty()) return;
    MsgData_cAddFriendRecommend request;
    request.AddFriendCount = static_cast<uint32_t>(ids.size());
    for (int64_t id : ids) request.AddFriendList.emplace_back().RoleID = id;
    Send(request);
}
// The old list goes first, so nobody sees outdated roles while the answer is on its way.
void FriendData::SendAskRecommendListRequest() {
    RecommendList.clear();
    Send<MsgData_cAskRecommendList>("");
}
void FriendData::SendFriendInfoRequest() { Send<MsgData_cRelationChangeList>(""); }
void FriendData::SendGetRewardRequest() { Send<MsgData_cFriendRewardGet>(""); }

void FriendData::OnFindResult(const MsgData_sFindFriendTarget& found) {
    // The assignment below replaces FindRole as a whole with an object whose Prof is 0, so the
    // value has to be saved before and put back after.
    const int32_t profession = FindRole.Prof;  // the answer doesn't tell it
    FindRole = *InfoOf(found);
    FindRole.Power = found.Power;
    FindRole.Prof = profession;
    Raise(GE_FRIEND_FIND, EventParameter::Get());
}

// Adds or replaces the roles in the message and leaves the others alone. The records are copied
// into objects of their own, which outlive the message.
void FriendData::OnRelationInfo(const MsgData_sRelationList& list) {
    for (const MsgData_sRelationVO& relation : list.RelationList)
        m_RelationInfo[relation.RoleID] = std::make_shared<MsgData_sRelationVO>(relation);
    Raise(GE_FRIEND_INFO, EventParameter::Get());
}
// The record stays in the map with its other bits. Unknown roles are skipped, and one event covers
// the whole message.
void FriendData::OnRemoveRelation(const MsgData_sRemoveRelation& removed) {
    for (const MsgData_sRemoveRelationVO& one : removed.RemoveList)
        if (auto relation = GetRelation(one.RoleID))
            relation->RelationFlag = RemoveRelation(relation->RelationFlag, one.RelationType);
    Raise(GE_FRIEND_REMOVE_RELATION, EventParameter::Get());
}
// A status for a stranger is dropped without an event.
void FriendData::OnOnlineStatus(const MsgData_sRelationOnLineStatus& status) {
    auto relation = GetRelation(status.RoleID);
    if (!relation) return;
    relation->OnlineStatus = status.LastLoginTime;
    Raise(GE_FRIEND_ONLINE_STATUS, EventParameter::Get());
}

void FriendData::OnRecommendList(const MsgData_sFriendRecommendList& list) {
    RecommendList = Share(list.RoleList);
    Raise(GE_FRIEND_RECOMMEND_LIST, EventParameter::Get());
}
void FriendData::OnHaveReward(const MsgData_sFriendReward& reward) {
    HaveReward.push_back(InfoOf(reward));
    Raise(GE_FRIEND_HAVE_REWARD, EventParameter::Get());
}
// The list is emptied before the event, so listeners find no reward waiting.
void FriendData::OnGetReward(const MsgData_sFriendRewardGet& result) {
    HaveReward.clear();
    Raise(GE_FRIEND_GET_REWARD, EventParameter::Get(result.Result));
}

// Someone on the black list is dropped silently. A second application by the same role adds no
// entry and leaves the first as it was, but the event is raised again.
void FriendData::OnAddApply(const MsgData_sAddFriendApply& apply) {
    if (IsInBlackList(apply.RoleID)) return;
    if (!GetAddApplyInfo(apply.RoleID)) {
        auto& info = *AddApplyList.emplace_back(InfoOf(apply));
        info.Prof = apply.Prof;
        info.Power = apply.Power;
    }
    Raise(GE_FRIEND_ADD_APPLY, EventParameter::Get());
}

// Raises no event. Records that others still hold live on through their shared pointers.
void FriendData::OnCleanupUserData() {
    m_RelationInfo.clear();
    RecommendList.clear();
    HaveReward.clear();
    AddApplyList.clear();
}

void FriendData::RoleSimpleInfo::Describe(engine::TypeBuilder<RoleSimpleInfo>& type) {
    type.Property<&RoleSimpleInfo::ID>()
        .Property<&RoleSimpleInfo::Server>()
        .Property<&RoleSimpleInfo::Prof>()
        .Property<&RoleSimpleInfo::Name>()
        .Property<&RoleSimpleInfo::Level>()
        .Property<&RoleSimpleInfo::Power>();
}

// FriendList, EnemyList, BlackList and RecentList are methods bound as properties, so a read
// builds a new list, and changing that list doesn't touch the relations. The names ending in
// ForLua are second names for the same methods.
void FriendData::Describe(engine::TypeBuilder<FriendData>& type) {
    type.Method<&FriendData::RegisterNetMsg>()
        .Method<&FriendData::GetRelation>()
        .Method<&FriendData::GetRelationList>()
        .Property<&FriendData::FriendList>()
        .Property<&FriendData::EnemyList>()
        .Property<&FriendData::BlackList>()
        .Property<&FriendData::RecentList>()
        .Method<&FriendData::CheckRelation>()
        .Method<&FriendData::RemoveRelation>()
        .Method<&FriendData::IsOnline>()
        .Method<&FriendData::IsFriend>()
        .Method<&FriendData::IsEnemy>()
        .Method<&FriendData::IsInBlackList>()
        .Method<&FriendData::GetOnlineNumber>()
        .Method<&FriendData::CompareFirend>()
        .Property<&FriendData::RecommendList>()
        .Method<&FriendData::CheckRecommendList>()
        .Property<&FriendData::FindRole>()
        .Property<&FriendData::HaveReward>()
        .Property<&FriendData::FriendRewards>()
        .Property<&FriendData::AddApplyList>()
        .Method<&FriendData::GetAddApplyInfo>()
        .Method<&FriendData::GetFirstAddApplyInfo>()
        .Method<&FriendData::RemoveFirstAddApplyInfo>()
        .Method<&FriendData::RemoveAddApplyInfo>()
        .Method<&FriendData::RefreshApplyList>()
        .Method<&FriendData::SendFindRequest>()
        .Method<&FriendData::SendApproveRequest>()
        .Method<&FriendData::SendApproveRequest>("SendApproveRequestForLua")
        .Method<&FriendData::SendApproveOnRequest>()
        .Method<&FriendData::SendAddBlackRequest>()
        .Method<&FriendData::SendRemoveRelationRequest>()
        .Method<&FriendData::SendAddFriendRequest>()
        .Method<&FriendData::SendAddRecommendRequest>()
        .Method<&FriendData::SendAddRecommendRequest>("SendAddRecommendRequestForLua")
        .Method<&FriendData::SendAskRecommendListRequest>()
        .Method<&FriendData::SendFriendInfoRequest>()
        .Method<&FriendData::SendGetRewardRequest>();
}

}  // namespace Orvex
