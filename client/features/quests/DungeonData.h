#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "client/features/quests/Countdown.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/StageDungeons.h"
#include "engine/core/World.h"
#include "engine/math/Math.h"

/// The player's progress in the kinds of dungeons, as the server has told it. A logout clears none of it: the next
/// role's messages take its place.
namespace Orvex {

class EventParameter;

/// One boss that the player meets alone.
struct PersonalBossVO {
    int32_t id = 0, num = 0, isfirst = 0;
    int32_t remainTime = 0;  // seconds, at `date`
    int32_t passFlag = 0, leftNum = 0;
    Countdown::Time date = Countdown::Now();

    int32_t GetRemainTime() const { return Countdown::Left(remainTime, date); }

    static void Describe(engine::TypeBuilder<PersonalBossVO>& type);
};
struct BossDropItem {
    int32_t ItemID = 0, Count = 0;

    static void Describe(engine::TypeBuilder<BossDropItem>& type);
};

/// The personal bosses.
class BossFuBenDataMgr final : public engine::WorldModule {
public:
    static BossFuBenDataMgr& Instance() { return engine::World::Current().Module<BossFuBenDataMgr>(); }
    explicit BossFuBenDataMgr(engine::World&) {}
    BossFuBenDataMgr(const BossFuBenDataMgr&) = delete;

    void ResisterMsg();

    std::map<int32_t, PersonalBossVO> mStage;  // by boss
    int32_t EnterId = 0;                       // whose dungeon the player is in; 0: none
    std::vector<BossDropItem> DropItem;        // what dropped there

    void UpdateStagevo(const MsgData_sPersonalBossVO& boss);
    /// One with `leftNum` -1 for a boss that isn't known.
    PersonalBossVO GetStagevo(int32_t id) const;
    /// An event with item and count: counted while the player is in such a dungeon.
    void OnDropItem(int32_t ge, const EventParameter* parameter);
    /// "item,count#item,count"
    std::string DropItemToString() const;

    static void Describe(engine::TypeBuilder<BossFuBenDataMgr>& type);

private:
    void OnPersonalBossList(const MsgData_sPersonalBossList& list);
    void OnBackEnterResultPersonalBoss(const MsgData_sBackEnterResultPersonalBoss& entered);
    void OnBackQuitPersonalBoss() { EnterId = 0; }
};

using Stagevo = MsgData_sStagevo;

/// The dominate route: a chain of rated stages.
class LevelFuBenDataMgr final : public engine::WorldModule {
public:
    static LevelFuBenDataMgr& Instance() { return engine::World::Current().Module<LevelFuBenDataMgr>(); }
    explicit LevelFuBenDataMgr(engine::World&) {}
    LevelFuBenDataMgr(const LevelFuBenDataMgr&) = delete;

    void ResisterMsg();

    std::map<int32_t, Stagevo> mStage;  // by stage
    int32_t EnterId = 0;                // the stage that was challenged last
    int32_t enterNum = 0;

    /// Keeps an empty one for a stage that isn't known.
    Stagevo& GetStagevo(int32_t id);

    static void Describe(engine::TypeBuilder<LevelFuBenDataMgr>& type);

private:
    void OnDominateRouteData(const MsgData_sDominateRouteData& data);
    void OnDominateRouteUpDate(const MsgData_sDominateRouteUpDate& update);
    void OnBackDominateRouteChallenge(const MsgData_sBackDominateRouteChallenge& challenge) { EnterId = challenge.id; }
    void OnBackDominateRouteEnd(const MsgData_sBackDominateRouteEnd& end) { GetStagevo(EnterId).Evaluate = end.level; }
};

/// The secret dungeon with its layers, each of which sends waves.
class SecretDuplDataMgr final : public engine::WorldModule {
public:
    static SecretDuplDataMgr& Instance() { return engine::World::Current().Module<SecretDuplDataMgr>(); }
    explicit SecretDuplDataMgr(engine::World&) {}
    SecretDuplDataMgr(const SecretDuplDataMgr&) = delete;

    void ResisterMsg();

    int32_t tili = 0;  // stamina
    int32_t counts = 0, vlaTag = 0, vlaTagTeam = 0, simpleMaxLayerCount = 0;
    std::vector<MsgData_sResSimpleSecrectDuplInfoList> list;
    int32_t second = 0;  // of the sweep that runs, at `date`
    Countdown::Time date = Countdown::Now();
    int32_t EnterLayer = 0, EnterID = 0;
    int64_t EnterTime = 0;  // server time at which the current wave began
    int32_t num = 0, value = 0, id = 0, wave = 0, preWave = 0;
    std::vector<int32_t> rates, preRates;  // by wave, five each; the second as they were before
    int32_t EnterTeamID = 0;               // the team dungeon that is being started
    bool bSend = true;                     // the role's state has still to be asked for

