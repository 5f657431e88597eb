/*
 * Keeps what the server reports about dungeons and sends the player's dungeon requests. The
 * constructor binds the private handlers to the server's events; they store the record or the
 * entry time, and those for the trials' info and the quest's state then raise a GE_CC event for
 * the rest of the client. The Send_CS methods don't wait for an answer, which comes back later
 * through such a handler. The handlers of LingShouMuDi also write role reports, whose layer
 * numbers come largely from fabaoInfo, so that record has to arrive first for them to be
 * meaningful.
 */
#include "client/net/game/FubenMsgMgr.h"

#include <algorithm>
#include <ctime>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/spawn/MonsterLoaderMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/Request.h"
#include "client/net/game/RoleReport.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/Scene.h"
#include "client/net/records/StageDungeons.h"
#include "client/ui/hud/FubenTimeDown.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// These values end up in FbType, which is published to the scripts, so renumbering them changes
// what the scripts see.
enum Trial { HunLingXianYu = 1, LingShouMuDi = 2 };

// Shares ownership of the message's record instead of copying it, and gives null if the record is
// of another type. The parameter itself must not be null.
template <class T>
std::shared_ptr<T> RecordOf(const EventParameter* parameter) {
    return std::dynamic_pointer_cast<T>(parameter->msgParameter);
}

// False for a missing parameter, a missing record and any result other than 0, so a caller that
// gets true may use the record without further checks.
template <class T>
bool Succeeded(const EventParameter* parameter) {
    auto* reply = parameter ? parameter->Message<T>() : nullptr;
    return reply && reply->result == 0;
}

void ReportTrial(std::string_view head, const std::string& tail) { ReportRole("FabaoShilian", head, tail); }

}  // namespace

FubenMsgMgr::FubenMsgMgr(engine::World&) {
    using Self = FubenMsgMgr;
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    auto listen = [&](GameEvent event, EventFunction function) { events->AddListener(event, function, true); };
    listen(GE_CS_Fuben_Group_Update, EventFunction::Of<&Self::OnGroupUpdate>(this));
    listen(GE_SC_LingShouMuDiInfo, EventFunction::Of<&Self::OnLingShouMuDiInfo>(this));
    listen(GE_SC_ChallLingShouMuDi, EventFunction::Of<&Self::OnChallLingShouMuDi>(this));
    listen(GE_SC_ChallLingShouMuDiResult, EventFunction::Of<&Self::OnChallLingShouMuDiResult>(this));
    listen(GE_SC_ResetLingShouMuDi, EventFunction::Of<&Self::OnLingShouMuDiReset>(this));
    listen(GE_SC_SCanLingShouMuDiResult, EventFunction::Of<&Self::OnLingShouMuDiSwap>(this));
    listen(GE_SC_HunlingXianYuInfo, EventFunction::Of<&Self::OnHunlingXianYuInfo>(this));
    listen(GE_SC_ChallHunlingXianYu, EventFunction::Of<&Self::OnChallHunLingXianYu>(this));
    listen(GE_SC_EnterDungeonResult, EventFunction::Of<&Self::OnEnterDungeonResult>(this));
    listen(GE_SC_DungeonQuestUpdate, EventFunction::Of<&Self::OnDungeonQuestUpdate>(this));
}

FubenMsgMgr::Record<MsgData_sDungeonGroupList> FubenMsgMgr::GetGroupInfo(int32_t group) const {
    auto found = mFubenGroupList.find(group);
    // An unknown group gives null and leaves the map as it is, where operator[] would store an
    // empty pointer under that number.
    return found == mFubenGroupList.end() ? nullptr : found->second;
}

const MsgData_sLingShouMuDiInfo& FubenMsgMgr::Fabao() const {
    // Static because a reference to it is returned and has to outlive the call. It lets the
    // reports read layer numbers without a null check.
    static const MsgData_sLingShouMuDiInfo none;
    return fabaoInfo ? *fabaoInfo : none;
}

