#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/core/tools/UiUtil.h"
#include "client/features/quests/ArenaFight.h"
#include "client/net/records/Arena.h"
#include "engine/core/World.h"

namespace Orvex {

class CActorObject;
struct DamageParam;

/// One line of the arena's records.
struct ArenaHistory {
    int32_t ID = 0;    // what happened
    int64_t Time = 0;  // the server's
    std::string Name;

    static void Describe(engine::TypeBuilder<ArenaHistory>& type);
};

/// The arena: a ladder of duels. The server decides who wins one, and sends both fighters; the client lets them fight.
/// What it holds outlives a logout, until the next role's messages.
class ArenaMgr final : public engine::WorldModule {
public:
    static ArenaMgr& Instance() { return engine::World::Current().Module<ArenaMgr>(); }

    explicit ArenaMgr(engine::World&) {}
    ArenaMgr(const ArenaMgr&) = delete;

    /// For both halves, with each new link.
    void ResigtNetMsg();

    // Standing, challenges and records: ArenaMgr.cpp.

    static void SendReqArenaInfo();
    static void SendReqArenaList(int32_t type);
    static void SendReqChallenge(int32_t rank);
    static void SendReqReward();
    static void SendReqRecord();
    static void SendReqBuyTimes();
    static void SendReqBuyCD();
    static void SendReqExitArena();

    std::shared_ptr<MsgData_sResMeArenaInfo> MeArenaInfo;  // none before the server has sent it
    /// When that came, as a time stamp of the device.
    int64_t MeInfoTime() const { return UiUtil::ConvertTimeToTimeStamp(mMeInfoTime); }
    const std::vector<MsgData_sResArenaRoleVo>& ChallengeList() const { return mChallengeList; }
    const std::vector<ArenaHistory>& Records() const { return mRecords; }
    bool IsRankClick = false;  // the panels': the player has seen the new rank

    // The duel: ArenaDuel.cpp. The panels end it by SetArenaFight(false), on every way out.

    bool IsArenaFight() const { return isArenaFight; }
    void SetArenaFight(bool fights) { isArenaFight = fights; }
    /// The two are each other's opponents.
    bool AreOpponents(int64_t one, int64_t other) const;
    /// The role that fights against that one.
    int64_t GetAttackID(int64_t id) const;
    /// What that fighter casts next, whose cool-down begins; -1: nothing now.
    int ChooseSkillID(const CActorObject* actor);
    bool IsInCDTime(int64_t casterID, int skillID) const;
    /// In game time.
    void SetSkillCastTime(int64_t serverID, int skillID, double time) { mSkillTimeDict[serverID][skillID] = time; }
    /// Shows the hit on its target, and counts it.
    void OnSkillDamage(const DamageParam& damageParam);
    void DoCalHP(int index, double damage, bool isCritical);
    /// What is left of both, in their order.
    std::vector<int64_t> CurHP() const { return {fighterHP.begin(), fighterHP.end()}; }

    void DoFight();
    void DoSkipFight();
    void DoFightOver();

    static void Describe(engine::TypeBuilder<ArenaMgr>& type);

private:
    void OnArenaInfo(const std::shared_ptr<MsgData_sResMeArenaInfo>& info);
    void OnArenaList(const MsgData_sResArenaList& list);
    void OnChallengeArena(const std::shared_ptr<MsgData_sResArenaChallenge>& result);
    void OnArenaReward(const MsgData_sResArenaReward& reward);
    void OnArenaRecord(const MsgData_sResArenaRecord& records);
    void OnBuyTimes(const MsgData_sResBuyArenaTimes& bought);
    void OnBuyCD(const MsgData_sResBuyArenaCD& bought);
    void OnRankChange(const MsgData_sResArenaRankChange& change);

    using Fighter = MsgData_sResArenaMemVo;

    void OnEnterArena(const MsgData_sResEnterArena& duel);
    void OnFightUILoaded();
    void ShowFight();
    /// A map's load clears all actors.
    void BringOpponentBack();
    /// Brings the opponent into the scene.
    void LoadFigters();
    int Opponent() const { return 1 - mLocalIndex; }
    int Loser() const { return mFightResult != 0 ? mLocalIndex : Opponent(); }
    // Scripts may write the index.
    const Fighter& At(int index) const { return mArenaFighters.at(static_cast<size_t>(index)); }
    int64_t& HPOf(int index) { return fighterHP.at(static_cast<size_t>(index)); }
    int IndexOf(int64_t id) const { return id == At(0).RoleID ? 0 : 1; }
    CActorObject* ActorOf(int index) const;
    /// For scripts.
    std::vector<Fighter> ArenaFighters() const { return {mArenaFighters.begin(), mArenaFighters.end()}; }
    static void DescribeDuel(engine::TypeBuilder<ArenaMgr>& type);

    UiUtil::DateTime mMeInfoTime;
    std::vector<MsgData_sResArenaRoleVo> mChallengeList;           // by rank
    std::shared_ptr<MsgData_sResArenaChallenge> mChallengeResult;  // of the last challenge
    std::vector<ArenaHistory> mRecords;                            // the newest first
    bool isRankChange = false;

    std::array<Fighter, 2> mArenaFighters;
    std::array<engine::Vec2, 2> initPos{};  // where each begins: x and z
    std::array<int64_t, 2> fighterHP{};
    int32_t mFightResult = 0;  // 0: the player wins
    int32_t mLocalIndex = 0;   // the player among the fighters
    bool isArenaFight = false, isLoadUIFinished = false;
    bool isFightOver = true;                                  // no hit counts
    std::map<int64_t, std::map<int, double>> mSkillTimeDict;  // when each caster last cast which skill
    ArenaFight m_figures{"", "", 1};
};

}  // namespace Orvex
