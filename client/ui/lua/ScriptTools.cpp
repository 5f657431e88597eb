/*
 * Connects the client with its scripts in both directions. One group of methods calls functions of
 * the scripts' Common table, through function objects kept in local statics. The others work for
 * the scripts: they fetch text over HTTP, send requests, and pass questions about prefabs, scenes
 * and bundles on to ABMgr and ABUpdateMgr.
 */
#include "client/assets/bundle/ABMgr.h"
#include "client/assets/update/ABUpdateMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/MonoHelper.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/NetMgr.h"
#include "engine/core/World.h"
#include "engine/io/Http.h"

/// What scripts answer for the client, and what the client does for them.
namespace Orvex {

using engine::lua::LuaFunction;

void CommonTools::ShowAssetLoadInfo(const std::string& res, bool isScene) {
    // A local static is made at the first call, not at program start, when there are no scripts
    // yet to find the name in.
    static LuaFunction<void(std::string, bool)> AssetLoadInfoFunc("Common.ShowAssetLoadInfo");
    AssetLoadInfoFunc(res, isScene);
}

int CommonTools::GetDefaultModelId(int actorType, int iParam) {
    static LuaFunction<int(int, int)> DefaultModelIdFunc("Common.GetDefaultModelId");
    return DefaultModelIdFunc(actorType, iParam);
}

std::string CommonTools::GetDefaultModelPath(int actorType) {
    static LuaFunction<std::string(int)> DefaultModelPathFunc("Common.GetDefaultModelPath");
    return DefaultModelPathFunc(actorType);
}

bool CommonTools::CanCollectByNumLimit(int64_t collectionServerId) {
    static LuaFunction<bool(int64_t)> canCollectByNumLimit("Common.CanCollectByNumLimit");
    return canCollectByNumLimit(collectionServerId);
}

std::string CommonTools::GetDebugTraceback() {
    static LuaFunction<std::string()> s_GetDebugTraceback("Common.GetDebugTraceback");
    return s_GetDebugTraceback();
}

std::string CommonTools::GetLuaGameEventName(int eventId) {
    static LuaFunction<std::string(int)> s_GetLuaGameEventName("Common.GetLuaGameEventName");
    return s_GetLuaGameEventName(eventId);
}

std::string CommonTools::GetMateName() {
    static LuaFunction<std::string()> getMateName("Common.GetMateName");
    return getMateName();
}

// The url is taken by value, since the coroutine keeps its parameters across the wait, when the
// string that ReqWWWText refers to may be gone.
engine::Routine CommonTools::WWWText(std::string url, WWWTextCallback callback) {
    auto load = engine::StartHttp({.url = url, .home = ABCommon::RootUrl()});
    co_await engine::EndOf(load);
    // A load without a result reaches the callback as nullopt, so it can be told from an empty
    // text.
    if (callback) callback(load->Result() ? std::optional(load->Result().Text()) : std::nullopt);
}

void CommonTools::ReqWWWText(const std::string& url, WWWTextCallback callback) {
    // Carried by MonoHelper, so the load doesn't depend on the component that asked for it.
    MonoHelper::Instance()->StartRoutine(WWWText(url, std::move(callback)));
}

void CommonTools::SendLuaRequest(int16_t cmd, const engine::lua::Table& table) {
    CoreEntry::netMgr()->send(cmd, table);
}

bool CommonTools::PrefabIsReady(const std::string& resPath) { return ABMgr::Instance().PrefabIsReady(resPath); }

std::vector<std::string> CommonTools::GetPrefabUnfinishAssetBundles(const std::string& resPath) {
    return ABMgr::Instance().GetPrefabUnfinishAssetBundles(resPath);
}

bool CommonTools::SceneIsReady(const std::string& resPath) { return ABMgr::Instance().SceneIsReady(resPath); }

std::vector<std::string> CommonTools::GetSceneUnfinishAssetBundles(const std::string& resPath) {
    return ABMgr::Instance().GetSceneUnfinishAssetBundles(resPath);
}

int CommonTools::GetABReadyNum(const std::vector<std::string>& abNames) {
    return ABMgr::Instance().GetReadyNum(abNames);
}

void CommonTools::TopDownloadAsset(const std::vector<std::string>& abNames) {
    // Asked for one at a time in the list's order; an empty list asks for nothing.
    for (const std::string& name : abNames) ABUpdateMgr::Instance().TopDownloadAsset(name);
}

}  // namespace Orvex