FubenMsgMgr::Record<MsgData_sLingShouMuDiInfoTop> FubenMsgMgr::GetFabaoTopInfo(int32_t index) const {
    auto& top = Fabao().topList;
    // With three entries, 1 to 3 map to top[0] to top[2], while 0 and 4 give null. The lower bound
    // matters for 0, which would pass the size test and then wrap round in the subtraction.
    if (index < 1 || static_cast<size_t>(index) > top.size()) return nullptr;
    // Hands out a copy: changing it doesn't alter fabaoInfo, and it stays valid when the next
    // message replaces that record.
    return std::make_shared<MsgData_sLingShouMuDiInfoTop>(top[static_cast<size_t>(index) - 1]);
}

void FubenMsgMgr::AddMonster(const Record<MsgData_sSceneObjectEnterMonster>& monster) {
    // Checked before anything else, so that no empty pointer reaches the countdown or monsterList.
    if (!monster) throw engine::lua::BadValue("a monster is missing");
    // A countdown that is already running takes the monster directly; otherwise the monster waits
    // in monsterList.
    if (auto& countdown = FubenTimeDown::instance; countdown && countdown->bStart) return countdown->LoadModel(monster);
    // Compares pointers, not contents: the same record offered twice is queued once, but two
    // records with equal fields both stay.
    if (std::find(monsterList.begin(), monsterList.end(), monster) == monsterList.end()) monsterList.push_back(monster);
}

// The requests from here to Send_CS_QuitDungeonQuest change no field of this class themselves.
void FubenMsgMgr::Send_CS_HunLingXianYuInfo() { Send<MsgData_cHunLingXianYuInfo>(""); }
void FubenMsgMgr::Send_CS_LingShouMuDiInfo() { Send<MsgData_cLingShouMuDiInfo>(""); }
void FubenMsgMgr::Send_CS_DungeonGroup() { Send<MsgData_cDungeonGrup>(""); }
void FubenMsgMgr::Send_CS_ResetHunLingXianYu() { Send<MsgData_cResetHunLingXianYu>(""); }
void FubenMsgMgr::Send_CS_ResetLingShouMuDi() { Send<MsgData_cResetLingShouMuDi>(""); }
void FubenMsgMgr::Send_CS_ChallHunLingXianYu(int32_t layer) { Send<MsgData_cChallHunLingXianYu>("", layer); }
void FubenMsgMgr::Send_CS_ScanHunLingXianYu() { Send<MsgData_cCanHunLingXianYu>(""); }
void FubenMsgMgr::Send_CS_ScanLingShouMuDi() { Send<MsgData_cCanLingShouMuDi>(""); }
void FubenMsgMgr::Send_CS_LingShouMuDiQuit() { Send<MsgData_cLingShouMuDiQuit>(""); }
void FubenMsgMgr::Send_CS_HunLingXianYuQuit() { Send<MsgData_cHunLingXianYuQuit>(""); }
void FubenMsgMgr::Send_CS_HunLingXianYuGetAward() { Send<MsgData_cLicaiInfoGetAward>(""); }
void FubenMsgMgr::Send_CS_QuitDungeonQuest() { Send<MsgData_cDungeonQuestQuit>(""); }

void FubenMsgMgr::Send_CS_ChallLingShouMuDi(int32_t layer) {
    // Set before the request goes out, so the layer is in place by the time an answer arrives. It
    // is set even if the server then refuses the challenge.
    CoreEntry::gMonsterPoolMgr().EnterID = layer;
    Send<MsgData_cChallLingShouMuDi>("", layer);
}

// Only type is sent to the server; fbId is merely remembered in curFbId.
void FubenMsgMgr::Send_CS_EnterDungeonQuest(int32_t fbId, int32_t type) {
    curFbId = fbId;
    curTime = std::time(nullptr);
    Send<MsgData_cDungeonQuestEnter>("", type);
    // Forgets the previous quest's state, so that its end isn't taken for the state of the new
    // one. OnDungeonQuestUpdate fills it again.
    questRsp = nullptr;
}