    /// Seconds until the sweep is done.
    int32_t GetRemainTime() const { return Countdown::Left(second, date); }
    /// Asks for the role's state, once until Release or the next role.
    void SendInitDataInfo();
    void Release() { bSend = true; }
    void InitData();

    static void Describe(engine::TypeBuilder<SecretDuplDataMgr>& type);

private:
    void OnResSimpleSecrectDuplInfo(const MsgData_sResSimpleSecrectDuplInfo& info);
    void onResEnterSimpleSecrectDupl(const MsgData_sResEnterSimpleSecrectDupl& entered);
    void onSimpleSecrectDuplTrace(const MsgData_sSimpleSecrectDuplTrace& trace);
    void onUpdateSecrectDuplTili();
    void onSecretDungeonSweep(const MsgData_sSecretDungeonSweep& sweep);
    void onSecretDungeonSweepInfo(const MsgData_sSecretDungeonSweepInfo& sweep);
};

struct WaterDungeonInfo {
    int32_t wave = 0;
    double exp = 0;
    int8_t time = 0;  // tries used today
    int32_t monster = 0, buyCount = 0;
    double moreExp = 0;
    int8_t moreReward = 0;
    int32_t sweepCount = 0;
    int64_t rightTime = 0;  // server time of the last entry

    static void Describe(engine::TypeBuilder<WaterDungeonInfo>& type);
};

/// The dungeon of experience, which the messages call water dungeon.
class ExpFuBenDataMgr final : public engine::WorldModule {
public:
    static ExpFuBenDataMgr& Instance() { return engine::World::Current().Module<ExpFuBenDataMgr>(); }
    explicit ExpFuBenDataMgr(engine::World&) {}
    ExpFuBenDataMgr(const ExpFuBenDataMgr&) = delete;

    void ResisterMsg();

    WaterDungeonInfo Info;
    // Of the run that is under way.
    int32_t wave = 1, monster = 0, enterID = 0, grade = 0;
    double exp = 0;
    double lastExp = 0;  // of the best run before it

    static void Describe(engine::TypeBuilder<ExpFuBenDataMgr>& type);

private:
    void OnWaterDungeonEnterResult();
    void OnWaterDungeonInfo(const MsgData_sWaterDungeonInfo& info);
    void OnWaterDungeonProgress(const MsgData_sWaterDungeonProgress& progress);
};

struct TreasurebossInfo {
    int32_t bossState = 0, id = 0;
    int32_t mremainTimer = 0;  // seconds, at `date`
    Countdown::Time date = Countdown::Now();

    int32_t remainTimer() const { return mremainTimer; }
    void SetremainTimer(int32_t seconds);
    int32_t GetRemainTime() const { return Countdown::Left(mremainTimer, date); }

    static void Describe(engine::TypeBuilder<TreasurebossInfo>& type);
};

/// The treasure dungeon, in which a role has so much time a day.
class TreasureFuBenDataMgr final : public engine::WorldModule {
public:
    static TreasureFuBenDataMgr& Instance() { return engine::World::Current().Module<TreasureFuBenDataMgr>(); }
    explicit TreasureFuBenDataMgr(engine::World&) {}
    TreasureFuBenDataMgr(const TreasureFuBenDataMgr&) = delete;

    void ResisterMsg();

    int32_t EnterId = 0;
    int32_t addedTimer = 0;  // bought today
    int32_t remainTime = 0;  // seconds, as last told
    Countdown::Time date = Countdown::Now();
    TreasurebossInfo BossInfo;
    std::map<int32_t, engine::Vec3> monsterPostion;  // by monster

    int32_t GetRemainTime() const { return remainTime < 0 ? 0 : remainTime; }
    /// Walks to where that monster is known to be.
    void MoveToMonster(int32_t id) const;

    static void Describe(engine::TypeBuilder<TreasureFuBenDataMgr>& type);

private:
    void onEnterTreasureDupl(const MsgData_sEnterTreasureDupl& entered) { EnterId = entered.id; }
    void onTreasureTodayAddedTimer(const MsgData_sTreasureTodayAddedTimer& added) { addedTimer = added.addedTimer; }
    void onTreasureRemainTime(const MsgData_sTreasureRemainTime& remain) { remainTime = remain.remainTime; }
    void onTreasureUpdateBoss(const MsgData_sTreasureUpdateBoss& update);
};

}  // namespace Orvex
