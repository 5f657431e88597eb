/*
 * Keeps the state of five kinds of dungeon, taken from server messages and exposed through the
 * Describe tables. Each manager binds its handlers in ResisterMsg, and these copy message fields
 * into public members that other code reads directly. Times left for bosses and sweeps are stored
 * as seconds plus the moment they arrived, and Countdown works out the rest when asked, so the two
 * must be written together. The starts of runs and waves are timestamps from UiUtil instead. The
 * managers share no state with one another.
 */
#include "client/features/quests/DungeonData.h"

#include "client/core/LogMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "engine/core/Describe.h"

namespace Orvex {

// OnDropItem is not bound here, though it has the form of an event handler. It is reachable
// through Describe and ignores drops until an entry has set EnterId.
void BossFuBenDataMgr::ResisterMsg() {
    Hear<&BossFuBenDataMgr::OnPersonalBossList>(GE_PersonalBossList, this);
    Hear<&BossFuBenDataMgr::OnBackEnterResultPersonalBoss>(GE_BackEnterResultPersonalBoss, this);
    Hear<&BossFuBenDataMgr::OnBackQuitPersonalBoss>(GE_BackQuitPersonalBoss, this);
}

// The initialiser leaves out `date`, so its default takes the current time and each update
// restarts the countdown. With remainTime 120, GetRemainTime gives 75 after 45 seconds.
void BossFuBenDataMgr::UpdateStagevo(const MsgData_sPersonalBossVO& boss) {
    mStage[boss.id] = {.id = boss.id,
                       .num = boss.num,
                       .isfirst = boss.isfirst,
                       .remainTime = boss.remainTime,
                       .passFlag = boss.passFlag,
                       .leftNum = boss.leftNum};
}

// Returns a copy and adds nothing to mStage, so looking up an id has no side effect and changes to
// the result don't reach the stored boss.
PersonalBossVO BossFuBenDataMgr::GetStagevo(int32_t id) const {
    auto found = mStage.find(id);
    return found == mStage.end() ? PersonalBossVO{.id = id, .leftNum = -1} : found->second;
}

// Bosses that the message leaves out keep their earlier entries. The event comes after the loop,
// so listeners find the whole list stored.
void BossFuBenDataMgr::OnPersonalBossList(const MsgData_sPersonalBossList& list) {
    for (const MsgData_sPersonalBossVO& boss : list.items) UpdateStagevo(boss);
    Raise(GE_CC_PersonalBossList, EventParameter::Get());
}

// EnterId changes only on result 0, but the drops are cleared on every answer. Quitting resets
// EnterId alone, so the drops of a finished run can be read until the next answer to an entry.
void BossFuBenDataMgr::OnBackEnterResultPersonalBoss(const MsgData_sBackEnterResultPersonalBoss& entered) {
    if (entered.result == 0) EnterId = entered.id;
    DropItem.clear();
}

// Keeps one entry per item, in the order of first drops. Item 101 dropped twice, with counts 2 and
// 3, ends as one entry with count 5.
void BossFuBenDataMgr::OnDropItem(int32_t, const EventParameter* parameter) {
    if (EnterId == 0 || !parameter) return;
    const int32_t item = parameter->intParameter, count = parameter->intParameter1;
    auto found = std::ranges::find(DropItem, item, &BossDropItem::ItemID);
    if (found == DropItem.end())
        DropItem.push_back({item, count});
    else
        found->Count += count;
}

std::string BossFuBenDataMgr::DropItemToString() const {
    std::string text;
    // The separator goes before every entry but the first, which is told by the text still being
    // empty. Entries {101, 5} and {205, 1} give "101,5#205,1"; no drops give an empty string.
    for (const BossDropItem& item : DropItem)
        text += (text.empty() ? "" : "#") + std::to_string(item.ItemID) + "," + std::to_string(item.Count);
    LogMgr::Log("{0}", text);
    return text;
}

// The answer to a challenge sets EnterId, and the end message writes its rating to the stage with
// that id. The rating therefore depends on the challenge having been handled first.
void LevelFuBenDataMgr::ResisterMsg() {
    Hear<&LevelFuBenDataMgr::OnDominateRouteData>(GE_SC_DominateRouteData, this);
    Hear<&LevelFuBenDataMgr::OnDominateRouteUpDate>(GE_SC_DominateRouteUpDate, this);
    Hear<&LevelFuBenDataMgr::OnBackDominateRouteChallenge>(GE_SC_BackDominateRouteChallenge, this);
    Hear<&LevelFuBenDataMgr::OnBackDominateRouteEnd>(GE_SC_BackDominateRouteEnd, this);
}

// The id is written on every call so that a stage just created carries its own key. The reference
// stays valid when other stages are added, since std::map doesn't move its elements.
Stagevo& LevelFuBenDataMgr::GetStagevo(int32_t id) {
    Stagevo& stage = mStage[id];
    stage.ID = id;
    return stage;
}

// Takes the server's count as it is. Stages that the message doesn't name stay as they were.
void LevelFuBenDataMgr::OnDominateRouteData(const MsgData_sDominateRouteData& data) {
    enterNum = data.enterNum;
    for (const Stagevo& stage : data.items) mStage[stage.ID] = stage;
}

// Evaluate is not touched, so a stage keeps its rating through updates.
void LevelFuBenDataMgr::OnDominateRouteUpDate(const MsgData_sDominateRouteUpDate& update) {
    Stagevo& stage = GetStagevo(update.id);
    stage.Num = update.num;
    stage.State = update.state;
    stage.TimeNum = update.time;
    stage.RewardType = update.rewardType;
    // Sums all stages anew instead of adding a difference, so the same update arriving twice does
    // no harm. Stages with Num 2, 0 and 1 give 3. The sum runs in 64 bits so that it can't
    // overflow on the way.
    int64_t entries = 0;
    for (const auto& [id, any] : mStage) entries += any.Num;
    enterNum = static_cast<int32_t>(entries);
}

// Release hangs on the clean-up event, so the next SendInitDataInfo asks the server again.
void SecretDuplDataMgr::ResisterMsg() {
    Hear<&SecretDuplDataMgr::OnResSimpleSecrectDuplInfo>(GE_ResSimpleSecrectDuplInfo, this);
    Hear<&SecretDuplDataMgr::onResEnterSimpleSecrectDupl>(GE_ResEnterSimpleSecrectDupl, this);
    Hear<&SecretDuplDataMgr::onSimpleSecrectDuplTrace>(GE_SimpleSecrectDuplTrace, this);
    Hear<&SecretDuplDataMgr::onUpdateSecrectDuplTili>(GE_UpdateSecrectDuplTili, this);
    Hear<&SecretDuplDataMgr::onSecretDungeonSweep>(GE_SecretDungeonSweep, this);
    Hear<&SecretDuplDataMgr::onSecretDungeonSweepInfo>(GE_SecretDungeonSweepInfo, this);
    Hear<&SecretDuplDataMgr::Release>(GE_CLEANUP_USER_DATA, this);
}

// The flag drops when the request goes out, not when the answer comes, so calls made in between
// send nothing more.
void SecretDuplDataMgr::SendInitDataInfo() {
    if (std::exchange(bSend, false)) NetLogicGame::Instance().SendReqSimpleSecrectDuplInfo();
}

// wave and preWave start equal, so there is no change of wave until a trace brings one. rates and
// preRates must have the same length, because the trace handler uses one index for both.
void SecretDuplDataMgr::InitData() {
    constexpr size_t waves = 5;
    num = 0;
    wave = preWave = 1;
    rates.assign(waves, 1);
    preRates = rates;
}

// simpleMaxLayerCount is what later entries and sweeps copy into EnterLayer, so this answer has to
// arrive before them.
void SecretDuplDataMgr::OnResSimpleSecrectDuplInfo(const MsgData_sResSimpleSecrectDuplInfo& info) {
    tili = info.tili;
    counts = info.counts;
    vlaTag = info.vlaTag;
    vlaTagTeam = info.vlaTagTeam;
    simpleMaxLayerCount = info.simpleMaxLayerCount;
    list = info.list;
}

// Starts the clock of the first wave and puts the counters back, so nothing of the previous run
// shows before the first trace.
void SecretDuplDataMgr::onResEnterSimpleSecrectDupl(const MsgData_sResEnterSimpleSecrectDupl& entered) {
    EnterID = entered.id;
    EnterTime = UiUtil::GetNowTimeStamp();
    value = 1;
    id = 0;
    InitData();
    EnterLayer = simpleMaxLayerCount;
}

void SecretDuplDataMgr::onSimpleSecrectDuplTrace(const MsgData_sSimpleSecrectDuplTrace& trace) {
    // Must come before wave is overwritten, or the change of wave below could not be seen.
    preWave = wave;
    num = trace.num;
    value = trace.value;
    wave = trace.wave;
    // Waves count from 1 and slots from 0. Wave 3 with value 2 turns rates[2] from 1 into 2 and
    // leaves the old 1 in preRates[2]. With five rates, wave 0 or 6 touches neither list.
    if (wave >= 1 && static_cast<size_t>(wave) <= rates.size()) {
        const auto index = static_cast<size_t>(wave) - 1;
        preRates.at(index) = std::exchange(rates[index], value);  // scripts may have cut it
    }
    // Traces within one wave leave EnterTime alone, so it keeps marking that wave's start.
    if (wave != preWave) EnterTime = UiUtil::GetNowTimeStamp();
}

// Asks for the whole state again, whatever bSend says, and leaves that flag as it is.
void SecretDuplDataMgr::onUpdateSecrectDuplTili() { NetLogicGame::Instance().SendReqSimpleSecrectDuplInfo(); }

// A result other than 0 leaves a countdown that is already running untouched.
void SecretDuplDataMgr::onSecretDungeonSweep(const MsgData_sSecretDungeonSweep& sweep) {
    if (sweep.result != 0) return;
    date = Countdown::Now();
    second = sweep.second;
    EnterLayer = simpleMaxLayerCount;
}

// Restarts the countdown as onSecretDungeonSweep does, but takes the layer from the message, not
// from simpleMaxLayerCount.
void SecretDuplDataMgr::onSecretDungeonSweepInfo(const MsgData_sSecretDungeonSweepInfo& sweep) {
    second = sweep.second;
    date = Countdown::Now();
    EnterLayer = sweep.id;
}

void ExpFuBenDataMgr::ResisterMsg() {
    Hear<&ExpFuBenDataMgr::OnWaterDungeonEnterResult>(GE_WaterDungeonEnterResult, this);
    Hear<&ExpFuBenDataMgr::OnWaterDungeonInfo>(GE_WaterDungeonInfo, this);
    Hear<&ExpFuBenDataMgr::OnWaterDungeonProgress>(GE_WaterDungeonProgress, this);
}

void ExpFuBenDataMgr::OnWaterDungeonEnterResult() {
    Info.rightTime = UiUtil::GetNowTimeStamp();
    wave = grade = 1;
    monster = 0;
    exp = 0;
    // Info.exp has to be saved now, since the next OnWaterDungeonInfo replaces it.
    lastExp = Info.exp;
}

void ExpFuBenDataMgr::OnWaterDungeonInfo(const MsgData_sWaterDungeonInfo& info) {
    // rightTime is set on entry, so it is carried over from the old Info; left out, it would fall
    // back to 0. The new value is built in full before the assignment, so the old one can still be
    // read.
    Info = {.wave = info.wave,
            .exp = info.exp,
            .time = info.time,
            .monster = info.monster,
            .buyCount = info.buyCount,
            .moreExp = info.moreExp,
            .moreReward = info.moreReward,
            .sweepCount = info.sweepCount,
            .rightTime = Info.rightTime};
}

void ExpFuBenDataMgr::OnWaterDungeonProgress(const MsgData_sWaterDungeonProgress& progress) {
    wave = progress.wave;
    monster = progress.monster;
    exp = progress.exp;
    // A grade of 0 counts as 1, the grade a run starts with.
    grade = progress.grade == 0 ? 1 : progress.grade;
}

// Both fields change together because GetRemainTime subtracts the time since `date`. Set to 90, it
// gives 60 after 30 seconds.
void TreasurebossInfo::SetremainTimer(int32_t seconds) {
    mremainTimer = seconds;
    date = Countdown::Now();
}

void TreasureFuBenDataMgr::ResisterMsg() {
    Hear<&TreasureFuBenDataMgr::onEnterTreasureDupl>(GE_EnterTreasureDupl, this);
    Hear<&TreasureFuBenDataMgr::onTreasureTodayAddedTimer>(GE_TreasureTodayAddedTimer, this);
    Hear<&TreasureFuBenDataMgr::onTreasureRemainTime>(GE_TreasureRemainTime, this);
    Hear<&TreasureFuBenDataMgr::onTreasureUpdateBoss>(GE_TreasureUpdateBoss, this);
}

// Does nothing for a monster without an entry. The message handlers of this class don't fill
// monsterPostion; it is exposed through Describe.
void TreasureFuBenDataMgr::MoveToMonster(int32_t id) const {
    if (auto place = monsterPostion.find(id); place != monsterPostion.end()) TaskMgr::MoveToPos(place->second, 0);
}

// Only the first boss of the message counts. An empty one keeps the earlier boss and its running
// countdown.
void TreasureFuBenDataMgr::onTreasureUpdateBoss(const MsgData_sTreasureUpdateBoss& update) {
    if (update.items.empty()) return;
    const MsgData_sTreasurebossList& boss = update.items[0];
    BossInfo.bossState = boss.bossState;
    BossInfo.id = boss.id;
    BossInfo.SetremainTimer(boss.remainTimer);
}

void PersonalBossVO::Describe(engine::TypeBuilder<PersonalBossVO>& type) {
    type.Property<&PersonalBossVO::id>()
        .Property<&PersonalBossVO::num>()
        .Property<&PersonalBossVO::isfirst>()
        .Property<&PersonalBossVO::remainTime>()
        .Property<&PersonalBossVO::passFlag>()
        .Property<&PersonalBossVO::leftNum>()
        .Method<&PersonalBossVO::GetRemainTime>();
}

void BossDropItem::Describe(engine::TypeBuilder<BossDropItem>& type) {
    type.Property<&BossDropItem::ItemID>().Property<&BossDropItem::Count>();
}

void BossFuBenDataMgr::Describe(engine::TypeBuilder<BossFuBenDataMgr>& type) {
    type.Property<&BossFuBenDataMgr::Instance>()
        .Property<&BossFuBenDataMgr::mStage>("Stage")
        .Property<&BossFuBenDataMgr::EnterId>()
        .Property<&BossFuBenDataMgr::DropItem>()
        .Method<&BossFuBenDataMgr::GetStagevo>()
        .Method<&BossFuBenDataMgr::OnDropItem>()
        .Method<&BossFuBenDataMgr::DropItemToString>();
}

void LevelFuBenDataMgr::Describe(engine::TypeBuilder<LevelFuBenDataMgr>& type) {
    type.Property<&LevelFuBenDataMgr::Instance>()
        .Property<&LevelFuBenDataMgr::mStage>("Stage")
        .Property<&LevelFuBenDataMgr::EnterId>()
        .Property<&LevelFuBenDataMgr::enterNum>()
        .Method<&LevelFuBenDataMgr::GetStagevo>();
}

// bSend and `date` are not exposed; Release is the way to make SendInitDataInfo ask again.
void SecretDuplDataMgr::Describe(engine::TypeBuilder<SecretDuplDataMgr>& type) {
    type.Property<&SecretDuplDataMgr::Instance>()
        .Property<&SecretDuplDataMgr::tili>()
        .Property<&SecretDuplDataMgr::counts>()
        .Property<&SecretDuplDataMgr::vlaTag>()
        .Property<&SecretDuplDataMgr::vlaTagTeam>()
        .Property<&SecretDuplDataMgr::simpleMaxLayerCount>()
        .Property<&SecretDuplDataMgr::list>()
        .Property<&SecretDuplDataMgr::second>()
        .Property<&SecretDuplDataMgr::EnterLayer>()
        .Property<&SecretDuplDataMgr::EnterID>()
        .Property<&SecretDuplDataMgr::EnterTime>()
        .Property<&SecretDuplDataMgr::num>()
        .Property<&SecretDuplDataMgr::value>()
        .Property<&SecretDuplDataMgr::id>()
        .Property<&SecretDuplDataMgr::wave>()
        .Property<&SecretDuplDataMgr::preWave>()
        .Property<&SecretDuplDataMgr::rates>()
        .Property<&SecretDuplDataMgr::preRates>()
        .Property<&SecretDuplDataMgr::EnterTeamID>()
        .Method<&SecretDuplDataMgr::GetRemainTime>()
        .Method<&SecretDuplDataMgr::SendInitDataInfo>()
        .Method<&SecretDuplDataMgr::Release>()
        .Method<&SecretDuplDataMgr::InitData>();
}

void WaterDungeonInfo::Describe(engine::TypeBuilder<WaterDungeonInfo>& type) {
    type.Property<&WaterDungeonInfo::wave>()
        .Property<&WaterDungeonInfo::exp>()
        .Property<&WaterDungeonInfo::time>()
        .Property<&WaterDungeonInfo::monster>()
        .Property<&WaterDungeonInfo::buyCount>()
        .Property<&WaterDungeonInfo::moreExp>()
        .Property<&WaterDungeonInfo::moreReward>()
        .Property<&WaterDungeonInfo::sweepCount>()
        .Property<&WaterDungeonInfo::rightTime>();
}

void ExpFuBenDataMgr::Describe(engine::TypeBuilder<ExpFuBenDataMgr>& type) {
    type.Property<&ExpFuBenDataMgr::Instance>()
        .Property<&ExpFuBenDataMgr::Info>()
        .Property<&ExpFuBenDataMgr::wave>()
        .Property<&ExpFuBenDataMgr::monster>()
        .Property<&ExpFuBenDataMgr::exp>()
        .Property<&ExpFuBenDataMgr::lastExp>()
        .Property<&ExpFuBenDataMgr::enterID>()
        .Property<&ExpFuBenDataMgr::grade>();
}

// remainTimer is bound with its setter, so a write through this table restarts the countdown too.
void TreasurebossInfo::Describe(engine::TypeBuilder<TreasurebossInfo>& type) {
    type.Property<&TreasurebossInfo::bossState>()
        .Property<&TreasurebossInfo::id>()
        .Property<&TreasurebossInfo::remainTimer, &TreasurebossInfo::SetremainTimer>()
        .Method<&TreasurebossInfo::GetRemainTime>();
}

void TreasureFuBenDataMgr::Describe(engine::TypeBuilder<TreasureFuBenDataMgr>& type) {
    type.Property<&TreasureFuBenDataMgr::Instance>()
        .Property<&TreasureFuBenDataMgr::EnterId>()
        .Property<&TreasureFuBenDataMgr::addedTimer>()
        .Property<&TreasureFuBenDataMgr::remainTime>()
        .Property<&TreasureFuBenDataMgr::BossInfo>()
        .Property<&TreasureFuBenDataMgr::monsterPostion>()
        .Method<&TreasureFuBenDataMgr::MoveToMonster>()
        .Method<&TreasureFuBenDataMgr::GetRemainTime>();
}

}  // namespace Orvex
