#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "engine/core/World.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

struct MsgData_sDungeonGroupList;
struct MsgData_sDungeonQuestStateUpdate;
struct MsgData_sHunLingXianYuInfo;
struct MsgData_sLingShouMuDiInfo;
struct MsgData_sLingShouMuDiInfoTop;
struct MsgData_sSceneObjectEnterMonster;

/// What the server has told of the player's dungeons, and the requests of the two trials (`HunLingXianYu`, for mounts,
/// and `LingShouMuDi`, for magic keys) and of the dungeon quest. All stays as it is until the next message, also when
/// the role changes.
class FubenMsgMgr final : public engine::WorldModule {
public:
    template <class T>
    using Record = std::shared_ptr<T>;

    static FubenMsgMgr& Instance() { return engine::World::Current().Module<FubenMsgMgr>(); }

    explicit FubenMsgMgr(engine::World&);
    FubenMsgMgr(const FubenMsgMgr&) = delete;

    /// A fight scene was entered and no opening countdown has run since.
    inline static engine::WorldValue<bool> bLoadFirstUI;

    std::map<int32_t, Record<MsgData_sDungeonGroupList>> mFubenGroupList;  // by group number
    int32_t FbType = 0;       // the trial that was entered last: 1 HunLingXianYu, 2 LingShouMuDi
    int64_t m_EnterTime = 0;  // server's seconds, of the last dungeon that was entered
    bool FirstEnter = false;
    Record<MsgData_sHunLingXianYuInfo> rideInfo;
    Record<MsgData_sLingShouMuDiInfo> fabaoInfo;
    std::vector<Record<MsgData_sSceneObjectEnterMonster>> monsterList;  // wait for the opening countdown
    int32_t curFbId = 0;                                                // of the last request for a dungeon quest
    int64_t curTime = 0;  // and when it was sent, in seconds of the device's clock
    Record<MsgData_sDungeonQuestStateUpdate> questRsp;
    int64_t resultDateTime = 0;  // server's seconds, when the dungeon quest ended

    Record<MsgData_sDungeonGroupList> GetGroupInfo(int32_t group) const;
    /// The entry at that place, from 1; none outside the list.
    Record<MsgData_sLingShouMuDiInfoTop> GetFabaoTopInfo(int32_t index) const;
    int64_t EnterTime() const { return m_EnterTime; }
    /// For a map whose monsters appear after a countdown.
    void AddMonster(const Record<MsgData_sSceneObjectEnterMonster>& monster);

    void Send_CS_HunLingXianYuInfo();
    void Send_CS_LingShouMuDiInfo();
    void Send_CS_DungeonGroup();
    void Send_CS_ResetHunLingXianYu();
    void Send_CS_ResetLingShouMuDi();
    void Send_CS_ChallHunLingXianYu(int32_t layer);
    void Send_CS_ChallLingShouMuDi(int32_t layer);
    void Send_CS_ScanHunLingXianYu();
    void Send_CS_ScanLingShouMuDi();
    void Send_CS_LingShouMuDiQuit();
    void Send_CS_HunLingXianYuQuit();
    void Send_CS_HunLingXianYuGetAward();
    void Send_CS_EnterDungeonQuest(int32_t fbId, int32_t type);
    void Send_CS_QuitDungeonQuest();

    // Not listened to; for the scripts.
    void OnResetHunLingXianYu(GameEvent ge, EventParameter* parameter);
    void OnResetLingShouMuDi(GameEvent ge, EventParameter* parameter);
    void OnScanHunLingXianYuResult(GameEvent, EventParameter*) {}
    void OnScanLingShouMuDiResult(GameEvent, EventParameter*) {}

    static void Describe(engine::TypeBuilder<FubenMsgMgr>& type);

private:
    void OnGroupUpdate(GameEvent, EventParameter* parameter);
    void OnLingShouMuDiInfo(GameEvent, EventParameter* parameter);
    void OnChallLingShouMuDi(GameEvent, EventParameter* parameter);
    void OnChallLingShouMuDiResult(GameEvent, EventParameter* parameter);
    void OnLingShouMuDiReset(GameEvent, EventParameter* parameter);
    void OnLingShouMuDiSwap(GameEvent, EventParameter* parameter);
    void OnHunlingXianYuInfo(GameEvent, EventParameter* parameter);
    void OnChallHunLingXianYu(GameEvent, EventParameter* parameter);
    void OnEnterDungeonResult(GameEvent, EventParameter* parameter);
    void OnDungeonQuestUpdate(GameEvent, EventParameter* parameter);
    /// Of the magic keys' trial; zeros before it is known.
    const MsgData_sLingShouMuDiInfo& Fabao() const;
};

}  // namespace Orvex
