/*
 * Keeps what the server tells of the arena's ladder and passes it on as events. Requests go out
 * through the static senders, and answers come back through the handlers that ResigtNetMsg binds.
 * Handlers that keep something store it before they raise their event, so that listeners read the
 * new state. MeArenaInfo is shared among them: both purchases change it in place, and the report
 * of a challenge reads from it.
 */
#include "client/features/quests/ArenaMgr.h"

#include <algorithm>

#include "client/core/Tell.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/game/RoleReport.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

void ArenaMgr::ResigtNetMsg() {
    auto net = CoreEntry::netMgr();
    // This handler and the two listeners at the end belong to the duel's half, in ArenaDuel.cpp.
    net->bindMsgHandler(NetMsgDef::S_ARENAENTER, HandlerFor<&ArenaMgr::OnEnterArena>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENAINFO, HandlerFor<&ArenaMgr::OnArenaInfo>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENALIST, HandlerFor<&ArenaMgr::OnArenaList>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENACHALLENGE, HandlerFor<&ArenaMgr::OnChallengeArena>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENAREWARD, HandlerFor<&ArenaMgr::OnArenaReward>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENARECORD, HandlerFor<&ArenaMgr::OnArenaRecord>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENABUYTIMES, HandlerFor<&ArenaMgr::OnBuyTimes>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENABUYCD, HandlerFor<&ArenaMgr::OnBuyCD>(this));
    net->bindMsgHandler(NetMsgDef::S_ARENARANKCHANGE, HandlerFor<&ArenaMgr::OnRankChange>(this));
    Hear<&ArenaMgr::OnFightUILoaded>(GE_FRIST_UI_LOADED, this);
    Hear<&ArenaMgr::BringOpponentBack>(GE_AFTER_LOADSCENE, this);
}

// The senders change nothing here; the state moves only when a handler gets a message.
void ArenaMgr::SendReqArenaInfo() { Send<MsgData_cReqMeArenaInfo>(""); }
void ArenaMgr::SendReqArenaList(int32_t type) { Send<MsgData_cReqArenaList>("", type); }
void ArenaMgr::SendReqChallenge(int32_t rank) { Send<MsgData_cReqArenaChallenge>("", rank); }
void ArenaMgr::SendReqReward() { Send<MsgData_cReqArenaReward>(""); }
void ArenaMgr::SendReqRecord() { Send<MsgData_cReqArenaRecord>(""); }
void ArenaMgr::SendReqBuyTimes() { Send<MsgData_cReqBuyArenaTimes>(""); }
void ArenaMgr::SendReqBuyCD() { Send<MsgData_cReqBuyArenaCD>(""); }
void ArenaMgr::SendReqExitArena() { Send<MsgData_cReqExitArena>(""); }

void ArenaMgr::OnArenaInfo(const std::shared_ptr<MsgData_sResMeArenaInfo>& info) {
    MeArenaInfo = info;
    // Taken with each new record and before the event, so that MeInfoTime fits the MeArenaInfo
    // that listeners find.
    mMeInfoTime = std::chrono::system_clock::now();
    Raise(GE_SC_ARENA_INFO);
}

void ArenaMgr::OnArenaList(const MsgData_sResArenaList& list) {
    mChallengeList = list.List;
    // Rank 1 comes first. The list's type isn't kept, only handed on with the event.
    std::ranges::sort(mChallengeList, {}, &MsgData_sResArenaRoleVo::Rank);
    Tell(GE_SC_ARENA_LIST, list.Type);
}

void ArenaMgr::OnChallengeArena(const std::shared_ptr<MsgData_sResArenaChallenge>& result) {
    mChallengeResult = result;
    RaiseGuarded(GE_SC_ARENA_CHALLENGE_RESULT, EventParameter::Get(result));
    // The number of challenges comes from the last info, and is reported as 0 if none has arrived.
    ReportRole("AreaChange", "AreaChange",
               engine::Format(";  Result:{0};  Rank:{1};  ChallengeTimes:{2}", result->Result, result->Rank,
                              MeArenaInfo ? MeArenaInfo->ChallengeTimes : 0));
}

void ArenaMgr::OnArenaReward(const MsgData_sResArenaReward& reward) { Tell(GE_SC_ARENA_REWARD_RESULT, reward.Result); }

void ArenaMgr::OnArenaRecord(const MsgData_sResArenaRecord& records) {
    // Each message replaces the whole list instead of adding to it.
    mRecords.clear();
    for (const MsgData_sResArenaRecordItem& item : records.List)
        mRecords.push_back({item.ID, item.Time, UiUtil::GetNetString(item.Param)});
    std::ranges::sort(mRecords, std::greater(), &ArenaHistory::Time);
    Raise(GE_SC_ARENA_RECORD);
}

void ArenaMgr::OnBuyTimes(const MsgData_sResBuyArenaTimes& bought) {
    // Result 0 is success. Times is the new maximum and not an addition: 10 becomes 12 when the
    // answer says 12. A failure changes nothing, but listeners hear of it as well.
    if (bought.Result == 0 && MeArenaInfo) MeArenaInfo->MaxChallengeTimes = bought.Times;
    Tell(GE_SC_ARENA_BUY_TIMES, bought.Result, bought.Times);
}
void ArenaMgr::OnBuyCD(const MsgData_sResBuyArenaCD& bought) {
    if (bought.Result == 0 && MeArenaInfo) MeArenaInfo->CD = bought.CD;
    Tell(GE_SC_ARENA_BUY_CD, bought.Result, bought.CD);
}

void ArenaMgr::OnRankChange(const MsgData_sResArenaRankChange& change) {
    // Flag 0 stands for a change of rank; any other value just clears the mark, without an event.
    isRankChange = change.Flag == 0;
    if (!isRankChange) return;
    // Reset before the event, so that the new rank counts as unseen when listeners look.
    IsRankClick = false;
    Raise(GE_SC_ARENA_RANK_CHANGE);
}

void ArenaHistory::Describe(engine::TypeBuilder<ArenaHistory>& type) {
    type.Property<&ArenaHistory::ID>().Property<&ArenaHistory::Time>().Property<&ArenaHistory::Name>();
}

void ArenaMgr::Describe(engine::TypeBuilder<ArenaMgr>& type) {
    // Where a string is given, it is the name for scripts in place of the member's own.
    type.Property<&ArenaMgr::Instance>()
        .Method<&ArenaMgr::SendReqArenaInfo>()
        .Method<&ArenaMgr::SendReqArenaList>()
        .Method<&ArenaMgr::SendReqChallenge>()
        .Method<&ArenaMgr::SendReqReward>()
        .Method<&ArenaMgr::SendReqRecord>()
        .Method<&ArenaMgr::SendReqBuyTimes>()
        .Method<&ArenaMgr::SendReqBuyCD>()
        .Method<&ArenaMgr::SendReqExitArena>()
        .Property<&ArenaMgr::MeArenaInfo>()
        .Property<&ArenaMgr::MeInfoTime>()
        .Property<&ArenaMgr::ChallengeList>()
        .Property<&ArenaMgr::mChallengeResult>("ChallengeResult")
        .Property<&ArenaMgr::Records>()
        .Property<&ArenaMgr::isRankChange>("IsRankChange")
        .Property<&ArenaMgr::IsRankClick>();
    // Adds the duel's members to the same type, so that scripts see one object for both halves.
    DescribeDuel(type);
}

}  // namespace Orvex
