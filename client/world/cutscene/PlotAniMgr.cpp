#include "client/world/cutscene/PlotAniMgr.h"

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/CommonDataConfig.h"
#include "client/config/ConfigDataMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/MonoHelper.h"
#include "client/features/player/PlayerUtil.h"
#include "engine/core/Tree.h"

namespace Orvex {

namespace {

enum Time { TRIGGER_TIME_ONCE = 1 };
enum Kind { Timeline = 1, Video = 2 };
enum QuestState { Submit = 3 };

std::string PlayedKey(const ConfigRow& row) { return "CUT_SCENE_" + std::to_string(row.Get<int>("id")); }
bool IsPlayed(const ConfigRow& row) {
    return row.Get<int>("time") == TRIGGER_TIME_ONCE && PlayerUtil::GetInt(PlayedKey(row), 0) == 1;
}

void PlayVideo(const std::string& url) {
    auto* scripts = engine::lua::Environment::Current();
    const engine::lua::Table player(scripts ? scripts->Find("VideoPlayerManager") : engine::lua::Value());
    if (!url.empty())
        player.Get<engine::lua::Function<void(engine::lua::Table, std::string)>>("PlayVideoByURL")(player, url);
}

}  // namespace

ConfigRow PlotAniMgr::SubmitRow(int taskId) {
    for (const auto& [id, row] : ConfigDataMgr::Instance().Common().Animations())
        if (row.Get<int>("questid") == taskId && row.Get<int>("quest") == Submit) return row;
    return {};
}

bool PlotAniMgr::IsHaveTaskSubmitAnimation(int taskId) {
    const ConfigRow row = SubmitRow(taskId);
    return row && !IsPlayed(row);
}

void PlotAniMgr::ChechSubmitTaskPlayAni(int taskId) {
    if (const ConfigRow row = SubmitRow(taskId)) TryPlayerCutScene(row);
}

void PlotAniMgr::TryPlayerCutScene(const ConfigRow& row) {
    if (IsPlayed(row)) return;
    if (row.Get<int>("time") == TRIGGER_TIME_ONCE) PlayerUtil::SetInt(PlayedKey(row), 1);
    const auto animation = row.Get<std::string>("animation");
    const int kind = row.Get<int>("animationtype");
    if (kind == Video) return PlayVideo(animation);
    if (kind != Timeline) return;
    auto original = CoreEntry::gResLoader()->LoadResource(animation);
    if (!original) return LogMgr::ErrorLog("加载过场动画失败 path:{0}", animation);
    MonoHelper::Instance()->StartRoutine(Play(row.Get<int>("id"), engine::Instantiate(original->Root())));
}

/// The cut-scene ends by removing itself.
engine::Routine PlotAniMgr::Play(int id, engine::Ref<engine::SceneObject> scene) {
    m_CurID = id;
    CoreEntry::gAutoAIMgr()->SetIsSuspend(true);
    Raise(GE_CC_StoryStart, EventParameter::Get(id));
    while (scene) co_await engine::NextFrame();
    if (m_CurID == id) {
        m_CurID = 0;
        CoreEntry::gAutoAIMgr()->SetIsSuspend(false);
    }
    Raise(GE_CC_StoryEnd, EventParameter::Get(id));
}

}  // namespace Orvex