void FubenMsgMgr::OnGroupUpdate(GameEvent, EventParameter* parameter) {
    auto* update = parameter ? parameter->Message<MsgData_sDungeonGroupUpdate>() : nullptr;
    if (!update) return;
    // Each update replaces the whole map, so a group it doesn't name disappears. Clearing after
    // the check above keeps the old groups when the event brings no such record. If a number
    // occurs twice, the later entry wins.
    mFubenGroupList.clear();
    for (auto& group : update->groupList)
        mFubenGroupList[group.group] = std::make_shared<MsgData_sDungeonGroupList>(group);
}

void FubenMsgMgr::OnLingShouMuDiInfo(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    fabaoInfo = RecordOf<MsgData_sLingShouMuDiInfo>(parameter);
    // Raised after the member is replaced, so a listener sees the same record in the event and in
    // fabaoInfo.
    Raise(GE_CC_LingShouMuDiInfo, EventParameter::Get(fabaoInfo));
}

void FubenMsgMgr::OnHunlingXianYuInfo(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    rideInfo = RecordOf<MsgData_sHunLingXianYuInfo>(parameter);
    Raise(GE_CC_HunlingXianYuInfo, EventParameter::Get(rideInfo));
}

void FubenMsgMgr::OnChallLingShouMuDi(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    // Set by any reply, also a refused one; the steps below need a result of 0.
    FirstEnter = true;
    auto* entered = parameter->Message<MsgData_sChallLingShouMuDi>();
    if (!entered || entered->result != 0) return;
    FbType = LingShouMuDi;
    m_EnterTime = UiUtil::GetNowTimeStamp();
    // The current layer comes from this reply, the highest one from the last info message, as the
    // reply doesn't touch fabaoInfo.
    ReportTrial("FabaoShilian_Start",
                engine::Format(";  MaxLayer:{0};  CurLayer:{1}", Fabao().mymaxlayer, entered->mLayer));
}

// This report and the two after it ignore their own message and read fabaoInfo, so their figures
// are as old as the last info message.
void FubenMsgMgr::OnChallLingShouMuDiResult(GameEvent, EventParameter*) {
    ReportTrial("FabaoShilian_End",
                engine::Format(";  MaxLayer:{0};  CurLayer:{1}", Fabao().mymaxlayer, Fabao().finishLayer));
}
void FubenMsgMgr::OnLingShouMuDiReset(GameEvent, EventParameter*) {
    ReportTrial("FabaoShilian_Reset", engine::Format(";  MaxLayer:{0}", Fabao().mymaxlayer));
}
void FubenMsgMgr::OnLingShouMuDiSwap(GameEvent, EventParameter*) {
    ReportTrial("FabaoShilian_Swap",
                engine::Format(";  MaxLayer:{0};  SwapLayer:{1}", Fabao().mymaxlayer, Fabao().finishLayer));
}

// Notes only which trial was entered; unlike OnChallLingShouMuDi it leaves FirstEnter and
// m_EnterTime alone.
void FubenMsgMgr::OnChallHunLingXianYu(GameEvent, EventParameter* parameter) {
    if (Succeeded<MsgData_sChallHunLingXianYu>(parameter)) FbType = HunLingXianYu;
}
void FubenMsgMgr::OnEnterDungeonResult(GameEvent, EventParameter* parameter) {
    // A refused entry keeps the time of the dungeon entered before.
    if (Succeeded<MsgData_sEnterDungeonResult>(parameter)) m_EnterTime = UiUtil::GetNowTimeStamp();
}

void FubenMsgMgr::OnDungeonQuestUpdate(GameEvent, EventParameter* parameter) {
    constexpr int lastEnded = 1;  // states 0 and 1
    if (!parameter) return;
    questRsp = RecordOf<MsgData_sDungeonQuestStateUpdate>(parameter);
    // An event without the expected record clears questRsp and ends here, so listeners of
    // GE_CC_DungeonQuestUpdate aren't called with an empty one.
    if (!questRsp) return;
    // At an end, the time is taken and the automatic fight stopped before the event below goes
    // out, so its listeners find both done. While the quest runs, with a state of 2 or more, only
    // the record changes.
    if (questRsp->state <= lastEnded) {
        resultDateTime = UiUtil::GetNowTimeStamp();
        AutoFightAIMgr::Stop();
        TaskMgr::RunTaskType = 1;
    }
    Raise(GE_CC_DungeonQuestUpdate, EventParameter::Get(questRsp));
}

