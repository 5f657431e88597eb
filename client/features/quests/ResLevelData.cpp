/*
 * Tracks the stages and chapters of the resource dungeon: how many entries were used and bought,
 * how each stage stands, and which are open to the role. InitConfig reads two tables once and
 * builds lookups from them, which stay when the role changes. OnInitData replaces the role's
 * state, the later handlers change it in place, and most of them then tell listeners through an
 * event. GetCfgAllNum and RefreshCurStageLv join both halves with the role's level and power.
 */
#include "client/features/quests/ResLevelData.h"

#include <algorithm>
#include <tuple>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/config/ConfigGetters.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/Tell.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/FunctionData.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/platform/EventLoggerMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"
#include "engine/text/Split.h"

namespace Orvex {

namespace {

constexpr const char* reported = "ZiyuanDungeon";  // to the analytics

// Returns a copy, or a default-made Row for an unknown id. For shared pointers that is null, so
// callers of GetStageInfo must check it.
template <class Row>
Row ValueAt(const std::map<int32_t, Row>& rows, int32_t id) {
    auto found = rows.find(id);
    return found == rows.end() ? Row() : found->second;
}

/// The numbers are the server's, however large.
void Add(int32_t& sum, int64_t more) { sum = static_cast<int32_t>(sum + more); }

// Parts that don't parse are left out, not counted as 0, so "3##5" split at '#' gives 3 and 5 if
// ParseNumber refuses empty text.
std::vector<int32_t> NumbersOf(std::string_view text, char separator) {
    std::vector<int32_t> numbers;
    for (std::string_view part : engine::Split(text, separator))
        if (auto number = ParseNumber<int32_t>(part)) numbers.push_back(*number);
    return numbers;
}

bool IsOpen(int32_t function) { return FunctionData::Instance().IsFunctionOpen(function); }

/// What the role is up to.
struct Strength {
    // Both values are read when a Strength is made, so a loop that holds one compares all stages
    // with the same level and power.
    int32_t level = PlayerData::Instance().Attr().Level();
    int64_t power = PlayerData::Instance().Attr().Power();
};

}  // namespace

void ResLevelData::RegisterNetMsg() {
    Hear<&ResLevelData::OnCleanupUserData>(GE_CLEANUP_USER_DATA, this);
    Hear<&ResLevelData::OnInitData>(NetMsgDef::S_RESLEVEL_INIT, this);
    Hear<&ResLevelData::OnFight>(NetMsgDef::S_RESLEVEL_CHALLENGE, this);
    Hear<&ResLevelData::OnLevelEnd>(NetMsgDef::S_RESLEVEL_END, this);
    Hear<&ResLevelData::OnLevelRefresh>(NetMsgDef::S_RESLEVEL_REFRESH, this);
    Hear<&ResLevelData::OnLevelSweep>(NetMsgDef::S_RESLEVEL_SWEEP, this);
    Hear<&ResLevelData::OnLevelSweepEnd>(NetMsgDef::S_RESLEVEL_SWEEP_END, this);
    Hear<&ResLevelData::OnBuyNumber>(NetMsgDef::S_RESLEVEL_BUY_, this);
}

// The requests change nothing here; counts and stages move only when the handlers receive messages
// or one of the counting methods is called.
void ResLevelData::SendInitRequest() { Send<MsgData_cZhiYuanFb>(""); }
void ResLevelData::SendFightRequest(int32_t id) { Send<MsgData_cZhiYuanFbChallenge>("", id); }
void ResLevelData::SendQuitRequest() { Send<MsgData_cZhiYuanFbQuit>(""); }
void ResLevelData::SendSweepRequest(int32_t id, int32_t num) { Send<MsgData_cZhiYuanFbWipe>("", id, num); }
void ResLevelData::SendBuyNumberRequest(int32_t id) { Send<MsgData_cZhiYuanFbVigor>("", id); }

void ResLevelData::InitConfig() {
    // This also ends a recursion: the loop below calls GetChapterConfig, which calls InitConfig
    // again. Both tables must therefore be assigned before the loop. If the stage table could not
    // be read, the next call tries again.
    if (m_CacheConfig) return;
    m_CacheConfig = ReadRows("t_zhiyuanfb");
    m_CacheChapterConfig = ReadRows("t_zhiyuanfbbox");
    if (!m_CacheConfig) return;
    for (const auto& [id, row] : *m_CacheConfig) {
        const int32_t chapter = ChapterOf(id);
        const ConditionCfgData stage{.id = id,
                                     .group = chapter,
                                     .cond = row.Get<int32_t>("cond"),
                                     .recom_power = row.Get<int32_t>("recom_power"),
                                     .daliyNum = row.Get<int32_t>("daliyNum"),
                                     .samelevel = row.Get<int32_t>("samelevel"),
                                     .stage = row.Get<int32_t>("stage"),
                                     .funcOpenId = GetChapterConfig(chapter).Get<int32_t>("funcID")};
        m_CacheConditionCfgData[id] = stage;
        m_CacheLevelCfgData[chapter].push_back(stage);
        if (auto before = NumbersOf(row.Get<std::string>("open_cond"), '#'); !before.empty())
            m_CacheOpenCond[id] = std::move(before);
    }
    // RefreshCurStageLv walks a chapter in this order and stops at the first stage that isn't
    // reachable, so the sorting decides its result. The id settles ties.
    for (auto& [chapter, stages] : m_CacheLevelCfgData)
        std::ranges::sort(stages, {}, [](const ConditionCfgData& stage) {
            return std::tuple(stage.samelevel, stage.stage, stage.id);
        });
}

ConfigRow ResLevelData::GetMainConfig(int32_t id) {
    InitConfig();
    return m_CacheConfig ? ValueAt(*m_CacheConfig, id) : ConfigRow();
}
ConfigRow ResLevelData::GetChapterConfig(int32_t id) {
    InitConfig();
    return m_CacheChapterConfig ? ValueAt(*m_CacheChapterConfig, id) : ConfigRow();
}
std::vector<int32_t> ResLevelData::GetOpenCond(int32_t id) {
    InitConfig();
    return ValueAt(m_CacheOpenCond, id);
}
std::shared_ptr<MsgData_sStagevo> ResLevelData::GetStageInfo(int32_t id) const { return ValueAt(mStageInfo, id); }

// Unlike GetStageInfo, this creates a missing stage. The handlers change the shared object in
// place, so whoever holds the pointer sees updates until OnInitData or a clean-up drops it from
// the map.
std::shared_ptr<MsgData_sStagevo> ResLevelData::StageOf(int32_t id) {
    auto& stage = mStageInfo[id];
    if (!stage) {
        stage = std::make_shared<MsgData_sStagevo>();
        stage->ID = id;
    }
    return stage;
}

// Chapters count from 1, so chapter 1 is slot 0. Any chapter outside the list gives 0.
int32_t ResLevelData::ValueOf(const std::vector<int32_t>& chapters, int32_t cid) {
    return cid >= 1 && cid <= std::ssize(chapters) ? chapters[static_cast<size_t>(cid) - 1] : 0;
}
// Takes a stage id and raises the used entries of its chapter, despite the name. Chapters outside
// the list are ignored.
void ResLevelData::SubChapterNumber(int32_t id, int32_t num) {
    const int32_t chapter = ChapterOf(id);
    if (chapter >= 1 && chapter <= std::ssize(mEnterNum)) Add(mEnterNum[static_cast<size_t>(chapter) - 1], num);
}
// Here the id is the chapter itself, not a stage as in SubChapterNumber.
void ResLevelData::AddChapterBuyNumber(int32_t id, int32_t num) {
    if (id >= 1 && id <= std::ssize(mBuyNum)) Add(mBuyNum[static_cast<size_t>(id) - 1], num);
}

// Used entries less bought ones over all chapters. Chapters with 3 used and 1 bought, and 2 used
// and 0 bought, give 4; the result is negative when more was bought than used. Both lists have the
// same length because OnInitData fills them in pairs.
int32_t ResLevelData::GetAllNum() const {
    int32_t used = 0;
    for (size_t i = 0; i < mEnterNum.size(); ++i) Add(used, int64_t{mEnterNum[i]} - mBuyNum[i]);
    return used;
}

// Only a required stage that is known and rated below 1 blocks. One that the server hasn't sent
// doesn't, and a stage without requirements is reachable. This reads the cache directly, so
// InitConfig must have run.
bool ResLevelData::IsReachable(int32_t stage) const {
    return std::ranges::none_of(ValueAt(m_CacheOpenCond, stage), [this](int32_t before) {
        const auto known = GetStageInfo(before);
        return known && known->Evaluate < 1;
    });
}

void ResLevelData::RefreshCurStageLv() {
    InitConfig();
    const Strength role;
    for (const auto& [chapter, stages] : m_CacheLevelCfgData) {
        // Set to 0 first, so a chapter that is closed or has no fitting stage ends at 0 and keeps
        // no older level.
        int32_t& level = m_CacheStageLv[chapter] = 0;
        const ConfigRow row = GetChapterConfig(chapter);
        // The chapter needs the level and both functions, read from the separate keys funcId and
        // funcID.
        if (role.level < row.Get<int32_t>("level") || !IsOpen(row.Get<int32_t>("funcId")) ||
            !IsOpen(row.Get<int32_t>("funcID")))
            continue;
        // An unreachable stage ends the walk, while one that is only too strong is passed over.
        // With reachable stages at cond 30, 50 and 80, a role of level 60 with enough power gets
        // 50.
        for (const ConditionCfgData& stage : stages) {
            if (!IsReachable(stage.id)) break;
            if (role.level >= stage.cond && role.power >= stage.recom_power) level = std::max(level, stage.cond);
        }
    }
}

int32_t ResLevelData::GetCfgAllNum() {
    // Has to come first: it loads the config that the loop and IsReachable read, and brings the
    // stage levels up to date.
    RefreshCurStageLv();
    const Strength role;
    const int32_t today = UiUtil::ConvertTimeToDayIdx(static_cast<int32_t>(UiUtil::GetNowTimeStamp()));
    int32_t entries = 0;
    // Only stages the server has sent are counted, each with its full daliyNum and not with what
    // is left of it. Those without a config row are skipped.
    for (const auto& [id, state] : mStageInfo) {
        auto found = m_CacheConditionCfgData.find(id);
        if (found == m_CacheConditionCfgData.end()) continue;
        const ConditionCfgData& stage = found->second;
        // Once a stage was cleared, the next days are for the chapter's higher ones.
        const bool isPassed = state->FinishTime != 0 && UiUtil::ConvertTimeToDayIdx(state->FinishTime) != today &&
                              stage.cond < GetCurStageLv(stage.group);
        if (IsOpen(stage.funcOpenId) && role.level >= stage.cond && !isPassed && role.power >= stage.recom_power &&
            IsReachable(id))
            entries += stage.daliyNum;
    }
    return entries;
}

// Replaces the whole state of the role, so stage pointers handed out earlier no longer receive
// updates.
void ResLevelData::OnInitData(const MsgData_sZhiYuanFbData& data) {
    constexpr int32_t most = 16;  // entries that a chapter's number has room for, below the bought ones
    mIsInit = true;
    // The list is text in a byte array. It is cut at the first zero byte, or read to its end if
    // there is none.
    std::string_view chapters(reinterpret_cast<const char*>(data.EnterNumList.data()), data.EnterNumList.size());
    mEnterNum.clear();
    mBuyNum.clear();
    for (int32_t number : NumbersOf(chapters.substr(0, chapters.find('\0')), ',')) {
        // One number holds both counts: 35 means 3 entries used (35 % 16) and 2 bought (35 / 16).
        mEnterNum.push_back(number % most);
        mBuyNum.push_back(number / most);
    }
    mVeilList.assign(data.VeilList.begin(), data.VeilList.end());
    mStageInfo.clear();
    for (const MsgData_sStagevo& stage : data.StageList)
        mStageInfo[stage.ID] = std::make_shared<MsgData_sStagevo>(stage);
    Tell(GE_RESLEVEL_INIT);
    // The wish to open the panel is used up here, so a later init message doesn't open it again.
    // It comes after the event, when all the data is in place.
    if (std::exchange(InitShowUI, false)) MainPanelMgr::Instance()->ShowPanel("UIResLevel", true);
}

// The stage and time are stored before the event, so listeners can read them. Only result 1 is
// reported as a begun level.
void ResLevelData::OnFight(const MsgData_sBackZhiYuanFbChallenge& fight) {
    constexpr int32_t begins = 1;
    mCurID = fight.ID;
    m_EnterTime = UiUtil::GetNowTimeStamp();
    FirstTime = true;
    Tell(GE_RESLEVEL_FIGHT, fight.Result, fight.ID);
    if (fight.Result != begins) return;
    EventLoggerMgr& reports = EventLoggerMgr::Instance();
    reports.Level_Begin(reported);
    reports.OnEvent(reported,
                    engine::Format("ZiyuanDungeon_Challage:  accountId:{0};  level:{1};   ChallageID:{2}",
                                   PlayerData::Instance().RoleID, PlayerData::Instance().Attr().Level(), mCurID));
}

void ResLevelData::OnLevelEnd(const MsgData_sBackZhiYuanFbEnd& end) {
    constexpr int32_t won = 1;
    LogMgr::WarningLog("OnLevelEnd result:{0} level:{1} mCurID:{2}", end.Result, end.Level, mCurID);
    // No stage is under way, for instance because an earlier end message already cleared mCurID; a
    // repeated end thus costs no second entry.
    if (mCurID == 0) return;
    // Cleared before the event, so listeners must take the stage from its arguments and not from
    // mCurID.
    const int32_t stage = std::exchange(mCurID, 0);
    if (end.Result == won) SubChapterNumber(stage, 1);
    // This rating is what IsReachable checks for the stages that require this one.
    StageOf(stage)->Evaluate = end.Level;
    AutoFightAIMgr::Stop();
    Tell(GE_RESLEVEL_END, end.Result, stage, end.First);
    EventLoggerMgr::Instance().Level_Complete(reported);
}

// Evaluate is left alone, so the rating from the last fight or init message stays. A stage not
// seen before is created.
void ResLevelData::OnLevelRefresh(const MsgData_sZhiYuanFbUpDate& update) {
    const auto stage = StageOf(update.ID);
    stage->Num = update.Num;
    stage->State = update.State;
    stage->TimeNum = update.TimeNum;
    stage->RewardType = update.RewardType;
    stage->FinishTime = update.FinishTime;
    Tell(GE_RESLEVEL_REFRESH, update.ID);
}

void ResLevelData::OnLevelSweep(const MsgData_sBackZhiYuanFbWipe& sweep) {
    LogMgr::Log("扫荡回复 result:{0} id:{1} num:{2}", sweep.Result, sweep.ID, sweep.Num);
    // Here 0 is the result that counts, unlike the 1 of OnLevelEnd. The entries are booked now,
    // and OnLevelSweepEnd doesn't book them again.
    if (sweep.Result == 0) SubChapterNumber(sweep.ID, sweep.Num);
    Tell(GE_RESLEVEL_SWEEP, sweep.Result, sweep.ID, sweep.Num);
}
void ResLevelData::OnLevelSweepEnd(const MsgData_sBackZhiYuanFbMopupEnd& end) {
    LogMgr::Log("扫荡完成 result:{0} id:{1} num:{2}", end.Result, end.ID, end.Num);
    Tell(GE_RESLEVEL_SWEEP_END, end.Result, end.ID, end.Num);
}
// Passes the answer on without changing mBuyNum; that is left to AddChapterBuyNumber.
void ResLevelData::OnBuyNumber(const MsgData_sBackZhiYuanFbVigor& bought) {
    Tell(GE_RESLEVEL_BUY_NUMBER, bought.Result, bought.CID);
}

// Drops what belongs to the role. The config lookups stay, and stage levels are worked out anew by
// the next RefreshCurStageLv.
void ResLevelData::OnCleanupUserData() {
    mIsInit = InitShowUI = false;
    mEnterNum.clear();
    mBuyNum.clear();
    mVeilList.clear();
    mStageInfo.clear();
    m_EnterTime = mCurID = 0;
}

// RefreshCurStageLv is not exposed, but GetCfgAllNum runs it. InitShowUI is, so it can be set from
// outside before the init message arrives.
void ResLevelData::Describe(engine::TypeBuilder<ResLevelData>& type) {
    type.Property<&ResLevelData::Instance>()
        .Method<&ResLevelData::SendInitRequest>()
        .Method<&ResLevelData::SendFightRequest>()
        .Method<&ResLevelData::SendQuitRequest>()
        .Method<&ResLevelData::SendSweepRequest>()
        .Method<&ResLevelData::SendBuyNumberRequest>()
        .Method<&ResLevelData::GetMainConfig>()
        .Method<&ResLevelData::GetChapterConfig>()
        .Method<&ResLevelData::GetOpenCond>()
        .Method<&ResLevelData::GetStageInfo>()
        .Method<&ResLevelData::GetChapterNumber>()
        .Method<&ResLevelData::GetChapterBuyNumber>()
        .Method<&ResLevelData::SubChapterNumber>()
        .Method<&ResLevelData::AddChapterBuyNumber>()
        .Method<&ResLevelData::GetAllNum>()
        .Method<&ResLevelData::GetCfgAllNum>()
        .Method<&ResLevelData::MainRedMark>()
        .Method<&ResLevelData::GetCurStageLv>()
        .Property<&ResLevelData::IsInit>()
        .Property<&ResLevelData::InitShowUI>()
        .Property<&ResLevelData::VeilList>()
        .Property<&ResLevelData::StageInfo>()
        .Property<&ResLevelData::CurID>()
        .Property<&ResLevelData::EnterTime>()
        .Property<&ResLevelData::FirstTime>();
}

}  // namespace Orvex
