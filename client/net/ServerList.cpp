/*
 * Fetches the list of game servers, parses it and announces when it is ready. LoadServerList picks
 * the source: a packed asset in test mode, otherwise a download that GetRemoteCallback schedules
 * again until a document can be read. Both paths meet in ReadServerList, which fills the two
 * vectors and calls Finish. mFinishLoad ties them together: once it is set, a new request only
 * raises the event again and a late answer is dropped.
 */
#include "client/net/ServerList.h"

#include <algorithm>

#include "client/assets/bundle/ResLoader.h"
#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/DownLoadTask.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/core/ParseNumber.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/NetMgr.h"
#include "engine/core/Describe.h"
#include "engine/io/Xml.h"

namespace Orvex {

namespace {

constexpr float longestPause = 30;  // seconds between downloads

// Text that ParseNumber can't turn into a number counts as 0, so one bad attribute doesn't cost
// the whole document.
int32_t Number(const engine::XmlNode& node, const char* name) {
    return ParseNumber<int32_t>(node.Attribute(name)).value_or(0);
}
// Only the exact text "1" sets a flag; "true" or "01" read as false.
bool Flag(const engine::XmlNode& node, const char* name) { return node.Attribute(name) == "1"; }
// Keeps an attribute that is absent apart from one that is there but empty.
std::optional<std::string> Param(const engine::XmlNode& node) {
    return node.HasAttribute("param") ? std::optional(node.Attribute("param")) : std::nullopt;
}

ServerData ReadServer(const engine::XmlNode& node) {
    return {.id = Number(node, "id"),
            .show = Flag(node, "show"),
            .state = Number(node, "state"),
            .name = node.Attribute("name"),
            .ip = node.Attribute("ip"),
            .port = Number(node, "port"),
            .group = Number(node, "group"),
            .advice = Flag(node, "advice"),
            .param = Param(node)};
}

GroupData ReadGroup(const engine::XmlNode& node) {
    return {.id = Number(node, "id"), .name = node.Attribute("name"), .show = Flag(node, "show"), .param = Param(node)};
}

}  // namespace

void ServerList::LoadServerList(const std::string& url) {
    if (mFinishLoad) return Finish();
    mServerUrl = url;
    if (ABMgr::IsTestMode()) return LoadLocalList();
    const UpSetting& settings = UpSetting::Instance();
    // The file name is appended without a separator, so the root has to end in one. With the root
    // "R/" and a platform login, "R/a.xml" is kept, while an address outside "R/" becomes
    // "R/ServerList.xml".
    std::string root = settings.GetStringValue("ServerUrl");
    if (root.empty()) root = ABCommon::RootUrl();
    // With a platform's login the scripts choose the list, but only one of the build's own server.
    if (!settings.GetBoolValue("useThirdPartyLogin") || !url.starts_with(root)) mServerUrl = root + "ServerList.xml";
    mTryCount = 0;
    LoadRemoteList();
}

void ServerList::LoadRemoteList() {
    TextDownLoadTask(mServerUrl,
                     [this](bool sucess, const std::string& content) { GetRemoteCallback(sucess, content); });
}

void ServerList::GetRemoteCallback(bool sucess, const std::string& content) {
    if (mFinishLoad) return;  // asked for twice
    // The answer may be another page, such as the log-in of a public network.
    if (sucess && ReadServerList(content)) return;
    // The pause doubles with each failure: 1, 2, 4, 8 and 16 seconds, then 32 cut to 30. Limiting
    // the exponent to 5 also keeps the shift from overflowing after many failures.
    float pause = std::min(longestPause, static_cast<float>(1 << std::min(mTryCount, 5)));
    ++mTryCount;
    engine::Ref<NetMgr> host = CoreEntry::netMgr();
    // Drops a retry that is still waiting, so two overlapping downloads that both fail leave one
    // timer and not two.
    host->CancelCalls("LoadRemoteList");
    host->CallLater("LoadRemoteList", pause, [this] { LoadRemoteList(); });
}

void ServerList::LoadLocalList() {
    auto asset = CoreEntry::gResLoader()->Load<engine::TextAsset>("Data/ServerList");
    if (asset)
        ReadServerList(CommonTools::BytesToString(CommonTools::TextDecode(asset->Bytes())));
    else
        Finish();
}

bool ServerList::ReadServerList(const std::string& content) {
    // Entries collect in locals first; an exception halfway through then leaves the members
    // untouched.
    std::vector<ServerData> servers;
    std::vector<GroupData> groups;
    try {
        engine::XmlNode root = engine::XmlDocument::Parse(content).Find("Root");
        // Thrown into the catch below, so a well-formed page of another kind is logged and refused
        // like a broken one.
        if (!root) throw std::runtime_error("it has no element Root");
        for (const engine::XmlNode& list : root.Children())
            for (const engine::XmlNode& entry : list.Children())
                if (list.Name() == "server")
                    servers.push_back(ReadServer(entry));
                else if (list.Name() == "group")
                    groups.push_back(ReadGroup(entry));
    } catch (const std::exception& e) {
        LogMgr::ErrorLog("The server list " + mServerUrl + " can't be read: " + e.what());
        return false;
    }
    // Appends to what is held. A second document would list its servers twice, which the
    // mFinishLoad checks in LoadServerList and GetRemoteCallback prevent.
    mServerList.insert(mServerList.end(), servers.begin(), servers.end());
    mServerGroup.insert(mServerGroup.end(), groups.begin(), groups.end());
    Finish();
    return true;
}

void ServerList::Finish() {
    // Set before the event, so that a listener asking IsSuccess already gets true.
    mFinishLoad = true;
    Raise(GE_SERVERLIST_FINISH);
}

void ServerData::Describe(engine::TypeBuilder<ServerData>& type) {
    type.Property<&ServerData::id>()
        .Property<&ServerData::show>()
        .Property<&ServerData::state>()
        .Property<&ServerData::name>()
        .Property<&ServerData::ip>()
        .Property<&ServerData::port>()
        .Property<&ServerData::group>()
        .Property<&ServerData::advice>()
        .Property<&ServerData::param>();
}

void GroupData::Describe(engine::TypeBuilder<GroupData>& type) {
    type.Property<&GroupData::id>()
        .Property<&GroupData::name>()
        .Property<&GroupData::show>()
        .Property<&GroupData::param>();
}

void ServerList::Describe(engine::TypeBuilder<ServerList>& type) {
    type.Property<&ServerList::Instance>()
        .Method<&ServerList::LoadServerList>()
        .Property<&ServerList::ServersList>()
        .Property<&ServerList::ServerGroup>()
        .Property<&ServerList::IsSuccess>();
}

}  // namespace Orvex