void FubenMsgMgr::OnResetHunLingXianYu(GameEvent, EventParameter* parameter) {
    // Succeeded has established that the parameter and its record exist, so the next line can
    // follow the pointers. The new number goes straight to TaskMgr; rideInfo isn't updated.
    if (Succeeded<MsgData_sResetHunLingXianYu>(parameter))
        TaskMgr::Instance().OnDungeonActivyChange(parameter->Message<MsgData_sResetHunLingXianYu>()->resetNum);
}
void FubenMsgMgr::OnResetLingShouMuDi(GameEvent, EventParameter* parameter) {
    // Passes the reset reply on unchanged. DailyMsgMgr raises the same event with a list of
    // activities, so a listener can't assume one type of record.
    if (Succeeded<MsgData_sResetLingShouMuDi>(parameter)) Raise(GE_CC_DailyActivy, *parameter);
}

// m_EnterTime is published through its getter EnterTime, while the other state is registered as
// the fields themselves.
void FubenMsgMgr::Describe(engine::TypeBuilder<FubenMsgMgr>& type) {
    type.Property<&FubenMsgMgr::Instance>()
        .Property<&FubenMsgMgr::bLoadFirstUI>()
        .Property<&FubenMsgMgr::mFubenGroupList>()
        .Property<&FubenMsgMgr::FbType>()
        .Property<&FubenMsgMgr::FirstEnter>()
        .Property<&FubenMsgMgr::rideInfo>()
        .Property<&FubenMsgMgr::fabaoInfo>()
        .Property<&FubenMsgMgr::monsterList>()
        .Property<&FubenMsgMgr::curFbId>()
        .Property<&FubenMsgMgr::curTime>()
        .Property<&FubenMsgMgr::questRsp>()
        .Property<&FubenMsgMgr::resultDateTime>()
        .Property<&FubenMsgMgr::EnterTime>()
        .Method<&FubenMsgMgr::GetGroupInfo>()
        .Method<&FubenMsgMgr::GetFabaoTopInfo>()
        .Method<&FubenMsgMgr::AddMonster>()
        .Method<&FubenMsgMgr::Send_CS_HunLingXianYuInfo>()
        .Method<&FubenMsgMgr::Send_CS_LingShouMuDiInfo>()
        .Method<&FubenMsgMgr::Send_CS_DungeonGroup>()
        .Method<&FubenMsgMgr::Send_CS_ResetHunLingXianYu>()
        .Method<&FubenMsgMgr::Send_CS_ResetLingShouMuDi>()
        .Method<&FubenMsgMgr::Send_CS_ChallHunLingXianYu>()
        .Method<&FubenMsgMgr::Send_CS_ChallLingShouMuDi>()
        .Method<&FubenMsgMgr::Send_CS_ScanHunLingXianYu>()
        .Method<&FubenMsgMgr::Send_CS_ScanLingShouMuDi>()
        .Method<&FubenMsgMgr::Send_CS_LingShouMuDiQuit>()
        .Method<&FubenMsgMgr::Send_CS_HunLingXianYuQuit>()
        .Method<&FubenMsgMgr::Send_CS_HunLingXianYuGetAward>()
        .Method<&FubenMsgMgr::Send_CS_EnterDungeonQuest>()
        .Method<&FubenMsgMgr::Send_CS_QuitDungeonQuest>()
        .Method<&FubenMsgMgr::OnResetHunLingXianYu>()
        .Method<&FubenMsgMgr::OnResetLingShouMuDi>()
        .Method<&FubenMsgMgr::OnScanHunLingXianYuResult>()
        .Method<&FubenMsgMgr::OnScanLingShouMuDiResult>();
}

}  // namespace Orvex
