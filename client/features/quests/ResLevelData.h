#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "client/config/ConfigRow.h"
#include "client/net/records/StageDungeons.h"
#include "engine/core/World.h"

namespace Orvex {

/// What a stage asks of the role.
struct ConditionCfgData {
    int32_t id = 0;
    int32_t group = 0;                  // its chapter
    int32_t cond = 0, recom_power = 0;  // level and power
    int32_t daliyNum = 0;               // entries a day
    int32_t samelevel = 0, stage = 0;   // its place in the chapter
    int32_t funcOpenId = 0;             // the chapter's function
};

/// The resource levels: short dungeons in chapters, each with so many entries a day. A stage that was rated can be
/// swept without a fight.
class ResLevelData final : public engine::WorldModule {
public:
    static ResLevelData& Instance() { return engine::World::Current().Module<ResLevelData>(); }

    explicit ResLevelData(engine::World&) {}
    ResLevelData(const ResLevelData&) = delete;

    void RegisterNetMsg();

    static void SendInitRequest();
    static void SendFightRequest(int32_t id);
    static void SendQuitRequest();
    static void SendSweepRequest(int32_t id, int32_t num);
    /// Another entry into the chapter.
    static void SendBuyNumberRequest(int32_t id);

    // None without such a row.

    ConfigRow GetMainConfig(int32_t id);
    ConfigRow GetChapterConfig(int32_t id);
    /// The stages that have to be cleared before.
    std::vector<int32_t> GetOpenCond(int32_t id);
    /// None for a stage that the server hasn't told of.
    std::shared_ptr<MsgData_sStagevo> GetStageInfo(int32_t id) const;

    // Entries, used and bought; 0 for an unknown chapter.

    int32_t GetChapterNumber(int32_t cid) const { return ValueOf(mEnterNum, cid); }
    int32_t GetChapterBuyNumber(int32_t cid) const { return ValueOf(mBuyNum, cid); }
    void SubChapterNumber(int32_t id, int32_t num);
    void AddChapterBuyNumber(int32_t id, int32_t num);
    /// Of all chapters: used beyond the bought ones, and open to the role today.
    int32_t GetAllNum() const;
    int32_t GetCfgAllNum();
    /// There are entries left.
    bool MainRedMark() { return GetAllNum() < GetCfgAllNum(); }
    /// The level of the chapter's highest stage that the role is up to.
    int32_t GetCurStageLv(int32_t group) { return m_CacheStageLv[group]; }

    bool IsInit() const { return mIsInit; }
    const std::vector<MsgData_sVeilvo>& VeilList() const { return mVeilList; }
    const std::map<int32_t, std::shared_ptr<MsgData_sStagevo>>& StageInfo() const { return mStageInfo; }
    /// The stage that is being fought; 0: none.
    int32_t CurID() const { return mCurID; }
    int64_t EnterTime() const { return m_EnterTime; }

    bool InitShowUI = false;  // the panel is to open once the role's state is there
    bool FirstTime = false;

    static void Describe(engine::TypeBuilder<ResLevelData>& type);

private:
    using Rows = std::map<int32_t, ConfigRow>;

    static int32_t ValueOf(const std::vector<int32_t>& chapters, int32_t cid);
    static int32_t ChapterOf(int32_t stage) { return stage / 10000; }
    /// Reads the tables once.
    void InitConfig();
    void RefreshCurStageLv();
    /// No stage before it is known to be uncleared.
    bool IsReachable(int32_t stage) const;
    std::shared_ptr<MsgData_sStagevo> StageOf(int32_t id);

    void OnInitData(const MsgData_sZhiYuanFbData& data);
    void OnFight(const MsgData_sBackZhiYuanFbChallenge& fight);
    void OnLevelEnd(const MsgData_sBackZhiYuanFbEnd& end);
    void OnLevelRefresh(const MsgData_sZhiYuanFbUpDate& update);
    void OnLevelSweep(const MsgData_sBackZhiYuanFbWipe& sweep);
    void OnLevelSweepEnd(const MsgData_sBackZhiYuanFbMopupEnd& end);
    void OnBuyNumber(const MsgData_sBackZhiYuanFbVigor& bought);
    void OnCleanupUserData();

    bool mIsInit = false;
    std::vector<int32_t> mEnterNum, mBuyNum;                               // by chapter, from 1
    std::optional<Rows> m_CacheConfig, m_CacheChapterConfig;               // by stage and by chapter
    std::map<int32_t, std::vector<int32_t>> m_CacheOpenCond;               // by stage
    std::map<int32_t, int32_t> m_CacheStageLv;                             // by chapter
    std::map<int32_t, std::vector<ConditionCfgData>> m_CacheLevelCfgData;  // by chapter, in their order there
    std::map<int32_t, ConditionCfgData> m_CacheConditionCfgData;           // by stage
    std::vector<MsgData_sVeilvo> mVeilList;
    std::map<int32_t, std::shared_ptr<MsgData_sStagevo>> mStageInfo;  // by stage
    int32_t mCurID = 0;
    int64_t m_EnterTime = 0;  // server time of the last fight's begin
};

}  // namespace Orvex
