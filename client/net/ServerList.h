#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/World.h"

namespace Orvex {

struct ServerData {
    int32_t id = 0;
    bool show = false;
    int32_t state = 0;
    std::string name;
    std::string ip;
    int32_t port = 0;
    int32_t group = 0;
    bool advice = false;
    std::optional<std::string> param;

    static void Describe(engine::TypeBuilder<ServerData>& type);
};

struct GroupData {
    int32_t id = 0;
    std::string name;
    bool show = false;
    std::optional<std::string> param;

    static void Describe(engine::TypeBuilder<GroupData>& type);
};

/// The game servers to choose from before the login, out of the document "ServerList.xml" of the content server. The
/// scripts start it and read it once GE_SERVERLIST_FINISH was raised.
class ServerList final : public engine::WorldModule {
public:
    static ServerList& Instance() { return engine::World::Current().Module<ServerList>(); }

    explicit ServerList(engine::World&) {}
    ServerList(const ServerList&) = delete;

    /// The address counts only when a platform service does the login. Once loaded, it only raises the event.
    void LoadServerList(const std::string& url);
    const std::vector<ServerData>& ServersList() const { return mServerList; }
    const std::vector<GroupData>& ServerGroup() const { return mServerGroup; }
    bool IsSuccess() const { return mFinishLoad; }

    void LoadRemoteList();
    void LoadLocalList();
    void GetRemoteCallback(bool sucess, const std::string& content);
    /// Takes the whole document or nothing of it; false when it can't be read.
    bool ReadServerList(const std::string& content);

    static void Describe(engine::TypeBuilder<ServerList>& type);

private:
    void Finish();

    std::string mServerUrl;
    std::vector<ServerData> mServerList;
    std::vector<GroupData> mServerGroup;
    int mTryCount = 0;  // failed downloads
    bool mFinishLoad = false;
};

}  // namespace Orvex
